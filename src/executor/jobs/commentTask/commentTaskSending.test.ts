import { beforeEach, expect, test } from 'vitest';
import {
  type PublicComment,
  type PublicCommentPort,
  PublicCommentSendingOutcomeKind,
} from '#executor/jobs/adapterPorts/messagePorts.ts';
import type { PlatformAdapter } from '#executor/jobs/adapterPorts/platformAdapterPorts.ts';
import { PerhapsDoneTasks } from '#executor/jobs/claimedTasks/perhapsDoneTasks.ts';
import { JobKind } from '#executor/jobs/queue/jobKinds.ts';
import { PcClock } from '#executor/jobs/shared/pcClock.ts';
import { PlatformErrorNumber } from '#executor/platformSessions/errors/platformErrorNumber.ts';
import { PlatformResponseMeaning } from '#executor/platformSessions/triage/platformTriage.ts';
import { newMemoryStorage } from '#local/memoryStorage.ts';
import { LocalStorageDeviceStorage } from '#shared/deviceStorage/localStorageDeviceStorage.ts';
import { TaskClaimAnswerKind } from '../shared/claimedTaskPolicy.ts';
import { TaskKind, taskSendingJobOf } from '../shared/taskSendingJobs.ts';
import { CommentTaskPurpose, type CommentTaskReport } from './commentTaskPolicy.ts';
import { CommentTaskSending } from './commentTaskSending.ts';

const MINUTE = 60_000;
const job = taskSendingJobOf('3', JobKind.COMMENT_TASKS);
const networkFailure = {
  meaning: PlatformResponseMeaning.NETWORK,
  errorNumber: 'E-PLATFORM-002',
  platformErrorCode: null,
  platformMessage: null,
};

let now: number;
let comments: PublicComment[];
let reports: CommentTaskReport[];
let postCount: number;
let waits: number[];
let storage: Storage;
let world: {
  isStorageFull?: boolean;
  isAnswerLost?: boolean;
  isCommentShown?: boolean;
  sleepMilliseconds?: number;
};

beforeEach(() => {
  now = Date.parse('2026-04-01T00:00:00Z');
  comments = [];
  reports = [];
  postCount = 0;
  waits = [];
  storage = newMemoryStorage();
  world = { isCommentShown: true };
});

const publicComment: PublicCommentPort = {
  readPublicComments: async () => ({ isSucceeded: true, succeededValue: comments }),
  sendPublicComment: async ({ body, isStillToSend }) => {
    now += world.sleepMilliseconds ?? 0;
    if (!(await isStillToSend?.())) {
      const { number: errorNumber } = PlatformErrorNumber.NO_LONGER_TO_SEND;
      return {
        kind: PublicCommentSendingOutcomeKind.SENDING_REQUEST_NOT_SUCCEEDED,
        responseTriage: { ...networkFailure, errorNumber },
      };
    }
    postCount += 1;
    if (world.isCommentShown) {
      comments.push({
        externalCommentId: String(postCount),
        body,
        isWrittenBySeller: true,
        postedAt: new Date(now),
        writerName: null,
        isDeletedBySeller: false,
      });
    }
    return world.isAnswerLost
      ? {
          kind: PublicCommentSendingOutcomeKind.SENDING_REQUEST_NOT_SUCCEEDED,
          responseTriage: networkFailure,
        }
      : { kind: PublicCommentSendingOutcomeKind.COMMENT_SENT, externalCommentId: '1' };
  },
  deletePublicComment: async () => ({ isSucceeded: true, succeededValue: '' }),
};

