import type {
  CommentedPage,
  PublicComment,
  PublicCommentPort,
} from '#executor/jobs/adapterPorts/messagePorts.ts';
import { PublicCommentScreenJobErrorNumber } from '#executor/jobs/commentTask/commentTaskErrorNumber.ts';
import type { JobPorts } from '#executor/jobs/ports/jobPorts.ts';
import {
  type PlatformFailureTextsPort,
  reportScreenPlatformCallFailure,
  reportWritingSucceededEvidence,
} from '#executor/jobs/ports/platformCallReporting.ts';
import {
  type DirectWrites,
  directPlatformWriteJobOf,
} from '#executor/jobs/queue/directPlatformCallPolicy.ts';
import type { QueuedJob } from '#executor/jobs/queue/jobKinds.ts';
import { CallerMistakeError } from '#shared/errors/numberedError.ts';
import { LoginEvidenceProcessing } from '../shared/loginStatePolicy.ts';
import { ScreenPlatformCallScene } from '../shared/screenPlatformCallFailure.ts';
import { NewestStates } from './newestStates.ts';
import {
  deletionStateOfOutcome,
  KEPT_DELETION_STATE_LIMIT,
  PublicCommentDeletionRefusal,
  type PublicCommentDeletionState,
  PublicCommentDeletionStateKind,
  PublicCommentsForScreenRefusal,
  stateOfUndecidedDeletion,
} from './publicCommentDeletionPolicy.ts';
import type { ScreenCallOutcome } from './screenCallRefusals.ts';

type PublicCommentsPorts = Pick<
  JobPorts,
  'accounts' | 'platformAdapters' | 'jobFailures' | 'loginEvidence'
> & {
  readonly platformFailureTexts: PlatformFailureTextsPort;
  readonly directWrites: DirectWrites;
};

export type PublicCommentDeletionRequest = {
  readonly platformAccountId: string;
  readonly page: CommentedPage;
  readonly externalCommentId: string;
  /** Chosen by the screen; asking again with it deletes nothing more. */
  readonly deletionId: string;
};

export type PublicCommentDeletionAcceptance =
  | { readonly isAccepted: true }
  | { readonly isAccepted: false; readonly refusal: PublicCommentDeletionRefusal };

type CommentedPlatform = {
  readonly platformCode: string;
  readonly publicComment: PublicCommentPort;
};

type WaitingDeletion = CommentedPlatform & { readonly request: PublicCommentDeletionRequest };

