import type { LoginReportServer } from '#executor/jobs/executor/loginCheckReporting.ts';
import { LoginReportOutcomeKind } from '#executor/jobs/login/loginReportsForScreen.ts';
import { ServerAnswerKind } from '#shared/serverClient/serverAnswer.ts';
import { objectsOf } from '#shared/serverClient/serverBodyReading.ts';
import { terminalIdOf } from '#shared/serverClient/serverIds.ts';
import { undeliveredTaskServerAnswerOf } from '../executorServerAnswers.ts';
import { ExecutorServerPort, readDoneBody } from '../executorServerPort.ts';

type ReportedLogin = { readonly platformCode: string; readonly externalAccountId: string };

export type LoginReportOutcome = ReportedLogin & {
  readonly outcomeKind: LoginReportOutcomeKind;
  readonly platformAccountId: string | null;
  /** Of the account that the seller uses instead. */
  readonly inUseDisplayName: string | null;
};

export type LoginReportsAnswer =
  | { readonly isDelivered: true; readonly outcomes: readonly LoginReportOutcome[] }
  | { readonly isDelivered: false; readonly refusedErrorNumber?: string };

const OPERATION_ID = 'register_login_reports';

export class SelvioLoginReportServer extends ExecutorServerPort implements LoginReportServer {
  async reportLogins(logins: readonly ReportedLogin[]): Promise<LoginReportsAnswer> {
    const answer = await this.post('api/login-reports/', {
      reported_logins: logins.map(({ externalAccountId, platformCode }) => ({
        platform_code: platformCode,
        external_account_id: externalAccountId,
      })),
    });
    if (answer.kind !== ServerAnswerKind.DONE) {
      return undeliveredTaskServerAnswerOf(OPERATION_ID, answer);
    }
    const outcomes = readDoneBody(OPERATION_ID, answer, 'LoginReportsDone', (body, reading) =>
      objectsOf(reading, body, 'login_report_outcomes').map((outcome) => {
        const platformAccountId = reading.nullableIntegerOf(outcome, 'platform_account_id');
        return {
          platformCode: reading.textOf(outcome, 'platform_code'),
          externalAccountId: reading.textOf(outcome, 'external_account_id'),
          outcomeKind: reading.choiceOf(outcome, 'outcome', LoginReportOutcomeKind),
          platformAccountId: platformAccountId === null ? null : terminalIdOf(platformAccountId),
          inUseDisplayName: reading.nullableTextOf(outcome, 'in_use_display_name'),
        };
      }),
    );
    return { isDelivered: true, outcomes };
  }
}
