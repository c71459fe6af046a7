import { expect, test } from 'vitest';
import { bulkOperationsOf } from '#local/selvioServer/bulkOperations/startBulkOperation.ts';
import { addListingSetting } from '#local/selvioServer/listings/addListingSetting.ts';
import { sellerOf } from '#local/selvioServer/sellerState.ts';
import { putProduct, USUAL_LISTING_FIELDS } from '#local/selvioServer/startContent/putProduct.ts';
import { requestsTo } from '#local/selvioServer/testing/requestsTo.ts';
import type { RunningSelvio } from './support/runningSelvio.ts';
import { ShopAtWork } from './support/shopAtWork.ts';

const START_LISTING = {
  platform_codes: ['YAHOO_FURIMA'],
  first_scheduled_at: null,
  products_per_scheduled_time: null,
  scheduling_interval_minutes: null,
};

test('a price change goes on after a stop, and failed listings are sent again once', async () => {
  await using shop = await ShopAtWork.open(['YAHOO_FURIMA']);
  const { server, time } = shop;
  server.change((state) => {
    const seller = sellerOf(state);
    const photoPath = seller.products[0]?.photos[0]?.path;
    for (let number = 1; number <= 12; number += 1) {
      const product = putProduct(state, { name: `商品 ${number}`, photoPath });
      const setting = addListingSetting({ seller, state }, product, 'YAHOO_FURIMA');
      setting.listingFields = { ...USUAL_LISTING_FIELDS.YAHOO_FURIMA };
    }
  });
  const operations = () => bulkOperationsOf(sellerOf(server.state)).operations;
  const productIds = sellerOf(server.state).products.map(({ productId }) => productId);
  const start = (kind: string, parameters: object, selectedIds: readonly number[]) =>
    requestsTo(server).post('api/bulk-operations/', {
      operation_kind: kind,
      operation_parameters: parameters,
      product_list_query: { tab: 'ALL' },
      selected_product_ids: selectedIds,
      creating_request_id: kind,
    });

  let selvio = await shop.startSelvio();
  let screen = await openHistory(selvio);
  await screen.seen('まだ一括操作はありません');
  await start(
    'SET_PRICE',
    {
      base_price_change: { kind: 'SET_TO', amount: 900, adjustment: null },
      platform_price_changes: {},
    },
    productIds.slice(3),
  );
  const sentCount = () => operations()[0]?.items.filter(({ sentAt }) => sentAt).length;
  await expect.poll(sentCount).toBeGreaterThan(0);
  await selvio.kill();
  expect(sentCount()).toBeLessThan(10);
  time.passWhileClosed(120_000);
  await start('START_LISTING', START_LISTING, productIds.slice(1, 3));
  server.change((state) => {
    for (const { listingSettings } of sellerOf(state).products.slice(1)) {
      for (const task of listingSettings[0]?.tasks ?? []) {
        task.state = 'FAILED';
        task.failure = { errorNumber: 'E-PLATFORM-001', platformMessage: null };
      }
    }
  });

  selvio = await shop.startSelvio();
  screen = await openHistory(selvio);
  await screen.seen('止まっています');
  await screen.press('続きを送る');
  await time.leapWhile(() => screen.seen('10 件すべてできました'));
  expect(sellerOf(server.state).products.filter(({ basePrice }) => basePrice === 900)).toHaveLength(
    10,
  );

  await screen.press('明細を見る', 'link');
  await screen.seen('2 件のうち 2 件できませんでした');
  await screen.press('できなかった 2 件をもう一度送る');
  // While the marketplace is closed, the two products can't be listed before the screen is looked at.
  const closeMarketplace = (isClosed: boolean) => {
    for (const host of ['yahooFurimaWeb', 'yahooFurimaSecure'] as const) {
      const trouble = { kind: 'REFUSED', answer: { httpStatus: 503 } } as const;
      shop.marketplaces.state.setTrouble(host, isClosed ? trouble : null);
    }
  };
  closeMarketplace(true);
  server.switches.isAnswerLost = (request) => request === 'POST api/bulk-operations/';
  await screen.press('2 件を送る');
  await screen.seen('E-SCREEN-101');
  server.switches.isAnswerLost = () => false;
  await screen.press('できなかった 2 件をもう一度送る');
  await screen.seen('新しい一括操作として始めました');
  expect(operations()).toHaveLength(3);
  closeMarketplace(false);
  await time.leapWhile(() => expect.poll(() => shop.listings()).toHaveLength(3));
});

async function openHistory(selvio: RunningSelvio) {
  const page = await selvio.mainPage();
  await page.setViewport({ width: 1280, height: 800 });
  await page.locator('::-p-aria(一括の履歴[role="link"])').click();
  return {
    press: (name: string, role = 'button') =>
      page.locator(`:is(main, [role=dialog]) ::-p-aria(${name}[role="${role}"])`).click(),
    seen: (text: string) => page.locator(`main ::-p-text(${text})`).wait(),
  };
}