/** Reads a page's comments at once, and deletes one when the account's turn comes. */
export class PublicCommentsForScreen {
  readonly #ports: PublicCommentsPorts;
  readonly #waitingByJobIdentity = new Map<string, WaitingDeletion>();
  readonly #idsInProgress = new Set<string>();
  readonly #endedDeletions = new NewestStates<PublicCommentDeletionState>(
    KEPT_DELETION_STATE_LIMIT,
  );

  constructor(ports: PublicCommentsPorts) {
    this.#ports = ports;
  }

  async readPublicComments(
    platformAccountId: string,
    page: CommentedPage,
  ): Promise<ScreenCallOutcome<PublicCommentsForScreenRefusal, readonly PublicComment[]>> {
    const platform = this.#platformOf(platformAccountId);
    if (typeof platform === 'string') return { isCalled: false, refusal: platform };
    const platformCallOutcome = await platform.publicComment.readPublicComments(page);
    if (!platformCallOutcome.isSucceeded) {
      reportScreenPlatformCallFailure(
        this.#ports,
        {
          scene: ScreenPlatformCallScene.PUBLIC_COMMENTS_READING,
          platformCode: platform.platformCode,
          triage: platformCallOutcome.triage,
        },
        LoginEvidenceProcessing.READING,
      );
    }
    return { isCalled: true, platformCallOutcome };
  }

  requestDeletion(request: PublicCommentDeletionRequest): PublicCommentDeletionAcceptance {
    const { accounts, directWrites } = this.#ports;
    const { deletionId, platformAccountId } = request;
    const job = deletionJobOf(platformAccountId, deletionId);
    if (
      this.#endedDeletions.stateOf(deletionId) ||
      this.#idsInProgress.has(deletionId) ||
      this.#waitingByJobIdentity.has(job.jobIdentity)
    ) {
      return { isAccepted: true };
    }
    const platform = this.#platformOf(platformAccountId);
    if (typeof platform === 'string') {
      return { isAccepted: false, refusal: PublicCommentDeletionRefusal[platform] };
    }
    if (!accounts.listLoggedInAccountIds().includes(platformAccountId)) {
      return { isAccepted: false, refusal: PublicCommentDeletionRefusal.LOGIN_REQUIRED };
    }
    this.#waitingByJobIdentity.set(job.jobIdentity, { ...platform, request });
    directWrites.addDirectWrite(job);
    return { isAccepted: true };
  }

  readDeletionState(deletionId: string): PublicCommentDeletionState {
    const ended = this.#endedDeletions.stateOf(deletionId);
    if (ended) return ended;
    if (this.#idsInProgress.has(deletionId)) return stateOfUndecidedDeletion(true);
    const waiting = [...this.#waitingByJobIdentity.values()].find(
      ({ request }) => request.deletionId === deletionId,
    );
    if (!waiting) return { kind: PublicCommentDeletionStateKind.RESULT_UNKNOWN };
    const job = deletionJobOf(waiting.request.platformAccountId, deletionId);
    return stateOfUndecidedDeletion(this.#ports.directWrites.isDirectWriteQueued(job));
  }

  ownsWaitingDeletion({ jobIdentity }: Pick<QueuedJob, 'jobIdentity'>): boolean {
    return this.#waitingByJobIdentity.has(jobIdentity);
  }

  async deleteWaitingComment({ jobIdentity, platformAccountId }: QueuedJob): Promise<void> {
    const waiting = this.#waitingByJobIdentity.get(jobIdentity);
    if (!waiting) {
      throw new CallerMistakeError(
        PublicCommentScreenJobErrorNumber.DIRECT_WRITE_WITHOUT_WAITING_DELETION,
        { jobIdentity, platformAccountId },
      );
    }
    const { deletionId } = waiting.request;
    this.#waitingByJobIdentity.delete(jobIdentity);
    this.#idsInProgress.add(deletionId);
    this.#endedDeletions.keepState(deletionId, await this.#delete(waiting));
    this.#idsInProgress.delete(deletionId);
  }

  async #delete({
    platformCode,
    publicComment,
    request,
  }: WaitingDeletion): Promise<PublicCommentDeletionState> {
    try {
      const { externalCommentId, page } = request;
      const outcome = await publicComment.deletePublicComment({ page, externalCommentId });
      if (outcome.isSucceeded) {
        reportWritingSucceededEvidence(this.#ports.loginEvidence, platformCode);
      } else {
        const { triage } = outcome;
        reportScreenPlatformCallFailure(
          this.#ports,
          { scene: ScreenPlatformCallScene.PUBLIC_COMMENT_DELETION, platformCode, triage },
          LoginEvidenceProcessing.WRITING,
        );
      }
      return deletionStateOfOutcome(outcome);
    } catch (failure) {
      this.#ports.jobFailures.reportUnexpectedJobFailure(failure);
      return { kind: PublicCommentDeletionStateKind.RESULT_UNKNOWN };
    }
  }

  #platformOf(platformAccountId: string): CommentedPlatform | PublicCommentsForScreenRefusal {
    const { accounts, platformAdapters } = this.#ports;
    const platformCode = accounts.platformCodeOf(platformAccountId);
    if (platformCode === undefined) return PublicCommentsForScreenRefusal.ACCOUNT_NOT_CONFIRMED;
    const publicComment = platformAdapters.get(platformCode)?.publicComment;
    return publicComment
      ? { platformCode, publicComment }
      : PublicCommentsForScreenRefusal.PUBLIC_COMMENT_ABSENT;
  }
}

const deletionJobOf = (platformAccountId: string, deletionId: string) =>
  directPlatformWriteJobOf(platformAccountId, `public-comment-deletion:${deletionId}`);
