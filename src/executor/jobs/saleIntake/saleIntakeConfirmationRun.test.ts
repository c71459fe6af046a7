import { expect, test } from 'vitest';
import type { PlatformAdapter } from '#executor/jobs/adapterPorts/platformAdapterPorts.ts';
import {
  type SaleConfirmationLookupPort,
  SaleReadingKind,
} from '#executor/jobs/adapterPorts/salePorts.ts';
import { JobKind } from '#executor/jobs/queue/jobKinds.ts';
import { PlatformErrorNumber } from '#executor/platformSessions/errors/platformErrorNumber.ts';
import { triageOfStatus } from '#executor/platformSessions/triage/platformExchangeTriage.ts';
import { TaskClaimAnswerKind } from '../shared/claimedTaskPolicy.ts';
import {
  ExternalSaleIdSource,
  SaleDetectionRoute,
  type SaleIntakeConfirmationReport,
  SalesWriteOutcomeKind,
} from './saleIntakeConfirmationPolicy.ts';
import { SaleIntakeConfirmationRun } from './saleIntakeConfirmationRun.ts';

test('a sale that nobody could look up, in a hold or an outage, counts as no look in vain', async () => {
  const refused = triageOfStatus(429);
  const unsent = { ...refused, errorNumber: PlatformErrorNumber.HELD_FOR_RATE_LIMIT.number };
  const down = { ...triageOfStatus(503), exchangeClue: { endpoint: 'items', httpStatus: 503 } };
  const reports = await reportsAfter(async ({ externalItemId }) => ({
    isRead: false,
    triage: { m2: unsent, m3: down }[externalItemId] ?? refused,
  }));
  expect(reports).toMatchObject([{ kind: 'UNDETERMINED' }]);
});

test('a trade that was cancelled is told as cancelled', async () => {
  const reports = await reportsAfter(async ({ externalItemId }) => {
    const isTradeCancelled = externalItemId === 'm2';
    const kind = SaleReadingKind.SOLD;
    return { isRead: true, saleReading: { kind, externalSaleId: null, isTradeCancelled } };
  });
  expect(reports).toMatchObject([
    { kind: 'SOLD', isTradeCancelled: false },
    { kind: 'SOLD', isTradeCancelled: true },
    { kind: 'SOLD', isTradeCancelled: false },
  ]);
});

/** Of three items that were seen in a sales list. */
async function reportsAfter(
  lookUpSale: SaleConfirmationLookupPort['lookUpSale'],
): Promise<readonly SaleIntakeConfirmationReport[]> {
  const reports: SaleIntakeConfirmationReport[] = [];
  const adapter: Partial<PlatformAdapter> = { saleConfirmationLookup: { lookUpSale } };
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
      sendConfirmationReport: async (_intake, report) => {
        reports.push(report);
        return SalesWriteOutcomeKind.WRITTEN;
      },
    },
  });
  await run.confirmSaleIntakesOf({ platformAccountId: '3', jobKind: JobKind.SALE_INTAKES });
  return reports;
}
