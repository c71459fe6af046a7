import * as z from 'zod/mini';
import {
  type ClaimedSaleIntake,
  ExternalSaleIdSource,
  SaleDetectionRoute,
  type SaleIntakeConfirmationReport,
  SaleIntakeConfirmationReportKind,
  SalesWriteOutcomeKind,
} from '#executor/jobs/saleIntake/saleIntakeConfirmationPolicy.ts';
import type { SaleIntakeServer } from '#executor/jobs/saleIntake/saleIntakeConfirmationRun.ts';
import { TaskClaimAnswerKind } from '#executor/jobs/shared/claimedTaskPolicy.ts';
import { ServerAnswerKind, shouldResendLater } from '#shared/serverClient/serverAnswer.ts';
import {
  ServerPortErrorNumber,
  ServerReportUndeliveredError,
} from '#shared/serverClient/serverPortErrorNumber.ts';
import {
  fieldOf,
  idText,
  type Read,
  readableOnesOf,
  record,
} from '#shared/serverClient/serverRecords.ts';
import { notAcceptedErrorOf } from '../executorServerAnswers.ts';
import { failureFieldsOf, TaskServerPort } from './taskServerPort.ts';

type SaleIntakeClaim = SaleIntakeServer['saleIntakeClaim'];
type ConfirmationReports = SaleIntakeServer['confirmationReports'];

export class SelvioSaleIntakeServer
  extends TaskServerPort
  implements SaleIntakeClaim, ConfirmationReports
{
  async claimSaleIntakes(platformAccountId: string) {
    const answer = await this.claim({
      operationId: 'claim_sale_intakes',
      post: 'api/sale-intakes/claim/',
      platformAccountId,
      claimed: fieldOf('claimed_sale_intakes', readableOnesOf(saleIntake)),
    });
    return answer.kind === TaskClaimAnswerKind.CLAIMED
      ? { kind: answer.kind, claimed: answer.claimedTasks }
      : answer;
  }

  async sendConfirmationReport(
    { claimId, saleIntakeId }: ClaimedSaleIntake,
    report: SaleIntakeConfirmationReport,
  ): Promise<SalesWriteOutcomeKind> {
    const answer = await this.post(`api/sale-intakes/${saleIntakeId}/register-confirmation/`, {
      claim_id: claimId,
      report_kind: report.kind,
      is_trade_cancelled: false,
      is_listing_open: false,
      ...reportFieldsOf(report),
    });
    if (shouldResendLater(answer)) {
      throw new ServerReportUndeliveredError(
        ServerPortErrorNumber.SALE_CONFIRMATION_REPORT_NOT_DELIVERED,
        { saleIntakeId, lastAnswer: JSON.stringify(answer) },
      );
    }
    switch (answer.kind) {
      case ServerAnswerKind.DONE:
        return SalesWriteOutcomeKind.WRITTEN;
      case ServerAnswerKind.SKIPPED:
        return SalesWriteOutcomeKind.NOT_OWN_CLAIM;
      case ServerAnswerKind.REFUSED:
        return SalesWriteOutcomeKind.NOT_IN_REQUIRED_STATE;
      default:
        throw notAcceptedErrorOf('register_sale_confirmation', answer);
    }
  }
}

const saleIntake: Read<ClaimedSaleIntake> = record({
  saleIntakeId: z.int(),
  claimId: z.string(),
  platformAccountId: idText,
  externalItemId: z.string(),
  urlId: z.string(),
  detectedVia: z.enum(SaleDetectionRoute),
  platformHasVariants: z.boolean(),
  platformExternalSaleIdSource: z.enum(ExternalSaleIdSource),
});

function reportFieldsOf(report: SaleIntakeConfirmationReport): object {
  switch (report.kind) {
    case SaleIntakeConfirmationReportKind.SOLD:
      return {
        external_sale_id: report.externalSaleId,
        is_trade_cancelled: report.isTradeCancelled,
      };
    case SaleIntakeConfirmationReportKind.NOT_SOLD:
      return { is_listing_open: report.isListingOpen };
    case SaleIntakeConfirmationReportKind.UNDETERMINED:
      return { last_failure: failureFieldsOf(report.lastFailure) };
    case SaleIntakeConfirmationReportKind.LOGGED_OUT:
      return {};
  }
}
