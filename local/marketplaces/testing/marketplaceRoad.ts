import { readFileSync } from 'node:fs';
import { afterEach, beforeEach, expect, test } from 'vitest';
import type { MarketplacePorts } from '#executor/jobs/adapterPorts/platformAdapterPorts.ts';
import {
  type ListingFields,
  ListingTaskSendingOutcomeKind,
  type ListingToCreate,
  type SentImage,
} from '#executor/jobs/listingTasks/listingTaskRecords.ts';
import {
  type SalesListKind,
  TradeState,
} from '#executor/jobs/marketplaceLists/salesListRecords.ts';
import { PageObservationKind } from '#executor/jobs/pageObservationKind.ts';
import {
  DesiredPageAction,
  type PageSyncToSend,
  type PageToSync,
} from '#executor/jobs/pageSync/pageSyncRecords.ts';
import { decidePageSyncSending } from '#executor/jobs/pageSync/pageSyncSendingPolicy.ts';
import { PlatformResponseMeaning } from '#executor/platformSessions/triage/platformTriage.ts';
import type { MarketplaceOrigins } from '#shared/marketplaceOrigins.ts';
import { buyListing } from '../marketplaceDeeds.ts';
import { type ListingOnMarketplace, ListingState } from '../marketplaceRecords.ts';
import { openMarketplaces } from '../openMarketplaces.ts';

type OpenMarketplaces = Awaited<ReturnType<typeof openMarketplaces>>;

/** The ports without which nothing is sold. */
type RoadPorts = Pick<
  MarketplacePorts,
  | 'loginCheck'
  | 'imageSending'
  | 'listingCreation'
  | 'ownListingReading'
  | 'salesListPageReading'
  | 'pageSync'
>;

type Road = {
  readonly platformCode: string;
  readonly listingFields: ListingFields;
  /** The route that creates a listing, such as "POST /items". */
  readonly creationRoute: { readonly host: keyof MarketplaceOrigins; readonly routeKey: string };
  readonly salesListKind: SalesListKind;
  readonly portsOf: (marketplaces: OpenMarketplaces) => RoadPorts | Promise<RoadPorts>;
};

const NO_LOGIN_OPERATIONS = {
  isLoggedOutByUser: () => false,
  isLoginWindowOpen: () => false,
  isCheckYieldingToLoginWindow: () => false,
};

const PHOTO = readFileSync(
  new URL('../../selvioServer/startContent/photos/mug.jpg', import.meta.url),
);

/** Declares what every marketplace must hold. What counts are the marketplace's own records. */
export function testMarketplaceRoad(road: Road): void {
  const { creationRoute, platformCode } = road;
  let marketplaces: OpenMarketplaces;
  let ports: RoadPorts;
  beforeEach(async () => {
    marketplaces = await openMarketplaces();
    ports = await road.portsOf(marketplaces);
  });
  afterEach(() => marketplaces.close());

  const account = () => marketplaces.state.accountOf(platformCode);
  const deed = () => ({ account: account(), now: marketplaces.state.now() });
  const create = async (change: Partial<ListingToCreate> = {}) => {
    const sentImages = change.sentImages ?? (await sendImages(ports));
    return ports.listingCreation.createListing({
      ...listingToCreate(road.listingFields, sentImages, marketplaces.state.now()),
      ...change,
    });
  };
  const list = async (): Promise<ListingOnMarketplace> => {
    const outcome = await create();
    if (outcome.kind !== ListingTaskSendingOutcomeKind.LISTING_CREATED) {
      throw new Error(`not listed: ${JSON.stringify(outcome)}`);
    }
    const listing = account().listingOf(outcome.externalItemId);
    if (!listing) throw new Error(`the marketplace doesn't know ${outcome.externalItemId}`);
    return listing;
  };
  const sync = async (listing: ListingOnMarketplace, wanted: Partial<PageSyncToSend>) => {
    const page = pageToSync(listing, wanted);
    const reading = await ports.pageSync.readPageBeforeSending(page);
    if (!reading.isSucceeded) throw new Error(`not read: ${JSON.stringify(reading.triage)}`);
    const plan = decidePageSyncSending(page.pageSyncToSend, reading.succeededValue, false);
    return { page, outcome: await ports.pageSync.sendPageSync(page, plan, []) };
  };

  test(`${platformCode}: the login is known`, async () => {
    expect(await ports.loginCheck.checkLogin(platformCode, NO_LOGIN_OPERATIONS)).toMatchObject({
      kind: 'CONFIRMED',
      sessionAccount: { externalAccountId: expect.stringContaining(account().accountId) },
    });
  });

  test(`${platformCode}: lists, finds it again, and sees it sold`, async () => {
    const startedAt = marketplaces.state.now();
    const listing = await list();
    expect(listing).toMatchObject({ title: TITLE, state: ListingState.OPEN });
    const own = await ports.ownListingReading?.readOwnListingsSince(startedAt);
    expect(own).toMatchObject({
      isSucceeded: true,
      succeededValue: { listingsSeen: [{ externalItemId: listing.externalItemId, title: TITLE }] },
    });

    buyListing(deed(), listing.externalItemId);
    const sales = await ports.salesListPageReading.readSalesListPage(
      { salesListSpec: { platformCode, listKind: road.salesListKind } },
      null,
    );
    expect(sales).toMatchObject({
      isSucceeded: true,
      succeededValue: {
        pageContent: {
          soldListings: [
            { externalItemId: listing.externalItemId, tradeState: TradeState.IN_PROGRESS },
          ],
        },
      },
    });
  });

  test(`${platformCode}: ends a listing, and never one that is sold`, async () => {
    const listing = await list();
    const { outcome, page } = await sync(listing, {
      desiredPageAction: DesiredPageAction.END,
      // Where an ended page can stay on show.
      shouldDeleteProduct: true,
    });
    expect(outcome).toMatchObject({ isSent: true });
    expect([ListingState.ENDED, ListingState.STOPPED]).toContain(
      account().listingOf(listing.externalItemId)?.state,
    );
    const check = await ports.pageSync.checkPage(page);
    expect(JSON.stringify(check)).not.toContain(`"${PageObservationKind.OPEN}"`);
  });

  test(`${platformCode}: a lost answer leaves one listing, and is no success`, async () => {
    const sentImages = await sendImages(ports);
    marketplaces.state.setTrouble(
      creationRoute.host,
      { kind: 'ANSWER_LOST' },
      creationRoute.routeKey,
    );
    const outcome = await create({ sentImages });
    expect(outcome).toMatchObject({
      kind: ListingTaskSendingOutcomeKind.CREATION_REQUEST_NOT_SUCCEEDED,
      responseTriage: { meaning: PlatformResponseMeaning.NETWORK },
    });
    expect(account().records.listings).toHaveLength(1);
  });

  test(`${platformCode}: a 429 lists nothing and is told`, async () => {
    const sentImages = await sendImages(ports);
    marketplaces.state.setTrouble(
      creationRoute.host,
      { kind: 'RATE_LIMITED' },
      creationRoute.routeKey,
    );
    const outcome = await create({ sentImages });
    expect(JSON.stringify(outcome)).toContain(PlatformResponseMeaning.RATE_LIMITED);
    expect(account().records.listings).toHaveLength(0);
  });

  test(`${platformCode}: a lease that was lost meanwhile creates nothing`, async () => {
    const outcome = await create({ isStillToCreate: async () => false });
    expect(JSON.stringify(outcome)).toContain('E-PLATFORM-043');
    expect(account().records.listings).toHaveLength(0);
  });
}

