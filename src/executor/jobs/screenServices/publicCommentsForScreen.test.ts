import { expect, test } from 'vitest';
import type { PlatformAdapter } from '#executor/jobs/adapterPorts/platformAdapterPorts.ts';
import { directPlatformWriteJobOf } from '#executor/jobs/queue/directPlatformCallPolicy.ts';
import { PublicCommentsForScreen } from './publicCommentsForScreen.ts';

const requestOf = (deletionId: string) => ({
  platformAccountId: '3',
  page: { externalItemId: 'm1', urlId: null },
  externalCommentId: '12',
  deletionId,
});
const jobOf = (deletionId: string) =>
  directPlatformWriteJobOf('3', `public-comment-deletion:${deletionId}`);

test('a comment is deleted once, in its turn, by a seller who is logged in', async () => {
  const deletedIds: string[] = [];
  const queued = new Set<string>();
  let loggedInAccountIds = ['3'];
  const adapter: Partial<PlatformAdapter> = {
    publicComment: {
      readPublicComments: async () => ({ isSucceeded: true, succeededValue: [] }),
      sendPublicComment: () => Promise.reject(new Error('not asked for')),
      deletePublicComment: async ({ externalCommentId }) => {
        deletedIds.push(externalCommentId);
        return { isSucceeded: true, succeededValue: externalCommentId };
      },
    },
  };
  const comments = new PublicCommentsForScreen({
    accounts: {
      platformCodeOf: () => 'MERCARI',
      listLoggedInAccountIds: () => loggedInAccountIds,
      listLoginBeingCheckedAccountIds: () => [],
    },
    platformAdapters: new Map([['MERCARI', adapter as PlatformAdapter]]),
    jobFailures: { reportUnexpectedJobFailure: () => undefined },
    loginEvidence: { reportLoginEvidence: () => undefined },
    platformFailureTexts: { registerPlatformFailureText: async () => undefined },
    directWrites: {
      addDirectWrite: ({ jobIdentity }) => void queued.add(jobIdentity),
      isDirectWriteQueued: ({ jobIdentity }) => queued.has(jobIdentity),
    },
  });

  expect(comments.requestDeletion(requestOf('a'))).toEqual({ isAccepted: true });
  expect(comments.readDeletionState('a')).toEqual({ kind: 'WAITING' });
  const deletion = comments.deleteWaitingComment(jobOf('a'));
  expect(comments.readDeletionState('a')).toEqual({ kind: 'WAITING' });
  await deletion;
  expect(comments.requestDeletion(requestOf('a'))).toEqual({ isAccepted: true });
  expect(comments.readDeletionState('a')).toEqual({ kind: 'DELETED' });
  expect(comments.ownsWaitingDeletion(jobOf('a'))).toBe(false);
  await expect(comments.deleteWaitingComment(jobOf('a'))).rejects.toThrow('E-JOB-191');
  expect(deletedIds).toEqual(['12']);

  comments.requestDeletion(requestOf('b'));
  queued.clear();
  expect(comments.readDeletionState('b')).toEqual({ kind: 'NOT_STARTED' });
  expect(comments.readDeletionState('c')).toEqual({ kind: 'RESULT_UNKNOWN' });
  loggedInAccountIds = [];
  const refused = { isAccepted: false, refusal: 'LOGIN_REQUIRED' };
  expect(comments.requestDeletion(requestOf('c'))).toEqual(refused);
});
