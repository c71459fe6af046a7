import { useCallback, useEffect, useMemo, useRef, useState } from 'react';
import { ScreenOperation } from '#screens/catalogue/operations/screenOperation.ts';
import type {
  ProductListCounts,
  ProductListPageContent,
} from '#screens/catalogue/productList/productListPage.ts';
import {
  type ProductListQuery,
  productListQueryIdentity,
  productListQueryOf,
} from '#screens/catalogue/productList/productListQuery.ts';
import type { ProductListScreenState } from '#screens/catalogue/productList/productListScreenState.ts';
import { newServerReading } from '#screens/catalogue/saving/recordReading.ts';
import type { CustomerNotice } from '#screens/catalogue/serverAnswers/failureNotice.ts';
import {
  type ServerAnswer,
  ServerAnswerKind,
} from '#screens/catalogue/serverAnswers/serverAnswer.ts';
import type { SellerSettings } from '#screens/catalogue/settings/sellerSettings.ts';
import { useRecordReading } from '#screens/kit/saving/useRecordReading.ts';
import { PRODUCT_LIST_PAGE_SIZE } from '../state/productListPaging.ts';
import type { ProductListScreenPorts } from './productListScreenPorts.ts';
import {
  READING_PACE_ON_OPENING,
  ReadingStart,
  readingStartAfterTargetChange,
  SUCCESSIVE_MOVE_MILLISECONDS,
} from './readingPace.ts';

/** A page of the list, with what it was read for. */
export type ReadListPage = {
  readonly content: ProductListPageContent;
  readonly query: ProductListQuery;
  readonly offset: number;
};

export type ProductListReading = {
  /** Null until they were read once. */
  readonly settings: SellerSettings | null;
  readonly settingsNotice: CustomerNotice | null;
  readonly readSettings: () => Promise<void>;
  /** Null until the settings are answered: they tell the marketplaces to filter by. */
  readonly query: ProductListQuery | null;
  /** Null while they aren't known. */
  readonly counts: ProductListCounts | null;
  readonly listAnswer: ServerAnswer<ProductListPageContent> | null;
  /** Stays on show while a later reading runs, and when it fails. */
  readonly lastRead: ReadListPage | null;
  /** How many pages were read since the screen opened. */
  readonly listReadingNumber: number;
  readonly isReading: boolean;
  /** The page or its counts are being read. */
  readonly isAnswerAwaited: boolean;
  /** The settings, the counts or the page could not be read. */
  readonly hasFailed: boolean;
  /** Reads the settings as well, where their last reading failed. */
  readonly reloadProductList: () => void;
};

type PageReading = Pick<
  ProductListReading,
  'listAnswer' | 'lastRead' | 'listReadingNumber' | 'isReading'
>;

const NOTHING_READ: PageReading = {
  listAnswer: null,
  lastRead: null,
  listReadingNumber: 0,
  isReading: false,
};

