import { expect, test, vi } from 'vitest';
import {
  type ImportedListingDetails,
  ImportedListingState,
} from '#executor/jobs/adapterPorts/importPorts.ts';
import type { PlatformAdapter } from '#executor/jobs/adapterPorts/platformAdapterPorts.ts';
import {
  SalesListKind,
  type SoldListing,
} from '#executor/jobs/marketplaceLists/salesListRecords.ts';
import { PageObservationKind } from '#executor/jobs/shared/pageObservationKind.ts';
import type { LookedUpPage } from '#executor/jobs/shared/reconcileRecords.ts';
import { PlatformResponseMeaning } from '#executor/platformSessions/triage/platformTriage.ts';
import { lookUpListingForScreen } from './listingLookupForScreen.ts';
import { ListingUrlIdsForScreen } from './listingUrlIdsForScreen.ts';
import { researchMarketForScreen } from './marketResearchForScreen.ts';
import { PlatformBrandsForScreen } from './platformBrandsForScreen.ts';

const failure = {
  isSucceeded: false,
  triage: {
    meaning: PlatformResponseMeaning.NETWORK,
    errorNumber: 'E-P',
    platformErrorCode: null,
    platformMessage: null,
  },
} as const;

function portsWith(adapter: Partial<PlatformAdapter>) {
  const accounts = {
    loggedIn: ['3'],
    beingChecked: [] as string[],
    platformCodeOf: (accountId: string) => (accountId === '3' ? 'RAKUMA' : undefined),
    listLoggedInAccountIds: () => accounts.loggedIn,
    listLoginBeingCheckedAccountIds: () => accounts.beingChecked,
  };
  return {
    accounts,
    platformAdapters: new Map([['RAKUMA', adapter as PlatformAdapter]]),
    loginEvidence: { reportLoginEvidence: () => undefined },
    platformFailureTexts: { registerPlatformFailureText: async () => undefined },
  };
}

test('a brand list is read once, again after a failure, and only for who is logged in', async () => {
  const outcomes = [failure, { isSucceeded: true, succeededValue: [] } as const];
  let readCount = 0;
  const ports = portsWith({
    brandListReading: { readPlatformBrands: async () => outcomes[readCount++] ?? failure },
  });
  const brands = new PlatformBrandsForScreen(ports);
  const read = () => brands.readPlatformBrands('RAKUMA');
  const shared = await Promise.all([read(), read()]);
  expect(shared).toEqual(shared.map(() => ({ isCalled: true, platformCallOutcome: failure })));
  await read();
  expect(await read()).toMatchObject({ platformCallOutcome: { isSucceeded: true } });
  expect(readCount).toBe(2);
  ports.accounts.loggedIn = [];
  expect(await read()).toEqual({ isCalled: false, refusal: 'PLATFORM_NOT_LOGGED_IN' });
});

test('equal questions for a URL id share one reading of the selling list', async () => {
  let readCount = 0;
  const notRead: string[] = [];
  const ids = new ListingUrlIdsForScreen({
    ...portsWith({
      listingIdentifierPageReading: {
        pageLimit: 2,
        readSellingListPage: async (position) => {
          readCount += 1;
          if (position !== null) return failure;
          const listingsSeen = [{ externalItemId: 'r1', urlId: 'u1' }];
          const page = { listingsSeen, nextPagePosition: '2', totalListingCount: null };
          return { isSucceeded: true, succeededValue: page };
        },
      },
    }),
    reportPageNotRead: (platformCode) => notRead.push(platformCode),
  });
  const read = (externalItemId: string, platformAccountId = '3') =>
    ids.readListingUrlId({ externalItemId, platformAccountId, platformCode: 'RAKUMA' });
  const found = { kind: 'IN_SELLING_LIST', urlId: 'u1' };
  expect(await Promise.all([read('r1'), read('r1')])).toEqual([found, found]);
  expect(readCount).toBe(1);
  expect(await read('r2')).toMatchObject({ kind: 'PAGE_NOT_READ' });
  expect(notRead).toEqual(['RAKUMA']);
  expect(await read('r1', '4')).toEqual({ kind: 'ACCOUNT_NOT_CONFIRMED' });
});

