import { expect, test } from 'vitest';
import type { PlatformSession } from '#executor/platformSessions/sessions/platformSession.ts';
import { shopsSession } from '#executor/platforms/mercariShops/testing/shopsSession.ts';
import { DeviceStorageWriteOutcome } from '#shared/deviceStorage/deviceStorageWriteOutcome.ts';
import { shiftJisBytesOf } from '../../../../../local/shiftJis.ts';
import { MercariShopsSettlementReading } from './mercariShopsSettlementReading.ts';
import { sourceSettlementsOfSalesReport } from './salesReportCsv.ts';

const HEADINGS =
  '明細番号,注文番号,明細種別,売上（税込）,販売手数料（税込）,メルカリ便送料（税込）,送料（税込）,販売利益,購入日,支払日,発送日,売上移転日,キャンセル日,数量';
const ROW = '1,"a,""b""\r\nc",,,,,,,,,,,,2';

test.each([
  ['a quoted value', `${HEADINGS}\r\n${ROW}\r\n`, [{ 注文番号: 'a,"b"\r\nc', 数量: '2' }]],
  ['no sales', HEADINGS, []],
  ['a value too few', `${HEADINGS}\n1,2`, null],
  ['an empty line', `${HEADINGS}\n\n${ROW}`, null],
  ['a heading that is missing', HEADINGS.replace(',数量', ''), null],
  ['a text after a quoted value', `${HEADINGS}\n"1"2,,,,,,,,,,,,,`, null],
  ['nothing', '', null],
])('a sales report with %s', (_case, csvText, settlements) => {
  const read = sourceSettlementsOfSalesReport(shiftJisBytesOf(csvText));
  if (settlements) expect(read).toMatchObject(settlements);
  else expect(read).toBeNull();
});

const NOW = new Date('2025-05-01T00:00:00Z');
const PERIOD = { periodFrom: '2025-04-01', periodTo: '2025-04-30' };
const REMEMBERED = {
  businessId: 'business-1',
  periodFrom: '2025-04-01',
  periodTo: '2025-04-20',
  salesReportId: 'report-1',
  expiredAtUnixSeconds: NOW.getTime() / 1000 + 301,
  creationRequestedAtUnixSeconds: 1000,
};

function readingWith(storedValue: unknown, reportAnswer: object) {
  let stored = storedValue;
  const { endpointsAsked, session } = shopsSession({
    OwnShops: () => ({ ownShops: [{ id: 'shop-1', business: { id: 'business-1' } }] }),
    CreateBusinessSalesReport: () => ({ createBusinessSalesReport: { id: 'report-2' } }),
    EncodedSalesreport: () => ({}),
  });
  const answering: PlatformSession = {
    sendRequest: async (request) => {
      const exchange = await session.sendRequest(request);
      if (request.endpoint !== 'EncodedSalesreport' || !exchange.isReceived) return exchange;
      const response = { ...exchange.response, bodyText: JSON.stringify(reportAnswer) };
      return { ...exchange, response };
    },
  };
  const reading = new MercariShopsSettlementReading({
    session: answering,
    readingWait: { waitMilliseconds: async () => {} },
    deviceStorage: {
      readStoredValue: async () => stored,
      writeStoredValue: async (_name, value) => {
        stored = value;
        return DeviceStorageWriteOutcome.WRITTEN;
      },
      removeStoredValue: async () => {
        stored = undefined;
      },
    },
    clock: { now: () => NOW },
  });
  return { reading, endpointsAsked, storedValue: () => stored };
}

const reportOf = (csvText: string) => ({
  data: { encodedSalesreport: Buffer.from(shiftJisBytesOf(csvText)).toString('base64') },
});

test.each([
  ['is used again', {}, false, '2025-04-20'],
  ['of an earlier start too', { periodFrom: '2025-03-01' }, false, '2025-04-20'],
  ['of a later start is not', { periodFrom: '2025-04-02' }, false, '2025-04-30'],
  [
    'about to expire is not',
    { expiredAtUnixSeconds: NOW.getTime() / 1000 + 299 },
    false,
    '2025-04-30',
  ],
  ['is not when the seller starts anew', {}, true, '2025-04-30'],
])('a report made before %s', async (_case, change, isRestarted, periodTo) => {
  const { reading } = readingWith({ ...REMEMBERED, ...change }, reportOf(HEADINGS));
  const request = {
    period: PERIOD,
    ...(isRestarted && { shouldRestartSourcePreparation: true as const }),
  };
  expect(await reading.readSettlementSource(request)).toMatchObject({
    succeededValue: { readPeriod: { periodTo } },
  });
});

test.each([
  ['half an hour ago counts for today', 1800, '2025-05-01'],
  ['this morning does not', 7200, '2025-04-30'],
])('a report ordered %s', async (_case, age, periodTo) => {
  const creationRequestedAtUnixSeconds = NOW.getTime() / 1000 - age;
  const remembered = { ...REMEMBERED, creationRequestedAtUnixSeconds, periodTo: '2025-05-01' };
  const { reading } = readingWith(remembered, reportOf(HEADINGS));
  const period = { ...PERIOD, periodTo: '2025-05-01' };
  expect(await reading.readSettlementSource({ period })).toMatchObject({
    succeededValue: { readPeriod: { periodTo } },
  });
});

test('a report that is still being made is waited for, and kept for the next reading', async () => {
  const message = 'FAILED_PRECONDITION: GetSalesReportUrl failed to detect encoding';
  const { endpointsAsked, reading, storedValue } = readingWith(REMEMBERED, {
    errors: [{ message }],
  });
  expect(await reading.readSettlementSource({ period: PERIOD })).toMatchObject({
    isSourceBeingPrepared: true,
    sourcePreparationRequestedAtUnixSeconds: 1000,
  });
  expect(endpointsAsked).toHaveLength(1 + 40);
  expect(storedValue()).toEqual(REMEMBERED);
});

test('a report that can not be read is told and forgotten, and no other one is made for it', async () => {
  const { endpointsAsked, reading, storedValue } = readingWith(REMEMBERED, reportOf('other'));
  expect(await reading.readSettlementSource({ period: PERIOD })).toMatchObject({
    triage: { errorNumber: 'E-ADAPTER-001' },
  });
  expect(endpointsAsked).not.toContain('CreateBusinessSalesReport');
  expect(storedValue()).toBeUndefined();
});
