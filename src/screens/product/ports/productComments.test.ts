import { expect, test, vi } from 'vitest';
import { ServerAnswerKind } from '#screens/catalogue/serverAnswers/serverAnswer.ts';
import { ServerProductCommentReplyPort } from './productCommentReplyServerPort.ts';
import { ExecutorProductCommentsPort } from './productCommentsExecutorPort.ts';

const page = { platformAccountId: 1, externalItemId: 'm1' };
const REQUEST = {
  productId: 7,
  commentBody: 'はい',
  creatingRequestId: 'c1',
  platformsForNaming: [{ platformCode: 'MERCARI', platformName: 'メルカリ', displayOrder: 1 }],
};
const STARTED = { kind: ServerAnswerKind.DONE, doneBody: { bulkOperationId: 4 } } as const;
const PLAN = {
  items: [],
  productsWaitingInOtherBulkOperation: [],
  exceededCommentLimits: [
    { platformCode: 'MERCARI', maxCommentLength: 100, commentBodyLength: 101 },
  ],
  applicableItemCount: 0,
  targetPageCount: 0,
  targetPlatformCodes: [],
};

type ReplyPorts = ConstructorParameters<typeof ServerProductCommentReplyPort>[0];
type StartAnswer = Awaited<ReturnType<ReplyPorts['commentSending']['startCommentSending']>>;

/** Reads these states one after the other, the last one for ever. */
function replySent(states: readonly string[], start: StartAnswer = STARTED) {
  const waitBeforeRereading = vi.fn(async () => {});
  const readStates = [...states];
  const port = new ServerProductCommentReplyPort({
    commentSending: { startCommentSending: async () => start },
    bulkOperationItems: {
      readBulkOperationItems: async () => {
        const state = (readStates.length > 1 ? readStates.shift() : readStates[0]) ?? '';
        const item = {
          bulkOperationItemId: '1',
          productId: 7,
          targetName: '',
          state,
          worstOutcome: state,
          worstOutcomeReason: state === 'DECLINED' ? 'NO_LISTED_VARIATION_ON_PAGE' : null,
          errorNumber: state === 'DECLINED' ? 'E-BULK-001' : null,
        };
        return { kind: ServerAnswerKind.DONE, doneBody: { items: [item] } };
      },
    },
    replyRereading: { waitBeforeRereading },
  });
  return { outcome: port.sendReply(REQUEST), waitBeforeRereading };
}

test.each([
  { states: ['PENDING', 'AWAITING_RESULT', 'SUCCEEDED'], expected: { kind: 'SENT' }, waits: 2 },
  {
    states: ['PENDING'],
    expected: { kind: 'STILL_WAITING', notice: { errorNumber: 'E-SCREEN-863' } },
    waits: 99,
  },
  {
    states: ['UNCERTAIN'],
    expected: {
      kind: 'NOT_SENT',
      notice: { errorNumber: 'E-SCREEN-864' },
      shouldRereadComments: true,
    },
    waits: 0,
  },
  {
    states: ['DECLINED'],
    expected: {
      kind: 'NOT_SENT',
      notice: { errorNumber: 'E-BULK-001' },
      shouldRereadComments: false,
    },
    waits: 0,
  },
  {
    states: ['SOMETHING_NEW'],
    expected: { kind: 'NOT_SENT', notice: { errorNumber: 'E-SCREEN-868' } },
    waits: 0,
  },
])('a reply whose item is $states', async ({ states, expected, waits }) => {
  const { outcome, waitBeforeRereading } = replySent(states);
  expect(await outcome).toMatchObject(expected);
  expect(waitBeforeRereading).toHaveBeenCalledTimes(waits);
});