/** Each one is a start of the executor on the same PC. */
function newSending({
  isReportDelivered = true,
  purpose = CommentTaskPurpose.SEND,
  serverAheadMilliseconds = 0,
} = {}) {
  const texts: Pick<Storage, 'getItem' | 'setItem' | 'removeItem'> = {
    getItem: (name) => storage.getItem(name),
    removeItem: (name) => storage.removeItem(name),
    setItem: (name, text) => {
      if (world.isStorageFull) throw new Error('full');
      storage.setItem(name, text);
    },
  };
  return new CommentTaskSending({
    clock: new PcClock({ clock: () => now, uptime: () => now }),
    delayTimer: {
      runAfter: (milliseconds) => {
        waits.push(milliseconds);
        return () => undefined;
      },
    },
    accounts: {
      platformCodeOf: () => 'MERCARI',
      listLoggedInAccountIds: () => ['3'],
      listLoginBeingCheckedAccountIds: () => [],
    },
    platformAdapters: new Map([
      ['MERCARI', { publicComment } as Partial<PlatformAdapter> as PlatformAdapter],
    ]),
    loginEvidence: { reportLoginEvidence: () => undefined },
    jobFailures: {
      reportUnexpectedJobFailure: (failure) => {
        throw failure;
      },
    },
    claimRefusals: { reportTaskClaimRefused: () => undefined },
    perhapsDoneTasks: new PerhapsDoneTasks(new LocalStorageDeviceStorage(texts)),
    commentTaskJobQueue: { isJobWaitingOrInProgress: () => false, addQueuedJobs: () => undefined },
    commentTaskServer: {
      renewLease: async () => ({ isDelivered: false }),
      claimCommentTask: async (platformAccountId) => ({
        kind: TaskClaimAnswerKind.CLAIMED,
        claimedTasks: [
          {
            claimedTask: {
              taskKind: TaskKind.COMMENT_TASK,
              taskId: '7',
              platformAccountId,
              claimId: 'c',
              leaseDurationSeconds: 300,
              leaseRequestSentAt: new Date(now),
              hasCalledPlatform: false,
              isLeaseRenewalRefused: false,
            },
            purpose,
            claimedAt: new Date(now + serverAheadMilliseconds),
            commentToSend: {
              page: { externalItemId: 'm1', urlId: null },
              body: 'お値下げしました',
            },
          },
        ],
      }),
      reportCommentTaskResult: async (_claimed, report) => {
        reports.push(report);
        return isReportDelivered ? { isDelivered: true, isSkipped: false } : { isDelivered: false };
      },
    },
  });
}

const kindsReported = () => reports.map(({ kind }) => kind);

test('a comment whose report got lost is found on the page, not posted again', async () => {
  await newSending({ isReportDelivered: false }).sendCommentTaskOf(job);
  now += 5 * MINUTE;
  await newSending().sendCommentTaskOf(job);
  expect(kindsReported()).toEqual(['SENT', 'SENT']);
  expect(postCount).toBe(1);
});

test('a comment that may still appear is posted again only after ten minutes', async () => {
  world = { isAnswerLost: true, isCommentShown: false };
  await newSending().sendCommentTaskOf(job);
  now += 9 * MINUTE;
  await newSending({ purpose: CommentTaskPurpose.CONFIRM }).sendCommentTaskOf(job);
  await newSending().sendCommentTaskOf(job);
  expect(kindsReported()).toEqual(['RESULT_UNCERTAIN', 'RESULT_UNCERTAIN', 'RESULT_UNCERTAIN']);
  expect(postCount).toBe(1);

  now += MINUTE;
  world = { isCommentShown: true };
  await newSending().sendCommentTaskOf(job);
  expect(kindsReported().at(-1)).toBe('SENT');
  expect(postCount).toBe(2);
});

test('what another PC has sent since may still appear, however old this PC’s own note is', async () => {
  world = { isAnswerLost: true, isCommentShown: false };
  await newSending().sendCommentTaskOf(job);
  now += 11 * MINUTE; // the claim to confirm is that old
  await newSending({ purpose: CommentTaskPurpose.CONFIRM }).sendCommentTaskOf(job);
  expect(kindsReported()).toEqual(['RESULT_UNCERTAIN', 'RESULT_UNCERTAIN']);
});

test('what was claimed a moment ago may still appear, also by a clock that is a little behind', async () => {
  const { CONFIRM } = CommentTaskPurpose;
  const sending = newSending({ purpose: CONFIRM, serverAheadMilliseconds: 500 });
  now += 11 * MINUTE;
  await sending.sendCommentTaskOf(job);
  expect(kindsReported()).toEqual(['RESULT_UNCERTAIN']);
});

test('nothing is posted that could not be noted before', async () => {
  world = { isStorageFull: true };
  await newSending().sendCommentTaskOf(job);
  expect(reports).toMatchObject([
    { kind: 'FAILED_BEFORE_SENDING', releaseReason: 'TRANSIENT_FAILURE' },
  ]);
  expect(postCount).toBe(0);
});

test('a comment whose turn comes after its lease, since the PC slept, is left to others', async () => {
  world = { sleepMilliseconds: 6 * MINUTE };
  await newSending().sendCommentTaskOf(job);
  expect(kindsReported()).toEqual(['FAILED_BEFORE_SENDING']);
  expect(postCount).toBe(0);
});

test('an account’s comments go out at least three seconds apart', async () => {
  const sending = newSending();
  await sending.sendCommentTaskOf(job);
  now += 1000;
  await sending.sendCommentTaskOf(job);
  expect(reports).toHaveLength(1);
  expect(waits).toEqual([3000, 2000]);
});
