import * as z from 'zod/mini';
import type { LeaseRenewalAnswer } from '#executor/jobs/claimedTasks/claimedTaskKeeping.ts';
import type { ClaimedTask } from '#executor/jobs/shared/claimedTaskPolicy.ts';
import { TaskKind } from '#executor/jobs/shared/taskSendingJobs.ts';
import { CallerMistakeError } from '#shared/errors/numberedError.ts';
import { ServerAnswerKind } from '#shared/serverClient/serverAnswer.ts';
import { serverIdOf } from '#shared/serverClient/serverIds.ts';
import { ServerPortErrorNumber } from '#shared/serverClient/serverPortErrorNumber.ts';
import { fieldOf } from '#shared/serverClient/serverRecords.ts';
import { checkNotDelivered, readDoneBody } from '../executorServerPort.ts';
import { TaskServerPort } from './taskServerPort.ts';

const ENDPOINTS: Readonly<
  Record<TaskKind, { readonly path: string; readonly operationId: string } | null>
> = {
  [TaskKind.PAGE_SYNC_TASK]: {
    path: 'api/page-sync-tasks',
    operationId: 'extend_page_sync_task_lease',
  },
  [TaskKind.LISTING_TASK]: { path: 'api/listing-tasks', operationId: 'extend_listing_task_lease' },
  [TaskKind.SALE_INTAKE]: { path: 'api/sale-intakes', operationId: 'extend_sale_intake_lease' },
  [TaskKind.IMPORT_REQUEST]: {
    path: 'api/import-requests',
    operationId: 'extend_import_request_lease',
  },
  [TaskKind.COMMENT_TASK]: { path: 'api/comment-tasks', operationId: 'extend_comment_task_lease' },
  [TaskKind.BUNDLE_ACCEPT_TASK]: {
    path: 'api/bundle-accept-tasks',
    operationId: 'extend_bundle_accept_task_lease',
  },
  [TaskKind.PURCHASE_GREETING_TASK]: null,
};

/** Every port that extends this one can renew the leases of all tasks that have an endpoint above. */
export class SelvioLeaseExtension extends TaskServerPort {
  async renewLease({ claimId, taskId, taskKind }: ClaimedTask): Promise<LeaseRenewalAnswer> {
    const endpoint = ENDPOINTS[taskKind];
    if (!endpoint) {
      throw new CallerMistakeError(ServerPortErrorNumber.LEASE_EXTENSION_ENDPOINT_ABSENT, {
        taskKind,
        taskId,
      });
    }
    const { operationId, path } = endpoint;
    const { clock, deviceId } = this.parts;
    const extensionPath = `${path}/${serverIdOf(operationId, 'taskId', taskId)}/extend-lease/`;
    const leaseRequestSentAt = clock.now();
    const answer = await this.post(extensionPath, {
      claim_id: claimId,
      device_id: deviceId,
    });
    if (answer.kind === ServerAnswerKind.DONE) {
      const duration = fieldOf('lease_duration_seconds', z.int());
      const leaseDurationSeconds = readDoneBody(operationId, answer, duration);
      return { isDelivered: true, isRenewed: true, leaseDurationSeconds, leaseRequestSentAt };
    }
    if (answer.kind === ServerAnswerKind.SKIPPED || answer.kind === ServerAnswerKind.REFUSED) {
      return { isDelivered: true, isRenewed: false };
    }
    checkNotDelivered(operationId, answer);
    return { isDelivered: false };
  }
}
