import type { Page } from 'puppeteer-core';
import { buyListing, writeTradeMessage } from '#local/marketplaces/marketplaceDeeds.ts';
import { ListingState } from '#local/marketplaces/marketplaceRecords.ts';
import { type Marketplaces, startMarketplaces } from '#local/marketplaces/marketplaces.ts';
import { listingSnapshotsOf } from '#local/selvioServer/imports/listingSnapshots.ts';
import { platformCode } from '#local/selvioServer/listings/listing.ts';
import { PhotoFiles } from '#local/selvioServer/photoFiles.ts';
import { accountInUseOf } from '#local/selvioServer/seller/platformAccounts.ts';
import { DEMO_SELLER, newId, type ServerState, sellerOf } from '#local/selvioServer/sellerState.ts';
import { startSelvioServer } from '#local/selvioServer/selvioServer.ts';
import { listOnMarketplaces } from '#local/selvioServer/startContent/listOnMarketplaces.ts';
import { putProduct } from '#local/selvioServer/startContent/putProduct.ts';
import { newTryOutState } from '#local/selvioServer/startContent/tryOutState.ts';
import { logIn, mercariChromeEnvironment } from '../../tests/support/marketplaceLogins.ts';
import {
  newUserDataFolder,
  type RunningSelvio,
  startSelvio,
} from '../../tests/support/runningSelvio.ts';

const PRODUCTS = 400;
const LISTED_BY_HAND = 100;
const BUYERS_WHO_WRITE = 30;
const CATEGORIES = 3000;

/** It has 12 variations and stands on every marketplace. */
export const LARGEST_PRODUCT = 'ニット帽 12 色';

export type BusyShop = { readonly startSelvio: () => Promise<RunningSelvio> };

/** A shop with 400 products, whose seller is logged in to Selvio and to Rakuma. */
export async function openBusyShop(cleanUp: AsyncDisposableStack): Promise<BusyShop> {
  const marketplaces = cleanUp.adopt(await startMarketplaces(), (started) => started.close());
  let photos = new PhotoFiles(null);
  const server = cleanUp.adopt(
    await startSelvioServer({
      newState: (photoFiles) => {
        photos = photoFiles;
        const state = newTryOutState(photoFiles);
        putManyProducts(state);
        putListingsToImport(state);
        return state;
      },
    }),
    (started) => started.close(),
  );
  listOnMarketplaces(marketplaces.state, server.state, photos);
  letBuyersWrite(marketplaces);

  const { path: userDataFolder } = cleanUp.use(await newUserDataFolder());
  const start = () =>
    startSelvio({
      apiBaseUrl: server.address,
      marketplaceOrigins: marketplaces.origins,
      userDataFolder,
      environment: mercariChromeEnvironment(),
      hasProcessForEachPage: true,
      hearsRequests: true,
    });
  await using firstRun = await start();
  await logIn(firstRun, marketplaces.origins, 'RAKUMA');
  const page = await firstRun.mainPage();
  await page.locator('input[type=email]').fill(DEMO_SELLER.username);
  await page.locator('input[type=password]').fill(DEMO_SELLER.password);
  await page.locator('button').click();
  await page.waitForSelector('nav');
  return { startSelvio: start };
}

function putManyProducts(state: ServerState): void {
  const photoPath = sellerOf(state).products[0]?.photos[0]?.path;
  for (let number = 1; number <= PRODUCTS; number += 1) {
    putProduct(state, {
      name: `ウール混 チェスターコート ネイビー ${number}`,
      photoPath,
      listedOn: ['MERCARI', 'RAKUMA', 'YAHOO_FURIMA'],
    });
  }
  putProduct(state, {
    name: LARGEST_PRODUCT,
    description: '一つずつ手で編みました。'.repeat(80),
    photoPath,
    // The newest one stays on sale: buyers take what has been there for longest.
    createdAt: new Date().toISOString(),
    isPinned: true,
    variations: Array.from({ length: 12 }, (_, place) => ({ name: `色 ${place + 1}`, stock: 3 })),
    listedOn: platformCode.options,
  });
}

/** As if the executor had just read them on the marketplace. */
function putListingsToImport(state: ServerState): void {
  const seller = sellerOf(state);
  const { platformAccountId = 0 } = accountInUseOf(seller, 'RAKUMA') ?? {};
  for (let number = 1; number <= LISTED_BY_HAND; number += 1) {
    listingSnapshotsOf(seller).snapshots.push({
      listingSnapshotId: newId(state),
      platformAccountId,
      externalItemId: `by-hand-${number}`,
      title: `手編みのマフラー ${number}`,
      price: 2400,
      firstImageUrl: null,
      platformListedAt: null,
      listingState: 'OPEN',
    });
  }
}

function letBuyersWrite({ state }: Marketplaces): void {
  const moment = { account: state.accountOf('RAKUMA'), now: state.now() };
  const onSale = moment.account.records.listings.filter((one) => one.state === ListingState.OPEN);
  for (const { externalItemId } of onSale.slice(-BUYERS_WHO_WRITE)) {
    const { externalSaleId } = buyListing(moment, externalItemId);
    writeTradeMessage(moment, externalSaleId, 'いつごろ届きますか？');
  }
}

/** As many as real marketplaces have, in place of the few that the server on this machine knows. */
export async function giveManyCategories(page: Page): Promise<void> {
  const session = await page.createCDPSession();
  const options = Array.from({ length: CATEGORIES }, (_, place) => ({
    category_id: String(place + 1),
    category_path: [
      `ファッション ${Math.floor(place / 300)}`,
      `メンズ ${Math.floor(place / 20)}`,
      `コート・ジャケット ${place}`,
    ],
  }));
  const body = Buffer.from(JSON.stringify({ category_options: options })).toString('base64');
  session.on('Fetch.requestPaused', ({ requestId }) => {
    void session.send('Fetch.fulfillRequest', {
      requestId,
      responseCode: 200,
      // These headers also answer what the browser asks before the request: whether the page may send it.
      responseHeaders: [
        { name: 'access-control-allow-origin', value: '*' },
        { name: 'access-control-allow-headers', value: 'authorization, x-selvio-version' },
      ],
      body,
    });
  });
  await session.send('Fetch.enable', { patterns: [{ urlPattern: '*/category-options/*' }] });
}
