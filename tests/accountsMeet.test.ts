import { afterAll, beforeAll, expect, test } from 'vitest';
import {
  DEMO_ACCOUNT,
  type MarketplaceOwner,
  NEW_SELLER_ACCOUNT,
} from '#local/marketplaces/demoAccount.ts';
import { mainPcOf } from '#local/selvioServer/executor/mainPc.ts';
import { addListingSetting } from '#local/selvioServer/listings/addListingSetting.ts';
import { startListing } from '#local/selvioServer/listings/startListing.ts';
import { sellerOf } from '#local/selvioServer/sellerState.ts';
import { putProduct, USUAL_LISTING_FIELDS } from '#local/selvioServer/startContent/putProduct.ts';
import { changeStock } from '#local/selvioServer/stock/changeStock.ts';
import { logIn } from './support/marketplaceLogins.ts';
import type { RunningSelvio } from './support/runningSelvio.ts';
import { ShopAtWork } from './support/shopAtWork.ts';

let shop: ShopAtWork;
let selvio: RunningSelvio;

// One shop's road: the second test goes on where the first has ended.
beforeAll(async () => {
  shop = await ShopAtWork.open(['YAHOO_AUCTION', 'YAHOO_FURIMA']);
  selvio = await shop.startSelvio();
});

afterAll(() => shop?.[Symbol.asyncDispose]());

test('a withdrawal waits for its account when the login has changed while another PC worked', async () => {
  const { marketplaces, server, time } = shop;
  const page = await selvio.mainPage();
  const askExecutor = (requestKind: string) =>
    page.evaluate(
      `selvioBridge.executorRequests.sendExecutorRequest({ requestKind: '${requestKind}' }).then(JSON.stringify)`,
    );
  const pageStates = () => shop.pagesKnown().map(({ state }) => state);
  await time.leapWhile(async () => {
    await expect.poll(pageStates).toEqual(['OPEN', 'OPEN']);
    const { device } = mainPcOf(sellerOf(server.state));
    server.change((state) => {
      const lastContactedAt = time.now().toISOString();
      const other = { deviceId: 'other', deviceName: '', lastContactedAt };
      mainPcOf(sellerOf(state)).device = other;
    });
    const answer = () => askExecutor('REQUEST_CONFIRMATION_NOW');
    await expect.poll(answer).toContain('EXECUTOR_NOT_RUNNING');
    await logIn(selvio, marketplaces.origins, 'YAHOO', NEW_SELLER_ACCOUNT);

    server.change((state) => {
      const seller = sellerOf(state);
      mainPcOf(seller).device = device;
      for (const product of seller.products) {
        for (const { variationId } of product.variations) changeStock(product, variationId, 0);
      }
    });
    await askExecutor('START_AS_OPERATING_DEVICE');
    await selvio.untilDesktop(({ notices }) =>
      notices.some(({ title }) => title === 'Yahoo!フリマにログインしてください'),
    );
    expect(pageStates()).toEqual(['OPEN', 'OPEN']);

    await logIn(selvio, marketplaces.origins, 'YAHOO');
    const listingStates = () => shop.listings().map(({ state }) => state);
    await expect.poll(listingStates).not.toContain('OPEN');
  });
}, 200_000);

test('while the seller is logged in as somebody else, nothing is listed there', async () => {
  const { marketplaces, server, time } = shop;
  const names = ['皿', '鉢', '壺', '椀'];
  server.change((state) => {
    const seller = sellerOf(state);
    const photoPath = seller.products[0]?.photos[0]?.path ?? '';
    for (const name of names) {
      const product = putProduct(state, { name, photoPath });
      for (const code of shop.platformCodes) {
        const setting = addListingSetting({ seller, state }, product, code);
        setting.listingFields = { ...USUAL_LISTING_FIELDS[code] };
        startListing({ now: time.now(), seller, state }, product, code, null);
      }
    }
  });
  const titles = () => shop.listings().map(({ title }) => title);
  const logInAs = (owner: MarketplaceOwner) => logIn(selvio, marketplaces.origins, 'YAHOO', owner);
  await time.leapWhile(async () => {
    await expect.poll(titles).toContain(names[0]);
    await logInAs(NEW_SELLER_ACCOUNT);
    const checksAsOther = () =>
      marketplaces.state.receivedRequests.filter((one) => one === 'yahooAuction GET /my').length;
    const before = checksAsOther();
    await expect.poll(checksAsOther).toBeGreaterThan(before + 3);
    expect(titles()).toEqual([]);

    await logInAs(DEMO_ACCOUNT);
    await expect.poll(() => shop.pagesKnown()).toHaveLength(10);
  });
  expect(titles().sort()).toEqual(['マグカップ', ...names].flatMap((name) => [name, name]).sort());
}, 200_000);
