import * as z from 'zod/mini';
import { ContentItem } from '#executor/jobs/shared/pageSyncRecords.ts';
import { type RecordOf, record } from '#shared/serverClient/serverRecords.ts';

/** What a change does to a listing page that it makes unsellable. */
export enum EndingPageHandling {
  END = 'END',
  /** The page stays. */
  SOLD_OUT = 'SOLD_OUT',
}

export enum RequestedConfirmationKind {
  PAGE_ENDING = 'PAGE_ENDING',
  CODE_CLEARING = 'CODE_CLEARING',
}

const PAGE = { listingPageId: z.int(), listingSwitchId: z.int(), platformCode: z.string() };
export const endingPage = record({ ...PAGE, handling: z.enum(EndingPageHandling) });

const { JAN_CODE, SKU_CODE } = ContentItem;
export const codeClearingPage = record({
  ...PAGE,
  variationId: z.int(),
  contentItem: z.enum({ JAN_CODE, SKU_CODE }),
  clearedCode: z.string(),
});

/** What the seller has to agree to before the server makes a change. */
export type RequestedConfirmation =
  | {
      readonly kind: RequestedConfirmationKind.PAGE_ENDING;
      readonly endingPages: readonly RecordOf<typeof endingPage>[];
    }
  | {
      readonly kind: RequestedConfirmationKind.CODE_CLEARING;
      readonly codeClearingPages: readonly RecordOf<typeof codeClearingPage>[];
    };

export enum CountConfirmationStage {
  NOT_CONFIRMED = 'NOT_CONFIRMED',
  /** The seller confirmed a count, and the server now counts differently. */
  COUNT_CHANGED = 'COUNT_CHANGED',
}

/** How many pages or waiting sendings a change would delete or cancel. */
export type RequestedCountConfirmation = {
  readonly stage: CountConfirmationStage;
  readonly count: number;
};

export function hasPagesToConfirm(confirmation: RequestedConfirmation): boolean {
  switch (confirmation.kind) {
    case RequestedConfirmationKind.PAGE_ENDING:
      return confirmation.endingPages.length > 0;
    case RequestedConfirmationKind.CODE_CLEARING:
      return confirmation.codeClearingPages.length > 0;
  }
}