test.each([
  ['whose pages have addresses of their own', null, 'r1', { urlId: 'u1', title: '靴' }],
  ['whose pages tell no title', PageObservationKind.SOLD, 'r1', { urlId: 'u1', title: '靴' }],
  ['that still has more of it', PageObservationKind.OPEN, 'r1', { title: '靴 2 足' }],
  ['that shows it nowhere', null, 'r9', { urlId: undefined, title: undefined }],
])('what was sold on a marketplace %s has a title', async (_name, page, itemId, told) => {
  const lookUpPage = vi.fn(async () => ({
    isSucceeded: true as const,
    succeededValue: { pageState: { observationKind: page } } as unknown as LookedUpPage, // no title
  }));
  const soldListing = {
    externalItemId: 'r1',
    externalVariantId: 'r1',
    urlId: 'u1',
    title: '靴',
    soldPrice: 900,
  } as SoldListing; // no more is read
  const readPages: unknown[] = [];
  const adapter: Parameters<typeof lookUpListingForScreen>[0]['adapter'] = {
    importDetailReading: {
      readImportDetail: async () => ({
        isSucceeded: true,
        succeededValue: {
          listingState: ImportedListingState.OPEN,
          listingDetails: { title: '靴 2 足' } as ImportedListingDetails, // no more is told
        },
      }),
    },
    listingIdentifierPageReading: page
      ? null
      : { pageLimit: 1, readSellingListPage: async () => failure },
    salesListPageReading: {
      readSalesListPage: async ({ salesListSpec }, position) => {
        readPages.push([salesListSpec.listKind, position]);
        const isThere = salesListSpec.listKind === SalesListKind.HISTORY && position === '2';
        const pageContent = {
          soldListings: isThere ? [soldListing] : [],
          emptyMessageShown: false,
        };
        // The list of what was sold never ends.
        const nextPagePosition = salesListSpec.listKind === SalesListKind.ACTIVE ? null : '2';
        return { isSucceeded: true, succeededValue: { pageContent, nextPagePosition } };
      },
    },
  };
  const salesLists = [SalesListKind.ACTIVE, SalesListKind.HISTORY].map((listKind) => ({
    platformCode: 'RAKUMA',
    listKind,
  }));
  const lookup = await lookUpListingForScreen(
    { adapter, reconcileReading: { lookUpPage }, salesLists },
    itemId,
  );
  const found = lookup.isSucceeded ? lookup.succeededValue : null;
  expect({ urlId: found?.urlId, title: found?.listingDetails?.title }).toEqual(told);
  expect(lookUpPage).toHaveBeenCalledTimes(page ? 1 : 0);
  expect(readPages.length).toBeLessThan(10);
});

test('market research tells a login that is being checked from one that is missing', async () => {
  const photo = { photoBase64: 'AA==', contentType: 'image/jpeg' };
  const ports = portsWith({
    marketResearch: { maxPhotoLongEdge: 800, researchSoldListings: async () => failure },
  });
  const research = (platformCode = 'RAKUMA') =>
    researchMarketForScreen(ports, { platformCode, photo, productCondition: null });
  expect(await research()).toEqual({ isCalled: true, platformCallOutcome: failure });
  expect(await research('MERCARI')).toMatchObject({ refusal: 'MARKET_RESEARCH_ABSENT' });
  ports.accounts.loggedIn = [];
  expect(await research()).toMatchObject({ refusal: 'PLATFORM_NOT_LOGGED_IN' });
  ports.accounts.beingChecked = ['3'];
  expect(await research()).toMatchObject({ refusal: 'LOGIN_BEING_CHECKED' });
});
