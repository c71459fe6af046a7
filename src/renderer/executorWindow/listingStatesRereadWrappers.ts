import type { ListingReportServer } from '#executor/jobs/listingReports/listingReportDelivery.ts';
import {
  decideReportResponseHandling,
  ReportResponseHandling,
} from '#executor/jobs/listingReports/listingReportOutboxPolicy.ts';
import type { ListingTaskServer } from '#executor/jobs/listingTasks/listingTaskSending.ts';
import type { PageSyncTaskServer } from '#executor/jobs/pageSync/pageSyncTaskSending.ts';
import { SalesWriteOutcomeKind } from '#executor/jobs/saleIntake/saleIntakeConfirmationPolicy.ts';
import type { SaleIntakeServer } from '#executor/jobs/saleIntake/saleIntakeConfirmationRun.ts';
import type { TaskReportAnswer } from '#executor/jobs/shared/claimedTaskPolicy.ts';
import type { ListingStatesRereadTrigger } from './screenRereadTriggers.ts';

// What changes a listing on the server has the screens read the listings' states again.

const isTaken = (answer: TaskReportAnswer): boolean => answer.isDelivered && !answer.isSkipped;

export function listingTaskServerTriggeringListingStatesReread(
  server: ListingTaskServer,
  trigger: ListingStatesRereadTrigger,
): ListingTaskServer {
  return {
    claimListingTask: (platformAccountId) => server.claimListingTask(platformAccountId),
    reportListingTaskOutcome: (claimed, report) =>
      triggeringAfter(server.reportListingTaskOutcome(claimed, report), isTaken, trigger),
  };
}

export function pageSyncTaskServerTriggeringListingStatesReread(
  server: PageSyncTaskServer,
  trigger: ListingStatesRereadTrigger,
): PageSyncTaskServer {
  return {
    claimPageSyncTasks: (claim) => server.claimPageSyncTasks(claim),
    renewLease: (claimedTask) => server.renewLease(claimedTask),
    giveBackAsLoggedOut: (claimedTask) => server.giveBackAsLoggedOut(claimedTask),
    reportPageSyncResult: (claimedTask, report) =>
      triggeringAfter(server.reportPageSyncResult(claimedTask, report), isTaken, trigger),
  };
}

export function listingReportServerTriggeringListingStatesReread(
  server: ListingReportServer,
  trigger: ListingStatesRereadTrigger,
): ListingReportServer {
  return {
    sendListingSuccessReport: (report) =>
      triggeringAfter(
        server.sendListingSuccessReport(report),
        (response) =>
          decideReportResponseHandling(response) === ReportResponseHandling.REMOVE_AS_ACCEPTED,
        trigger,
      ),
  };
}

export function saleConfirmationReportsTriggeringListingStatesReread(
  reports: SaleIntakeServer['confirmationReports'],
  trigger: ListingStatesRereadTrigger,
): SaleIntakeServer['confirmationReports'] {
  return {
    sendConfirmationReport: (intake, report) =>
      triggeringAfter(
        reports.sendConfirmationReport(intake, report),
        (outcome) => outcome === SalesWriteOutcomeKind.WRITTEN,
        trigger,
      ),
  };
}

async function triggeringAfter<Answer>(
  write: Promise<Answer>,
  hasChangedListings: (answer: Answer) => boolean,
  trigger: ListingStatesRereadTrigger,
): Promise<Answer> {
  const answer = await write;
  if (hasChangedListings(answer)) trigger.triggerListingStatesReread();
  return answer;
}
