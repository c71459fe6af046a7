import { useCallback, useEffect, useState } from 'react';
import type { ProductRow } from '#screens/catalogue/productList/productListPage.ts';
import { ServerAnswerKind } from '#screens/catalogue/serverAnswers/serverAnswer.ts';
import { useLatestValue } from '#screens/kit/conditions/useLatestValue.ts';
import { useSavingAccounts } from '#screens/kit/saving/useSavingAccounts.ts';
import { useScreenRereadTrigger } from '#screens/navigation/rereads/screenRereads.ts';
import type { ScreenRereadTriggers } from '#screens/navigation/rereads/screenRereadTriggers.ts';
import {
  REREADING_AFTER_FAILURE_MILLISECONDS,
  useRepeatedReread,
} from '#screens/navigation/rereads/useRepeatedReread.ts';
import { ScreenRereadTriggerKind } from '#shared/windowBridge/screenRereadTrigger.ts';
import { isAnyProductAiGenerating } from '../state/productMarks.ts';
import type { ProductListReading } from './useProductListReading.ts';

export const AI_GENERATION_REREAD_INTERVAL_MILLISECONDS = 10_000;
const REREADING_MILLISECONDS = 60_000;

/**
 * A reread that the seller didn't ask for waits for the answer under way. On a slow server it would
 * cancel one reading after the other, and the list would stay as it was for as long as anything happens.
 */
export function useRereadAfterAnswer(
  reread: () => void,
  { isAnswerAwaited }: Pick<ProductListReading, 'isAnswerAwaited'>,
): () => void {
  const [isDue, setIsDue] = useState(false);
  useEffect(() => {
    if (!isDue || isAnswerAwaited) return;
    setIsDue(false);
    reread();
  }, [isDue, isAnswerAwaited, reread]);
  return useCallback(() => setIsDue(true), []);
}

export function useRereadAfterFailure(
  { hasFailed, isAnswerAwaited }: Pick<ProductListReading, 'hasFailed' | 'isAnswerAwaited'>,
  reread: () => void,
): void {
  useEffect(() => {
    if (!hasFailed || isAnswerAwaited) return;
    const timer = setTimeout(reread, REREADING_AFTER_FAILURE_MILLISECONDS);
    return () => clearTimeout(timer);
  }, [hasFailed, isAnswerAwaited, reread]);
}

/** Changes made on the screen before may be saved only after the list was read. */
export function useRereadAfterSaving(reread: () => void): void {
  const accounts = useSavingAccounts();
  useEffect(() => {
    if (accounts.isSaving()) void accounts.flush().then(reread);
  }, [accounts, reread]);
}

/** Where no executor works, nothing tells the list what has sold meanwhile. */
export function useRereadWhileSeen(reread: () => void): void {
  const rereadWhenSeen = useCallback(async () => {
    if (document.visibilityState === 'visible') reread();
  }, [reread]);
  useRepeatedReread(rereadWhenSeen, REREADING_MILLISECONDS);
}

/** Tells the executor when the list could not be read, so that it triggers once more. */
export function useRereadOnProductListTrigger(
  triggers: ScreenRereadTriggers,
  reading: Pick<ProductListReading, 'isAnswerAwaited' | 'listAnswer' | 'listReadingNumber'>,
  reread: () => void,
): void {
  const { listAnswer, listReadingNumber } = reading;
  /** The reading number at the trigger whose reread isn't settled yet. */
  const [watchedNumber, setWatchedNumber] = useState<number | null>(null);
  const latestNumber = useLatestValue(listReadingNumber);
  const rereadAndWatch = useCallback(() => {
    setWatchedNumber(latestNumber.current);
    reread();
  }, [latestNumber, reread]);
  const receiveTrigger = useRereadAfterAnswer(rereadAndWatch, reading);
  useScreenRereadTrigger(triggers, ScreenRereadTriggerKind.PRODUCT_LIST, receiveTrigger);

  const hasFailed = listAnswer !== null && listAnswer.kind !== ServerAnswerKind.DONE;
  useEffect(() => {
    if (watchedNumber === null) return;
    if (hasFailed) triggers.reportRereadNotFinished(ScreenRereadTriggerKind.PRODUCT_LIST);
    else if (listReadingNumber === watchedNumber) return;
    // The next trigger may have come already.
    setWatchedNumber((latest) => (latest === watchedNumber ? null : latest));
  }, [triggers, watchedNumber, hasFailed, listReadingNumber]);
}

/** What the AI writes comes without a trigger. */
export function useRereadWhileAiGenerating(
  products: readonly ProductRow[] | null,
  reread: () => void,
): void {
  useEffect(() => {
    if (!products || !isAnyProductAiGenerating(products)) return;
    const timer = setTimeout(reread, AI_GENERATION_REREAD_INTERVAL_MILLISECONDS);
    return () => clearTimeout(timer);
  }, [products, reread]);
}
