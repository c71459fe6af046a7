import { expect, test } from 'vitest';
import type { PlatformAdapter } from '#executor/jobs/adapterPorts/platformAdapterPorts.ts';
import { JobKind } from '#executor/jobs/queue/jobKinds.ts';
import { PlatformErrorNumber } from '#executor/platformSessions/errors/platformErrorNumber.ts';
import { triageOfStatus } from '#executor/platformSessions/triage/platformExchangeTriage.ts';
import { TaskClaimAnswerKind } from '../shared/claimedTaskPolicy.ts';
import {
  ExternalSaleIdSource,
  SaleDetectionRoute,
  SalesWriteOutcomeKind,
} from './saleIntakeConfirmationPolicy.ts';
import { SaleIntakeConfirmationRun } from './saleIntakeConfirmationRun.ts';

test('a sale that nobody could look up during a hold counts as no look in vain', async () => {
  const refused = triageOfStatus(429);
  const unsent = { ...refused, errorNumber: PlatformErrorNumber.HELD_FOR_RATE_LIMIT.number };
  const reports: string[] = [];
  const adapter: Partial<PlatformAdapter> = {
    saleConfirmationLookup: {
      lookUpSale: async ({ externalItemId }) => ({
        isRead: false,
        triage: externalItemId === 'm1' ? refused : unsent,
      }),
    },
  };
  const run = new SaleIntakeConfirmationRun({
    accounts: {
      platformCodeOf: () => 'MERCARI',
      listLoggedInAccountIds: () => ['3'],
      listLoginBeingCheckedAccountIds: () => [],
    },
    platformAdapters: new Map([['MERCARI', adapter as PlatformAdapter]]), // only looks sales up
    claimRefusals: { reportTaskClaimRefused: () => {} },
    confirmationBringingForward: { requestConfirmationNow: () => {} },
    loginEvidence: { reportLoginEvidence: () => {} },
    jobFailures: {
      reportUnexpectedJobFailure: (failure) => {
        throw failure;
      },
    },
    saleIntakeClaim: {
      claimSaleIntakes: async (platformAccountId) => ({
        kind: TaskClaimAnswerKind.CLAIMED,
        claimed: [1, 2, 3].map((saleIntakeId) => ({
          saleIntakeId,
          claimId: `claim ${saleIntakeId}`,
          platformAccountId,
          externalItemId: `m${saleIntakeId}`,
          urlId: `m${saleIntakeId}`,
          detectedVia: SaleDetectionRoute.SALES_LIST,
          platformHasVariants: false,
          platformExternalSaleIdSource: ExternalSaleIdSource.NONE,
        })),
      }),
    },
    confirmationReports: {
      sendConfirmationReport: async ({ saleIntakeId }, { kind }) => {
        reports.push(`${saleIntakeId} ${kind}`);
        return SalesWriteOutcomeKind.WRITTEN;
      },
    },
  });
  await run.confirmSaleIntakesOf({ platformAccountId: '3', jobKind: JobKind.SALE_INTAKES });
  expect(reports).toEqual(['1 UNDETERMINED']);
});