/** Reads what the seller has chosen to see, and again whenever that changes. */
export function useProductListReading(
  { productListPort, sellerSettingsPort }: ProductListScreenPorts,
  state: ProductListScreenState,
): ProductListReading {
  const settingsReading = useMemo(
    () =>
      newServerReading(() =>
        sellerSettingsPort.readSellerSettings(ScreenOperation.OPEN_PRODUCT_LIST),
      ),
    [sellerSettingsPort],
  );
  const { record: settings, notice: settingsNotice } = useRecordReading(settingsReading);
  const [countsAnswer, setCountsAnswer] = useState<ServerAnswer<ProductListCounts> | null>(null);
  const counts = countsAnswer?.kind === ServerAnswerKind.DONE ? countsAnswer.doneBody : null;
  const [areCountsAwaited, setAreCountsAwaited] = useState(false);
  const [page, setPage] = useState(NOTHING_READ);

  const query = useSameWhileEqual(
    settings || settingsNotice
      ? productListQueryOf(state, {
          selectedPlatformCodes: (settings?.selectedPlatforms ?? []).map((one) => one.platformCode),
          tags: counts?.tags ?? null,
        })
      : null,
  );
  const { offset } = state;
  const pageTarget = useMemo(() => query && { query, offset }, [query, offset]);

  const reloadCounts = useCancellableReading(
    usePacedReadingTarget(query),
    useCallback(
      async (target, cancellation) => {
        setAreCountsAwaited(true);
        const answer = await productListPort.readProductListCounts(target, cancellation);
        if (cancellation.aborted) return;
        setAreCountsAwaited(false);
        setCountsAnswer(answer);
      },
      [productListPort],
    ),
  );
  const reloadPage = useCancellableReading(
    usePacedReadingTarget(pageTarget),
    useCallback(
      async (target, cancellation) => {
        setPage((before) => ({ ...before, isReading: true }));
        const answer = await productListPort.readProductList(
          target.query,
          { offset: target.offset, limit: PRODUCT_LIST_PAGE_SIZE },
          ScreenOperation.OPEN_PRODUCT_LIST,
          cancellation,
        );
        if (cancellation.aborted) return;
        setPage((before) => ({
          ...before,
          listAnswer: answer,
          isReading: false,
          ...(answer.kind === ServerAnswerKind.DONE && {
            lastRead: { ...target, content: answer.doneBody },
            listReadingNumber: before.listReadingNumber + 1,
          }),
        }));
      },
      [productListPort],
    ),
  );
  const reloadProductList = useCallback(() => {
    if (settingsReading.latest().notice) void settingsReading.reread();
    reloadCounts();
    reloadPage();
  }, [settingsReading, reloadCounts, reloadPage]);

  return {
    ...page,
    isAnswerAwaited: page.isReading || areCountsAwaited,
    hasFailed:
      settingsNotice !== null ||
      [countsAnswer, page.listAnswer].some((one) => one && one.kind !== ServerAnswerKind.DONE),
    settings,
    settingsNotice,
    readSettings: settingsReading.reread,
    query,
    counts,
    reloadProductList,
  };
}

/** Gives the target once it may be read; null while the seller is still moving on. */
export function usePacedReadingTarget<Target extends object>(target: Target | null): Target | null {
  const [releasedTarget, setReleasedTarget] = useState<Target | null>(null);
  const pace = useRef(READING_PACE_ON_OPENING);
  useEffect(() => {
    if (target === null) return;
    const { readingStart, paceAfter } = readingStartAfterTargetChange(
      pace.current,
      performance.now(),
    );
    pace.current = paceAfter;
    if (readingStart === ReadingStart.READ_NOW) {
      setReleasedTarget(target);
      return;
    }
    const timer = setTimeout(() => setReleasedTarget(target), SUCCESSIVE_MOVE_MILLISECONDS);
    return () => clearTimeout(timer);
  }, [target]);
  return releasedTarget === target ? target : null;
}

/**
 * Reads whenever there is another target, and gives a function that reads it again. Each reading cancels
 * the one before, whose answer may be older than what was saved since.
 */
function useCancellableReading<Target>(
  target: Target | null,
  read: (target: Target, cancellation: AbortSignal) => Promise<void>,
): () => void {
  const [reloadNumber, setReloadNumber] = useState(0);
  const underWay = useRef<AbortController | null>(null);
  // biome-ignore lint/correctness/useExhaustiveDependencies: a reload reads the same target again
  useEffect(() => {
    if (target === null) return;
    const cancellation = new AbortController();
    underWay.current = cancellation;
    void read(target, cancellation.signal);
    return () => cancellation.abort();
  }, [target, read, reloadNumber]);
  return useCallback(() => {
    underWay.current?.abort();
    setReloadNumber((before) => before + 1);
  }, []);
}

/** An equal query stays the same record, and so reads nothing. */
function useSameWhileEqual(query: ProductListQuery | null): ProductListQuery | null {
  // biome-ignore lint/correctness/useExhaustiveDependencies: the identity stands for the whole query
  return useMemo(() => query, [query && productListQueryIdentity(query)]);
}
