import { expect, test } from 'vitest';
import { buyListing, writeTradeMessage } from '#local/marketplaces/marketplaceDeeds.ts';
import { ShopAtWork } from './support/shopAtWork.ts';

const QUESTION = 'はじめまして。いつごろ発送されますか？';
const ANSWER = 'ご購入ありがとうございます。\n明日の午前中に発送します。';

test("a buyer's question is counted, and the seller's answer arrives once", async () => {
  await using shop = await ShopAtWork.open(['RAKUMA']);
  const selvio = await shop.startSelvio();
  const page = await selvio.mainPage();
  await page.setViewport({ width: 1280, height: 800 });
  await shop.time.leapWhile(() =>
    expect.poll(() => shop.pagesKnown(), { timeout: 120_000 }).toHaveLength(1),
  );

  const account = shop.marketplaces.state.accountOf('RAKUMA');
  const moment = { account, now: shop.time.now() };
  const { externalSaleId } = buyListing(moment, shop.listings()[0]?.externalItemId ?? '');
  writeTradeMessage(moment, externalSaleId, QUESTION);
  await page.evaluate(() => window.dispatchEvent(new Event('focus')));
  await page.locator('nav ::-p-text(未読のメッセージ 1 件)').wait();

  await page.locator('nav a ::-p-text(メッセージ)').click();
  await page.locator('li[data-line-identity] ::-p-text(マグカップ)').click();
  await page.locator(`[data-exchange-side=partner] ::-p-text(${QUESTION})`).wait();
  await page.locator('textarea').fill(ANSWER);
  await page.locator('::-p-aria(送る[role="button"])').click();
  await page.locator('[role=dialog] button[aria-disabled=false]').click();
  await page.locator('[data-exchange-side=seller] ::-p-text(明日の午前中に発送します。)').wait();
  const messages = account.records.trades.flatMap((trade) => trade.messages);
  expect(messages.map(({ body }) => body)).toEqual([QUESTION, ANSWER]);
}, 300_000);
