import { setTimeout as wait } from 'node:timers/promises';
import type { Page } from 'puppeteer-core';
import { requestImport } from '#local/selvioServer/imports/importRequests.ts';
import { addListingSetting } from '#local/selvioServer/listings/addListingSetting.ts';
import { platformCode } from '#local/selvioServer/listings/listing.ts';
import { startListing } from '#local/selvioServer/listings/startListing.ts';
import { accountInUseOf } from '#local/selvioServer/seller/platformAccounts.ts';
import { sellerOf } from '#local/selvioServer/sellerState.ts';
import { listByHand } from '#local/selvioServer/startContent/listByHand.ts';
import { putProduct, USUAL_LISTING_FIELDS } from '#local/selvioServer/startContent/putProduct.ts';
import { listAnotherOne } from '../../tests/support/listAnotherOne.ts';
import { ShopAtWork } from '../../tests/support/shopAtWork.ts';
import { type Measurement, medianOf } from './measurement.ts';
import { SoldPieces } from './soldPieces.ts';

const SALES_BESIDE_EACH = 8;
const MINUTE = 60_000;
/** Until the executor has heard of the work. */
const START_MILLISECONDS = 4 * MINUTE;
/** The seller goes in and out of the import screen. */
const REPETITION_MILLISECONDS = 20_000;
const WITHDRAWAL_LIMIT_MINUTES = 2.5;
const LONGEST_MILLISECONDS = 60 * MINUTE;
const LISTED_BY_HAND = 600;
const LISTED_ANEW = 200;
const PLATFORM_CODES = platformCode.options;

/** From a buyer's press until nobody else can buy the piece, while Selvio has much else to do. */
export async function benchSalesBesideWork(): Promise<readonly Measurement[]> {
  await using shop = await ShopAtWork.open(PLATFORM_CODES);
  const { time } = shop;
  listByHand(
    shop.marketplaces.state,
    Array.from({ length: LISTED_BY_HAND }, (_, index) => ({
      name: `手で出した品 ${index + 1}`,
      basePrice: 2000 + index,
      photoName: 'mug',
      listedOn: ['RAKUMA'],
    })),
  );
  const handmade = shop.marketplaces.state
    .accountOf('RAKUMA')
    .records.listings.map(({ externalItemId }) => externalItemId);
  const selvio = await shop.startSelvio();
  const page = await selvio.mainPage();
  await time.leapWhile(async () => {
    while (shop.pagesKnown().length < PLATFORM_CODES.length) await wait(20);
  });
  for (let number = 1; number <= 3 * SALES_BESIDE_EACH; number += 1) listAnotherOne(shop, number);

  const sold = new SoldPieces(shop);
  const minutesBeside = async (repeatedWork: () => unknown = () => {}) => {
    const before = sold.withdrawalMinutes().length;
    const startedAt = time.now().getTime();
    let repeatedAt = 0;
    for (let count = 0; count < SALES_BESIDE_EACH || !sold.areAllGone; await wait(2)) {
      const now = time.now().getTime();
      if (now - repeatedAt >= REPETITION_MILLISECONDS) {
        repeatedAt = now;
        await repeatedWork();
      }
      sold.watch();
      if (now - startedAt >= LONGEST_MILLISECONDS) throw new Error('What is sold stays on sale.');
      const isSaleDue = now - startedAt >= START_MILLISECONDS + count * MINUTE;
      if (count === SALES_BESIDE_EACH || !isSaleDue) continue;
      sold.sellNext();
      count += 1;
      console.log(`         ${sold.count} of ${3 * SALES_BESIDE_EACH} sold`);
    }
    return sold.withdrawalMinutes().slice(before);
  };
  return await time.leapWhile(async () => {
    const besideScreen = await minutesBeside(() => readImportLists(shop, page));
    importAll(shop, handmade);
    const besideImport = await minutesBeside();
    listMany(shop);
    const besideListing = await minutesBeside();
    return [
      ...measurementsOf('the import lists are read again and again', besideScreen),
      ...measurementsOf(`${LISTED_BY_HAND} listings are imported`, besideImport),
      ...measurementsOf(`${LISTED_ANEW} products are listed everywhere`, besideListing),
    ];
  });
}

function measurementsOf(work: string, minutes: readonly number[]): readonly Measurement[] {
  return [
    {
      name: `from a sale to its last withdrawal, while ${work}`,
      median: medianOf(minutes),
      unit: 'min',
    },
    {
      name: 'the slowest of them',
      median: Math.max(...minutes),
      unit: 'min',
      limit: WITHDRAWAL_LIMIT_MINUTES,
    },
  ];
}

/** As the screen does each time it opens. */
async function readImportLists({ server }: ShopAtWork, page: Page): Promise<void> {
  const platformAccountIds = PLATFORM_CODES.map(
    (code) => accountInUseOf(sellerOf(server.state), code)?.platformAccountId,
  );
  const request = { requestKind: 'REQUEST_SNAPSHOT_REFRESH', platformAccountIds };
  await page.evaluate(
    `selvioBridge.executorRequests.sendExecutorRequest(${JSON.stringify(request)})`,
  );
}

function importAll({ server, time }: ShopAtWork, externalItemIds: readonly string[]): void {
  server.change((state) => {
    const seller = sellerOf(state);
    const { platformAccountId = 0 } = accountInUseOf(seller, 'RAKUMA') ?? {};
    for (const externalItemId of externalItemIds) {
      requestImport({ now: time.now(), seller, state }, { platformAccountId, externalItemId });
    }
  });
}

function listMany({ server, time }: ShopAtWork): void {
  server.change((state) => {
    const seller = sellerOf(state);
    const photoPath = seller.products[0]?.photos[0]?.path ?? '';
    for (let number = 1; number <= LISTED_ANEW; number += 1) {
      const product = putProduct(state, { name: `新しい品 ${number}`, photoPath });
      for (const code of PLATFORM_CODES) {
        const setting = addListingSetting({ seller, state }, product, code);
        setting.listingFields = { ...USUAL_LISTING_FIELDS[code] };
        startListing({ now: time.now(), seller, state }, product, code, null);
      }
    }
  });
}
