import { expect, test } from 'vitest';
import type { PlatformAdapter } from '#executor/jobs/adapterPorts/platformAdapterPorts.ts';
import {
  type SaleConfirmationLookupPort,
  SaleReadingKind,
} from '#executor/jobs/adapterPorts/salePorts.ts';
import { JobKind } from '#executor/jobs/queue/jobKinds.ts';
import { ResponseNotReceivedReason } from '#executor/platformSessions/requests/platformRequest.ts';
import {
  triageOfStatus,
  triageResponseNotReceived,
} from '#executor/platformSessions/triage/platformExchangeTriage.ts';
import { PlatformResponseMeaning } from '#executor/platformSessions/triage/platformTriage.ts';
import { TaskClaimAnswerKind } from '../shared/claimedTaskPolicy.ts';
import { PlatformAnswers } from '../shared/platformAnswers.ts';
import {
  ExternalSaleIdSource,
  SaleDetectionRoute,
  type SaleIntakeConfirmationReport,
  SalesWriteOutcomeKind,
} from './saleIntakeConfirmationPolicy.ts';
import { SaleIntakeConfirmationRun } from './saleIntakeConfirmationRun.ts';

const silence = triageResponseNotReceived(ResponseNotReceivedReason.TIMED_OUT);
const breakdown = { ...silence, meaning: PlatformResponseMeaning.PLATFORM_ERROR };
const MINUTES_OF_HOUR = Array.from({ length: 60 }, (_, minute) => minute);

test.each([
  ['a sale that is not found', triageOfStatus(404), false, [10, 60]],
  // An outage of minutes is one look in vain, and one of an hour reaches the seller.
  ['a marketplace that is silent', silence, false, [1, 6]],
  ['a marketplace that breaks down', breakdown, false, [1, 6]],
  ['a marketplace that breaks down over this sale alone', breakdown, true, [10, 60]],
])('looks in vain at %s', async (_name, triage, isAnsweringOtherwise, counts) => {
  const lookUpSale = async () => ({ isRead: false, triage }) as const;
  const reports = await reportsAfter(lookUpSale, MINUTES_OF_HOUR, isAnsweringOtherwise);
  const countUntil = (minute: number) =>
    reports.filter((one) => one.saleIntakeId === 1 && one.minute < minute).length;
  expect([countUntil(10), countUntil(60)]).toEqual(counts);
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

/** Of three items that were seen in a sales list, looked up in each of the minutes. */
async function reportsAfter(
  lookUpSale: SaleConfirmationLookupPort['lookUpSale'],
  minutes: readonly number[] = [0],
  isAnsweringOtherwise = false,
) {
  let minute = 0;
  const reports: (SaleIntakeConfirmationReport & {
    readonly minute: number;
    readonly saleIntakeId: number;
  })[] = [];
  const adapter: Partial<PlatformAdapter> = { saleConfirmationLookup: { lookUpSale } };
  const platformAnswers = new PlatformAnswers();
  const run = new SaleIntakeConfirmationRun({
    platformAnswers,
    accounts: {
      platformCodeOf: () => 'MERCARI',
      listLoggedInAccountIds: () => ['3'],
      listLoginBeingCheckedAccountIds: () => [],
    },
    platformAdapters: new Map([['MERCARI', adapter as PlatformAdapter]]), // only looks sales up
    clock: { now: () => new Date(minute * 60_000) },
    claimRefusals: { reportTaskClaimRefused: () => {} },
    newWork: { receiveNewWork: () => {} },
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
      sendConfirmationReport: async ({ saleIntakeId }, report) => {
        reports.push({ ...report, minute, saleIntakeId });
        return SalesWriteOutcomeKind.WRITTEN;
      },
    },
  });
  for (minute of minutes) {
    if (isAnsweringOtherwise) platformAnswers.receiveAnswer('MERCARI', new Date(minute * 60_000));
    await run.confirmSaleIntakesOf({ platformAccountId: '3', jobKind: JobKind.SALE_INTAKES });
  }
  return reports;
}
