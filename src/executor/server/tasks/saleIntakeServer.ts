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
import { readableOnesOf } from '#shared/serverClient/serverBodyReading.ts';
import {
  ServerPortErrorNumber,
  ServerReportUndeliveredError,
} from '#shared/serverClient/serverPortErrorNumber.ts';
import { notAcceptedErrorOf } from '../executorServerAnswers.ts';
import { idOf } from './claimedTaskReading.ts';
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
      readClaimed: (body, { reading }) =>
        readableOnesOf(
          reading,
          body,
          'claimed_sale_intakes',
          (intake): ClaimedSaleIntake => ({
            saleIntakeId: reading.integerOf(intake, 'sale_intake_id'),
            claimId: reading.textOf(intake, 'claim_id'),
            platformAccountId: idOf(reading, intake, 'platform_account_id'),
            externalItemId: reading.textOf(intake, 'external_item_id'),
            urlId: reading.textOf(intake, 'url_id'),
            detectedVia: reading.choiceOf(intake, 'detected_via', SaleDetectionRoute),
            platformHasVariants: reading.booleanOf(intake, 'platform_has_variants'),
            platformExternalSaleIdSource: reading.choiceOf(
              intake,
              'platform_external_sale_id_source',
              ExternalSaleIdSource,
            ),
          }),
        ),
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
