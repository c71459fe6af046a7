import { useCallback, useEffect, useState } from 'react';
import type { ProductRow } from '#screens/catalogue/productList/productListPage.ts';
import { ServerAnswerKind } from '#screens/catalogue/serverAnswers/serverAnswer.ts';
import { useLatestValue } from '#screens/kit/conditions/useLatestValue.ts';
import { useScreenRereadTrigger } from '#screens/navigation/rereads/screenRereads.ts';
import type { ScreenRereadTriggers } from '#screens/navigation/rereads/screenRereadTriggers.ts';
import { ScreenRereadTriggerKind } from '#shared/windowBridge/screenRereadTrigger.ts';
import { isAnyProductAiGenerating } from '../state/productMarks.ts';
import type { ProductListReading } from './useProductListReading.ts';

export const AI_GENERATION_REREAD_INTERVAL_MILLISECONDS = 10_000;

/** Tells the executor when the list could not be read, so that it triggers once more. */
export function useRereadOnProductListTrigger(
  triggers: ScreenRereadTriggers,
  { listAnswer, listReadingNumber }: Pick<ProductListReading, 'listAnswer' | 'listReadingNumber'>,
  reread: () => void,
): void {
  /** The reading number at the trigger whose reread isn't settled yet. */
  const [watchedNumber, setWatchedNumber] = useState<number | null>(null);
  const latestNumber = useLatestValue(listReadingNumber);
  const rereadAndWatch = useCallback(() => {
    setWatchedNumber(latestNumber.current);
    reread();
  }, [latestNumber, reread]);
  useScreenRereadTrigger(triggers, ScreenRereadTriggerKind.PRODUCT_LIST, rereadAndWatch);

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
