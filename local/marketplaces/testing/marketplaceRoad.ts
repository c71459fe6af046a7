import { afterEach, beforeEach, expect, test } from 'vitest';
import type { SalesListKind } from '#executor/jobs/marketplaceLists/salesListRecords.ts';
import {
  type ListingFields,
  ListingTaskSendingOutcomeKind,
} from '#executor/jobs/shared/listingTaskRecords.ts';
import { PageObservationKind } from '#executor/jobs/shared/pageObservationKind.ts';
import { DesiredPageAction } from '#executor/jobs/shared/pageSyncRecords.ts';
import type { PlatformRequest } from '#executor/platformSessions/requests/platformRequest.ts';
import {
  PlatformResponseMeaning,
  type PlatformTriage,
} from '#executor/platformSessions/triage/platformTriage.ts';
import type { MarketplaceOrigins } from '#shared/marketplaceOrigins.ts';
import { buyListing, completeTrade } from '../marketplaceDeeds.ts';
import { ListingState } from '../marketplaceRecords.ts';
import { page as htmlPage, type MarketplaceAnswer } from '../marketplaceRoutes.ts';
import type { MarketplaceState } from '../marketplaceState.ts';
import { openMarketplaces } from '../openMarketplaces.ts';
import {
  NEW_PRICE,
  newPriceAndStockOf,
  type OpenMarketplaces,
  PRICE,
  pageToSync,
  photoOf,
  QUESTION,
  RoadSeller,
  type SellerPorts,
} from './roadSeller.ts';

/** Such as "POST /items". */
type Route = { readonly host: keyof MarketplaceOrigins; readonly routeKey: string };

type Road = {
  readonly platformCode: string;
  readonly listingFields: ListingFields;
  /** Null for what the marketplace lacks. */
  readonly writeRoutes: Readonly<Record<keyof typeof WRITES, Route | null>>;
  readonly readingsLacking: readonly (keyof typeof READINGS)[];
  readonly login: Parameters<MarketplaceState['endSessions']>[0];
  readonly salesListKind: SalesListKind;
  readonly hasStock?: boolean;
  readonly changesOnlyPriceWhileOpen?: boolean;
  readonly portsOf: (marketplaces: OpenMarketplaces) => SellerPorts;
};

type Outcome = object | undefined;
type OpenWrite = {
  readonly send: (isStillToSend?: PlatformRequest['isStillToSend']) => Promise<Outcome>;
  /** How often the write was done, as the marketplace's records show it. */
  readonly countDone: () => number;
};

const { LISTING_CREATED, NOT_SUCCEEDED_BEFORE_CREATION_REQUEST } = ListingTaskSendingOutcomeKind;

const ANSWER = '明日発送します';

/** Each reads what it needs, so that trouble meets the write alone. */
const WRITES = {
  create: async (seller: RoadSeller): Promise<OpenWrite> => {
    const listing = await seller.listingToCreate();
    const { title } = listing;
    const countDone = () =>
      seller.account.records.listings.filter((one) => one.title.trim() === title).length;
    const send = async () => {
      const outcome = await seller.ports.listingCreation.createListing(listing);
      const isSafeToRepeat = outcome.kind === NOT_SUCCEEDED_BEFORE_CREATION_REQUEST;
      expect(isSafeToRepeat && countDone() > 0).toBe(false);
      return outcome;
    };
    return { send, countDone };
  },
  edit: async (
    seller: RoadSeller,
    { hasStock = false }: Pick<Road, 'hasStock'>,
  ): Promise<OpenWrite> => {
    const listing = await seller.list();
    const { send } = await seller.openPage(listing, newPriceAndStockOf({ hasStock }));
    const isDone = () => {
      const [variant] = seller.account.listingOf(listing.externalItemId)?.variants ?? [];
      return variant?.price === NEW_PRICE && variant.quantity === (hasStock ? 2 : 1);
    };
    return { send, countDone: () => Number(isDone()) };
  },
  end: async (seller: RoadSeller): Promise<OpenWrite> => {
    const listing = await seller.list();
    const { page, send } = await seller.openPage(listing, {
      desiredPageAction: DesiredPageAction.END,
      // Some marketplaces would keep the ended page on show otherwise.
      shouldDeleteProduct: true,
    });
    const { ENDED, STOPPED } = ListingState;
    return {
      // An ending counts only when the page, read again, is no longer open.
      send: async () => {
        const outcome = await send();
        if (!outcome.isSent) return outcome;
        const reread = await seller.ports.pageSync.rereadPage(page);
        const isOpen = reread.isRead && reread.observationKind === PageObservationKind.OPEN;
        return isOpen ? { triage: null } : outcome;
      },
      countDone: () => {
        const state = seller.account.listingOf(listing.externalItemId)?.state;
        return Number(state === ENDED || state === STOPPED);
      },
    };
  },
  resume: async (seller: RoadSeller): Promise<OpenWrite> => {
    const listing = await seller.list();
    const { externalItemId } = listing;
    seller.account.changeListing(externalItemId, { state: ListingState.STOPPED });
    await seller.findDrafts();
    const { send } = await seller.openPage(listing, {
      desiredPageAction: DesiredPageAction.RESUME,
    });
    const isOpen = () => seller.account.listingOf(externalItemId)?.state === ListingState.OPEN;
    return { send, countDone: () => Number(isOpen()) };
  },
  answer: async (seller: RoadSeller): Promise<OpenWrite> => {
    const before = seller.answersSent(ANSWER);
    const send = await seller.openAnswer(ANSWER);
    return { send: async () => send(), countDone: () => seller.answersSent(ANSWER) - before };
  },
};