test.each([
  {
    start: { kind: ServerAnswerKind.NOT_REACHED } as const,
    expected: { canSendAgain: true, exceededLimitLines: [] },
  },
  {
    start: {
      kind: ServerAnswerKind.REFUSED,
      refusalReason: 'COMMENT_BODY_TOO_LONG',
      errorNumber: 'E-BULK-002',
      commentSendingPlan: PLAN,
    } as const,
    expected: {
      canSendAgain: false,
      exceededLimitLines: ['メルカリは 100 文字までです（今 101 文字）。'],
    },
  },
])('a reply that did not start, as $start.kind', async ({ start, expected }) => {
  expect(await replySent([], start).outcome).toMatchObject({ kind: 'NOT_STARTED', ...expected });
});

/** An executor that answers each request with the next of these fields, the last one for ever. */
function commentsPortAnswering(fields: readonly object[]) {
  const waitBeforeRereading = vi.fn(async () => {});
  const sentKinds: unknown[] = [];
  const port = new ExecutorProductCommentsPort({
    requestSending: {
      sendExecutorRequest: async (request) => {
        const { requestKind } = request as { requestKind: unknown };
        const answer = fields[Math.min(sentKinds.length, fields.length - 1)];
        sentKinds.push(requestKind);
        return { isRelayed: true, executorAnswer: { isAnswered: true, requestKind, ...answer } };
      },
    },
    deletionStateRereading: { waitBeforeRereading },
  });
  return { port, sentKinds, waitBeforeRereading };
}

const accepted = { publicCommentDeletion: { isAccepted: true } };
const state = (kind: string, errorNumber: string | null = null) => ({
  publicCommentDeletionState: { kind, errorNumber, platformMessage: null },
});

test.each([
  {
    answers: [accepted, state('WAITING'), state('DELETED')],
    expected: { kind: 'DELETED' },
    sent: 3,
  },
  {
    answers: [
      {
        publicCommentDeletion: {
          isAccepted: false,
          refusal: 'LOGIN_REQUIRED',
          errorNumber: 'E-ASSEMBLY-133',
        },
      },
    ],
    expected: { kind: 'NOT_DELETED', failureNotice: { errorNumber: 'E-ASSEMBLY-133' } },
    sent: 1,
  },
  {
    answers: [accepted, state('NOT_DELETED', 'E-ADAPTER-101')],
    expected: {
      kind: 'NOT_DELETED',
      failureNotice: {
        text: expect.stringContaining('エラー番号（E-ADAPTER-101）'),
        errorNumber: 'E-ADAPTER-101',
      },
    },
    sent: 2,
  },
  {
    answers: [accepted, state('NOT_STARTED')],
    expected: { kind: 'NOT_DELETED', failureNotice: { errorNumber: 'E-SCREEN-766' } },
    sent: 2,
  },
  {
    answers: [accepted, state('WAITING')],
    expected: { kind: 'RESULT_UNKNOWN', failureNotice: { errorNumber: 'E-SCREEN-867' } },
    sent: 151,
  },
])('a deletion that ends as $expected.kind after $sent requests', async (row) => {
  const { port, sentKinds, waitBeforeRereading } = commentsPortAnswering(row.answers);
  expect(await port.deletePublicComment(page, '5', 'd1')).toMatchObject(row.expected);
  expect(sentKinds).toHaveLength(row.sent);
  expect(waitBeforeRereading).toHaveBeenCalledTimes(Math.max(row.sent - 2, 0));
});

test.each([
  {
    notReadReason: 'ACCOUNT_NOT_CONFIRMED',
    errorNumber: 'E-ASSEMBLY-131',
    text: expect.not.stringContaining('E-ASSEMBLY-131'),
  },
  {
    notReadReason: 'PLATFORM_CALL_NOT_SUCCEEDED',
    errorNumber: 'E-ADAPTER-101',
    text: expect.stringMatching(/^フリマからコメントを読み込めませんでした。.*（E-ADAPTER-101）/),
  },
])('comments that were not read: $notReadReason', async ({ text, ...answer }) => {
  const { port } = commentsPortAnswering([
    {
      publicComments: { isRead: false, platformMessage: 'the words of the marketplace', ...answer },
    },
  ]);
  expect(await port.readPublicComments(page)).toEqual({
    isRead: false,
    failureNotice: { text, errorNumber: answer.errorNumber },
  });
});
