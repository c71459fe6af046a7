import { expect, test } from 'vitest';
import { PlatformErrorNumber } from '#executor/platformSessions/errors/platformErrorNumber.ts';
import {
  PlatformResponseMeaning,
  type PlatformTriage,
} from '#executor/platformSessions/triage/platformTriage.ts';
import {
  type CreationRequestSendingHistory,
  CreationRequestSendingHistoryKind,
  type ListingTaskSendingOutcome,
  ListingTaskSendingOutcomeKind,
  type ReceivedWarning,
} from '../shared/listingTaskRecords.ts';
import {
  type ActionAfterListingTaskSending,
  decideActionAfterListingTaskSending,
  decideStepBeforeCreationRequest,
  type ListingTaskSendingContext,
} from './listingTaskSendingPolicy.ts';

const serverNow = new Date('2026-04-01T12:00:00Z');
const minutesBefore = (minutes: number): Date => new Date(serverNow.getTime() - minutes * 60_000);
const sentBefore = (
  minutes: number,
  minutesByOwnClock = minutes,
): CreationRequestSendingHistory => ({
  kind: CreationRequestSendingHistoryKind.SENT,
  firstSentAt: minutesBefore(minutesByOwnClock),
  lastSentAt: minutesBefore(minutesByOwnClock),
  sentTitle: 'コート',
  firstClaimedAt: minutesBefore(minutes),
  sentImageReferences: [],
  refusedAsOwnSubmissionAt: null,
});
const notSent = { kind: CreationRequestSendingHistoryKind.NOT_SENT } as const;
const unknown = { kind: CreationRequestSendingHistoryKind.UNKNOWN_WHETHER_SENT } as const;

test.each([
  { name: 'never sent', history: notSent, step: 'SEND_CREATION_REQUEST' },
  { name: 'never sent from here, taken over', history: notSent, tookOver: true, step: 'SEARCH' },
  { name: 'unreadable', history: unknown, step: 'UNCERTAIN' },
  { name: 'token kept, in its window', history: sentBefore(30), step: 'SEND_CREATION_REQUEST' },
  { name: 'token kept, taken over', history: sentBefore(30), tookOver: true, step: 'SEARCH' },
  { name: 'token kept, past its window', history: sentBefore(31), step: 'SEARCH' },
  { name: 'past its window, clock set back', history: sentBefore(45, 25), step: 'SEARCH' },
  { name: "server's time not known", history: sentBefore(1), isTimeKnown: false, step: 'SEARCH' },
  { name: 'token of the claim', history: sentBefore(0), isKept: false, step: 'SEARCH' },
  { name: 'listed, not reported', history: sentBefore(0), isInOutbox: true, step: 'LISTED' },
])(
  'before sending: $name',
  ({ history, isInOutbox, isKept = true, isTimeKnown = true, step, tookOver }) => {
    const decided = decideStepBeforeCreationRequest({
      listingInOutbox: isInOutbox ? { externalItemId: 'm1', urlId: null } : null,
      sendingHistory: history,
      tookOverAt: tookOver ? minutesBefore(60) : null,
      serverNow: isTimeKnown ? serverNow : null,
      confirmedRefusalWindowMilliseconds: 30 * 60_000,
      isSubmissionTokenKeptAcrossClaims: isKept,
    });
    expect('report' in decided ? decided.report.kind : decided.kind).toMatch(step);
  },
);