const MAINTENANCE = htmlPage('メンテナンス中', '<p>ただいまメンテナンス中です</p>');

const WRITE_TROUBLES = [
  { trouble: { kind: 'ANSWER_LOST' }, count: 1, meaning: PlatformResponseMeaning.NETWORK },
  { trouble: { kind: 'RATE_LIMITED' }, count: 0, meaning: PlatformResponseMeaning.RATE_LIMITED },
  { trouble: { kind: 'REFUSED', answer: MAINTENANCE }, count: 0, meaning: null },
] as const;

type Reading = (
  seller: RoadSeller,
  scene: Scene,
  road: Pick<Road, 'hasStock' | 'platformCode' | 'salesListKind'>,
) => Promise<Outcome> | undefined;

/** What a seller's lists and pages tell; each is undefined where the marketplace lacks it. */
const READINGS = {
  'own listings': ({ ports }, { startedAt }) =>
    ports.ownListingReading?.readOwnListingsSince(startedAt),
  'the selling list': ({ ports }) => ports.sellingListPageReading.readSellingListPage(null),
  'the selling list with prices': ({ ports }) =>
    ports.reconcileReading?.listPageReadings.SELLING?.readReconcileListPage(null),
  'the closed list': ({ ports }) =>
    ports.reconcileReading?.closedListCleanup?.readClosedUnsoldListPage(null),
  'the sold list': ({ ports }, _, { platformCode, salesListKind: listKind }) =>
    ports.salesListPageReading.readSalesListPage(
      { salesListSpec: { platformCode, listKind } },
      null,
    ),
  'a page to change': ({ ports }, { open }, { hasStock = false }) =>
    ports.pageSync.readPageBeforeSending(pageToSync(open, newPriceAndStockOf({ hasStock }))),
  'a listing to import': ({ ports }, { open: { externalItemId, urlId } }) =>
    ports.importDetailReading?.readImportDetail({ externalItemId, urlId, shouldReadPrice: true }),
  'the inbox': ({ ports }) => ports.inboxViewing?.readInboxView(null),
  'a thread': ({ account, ports }, { thread }) =>
    thread.targetKind === 'TRADE'
      ? ports.tradeMessageThreadReading?.readTradeMessageThread(thread.trade, account.accountId)
      : ports.shopInquiryThreadReading?.readShopInquiryThread(thread.externalInquiryId),
  settlements: ({ ports }, { today }) =>
    ports.settlementSourceReading?.readSettlementSource({
      period: { periodFrom: today, periodTo: today },
    }),
} satisfies Readonly<Record<string, Reading>>;

const READING_TROUBLES = [
  { trouble: { kind: 'ANSWER_LOST' }, meaning: PlatformResponseMeaning.NETWORK },
  { trouble: { kind: 'RATE_LIMITED' }, meaning: PlatformResponseMeaning.RATE_LIMITED },
  {
    trouble: { kind: 'REFUSED', answer: MAINTENANCE },
    meaning: PlatformResponseMeaning.RESPONSE_CHANGED,
  },
  {
    trouble: { kind: 'CHANGED', change: withNewNames },
    meaning: PlatformResponseMeaning.RESPONSE_CHANGED,
  },
] as const;

type Scene = Awaited<ReturnType<typeof playScene>>;

