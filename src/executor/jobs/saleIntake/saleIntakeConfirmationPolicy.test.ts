import { expect, test } from 'vitest';
import { type SaleLookupOutcome, SaleReadingKind } from '#executor/jobs/adapterPorts/salePorts.ts';
import { PlatformResponseMeaning } from '#executor/platformSessions/triage/platformTriage.ts';
import {
  type ClaimedSaleIntake,
  decideSaleIntakeConfirmationReport,
  ExternalSaleIdSource,
  SaleDetectionRoute,
  SaleIntakeConfirmationReportKind,
} from './saleIntakeConfirmationPolicy.ts';

const intake: ClaimedSaleIntake = {
  saleIntakeId: 5,
  claimId: 'claim',
  platformAccountId: '3',
  externalItemId: 'm1',
  urlId: 'm1',
  detectedVia: SaleDetectionRoute.SALES_LIST,
  platformHasVariants: false,
  platformExternalSaleIdSource: ExternalSaleIdSource.ITEM_LOOKUP,
};
const soldAs = (externalSaleId: string | null): SaleLookupOutcome => ({
  isRead: true,
  saleReading: { kind: SaleReadingKind.SOLD, externalSaleId, isTradeCancelled: false },
});
const unreadFor = (meaning: PlatformResponseMeaning): SaleLookupOutcome => ({
  isRead: false,
  triage: { meaning, errorNumber: 'E-X', platformErrorCode: null, platformMessage: '混雑' },
});

test.each<[string, Partial<ClaimedSaleIntake>, SaleLookupOutcome, unknown]>([
  ['sold', {}, soldAs('t1'), { kind: 'SOLD', externalSaleId: 't1', isTradeCancelled: false }],
  [
    'sold, its id known already',
    { platformExternalSaleIdSource: ExternalSaleIdSource.SOLD_LISTING },
    soldAs('t1'),
    { kind: 'SOLD', externalSaleId: null, isTradeCancelled: false },
  ],
  [
    'not readable by the table',
    {},
    { isRead: true, saleReading: { kind: SaleReadingKind.UNDETERMINED } },
    {
      kind: 'UNDETERMINED',
      lastFailure: { errorNumber: 'E-SALEINTAKE-001', platformMessage: null },
    },
  ],
  ['behind a login', {}, unreadFor(PlatformResponseMeaning.AUTHENTICATION), { kind: 'LOGGED_OUT' }],
  [
    'out of reach',
    {},
    unreadFor(PlatformResponseMeaning.NETWORK),
    { kind: 'UNDETERMINED', lastFailure: { errorNumber: 'E-X', platformMessage: '混雑' } },
  ],
])('a listing that is %s', (_name, changes, lookup, report) => {
  expect(decideSaleIntakeConfirmationReport({ ...intake, ...changes }, lookup)).toEqual(report);
});

test.each(Object.values(PlatformResponseMeaning))(
  'a listing that can not be looked up for %s may be sold',
  (meaning) => {
    const { kind } = decideSaleIntakeConfirmationReport(intake, unreadFor(meaning));
    expect(kind).not.toBe(SaleIntakeConfirmationReportKind.NOT_SOLD);
  },
);

test.each<[Partial<ClaimedSaleIntake>, string | null, string]>([
  [{ detectedVia: SaleDetectionRoute.RECONCILE }, 't1', 'E-SALEINTAKE-002'],
  [{ platformHasVariants: true }, 't1', 'E-SALEINTAKE-002'],
  [{}, '', 'E-SALEINTAKE-003'],
])('%o with the id %j breaks the contract', (changes, externalSaleId, errorNumber) => {
  expect(() =>
    decideSaleIntakeConfirmationReport({ ...intake, ...changes }, soldAs(externalSaleId)),
  ).toThrow(errorNumber);
});