const {
  ACCOUNT_LISTING_LIMIT_REACHED,
  AUTHENTICATION,
  CONTENT_REJECTED,
  DUPLICATE_SUBMISSION_REFUSED,
  NETWORK,
  RATE_LIMITED,
  UNKNOWN,
  WARNING,
} = PlatformResponseMeaning;
const triageOf = (
  meaning: PlatformResponseMeaning,
  errorNumber = 'E-PLATFORM-900',
): PlatformTriage => ({ meaning, errorNumber, platformErrorCode: null, platformMessage: '理由' });
const refused = (
  triage: PlatformTriage,
  flags: { isResent?: boolean; isAccepting?: boolean; warning?: ReceivedWarning } = {},
): ListingTaskSendingOutcome => ({
  kind: ListingTaskSendingOutcomeKind.CREATION_REQUEST_NOT_SUCCEEDED,
  responseTriage: triage,
  receivedWarning: flags.warning ?? null,
  isSentAcceptingWarning: flags.isAccepting ?? false,
  isResentWithSameSubmissionToken: flags.isResent ?? false,
});
const photosRefused: ListingTaskSendingOutcome = {
  kind: ListingTaskSendingOutcomeKind.NOT_SUCCEEDED_BEFORE_CREATION_REQUEST,
  responseTriage: triageOf(UNKNOWN),
};
const context: ListingTaskSendingContext = {
  isWarningAccepted: false,
  isUnattendedListing: true,
  shouldAcceptPlatformWarnings: false,
  consentedWarningKindCode: '911',
  isLeaseLost: false,
  hasDuplicateSubmissionRefusal: true,
  isEarlierSendingOpen: false,
  isContentJudged: true,
};
const warningOf = (consentableWarningKindCode: string | null): ReceivedWarning => ({
  content: {},
  isDuplicateListingWarning: false,
  consentableWarningKindCode,
});
const shortOf = (action: ActionAfterListingTaskSending): string =>
  'report' in action ? action.report.kind : action.kind;

const held = triageOf(RATE_LIMITED, PlatformErrorNumber.HELD_FOR_RATE_LIMIT.number);
const lost = { isLeaseLost: true };
const open = { isEarlierSendingOpen: true };
const withoutToken = { hasDuplicateSubmissionRefusal: false };
const warning = triageOf(WARNING);

test.each<[string, ListingTaskSendingOutcome, Partial<ListingTaskSendingContext>, string]>([
  ['no answer', refused(triageOf(NETWORK)), {}, 'RESEND_WITH_SAME_SUBMISSION_TOKEN'],
  ['no answer twice', refused(triageOf(NETWORK), { isResent: true }), {}, 'WAIT_IN_HAND'],
  ['no answer, lease lost', refused(triageOf(NETWORK)), lost, 'UNCERTAIN'],
  ['no answer without a token', refused(triageOf(NETWORK)), withoutToken, 'UNCERTAIN'],
  ['held back by the pacing', refused(held), withoutToken, 'RELEASED'],
  ['held back, sent before', refused(held), open, 'WAIT_IN_HAND'],
  ['too many requests', refused(triageOf(RATE_LIMITED)), {}, 'RELEASED'],
  ['photos refused', photosRefused, {}, 'FAILED'],
  ['a breakdown over the photos', photosRefused, { isContentJudged: false }, 'RELEASED'],
  ['logged out', refused(triageOf(AUTHENTICATION)), {}, 'RELEASED'],
  ['content refused', refused(triageOf(CONTENT_REJECTED)), {}, 'FAILED'],
  ['content refused, sent before', refused(triageOf(CONTENT_REJECTED)), open, 'WAIT_IN_HAND'],
  [
    'content refused, sent before, lost',
    refused(triageOf(CONTENT_REJECTED)),
    { ...open, ...lost },
    'UNCERTAIN',
  ],
  ['limit reached', refused(triageOf(ACCOUNT_LISTING_LIMIT_REACHED)), {}, 'FAILED'],
  [
    'duplicate',
    refused(triageOf(DUPLICATE_SUBMISSION_REFUSED)),
    {},
    'SEARCH_OWN_LISTINGS_FOR_LISTING_REFUSED_AS_DUPLICATE',
  ],
  ['duplicate, lease lost', refused(triageOf(DUPLICATE_SUBMISSION_REFUSED)), lost, 'UNCERTAIN'],
  [
    'consented warning',
    refused(warning, { warning: warningOf('911') }),
    {},
    'RESEND_ACCEPTING_WARNING',
  ],
  ['another warning', refused(warning, { warning: warningOf('892') }), {}, 'WARNING_HELD'],
  [
    'a warning again',
    refused(warning, { warning: warningOf('911'), isAccepting: true }),
    {},
    'FAILED',
  ],
])('after sending: %s', (_name, outcome, changes, expected) => {
  expect(shortOf(decideActionAfterListingTaskSending(outcome, { ...context, ...changes }))).toBe(
    expected,
  );
});

test('a warning and its triage belong together', () => {
  expect(() => decideActionAfterListingTaskSending(refused(warning), context)).toThrow('E-JOB-402');
});

test('what was held back and never tried tells of no failure', () => {
  expect(decideActionAfterListingTaskSending(refused(held), context)).toMatchObject({
    report: { release: { lastFailure: null } },
  });
});
