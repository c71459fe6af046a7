import type { ContentItem } from '#executor/jobs/shared/pageSyncRecords.ts';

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

/** What the seller has to agree to before the server makes a change. */
export type RequestedConfirmation =
  | {
      readonly kind: RequestedConfirmationKind.PAGE_ENDING;
      readonly endingPages: readonly {
        readonly listingPageId: number;
        readonly listingSwitchId: number;
        readonly platformCode: string;
        readonly handling: EndingPageHandling;
      }[];
    }
  | {
      readonly kind: RequestedConfirmationKind.CODE_CLEARING;
      readonly codeClearingPages: readonly {
        readonly listingPageId: number;
        readonly listingSwitchId: number;
        readonly platformCode: string;
        readonly variationId: number;
        readonly contentItem: ContentItem.SKU_CODE | ContentItem.JAN_CODE;
        readonly clearedCode: string;
      }[];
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
