import { NoticeBandTone } from '#screens/catalogue/bands/noticeBandPolicy.ts';
import {
  type DuplicateProductPair,
  shownDuplicateProductPairsOf,
} from '#screens/catalogue/productList/duplicateProductPair.ts';
import type { CustomerNotice } from '#screens/catalogue/serverAnswers/failureNotice.ts';
import { ServerAnswerKind } from '#screens/catalogue/serverAnswers/serverAnswer.ts';
import { DuplicateProductPairScreenErrorNumber, noticeOfEntry } from '../state/errors.ts';
import type { DuplicateProductPairsPorts } from './duplicateProductPairsPorts.ts';

export enum DuplicateProductPairsReadingKind {
  READING = 'READING',
  READ = 'READ',
  FAILED = 'FAILED',
}

export type FinishedPairsReading =
  | {
      readonly kind: DuplicateProductPairsReadingKind.READ;
      readonly pairs: readonly DuplicateProductPair[];
    }
  | { readonly kind: DuplicateProductPairsReadingKind.FAILED };

export type DuplicateProductPairsReading =
  FinishedPairsReading | { readonly kind: DuplicateProductPairsReadingKind.READING };

export enum DuplicateProductPairsEntranceKind {
  PAIRS_TO_CHECK = 'PAIRS_TO_CHECK',
  ONLY_HIDDEN_PAIRS = 'ONLY_HIDDEN_PAIRS',
  NOT_READ = 'NOT_READ',
}

/** What leads the seller to the pairs. */
export type DuplicateProductPairsEntrance = {
  readonly kind: DuplicateProductPairsEntranceKind;
  readonly text: string;
  readonly actionLabel: string;
  readonly notice: CustomerNotice | null;
};

export const DUPLICATE_PAIRS_ENTRANCE_TONES: Readonly<
  Record<DuplicateProductPairsEntranceKind, NoticeBandTone>
> = {
  [DuplicateProductPairsEntranceKind.PAIRS_TO_CHECK]: NoticeBandTone.ATTENTION,
  [DuplicateProductPairsEntranceKind.ONLY_HIDDEN_PAIRS]: NoticeBandTone.PLAIN,
  [DuplicateProductPairsEntranceKind.NOT_READ]: NoticeBandTone.DANGER,
};

export const NOT_READ_NOTICE = noticeOfEntry(
  DuplicateProductPairScreenErrorNumber.DUPLICATE_PRODUCT_PAIRS_NOT_READ,
);
export const RETRY_ACTION_LABEL = 'もう一度';
const CHECK_ACTION_LABEL = '確かめる';

/** All pages, or none: a part of the pairs would read as all of them. */
export async function readEveryDuplicateProductPair({
  readDuplicateProductPairs,
}: DuplicateProductPairsPorts['readingPort']): Promise<FinishedPairsReading> {
  const pairs: DuplicateProductPair[] = [];
  let afterProductId: number | null = null;
  do {
    const answer: Awaited<ReturnType<typeof readDuplicateProductPairs>> =
      await readDuplicateProductPairs(afterProductId);
    if (answer.kind !== ServerAnswerKind.DONE) {
      return { kind: DuplicateProductPairsReadingKind.FAILED };
    }
    pairs.push(...answer.doneBody.pairs);
    afterProductId = answer.doneBody.nextAfterProductId;
  } while (afterProductId !== null);
  return { kind: DuplicateProductPairsReadingKind.READ, pairs };
}

/** Null when there is nothing to lead to. */
export function duplicateProductPairsEntranceOf(
  reading: DuplicateProductPairsReading,
  hiddenIdentities: ReadonlySet<string>,
): DuplicateProductPairsEntrance | null {
  switch (reading.kind) {
    case DuplicateProductPairsReadingKind.READING:
      return null;
    case DuplicateProductPairsReadingKind.FAILED:
      return {
        kind: DuplicateProductPairsEntranceKind.NOT_READ,
        text: NOT_READ_NOTICE.text,
        actionLabel: RETRY_ACTION_LABEL,
        notice: NOT_READ_NOTICE,
      };
    case DuplicateProductPairsReadingKind.READ: {
      const { pairs } = reading;
      if (pairs.length === 0) return null;
      const shownCount = shownDuplicateProductPairsOf(pairs, hiddenIdentities).length;
      const common = { actionLabel: CHECK_ACTION_LABEL, notice: null };
      return shownCount > 0
        ? {
            ...common,
            kind: DuplicateProductPairsEntranceKind.PAIRS_TO_CHECK,
            text: `同じ品物かもしれない商品が ${shownCount} 組あります`,
          }
        : {
            ...common,
            kind: DuplicateProductPairsEntranceKind.ONLY_HIDDEN_PAIRS,
            text: `出さない組が ${pairs.length} 組あります`,
          };
    }
  }
}