/** A listing closed, one sold and paid out, one just sold, one asked about, one open. */
async function playScene(seller: RoadSeller) {
  const { state } = seller.marketplaces;
  const closed = seller.ports.reconcileReading?.closedListCleanup ? await seller.list() : null;
  if (closed) state.now = () => new Date(Date.now() + LONGEST_AUCTION_MILLISECONDS);
  const startedAt = state.now();
  const paid = await seller.sell();
  completeTrade(seller.deed(), paid.externalSaleId);
  const sold = await seller.sell();
  const thread = await seller.receiveQuestion();
  const open = await seller.list({ photoCount: 2 });
  const today = state.now().toLocaleDateString('sv-SE', { timeZone: 'Asia/Tokyo' });
  return { closed, open, sold, startedAt, thread, today };
}

const LONGEST_AUCTION_MILLISECONDS = 8 * 86_400_000;

/** The same answer after the marketplace has rebuilt it: its lists are called something else. */
function withNewNames(answer: MarketplaceAnswer): MarketplaceAnswer {
  const body = typeof answer.body === 'string' ? answer.body : '';
  return {
    ...answer,
    body: body
      .replaceAll(/"(\w+)":\[/g, '"$1New":[')
      .replaceAll(/\b(class|id|data-[\w-]+)=(\\?")/g, '$1=$2new-'),
  };
}

/** Declares what every marketplace must hold. What counts are the marketplace's own records. */
export function testMarketplaceRoad(road: Road): void {
  const { platformCode } = road;
  const readings = (Object.keys(READINGS) as (keyof typeof READINGS)[]).flatMap((name) => {
    const read: Reading = READINGS[name];
    return road.readingsLacking.includes(name) ? [] : [{ name, read }];
  });
  const writes = (Object.keys(WRITES) as (keyof typeof WRITES)[]).flatMap((name) => {
    const route = road.writeRoutes[name];
    return route ? [{ name, open: WRITES[name], route }] : [];
  });
  let marketplaces: OpenMarketplaces;
  let seller: RoadSeller;
  beforeEach(async () => {
    marketplaces = await openMarketplaces();
    seller = new RoadSeller(marketplaces, road.portsOf(marketplaces), road);
  });
  afterEach(() => marketplaces.close());
  const setTroubleEverywhere = (trouble: Parameters<MarketplaceState['setTrouble']>[1]) => {
    const { origins } = marketplaces.state;
    for (const host of Object.keys(origins) as (keyof MarketplaceOrigins)[]) {
      // Mercari's pages hold the login, and ask for tokens by themselves.
      if (host !== 'mercariWeb') marketplaces.state.setTrouble(host, trouble);
    }
  };

  test(`${platformCode}: the login is known`, async () => {
    const outcome = await seller.ports.loginCheck.checkLogin(platformCode, LOGIN_OPERATIONS);
    expect(outcome).toMatchObject({
      kind: 'CONFIRMED',
      sessionAccount: { externalAccountId: expect.stringContaining(seller.account.accountId) },
    });
  });

  test(`${platformCode}: a lease that was lost meanwhile creates nothing, edits nothing and greets nobody`, async () => {
    const outcome = await seller.ports.listingCreation.createListing({
      ...(await seller.listingToCreate()),
      isStillToCreate: async () => false,
    });
    expect(JSON.stringify(outcome)).toContain('E-PLATFORM-043');
    expect(seller.account.records.listings).toHaveLength(0);

    const edit = await WRITES.edit(seller, road);
    expect(JSON.stringify(await edit.send(async () => false))).toContain('E-PLATFORM-043');
    expect(edit.countDone()).toBe(0);

    // A shop greets nobody.
    if (!seller.ports.tradeMessage) return;
    const greet = await seller.openAnswer(ANSWER);
    expect(JSON.stringify(await greet(async () => false))).toContain('E-PLATFORM-043');
    expect(seller.answersSent(ANSWER)).toBe(0);
  });

  for (const { name, open, route } of writes) {
    test(`${platformCode}: ${name} is done once, and told as it went`, async () => {
      const write = await open(seller, road);
      expect(write.countDone()).toBe(0);
      // Mercari's pages get new access tokens; the other marketplaces have none.
      marketplaces.state.keyThumbprintByMercariToken.clear();
      expect(triageOf(await write.send())).toBeUndefined();
      expect(write.countDone()).toBe(1);

      for (const { count, meaning, trouble } of WRITE_TROUBLES) {
        const troubled = await open(seller, road);
        marketplaces.state.setTrouble(route.host, trouble, route.routeKey);
        const triage = triageOf(await troubled.send());
        marketplaces.state.setTrouble(route.host, null, route.routeKey);
        expect.soft(triage, trouble.kind).not.toBeUndefined();
        if (meaning) expect.soft(triage?.meaning, trouble.kind).toBe(meaning);
        expect.soft(troubled.countDone(), trouble.kind).toBe(count);
      }

      // Nobody can answer a question that no inbox shows yet.
      if (name !== 'answer') {
        seller.afterListing = () =>
          setTroubleEverywhere({ kind: 'LIST_LAGS', milliseconds: 60_000 });
        const unlisted = await open(seller, road);
        const isTold = triageOf(await unlisted.send()) === undefined;
        expect.soft(unlisted.countDone(), 'LIST_LAGS').toBe(Number(isTold));
        seller.afterListing = () => {};
        setTroubleEverywhere(null);
      }

      const outdated = await open(seller, road);
      const meanwhile = { kind: 'MEANWHILE', deed: () => seller.outdatePages() } as const;
      marketplaces.state.setTrouble(route.host, meanwhile, route.routeKey);
      const isTold = triageOf(await outdated.send()) === undefined;
      expect.soft(outdated.countDone(), 'old pages').toBe(Number(isTold));
    });
  }

  test.skipIf(road.changesOnlyPriceWhileOpen)(
    `${platformCode}: a price that is set there while photos go out stays`,
    async () => {
      const listing = await seller.list();
      const { contentToSend } = newPriceAndStockOf({ hasStock: false });
      const newPhotos = { ...contentToSend, imagePaths: ['a.jpg'], variations: [] };
      const photo = {
        ...photoOf(0),
        get fileBytes() {
          const variants = listing.variants.map((variant) => ({ ...variant, price: NEW_PRICE }));
          seller.account.changeListing(listing.externalItemId, { variants });
          return photoOf(0).fileBytes;
        },
      };
      const { send } = await seller.openPage(listing, { contentToSend: newPhotos }, [photo]);
      await send();
      const [variant] = seller.account.listingOf(listing.externalItemId)?.variants ?? [];
      expect(variant?.price).toBe(NEW_PRICE);
    },
  );

  test(`${platformCode}: what is sold meanwhile is not ended, and the ending no success`, async () => {
    const { end } = road.writeRoutes;
    for (const soldWhen of ['before it is sent', 'as it arrives'] as const) {
      const listing = await seller.list();
      const { send } = await seller.openPage(listing, {
        desiredPageAction: DesiredPageAction.END,
        shouldDeleteProduct: true,
      });
      const deed = () => void buyListing(seller.deed(), listing.externalItemId);
      if (soldWhen === 'before it is sent') deed();
      else if (end)
        marketplaces.state.setTrouble(end.host, { kind: 'MEANWHILE', deed }, end.routeKey);
      expect.soft(triageOf(await send()), soldWhen).not.toBeUndefined();
      expect(seller.account.listingOf(listing.externalItemId)?.state).toBe(ListingState.SOLD);
    }
  });

  test(`${platformCode}: a page to be ended that has ended already is gone`, async () => {
    const wanted = { desiredPageAction: DesiredPageAction.END, shouldDeleteProduct: true };
    const { page, send } = await seller.openPage(await seller.list(), wanted);
    await send();
    const pages = [page];
    if (seller.ports.reconcileReading?.closedListCleanup) {
      pages.push(pageToSync(await seller.list(), wanted));
      marketplaces.state.now = () => new Date(Date.now() + LONGEST_AUCTION_MILLISECONDS);
    }
    for (const ended of pages) {
      const check = await seller.ports.pageSync.checkPage(ended);
      const told = check.isRead ? check.observationKind : check.triage.meaning;
      expect([PageObservationKind.ABSENT, PlatformResponseMeaning.ALREADY_GONE]).toContain(told);
    }
  });

  test(`${platformCode}: a listing that no list shows yet is never made twice`, async () => {
    const listing = await seller.listingToCreate();
    const create = () =>
      seller.ports.listingCreation.createListing({ ...listing, previouslySentTitle });
    let previouslySentTitle: string | null = null;
    setTroubleEverywhere({ kind: 'LIST_LAGS', milliseconds: 60_000 });
    const outcomes = [await create()];
    previouslySentTitle = listing.title;
    outcomes.push(await create());
    const { listings } = seller.account.records;
    expect(listings).toHaveLength(1);
    for (const outcome of outcomes) {
      if (outcome.kind === LISTING_CREATED) {
        expect(outcome.externalItemId).toBe(listings[0]?.externalItemId);
      }
    }
  });

  test(`${platformCode}: reads what is there, and never takes trouble for an empty list`, async () => {
    const scene = await playScene(seller);
    const { closed, open, sold } = scene;
    const soldListing = { externalItemId: sold.externalItemId };
    const expected: Readonly<Record<keyof typeof READINGS, unknown>> = {
      'own listings': { listingsSeen: hasOne({ externalItemId: open.externalItemId }) },
      'the selling list': {
        listingsSeen: hasOne({ externalItemId: open.externalItemId, price: PRICE }),
      },
      'the selling list with prices': {
        listingsSeen: hasOne({ externalItemId: open.externalItemId, title: open.title }),
      },
      'the closed list': {
        closedListingsSeen: hasOne({ externalItemId: closed?.externalItemId }),
      },
      'the sold list': { pageContent: { soldListings: hasOne(soldListing) } },
      'a page to change': { variationReadings: [expect.objectContaining({ variationId: '11' })] },
      'a listing to import': {
        listingState: 'OPEN',
        listingDetails: { title: open.title, imageUrls: [expect.any(String), expect.any(String)] },
      },
      'the inbox': { tradeMessageArrivals: hasOne({ threadTarget: scene.thread }) },
      'a thread': { messages: [{ body: QUESTION, isSentBySeller: false }] },
      settlements: { sourceSettlements: [expect.anything()] },
    };
    for (const { name, read } of readings) {
      const outcome = await read(seller, scene, road);
      expect.soft(outcome, name).toMatchObject({ succeededValue: expected[name] });
      for (const { meaning, trouble } of READING_TROUBLES) {
        setTroubleEverywhere(trouble);
        const troubled = await read(seller, scene, road);
        setTroubleEverywhere(null);
        const triage = triageOf(troubled);
        const told = `${name}: ${trouble.kind}`;
        if (triage) {
          expect.soft(triage.meaning, told).toBe(meaning);
          const isChanged = meaning === PlatformResponseMeaning.RESPONSE_CHANGED;
          if (isChanged) expect.soft(triage, told).toHaveProperty('exchangeClue');
        } else {
          // What a reader still finds in a changed page is no fault.
          expect.soft(troubled, told).toMatchObject({ succeededValue: expected[name] });
        }
      }
    }
    const imported = await READINGS['a listing to import'](seller, scene);
    for (const [, url = ''] of JSON.stringify(imported).matchAll(/"(http[^"]+)"/g)) {
      expect.soft((await fetch(url)).headers.get('content-type'), url).toBe('image/jpeg');
    }
  });

  test(`${platformCode}: once the login has ended, every answer says so`, async () => {
    const scene = await playScene(seller);
    const opened: (OpenWrite & { readonly name: string })[] = [];
    for (const { name, open } of writes) opened.push({ name, ...(await open(seller, road)) });
    const { imageSending, loginCheck } = seller.ports;
    const asked: readonly (readonly [name: string, ask: () => Promise<Outcome> | undefined])[] = [
      ['the login check', () => loginCheck.checkLogin(platformCode, LOGIN_OPERATIONS)],
      ['a photo', () => imageSending.sendImage(photoOf(0))],
      ...readings.map(({ name, read }) => [name, () => read(seller, scene, road)] as const),
      ...opened.map(({ name, send }) => [name, send] as const),
    ];
    marketplaces.state.endSessions(road.login);
    for (const [name, ask] of asked) {
      const triage = triageOf(await ask());
      expect.soft(triage, name).toHaveProperty('meaning', PlatformResponseMeaning.AUTHENTICATION);
    }
    for (const { countDone, name } of opened) expect.soft(countDone(), name).toBe(0);
  });
}

const LOGIN_OPERATIONS = {
  isLoggedOutByUser: () => false,
  isLoginWindowOpen: () => false,
  isCheckYieldingToLoginWindow: () => false,
};

const hasOne = (listing: object) =>
  expect.arrayContaining([expect.objectContaining(listing)]) as unknown;

/** Undefined is a success. */
function triageOf(outcome: Outcome): PlatformTriage | null | undefined {
  if (!outcome) throw new Error('nothing was asked');
  if ('triage' in outcome) return outcome.triage as PlatformTriage;
  if ('responseTriage' in outcome) return outcome.responseTriage as PlatformTriage;
  return undefined;
}
