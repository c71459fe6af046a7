import * as z from 'zod/mini';
import type { LoginReportServer } from '#executor/jobs/executor/loginCheckReporting.ts';
import { LoginReportOutcomeKind } from '#executor/jobs/login/loginReportsForScreen.ts';
import { ServerAnswerKind } from '#shared/serverClient/serverAnswer.ts';
import { fieldOf, listOf, record } from '#shared/serverClient/serverRecords.ts';
import { undeliveredTaskServerAnswerOf } from '../executorServerAnswers.ts';
import { ExecutorServerPort, readDoneBody } from '../executorServerPort.ts';

const OPERATION_ID = 'register_login_reports';

export class SelvioLoginReportServer extends ExecutorServerPort implements LoginReportServer {
  async reportLogins(
    logins: Parameters<LoginReportServer['reportLogins']>[0],
  ): ReturnType<LoginReportServer['reportLogins']> {
    const answer = await this.post('api/login-reports/', {
      reported_logins: logins.map(({ externalAccountId, platformCode }) => ({
        platform_code: platformCode,
        external_account_id: externalAccountId,
      })),
    });
    if (answer.kind !== ServerAnswerKind.DONE) {
      return undeliveredTaskServerAnswerOf(OPERATION_ID, answer);
    }
    return { isDelivered: true, outcomes: readDoneBody(OPERATION_ID, answer, loginReportOutcomes) };
  }
}

const loginReportOutcomes = fieldOf(
  'login_report_outcomes',
  listOf(
    record(
      {
        platformCode: z.string(),
        externalAccountId: z.string(),
        outcomeKind: z.enum(LoginReportOutcomeKind),
        /** Names the account that the seller uses instead. */
        inUseDisplayName: z.nullable(z.string()),
      },
      { outcomeKind: 'outcome' },
    ),
  ),
);
