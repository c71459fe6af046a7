import { mkdtemp, writeFile } from 'node:fs/promises';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { expect, onTestFinished, test } from 'vitest';
import {
  DEMO_ACCOUNT,
  type MarketplaceOwner,
  NEW_SELLER_ACCOUNT,
} from './marketplaces/demoAccount.ts';
import { askQuestion, buyListing } from './marketplaces/marketplaceDeeds.ts';
import { contentOf as mercariContentOf } from './marketplaces/mercari/mercariRules.ts';
import { contentOf as mercariShopsContentOf } from './marketplaces/mercariShops/mercariShopsRules.ts';
import { contentOf as rakumaContentOf } from './marketplaces/rakuma/rakumaRules.ts';
import { contentOf as yahooAuctionContentOf } from './marketplaces/yahooAuction/yahooAuctionRules.ts';
import { contentOf as yahooFurimaContentOf } from './marketplaces/yahooFurima/yahooFurimaRules.ts';
import { sellerOf } from './selvioServer/sellerState.ts';
import { startTryOut } from './tryOut.ts';

const CONTENT_OF = {
  MERCARI: mercariContentOf,
  MERCARI_SHOPS: mercariShopsContentOf,
  RAKUMA: rakumaContentOf,
  YAHOO_AUCTION: yahooAuctionContentOf,
  YAHOO_FURIMA: yahooFurimaContentOf,
};

type TryOut = Awaited<ReturnType<typeof startTryOut>>;

test('a try-out goes on after a kill, and the server and the marketplaces tell the same', async () => {
  const folder = await newFolder();
  const start = () => startIn(folder);
  const first = await start();
  expectAgreement(first);

  const login = loginOf(DEMO_ACCOUNT);
  const cookie = first.marketplaces.state.logIn('yahoo', login)?.split(';')[0] ?? '';
  const moment = { account: first.marketplaces.state.accountOf('YAHOO_FURIMA'), now: new Date() };
  const coat = moment.account.records.listings.find(({ title }) => title.includes('コート'));
  askQuestion(moment, coat?.externalItemId ?? '', '値下げできますか？');
  buyListing(moment, coat?.externalItemId ?? '');
  first.server.change((state) => {
    for (const product of sellerOf(state).products) product.memo = '値下げを考える';
  });

  const second = await start();
  const { origins, state } = second.marketplaces;
  const found = state.accountOf('YAHOO_FURIMA');
  expect(found.records.trades).toEqual(moment.account.records.trades);
  expect(found.listingOf(coat?.externalItemId ?? '')?.comments).toHaveLength(1);
  expect(sellerOf(second.server.state).products[0]?.memo).toBe('値下げを考える');
  const sold = `${origins.yahooFurimaWeb}/api/v1/users/self/items/sold?offset=0&limit=9`;
  const { items } = await (await fetch(sold, { headers: { cookie } })).json();
  expect((await fetch(items[0].image.url)).headers.get('content-type')).toBe('image/jpeg');

  for (const file of ['marketplaces/state.json', 'selvioServer/state.jsonl']) {
    await writeFile(join(folder, file), '{"half');
    const anew = await start();
    expectAgreement(anew);
    expect(sellerOf(anew.server.state).products[0]?.memo).toBe('');
  }
});

test('each of the two sellers finds the own listings on a marketplace', async () => {
  const folder = await newFolder();
  const titlesOf = ({ marketplaces }: TryOut) =>
    marketplaces.state.accountOf('MERCARI').records.listings.map(({ title }) => title);
  const first = await startIn(folder);
  const titles = titlesOf(first);
  first.marketplaces.state.logIn('mercari', loginOf(NEW_SELLER_ACCOUNT));
  const titlesOfNewSeller = titlesOf(first);
  expect(titlesOfNewSeller).not.toHaveLength(0);
  expect(titles).not.toEqual(expect.arrayContaining(titlesOfNewSeller));

  const second = await startIn(folder);
  expect(titlesOf(second)).toEqual(titlesOfNewSeller);
  second.marketplaces.state.logIn('mercari', loginOf(DEMO_ACCOUNT));
  expect(titlesOf(second)).toEqual(titles);
});

test("on the marketplaces' own pages a buyer asks for a bundle, and an auction ends", async () => {
  const { marketplaces } = await startIn(await newFolder());
  const press = async (code: string, host: 'mercariWeb' | 'yahooAuction', deed: string) => {
    const account = marketplaces.state.accountOf(code);
    const id = account.records.listings.find(({ state }) => state === 'OPEN')?.externalItemId ?? '';
    const body = new URLSearchParams({ deed, id });
    const address = `${marketplaces.origins[host]}/local`;
    expect(await (await fetch(address)).text()).toContain(`value="${deed}"`);
    await fetch(address, { method: 'POST', body });
    return account.listingOf(id);
  };
  const wanted = await press('MERCARI', 'mercariWeb', 'bundle');
  expect(wanted?.content).toMatchObject({
    bundleRequests: [{ itemIds: [wanted?.externalItemId, expect.any(String)] }],
  });
  expect(await press('YAHOO_AUCTION', 'yahooAuction', 'end')).toMatchObject({ state: 'ENDED' });
});

const newFolder = () => mkdtemp(join(tmpdir(), 'selvio-try-out-'));

/** Nothing is written at the end, so a run that goes on unseen is as good as killed. */
async function startIn(folder: string): Promise<TryOut> {
  const tryOut = await startTryOut(folder);
  onTestFinished(async () => {
    await Promise.all([tryOut.marketplaces.close(), tryOut.server.close()]);
  });
  return tryOut;
}

function loginOf({ mailAddress, password }: MarketplaceOwner): FormData {
  const login = new FormData();
  login.set('mailAddress', mailAddress);
  login.set('password', password);
  return login;
}

/** Each page that the server knows stands on its marketplace in the same state, with content that it takes. */
function expectAgreement({ marketplaces, server }: TryOut): void {
  const pages = sellerOf(server.state).products.flatMap(({ listingSettings }) =>
    listingSettings.flatMap(({ pages: ofSetting, platformCode }) =>
      ofSetting.map((page) => ({ page, platformCode })),
    ),
  );
  expect(new Set(pages.map(({ platformCode }) => platformCode)).size).toBe(5);
  for (const { page, platformCode } of pages) {
    const listing = marketplaces.state.accountOf(platformCode).listingOf(page.externalItemId);
    expect(listing).toMatchObject({
      urlId: page.urlId,
      state: page.state === 'OPEN' ? 'OPEN' : 'SOLD',
    });
    if (listing) CONTENT_OF[platformCode](listing);
    // With the item's id a sale would not tell the first size once others have joined the page.
    const hasIdOfItem = listing?.variants.some(
      (one) => one.externalVariantId === page.externalItemId,
    );
    expect(hasIdOfItem).toBe(platformCode !== 'MERCARI_SHOPS');
  }
}
