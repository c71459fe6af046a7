import type { JobExecutorPorts } from '#executor/jobs/executor/jobExecutorPorts.ts';
import {
  CategoryInferenceKind,
  CategoryInferenceRegistrationAnswerKind,
  CategoryInferenceTargetsAnswerKind,
} from '#executor/jobs/shared/categoryInferenceKinds.ts';
import { TaskClaimAnswerKind } from '#executor/jobs/shared/claimedTaskPolicy.ts';
import { TaskKind } from '#executor/jobs/shared/taskSendingJobs.ts';
import { asClaimed, claimedTaskOf, leaseRenewalOf, reportAnswerOf } from './claimsOfServer.ts';
import type { ExecutorPorts } from './executorPorts.ts';

/** Where the executor gets its imports, and the products that need a category. */
export function longWorkServersOf(
  ports: ExecutorPorts,
): Pick<JobExecutorPorts, 'categoryInferenceServer' | 'importRequestServer'> {
  const { clock, server } = ports;
  return {
    importRequestServer: {
      ...leaseRenewalOf(ports),
      claimImportRequests: async (platformAccountId) => {
        const sentAt = clock.now();
        const claim = await server.claimImports(platformAccountId);
        if (claim?.kind !== TaskClaimAnswerKind.CLAIMED) {
          return { kind: TaskClaimAnswerKind.NOT_DELIVERED };
        }
        return {
          kind: TaskClaimAnswerKind.CLAIMED,
          claimedTasks: claim.claimed.map((claimed) => ({
            claimedTask: claimedTaskOf(TaskKind.IMPORT_REQUEST, platformAccountId, claimed, sentAt),
            listingToRead: { externalItemId: claimed.taskId, urlId: null, shouldReadPrice: true },
          })),
        };
      },
      reportImportDetails: async (task) =>
        reportAnswerOf(await server.reportImport(asClaimed(task))),
    },
    categoryInferenceServer: {
      readCategoryInferenceTargets: async (platformAccountId, limit) => {
        const categoryInferenceTargets = await server.readCategoryTargets(platformAccountId, limit);
        return categoryInferenceTargets
          ? {
              kind: CategoryInferenceTargetsAnswerKind.READ,
              categoryInferenceKind: CategoryInferenceKind.TITLE,
              categoryInferenceTargets,
            }
          : { kind: CategoryInferenceTargetsAnswerKind.NOT_DELIVERED };
      },
      registerCategoryInference: async ({ listingSettingId }) => ({
        kind: (await server.takeCategory(listingSettingId))
          ? CategoryInferenceRegistrationAnswerKind.REGISTERED
          : CategoryInferenceRegistrationAnswerKind.NOT_DELIVERED,
      }),
    },
  };
}