const TITLE = 'デニムジャケット M';

async function sendImages({ imageSending }: RoadPorts): Promise<readonly SentImage[]> {
  const sentImages: SentImage[] = [];
  for (const displayOrder of [0, 1]) {
    const sent = await imageSending.sendImage({
      fileBytes: new Uint8Array(PHOTO),
      contentType: 'image/jpeg',
      fileName: `photo-${displayOrder}.jpg`,
      displayOrder,
    });
    if (!sent.isSucceeded) throw new Error(`image not sent: ${JSON.stringify(sent.triage)}`);
    sentImages.push(sent.succeededValue);
  }
  return sentImages;
}

function listingToCreate(
  listingFields: ListingFields,
  sentImages: readonly SentImage[],
  claimedAt: Date,
): ListingToCreate {
  return {
    listingTaskId: '57',
    platformAccountId: '3',
    title: TITLE,
    description: '数回着ました。',
    condition: 'NO_VISIBLE_DAMAGE',
    shipping: { payer: 'SELLER', duration: 'WITHIN_1_2_DAYS', originPrefecture: 'TOKYO' },
    listingFields,
    variants: [
      {
        variationId: '11',
        variationName: null,
        price: 4800,
        quantity: 1,
        skuCode: null,
        janCode: null,
      },
    ],
    sentImages,
    shouldAcceptWarnings: false,
    previouslySentTitle: null,
    claimedAt,
    isStillToCreate: async () => true,
  };
}

function pageToSync(
  { externalItemId, urlId, variants }: ListingOnMarketplace,
  wanted: Partial<PageSyncToSend>,
): PageToSync {
  return {
    platformAccountId: '3',
    externalItemId,
    urlId,
    listedVariations: [
      { variationId: '11', externalVariantId: variants[0]?.externalVariantId ?? externalItemId },
    ],
    pageSyncToSend: {
      desiredPageAction: DesiredPageAction.KEEP,
      isLowerOnly: false,
      variations: [
        {
          variationId: '11',
          isKeptOnPage: true,
          desiredQuantity: null,
          quantityChange: null,
          isRaiseAllowed: true,
          lastSentPrice: 4800,
          priceToSend: 4800,
          isListedOnPage: true,
        },
      ],
      contentToSend: null,
      isWarningAccepted: false,
      shouldAcceptPlatformWarnings: false,
      consentedWarningKindCode: null,
      shouldDeleteProduct: false,
      lastSentListingFields: {},
      tradesAppliedToStock: [],
      ...wanted,
    },
  };
}
