import { useCallback, useEffect, useMemo, useState } from 'react';
import type { ProductListSort } from '#screens/catalogue/productList/productListConditions.ts';
import {
  type ProductListScreenChange,
  ProductListScreenChangeKind,
} from '#screens/catalogue/productList/productListScreenState.ts';
import { newServerReading } from '#screens/catalogue/saving/recordReading.ts';
import type { CustomerNotice } from '#screens/catalogue/serverAnswers/failureNotice.ts';
import { ServerAnswerKind } from '#screens/catalogue/serverAnswers/serverAnswer.ts';
import { useLatestValue } from '#screens/kit/conditions/useLatestValue.ts';
import { useRecordReading } from '#screens/kit/saving/useRecordReading.ts';
import type { ProductListServerPort } from '#screens/server/productList/productListServer.ts';
import { STOCK_SORT_REFUSED_NOTICE, sortReplacingRefusedSort } from './refusedStockSort.ts';
import type { ProductListReading } from './useProductListReading.ts';

export const RELOADED_NOTICE_TEXT = '最新の状態にしました';

/** Over the whole list, whatever the seller filters; null until it is known. */
export function useNeedsAttentionCount({
  readNeedsAttentionCount,
}: Pick<ProductListServerPort, 'readNeedsAttentionCount'>): {
  readonly needsAttentionCount: number | null;
  readonly rereadNeedsAttentionCount: () => Promise<void>;
} {
  const reading = useMemo(
    () => newServerReading(readNeedsAttentionCount),
    [readNeedsAttentionCount],
  );
  return {
    needsAttentionCount: useRecordReading(reading).record,
    rereadNeedsAttentionCount: reading.reread,
  };
}

/** The notice stands from the reading that the seller asked for until the next one. */
export function useReloadedNotice({
  listAnswer,
  listReadingNumber,
  reloadProductList,
}: Pick<ProductListReading, 'listAnswer' | 'listReadingNumber' | 'reloadProductList'>): {
  readonly reloadPressed: () => void;
  readonly isReloadedNoticeShown: boolean;
} {
  const [numberAtPress, setNumberAtPress] = useState<number | null>(null);
  useEffect(() => {
    if (listAnswer && listAnswer.kind !== ServerAnswerKind.DONE) setNumberAtPress(null);
  }, [listAnswer]);
  return {
    reloadPressed: useCallback(() => {
      setNumberAtPress(listReadingNumber);
      reloadProductList();
    }, [listReadingNumber, reloadProductList]),
    isReloadedNoticeShown: numberAtPress !== null && listReadingNumber === numberAtPress + 1,
  };
}

/** Goes back to the newest first when the server can't sort by stock, and tells so until another sort is chosen. */
export function useSortReturnedWhenRefused(
  listAnswer: ProductListReading['listAnswer'],
  sort: ProductListSort,
  applyChange: (change: ProductListScreenChange) => void,
): CustomerNotice | null {
  const [returnedSort, setReturnedSort] = useState<ProductListSort | null>(null);
  const latestSort = useLatestValue(sort);
  useEffect(() => {
    const replacingSort = listAnswer && sortReplacingRefusedSort(listAnswer, latestSort.current);
    if (!replacingSort) return;
    setReturnedSort(replacingSort);
    applyChange({ kind: ProductListScreenChangeKind.SORT, sort: replacingSort });
  }, [listAnswer, latestSort, applyChange]);
  useEffect(() => {
    setReturnedSort((returned) => (returned && isSameSort(returned, sort) ? returned : null));
  }, [sort]);
  return returnedSort ? STOCK_SORT_REFUSED_NOTICE : null;
}

function isSameSort(one: ProductListSort, other: ProductListSort): boolean {
  return one.sortField === other.sortField && one.isDescending === other.isDescending;
}
