import { PlatformErrorNumber } from '#executor/platformSessions/errors/platformErrorNumber.ts';
import {
  PlatformResponseMeaning,
  type PlatformTriage,
} from '#executor/platformSessions/triage/platformTriage.ts';
import type { MarketplaceAnswer } from './executorPorts.ts';

export const UNSENT = 'UNSENT';

const MEANING_BY_STATUS: Readonly<Record<number, PlatformResponseMeaning>> = {
  401: PlatformResponseMeaning.AUTHENTICATION,
  403: PlatformResponseMeaning.ACCOUNT_LISTING_LIMIT_REACHED,
  409: PlatformResponseMeaning.DUPLICATE_SUBMISSION_REFUSED,
  412: PlatformResponseMeaning.VERSION_CHANGED,
  429: PlatformResponseMeaning.RATE_LIMITED,
};

/** What an adapter makes of a failed request. */
export function triageOf(answer: MarketplaceAnswer | typeof UNSENT | null): PlatformTriage {
  if (answer === UNSENT) {
    const { number } = PlatformErrorNumber.NO_LONGER_TO_SEND;
    return { ...triageFor(PlatformResponseMeaning.NETWORK), errorNumber: number };
  }
  if (answer === null) return triageFor(PlatformResponseMeaning.NETWORK);
  const { httpStatus } = answer;
  const meaning = MEANING_BY_STATUS[httpStatus];
  return meaning
    ? triageFor(meaning)
    : {
        ...triageFor(PlatformResponseMeaning.UNKNOWN),
        exchangeClue: { endpoint: 'any', httpStatus },
      };
}

export function triageFor(meaning: PlatformResponseMeaning): PlatformTriage {
  const errorNumber = `E-SIMULATION-${meaning}`;
  return { meaning, errorNumber, platformErrorCode: null, platformMessage: null };
}
