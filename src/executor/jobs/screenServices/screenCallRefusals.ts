import type { PlatformCallOutcome } from '#executor/jobs/adapterPorts/platformCallOutcome.ts';

/** What a screen's question gave. A refused one never reached the marketplace. */
export type ScreenCallOutcome<Refusal, Value> =
  | { readonly isCalled: false; readonly refusal: Refusal }
  | { readonly isCalled: true; readonly platformCallOutcome: PlatformCallOutcome<Value> };

export enum ListingVariationsReadingRefusal {
  /** The last confirmation didn't name the account. */
  ACCOUNT_NOT_CONFIRMED = 'ACCOUNT_NOT_CONFIRMED',
  VARIATIONS_READING_ABSENT = 'VARIATIONS_READING_ABSENT',
}

export enum PageLookupForScreenRefusal {
  ACCOUNT_NOT_CONFIRMED = 'ACCOUNT_NOT_CONFIRMED',
  PAGE_LOOKUP_ABSENT = 'PAGE_LOOKUP_ABSENT',
}

export enum MarketResearchForScreenRefusal {
  MARKET_RESEARCH_ABSENT = 'MARKET_RESEARCH_ABSENT',
  PLATFORM_NOT_LOGGED_IN = 'PLATFORM_NOT_LOGGED_IN',
  /** Asking again in a moment may do. */
  LOGIN_BEING_CHECKED = 'LOGIN_BEING_CHECKED',
}
