import {
  type ClaimingJob,
  carryOutEach,
  takeClaim,
} from '#executor/jobs/claimedTasks/claimedTaskTaking.ts';
import { JobErrorNumber } from '#executor/jobs/errors/jobErrorNumber.ts';
import type { JobPorts } from '#executor/jobs/ports/jobPorts.ts';
import {
  adapterOfAccount,
  reportAuthenticationEvidence,
} from '#executor/jobs/ports/platformCallReporting.ts';
import { CallerMistakeError } from '#shared/errors/numberedError.ts';
import {
  ClaimedTaskEnding,
  claimLimitedRunEndingOf,
  type TaskClaimAnswerKind,
  type TaskSendingRunEnding,
  type UnclaimedTaskClaimAnswer,
} from '../shared/claimedTaskPolicy.ts';
import { LoginEvidenceProcessing } from '../shared/loginStatePolicy.ts';
import { ReadingsInVain } from '../shared/readingsInVain.ts';
import {
  type ClaimedSaleIntake,
  decideSaleIntakeConfirmationReport,
  type SaleIntakeConfirmationReport,
  SaleIntakeConfirmationReportKind,
  SalesWriteOutcomeKind,
} from './saleIntakeConfirmationPolicy.ts';

export type SaleIntakeServer = {
  readonly saleIntakeClaim: {
    readonly claimSaleIntakes: (platformAccountId: string) => Promise<
      | {
          readonly kind: TaskClaimAnswerKind.CLAIMED;
          readonly claimed: readonly ClaimedSaleIntake[];
        }
      | UnclaimedTaskClaimAnswer
    >;
  };
  readonly confirmationReports: {
    /** Fails when the report didn't reach the server. */
    readonly sendConfirmationReport: (
      intake: ClaimedSaleIntake,
      report: SaleIntakeConfirmationReport,
    ) => Promise<SalesWriteOutcomeKind>;
  };
};

type SaleIntakeConfirmationPorts = SaleIntakeServer &
  Pick<
    JobPorts,
    | 'accounts'
    | 'claimRefusals'
    | 'clock'
    | 'jobFailures'
    | 'loginEvidence'
    | 'newWork'
    | 'platformAdapters'
    | 'platformAnswers'
  >;

const CLAIM_LIMIT = 10;

/** Looks again at the marketplace before the server takes a product for sold. */
export class SaleIntakeConfirmationRun {
  readonly #ports: SaleIntakeConfirmationPorts;
  readonly #readingsInVain: ReadingsInVain;

  constructor(ports: SaleIntakeConfirmationPorts) {
    this.#ports = ports;
    this.#readingsInVain = new ReadingsInVain(ports);
  }

  async confirmSaleIntakesOf(job: ClaimingJob): Promise<TaskSendingRunEnding> {
    const answer = await this.#ports.saleIntakeClaim.claimSaleIntakes(job.platformAccountId);
    const intakes = takeClaim(this.#ports, job, answer)?.claimed ?? [];
    const endings = await carryOutEach(this.#ports, intakes, (intake) => this.#confirm(intake));
    return claimLimitedRunEndingOf(endings, CLAIM_LIMIT);
  }

  async #confirm(intake: ClaimedSaleIntake): Promise<ClaimedTaskEnding> {
    const { clock, newWork, confirmationReports, loginEvidence } = this.#ports;
    const { adapter, platformCode } = adapterOfAccount(
      this.#ports,
      intake.platformAccountId,
      'SaleIntakeConfirmationRun',
    );
    if (!adapter.saleConfirmationLookup) {
      throw new CallerMistakeError(JobErrorNumber.SALE_INTAKE_OF_PLATFORM_WITHOUT_LOOKUP, {
        saleIntakeId: intake.saleIntakeId,
        platformCode,
      });
    }
    const lookup = await adapter.saleConfirmationLookup.lookUpSale(intake);
    if (!lookup.isRead) {
      const { triage } = lookup;
      const processing = LoginEvidenceProcessing.READING;
      reportAuthenticationEvidence(loginEvidence, platformCode, triage, processing);
      const reading = { platformCode, taskId: String(intake.saleIntakeId), triage };
      if (!this.#readingsInVain.isCounted(reading, clock.now())) {
        return ClaimedTaskEnding.NOT_DONE;
      }
    }
    const report = decideSaleIntakeConfirmationReport(intake, lookup);
    const outcome = await confirmationReports.sendConfirmationReport(intake, report);
    if (outcome !== SalesWriteOutcomeKind.WRITTEN) return ClaimedTaskEnding.NOT_DONE;
    switch (report.kind) {
      case SaleIntakeConfirmationReportKind.SOLD:
        // The other marketplaces still sell the product.
        newWork.receiveNewWork();
        return ClaimedTaskEnding.DONE;
      case SaleIntakeConfirmationReportKind.NOT_SOLD:
        return ClaimedTaskEnding.DONE;
      default:
        return ClaimedTaskEnding.NOT_DONE;
    }
  }
}
