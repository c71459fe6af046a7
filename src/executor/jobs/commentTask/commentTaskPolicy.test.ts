import { expect, test } from 'vitest';
import { PublicCommentSendingOutcomeKind } from '#executor/jobs/adapterPorts/messagePorts.ts';
import { PlatformErrorNumber } from '#executor/platformSessions/errors/platformErrorNumber.ts';
import { PlatformResponseMeaning } from '#executor/platformSessions/triage/platformTriage.ts';
import { decideStepAfterCommentSending, isSentCommentSeenOnPage } from './commentTaskPolicy.ts';

const { NOT_SUCCEEDED_BEFORE_SENDING_REQUEST: BEFORE, SENDING_REQUEST_NOT_SUCCEEDED: SENT } =
  PublicCommentSendingOutcomeKind;
const { AUTHENTICATION, NETWORK, PLATFORM_ERROR, RATE_LIMITED, RESPONSE_CHANGED, UNKNOWN } =
  PlatformResponseMeaning;
const held = PlatformErrorNumber.HELD_FOR_RATE_LIMIT.number;
const lastFailure = { errorNumber: 'E-PLATFORM-001', platformMessage: null };

test.each([
  { kind: BEFORE, meaning: NETWORK, report: { releaseReason: 'TRANSIENT_FAILURE', lastFailure } },
  { kind: BEFORE, meaning: RESPONSE_CHANGED, report: { kind: 'FAILED', lastFailure } },
  { kind: SENT, meaning: AUTHENTICATION, report: { releaseReason: 'LOGGED_OUT' } },
  { kind: SENT, meaning: NETWORK, report: null },
  { kind: SENT, meaning: PLATFORM_ERROR, report: null },
  { kind: SENT, meaning: RATE_LIMITED, report: { kind: 'FAILED' } },
  {
    kind: SENT,
    meaning: RATE_LIMITED,
    errorNumber: held,
    report: { releaseReason: 'TRANSIENT_FAILURE' },
  },
  { kind: SENT, meaning: UNKNOWN, report: { kind: 'FAILED' } },
  { kind: SENT, meaning: UNKNOWN, httpStatus: 500, report: null },
] as const)(
  'after $kind $meaning $httpStatus: $report',
  ({ errorNumber, httpStatus = 400, kind, meaning, report }) => {
    const step = decideStepAfterCommentSending({
      kind,
      responseTriage: {
        meaning,
        errorNumber: errorNumber ?? lastFailure.errorNumber,
        platformErrorCode: null,
        platformMessage: '',
        exchangeClue: { endpoint: 'POST comments', httpStatus },
      },
    });
    expect(step).toMatchObject(
      report ? { kind: 'REPORT', report } : { kind: 'CONFIRM_BY_READING_PAGE_COMMENTS' },
    );
  },
);

test.each([
  { postedAt: '2026-04-01T00:00:05.000Z', isSeen: true },
  { postedAt: '2026-04-01T00:00:04.999Z', isSeen: false },
  { isWrittenBySeller: false, isSeen: false },
  { body: 'ありがとう\n ございます', isSeen: false },
])('a sent comment is the seller’s own, the same, and not older: %j', ({ isSeen, ...comment }) => {
  const onPage = {
    externalCommentId: '1',
    body: 'ありがとう\nございます',
    isWrittenBySeller: true,
    writerName: null,
    isDeletedBySeller: false,
    ...comment,
    postedAt: new Date(comment.postedAt ?? '2026-04-01T00:01:00Z'),
  };
  const claimedAt = new Date('2026-04-01T00:00:05.300Z');
  const sent = { body: 'ありがとう\r\nございます', claimedAt };
  expect(isSentCommentSeenOnPage([onPage], sent)).toBe(isSeen);
});
