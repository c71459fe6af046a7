import { readdir, readFile } from 'node:fs/promises';
import { join } from 'node:path';
import { expect, test } from 'vitest';
import { buyListing, completeTrade } from '#local/marketplaces/marketplaceDeeds.ts';
import { newSettlement, settlementsOf } from '#local/selvioServer/accounting/settlements.ts';
import { platformCode } from '#local/selvioServer/listings/listing.ts';
import { accountInUseOf } from '#local/selvioServer/seller/platformAccounts.ts';
import { newId, sellerOf } from '#local/selvioServer/sellerState.ts';
import { japanCalendarMomentOf } from '#screens/catalogue/fields/japanCalendar.ts';
import { newUserDataFolder } from './support/runningSelvio.ts';
import { ShopAtWork } from './support/shopAtWork.ts';

test('what five marketplaces settle is earned on the screen, and in the file for the tax return', async () => {
  await using shop = await ShopAtWork.open(platformCode.options);
  await using downloads = await newUserDataFolder();
  shop.server.change((state) => {
    const seller = sellerOf(state);
    for (const variation of seller.products[0]?.variations ?? []) variation.stock = 5;
    settlementsOf(seller).settlements.push(
      newSettlement({
        settlementId: newId(state),
        platformAccountId: accountInUseOf(seller, 'YAHOO_FURIMA')?.platformAccountId ?? 0,
        platformCode: 'YAHOO_FURIMA',
        externalSettlementId: 'last-year',
        saleReferenceId: 'z1',
        productName: '去年の花瓶',
        grossAmount: 700,
        feeAmount: 35,
        sellerShippingAmount: 0,
        dates: { completed: `${japanCalendarMomentOf(new Date()).year - 1}-06-15` },
      }),
    );
  });
  const selvio = await shop.startSelvio();
  const page = await selvio.mainPage();
  await page.setViewport({ width: 1280, height: 800 });
  const press = (name: string, role = 'button') =>
    page.locator(`::-p-aria(${name}[role="${role}"])`).click();
  const seen = (text: string) => page.locator(`::-p-text(${text})`).wait();
  const browserSession = await page.browser().target().createCDPSession();
  await browserSession.send('Browser.setDownloadBehavior', {
    behavior: 'allow',
    downloadPath: downloads.path,
  });

  await shop.time.leapWhile(() => expect.poll(() => shop.pagesKnown()).toHaveLength(5));
  let profit = 0;
  for (const code of platformCode.options) {
    const account = shop.marketplaces.state.accountOf(code);
    const [listing] = account.records.listings;
    // The window that shows the books has the time of this PC.
    const moment = { account, now: new Date() };
    const { externalSaleId } = buyListing(moment, listing?.externalItemId ?? '');
    completeTrade(moment, externalSaleId);
    for (const { fee, gross, shipping } of account.records.settlements) {
      profit += gross - fee - shipping;
    }
  }
  const tradeStates = () =>
    sellerOf(shop.server.state).products[0]?.trades.map(({ tradeState }) => tradeState);
  await shop.time.leapWhile(() => expect.poll(tradeStates).toHaveLength(5));

  await press('会計', 'link');
  await seen(`¥${profit.toLocaleString('ja-JP')}`);
  await shop.time.leapWhile(() => expect.poll(tradeStates).toEqual(Array(5).fill('COMPLETED')));

  // Mercari and Rakuma leave the day of purchase out of their settlements, and show it with the sale.
  const daysOfPurchase = () =>
    settlementsOf(sellerOf(shop.server.state))
      .settlements.filter(({ platformCode: code }) => code === 'MERCARI' || code === 'RAKUMA')
      .map(({ dates }) => dates.ordered);
  const someDay = expect.any(String);
  await shop.time.leapWhile(() => expect.poll(daysOfPurchase).toEqual([someDay, someDay]));

  await press('CSV を出力する');
  await seen('明細 5 件を出力しました。');
  await expect
    .poll(() => readdir(downloads.path))
    .toEqual([expect.stringMatching(/^selvio_yayoi_[-\d]+_[-\d]+\.csv$/)]);
  const [fileName = ''] = await readdir(downloads.path);
  const file = new TextDecoder('shift_jis').decode(await readFile(join(downloads.path, fileName)));
  expect(receivableOf(file)).toBe(profit);

  await page.locator('::-p-text(今月)').click();
  await page.locator('::-p-text(去年)').click();
  await press('この期間で見る');
  await seen('去年の花瓶');
  await seen('¥665');
});

/** What the marketplaces owe the seller when all lines are booked. */
function receivableOf(file: string): number {
  const [titles = [], ...lines] = file
    .trim()
    .split('\r\n')
    .map((line) => line.split(','));
  const sumOf = (side: '借方' | '貸方') =>
    lines
      .filter((cells) => cells[titles.indexOf(`${side}勘定科目`)] === '売掛金')
      .reduce((sum, cells) => sum + Number(cells[titles.indexOf(`${side}金額`)]), 0);
  return sumOf('借方') - sumOf('貸方');
}
