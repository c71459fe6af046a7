import { expect, test } from 'vitest';
import type { PlatformAdapter } from '../adapterPorts/platformAdapterPorts.ts';
import { SalesListKind } from '../marketplaceLists/salesListRecords.ts';
import { SalesListPageReader } from './salesListPageReader.ts';

const saleOf = (itemId: string | null) => ({
  idInSalesList: itemId,
  externalItemId: itemId,
  externalVariantId: itemId,
});

test.each([
  ['a sale without an id keeps no other from the server', ['7', null], { isRead: true }, ['7']],
  [
    'a page on which no sale has an id has changed',
    [null],
    { isRead: false, failureKind: 'RESPONSE_CHANGED' },
    undefined,
  ],
  ['a page may be empty', [], { isRead: true }, []],
])('%s', async (_, itemIds, told, offeredItemIds) => {
  const pageContent = { soldListings: itemIds.map(saleOf), emptyMessageShown: false };
  const adapter = {
    salesListPageReading: {
      readSalesListPage: async () => ({
        isSucceeded: true,
        succeededValue: { pageContent, nextPagePosition: '2' },
      }),
    },
  };
  const reader = new SalesListPageReader({
    accounts: {
      platformCodeOf: () => 'RAKUMA',
      listLoggedInAccountIds: () => ['3'],
      listLoginBeingCheckedAccountIds: () => [],
    },
    platformAdapters: new Map([['RAKUMA', adapter as unknown as PlatformAdapter]]),
    loginEvidence: { reportLoginEvidence: () => {} },
  });
  const salesListSpec = { platformCode: 'RAKUMA', listKind: SalesListKind.ACTIVE };
  const salesList = { platformAccountId: '3', salesListSpec, readingIntervalSeconds: 120 };
  const reading = await reader.readSalesListPage(salesList, null);
  expect(reading).toMatchObject(told);
  expect(
    reading.isRead
      ? reading.pageContent.soldListings.map(({ externalItemId }) => externalItemId)
      : undefined,
  ).toEqual(offeredItemIds);
});
