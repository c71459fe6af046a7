import { PlatformErrorNumber } from '#executor/platformSessions/errors/platformErrorNumber.ts';
import type { ExchangeClue } from './exchangeClue.ts';

export enum PlatformResponseMeaning {
  ALREADY_GONE = 'ALREADY_GONE',
  CONTENT_REJECTED = 'CONTENT_REJECTED',
  AUTHENTICATION = 'AUTHENTICATION',
  ALREADY_SOLD = 'ALREADY_SOLD',
  RATE_LIMITED = 'RATE_LIMITED',
  PLATFORM_ERROR = 'PLATFORM_ERROR',
  RESPONSE_CHANGED = 'RESPONSE_CHANGED',
  NETWORK = 'NETWORK',
  WARNING = 'WARNING',
  VERSION_CHANGED = 'VERSION_CHANGED',
  DUPLICATE_SUBMISSION_REFUSED = 'DUPLICATE_SUBMISSION_REFUSED',
  LISTING_STATE_CHANGED = 'LISTING_STATE_CHANGED',
  ACCOUNT_LISTING_LIMIT_REACHED = 'ACCOUNT_LISTING_LIMIT_REACHED',
  UNKNOWN = 'UNKNOWN',
}

/** What a marketplace's answer that was no success means. */
export type PlatformTriage = {
  readonly meaning: PlatformResponseMeaning;
  readonly errorNumber: string;
  readonly platformErrorCode: string | null;
  /** The marketplace's own words, without personal values. */
  readonly platformMessage: string | null;
  /** For answers that nobody foresaw. */
  readonly exchangeClue?: ExchangeClue;
};

/** The request was held back and never reached the marketplace. */
export function isTriageOfUnsentRequest({
  errorNumber,
}: Pick<PlatformTriage, 'errorNumber'>): boolean {
  const { HELD_FOR_RATE_LIMIT, NO_LONGER_TO_SEND } = PlatformErrorNumber;
  return errorNumber === HELD_FOR_RATE_LIMIT.number || errorNumber === NO_LONGER_TO_SEND.number;
}

/** The marketplace broke down over the request, and may have done what was asked all the same. */
export function isBreakdown({ exchangeClue, meaning }: PlatformTriage): boolean {
  const { PLATFORM_ERROR, UNKNOWN } = PlatformResponseMeaning;
  return (
    meaning === PLATFORM_ERROR || (meaning === UNKNOWN && (exchangeClue?.httpStatus ?? 0) >= 500)
  );
}

/**
 * The marketplace is out of reach, whatever was asked: silent, down, or in need of a rest. Any other breakdown
 * may come from the one thing that was asked, while buyers go on buying the rest.
 */
export function isOutOfReach({ exchangeClue, meaning }: PlatformTriage): boolean {
  const { NETWORK, RATE_LIMITED, UNKNOWN } = PlatformResponseMeaning;
  const isDown = meaning === UNKNOWN && [502, 503, 504].includes(exchangeClue?.httpStatus ?? 0);
  return isDown || meaning === NETWORK || meaning === RATE_LIMITED;
}
