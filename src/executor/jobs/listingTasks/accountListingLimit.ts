import { PlatformResponseMeaning } from '#executor/platformSessions/triage/platformTriage.ts';
import {
  type ListingTaskSendingOutcome,
  ListingTaskSendingOutcomeKind,
} from '../shared/listingTaskRecords.ts';
import { isWithin } from '../shared/notedTimes.ts';

/** The marketplace lets an account create only so many listings. */
export type AccountListingLimitState = {
  readonly consecutiveListingLimitCount: number;
  readonly listingCreationHold: {
    readonly heldSince: Date;
    readonly holdMilliseconds: number;
  } | null;
};

export const ACCOUNT_LISTING_LIMIT_STATE_AT_START: AccountListingLimitState = {
  consecutiveListingLimitCount: 0,
  listingCreationHold: null,
};

/** After the first, second, third and each later answer in a row. */
export const LISTING_CREATION_HOLD_MILLISECONDS_AFTER_LISTING_LIMITS: readonly number[] = [
  30, 60, 120, 240,
].map((minutes) => minutes * 60_000);

export function isListingCreationHeld(
  { listingCreationHold }: AccountListingLimitState,
  now: Date,
): boolean {
  if (!listingCreationHold) return false;
  const { heldSince, holdMilliseconds } = listingCreationHold;
  return isWithin(holdMilliseconds, heldSince, now);
}

export function stateAfterListingCreationAnswered(
  state: AccountListingLimitState,
  outcome: ListingTaskSendingOutcome,
  now: Date,
  holdMillisecondsAfterListingLimits = LISTING_CREATION_HOLD_MILLISECONDS_AFTER_LISTING_LIMITS,
): AccountListingLimitState {
  if (outcome.kind === ListingTaskSendingOutcomeKind.LISTING_CREATED) {
    return ACCOUNT_LISTING_LIMIT_STATE_AT_START;
  }
  const isLimitReached =
    'responseTriage' in outcome &&
    outcome.responseTriage.meaning === PlatformResponseMeaning.ACCOUNT_LISTING_LIMIT_REACHED;
  if (!isLimitReached) return state;
  const count = state.consecutiveListingLimitCount + 1;
  const holdMilliseconds =
    holdMillisecondsAfterListingLimits[count - 1] ?? holdMillisecondsAfterListingLimits.at(-1) ?? 0;
  return {
    consecutiveListingLimitCount: count,
    listingCreationHold: { heldSince: now, holdMilliseconds },
  };
}
