import { expect, test } from 'vitest';
import {
  askQuestion,
  buyListing,
  writeTradeMessage,
} from '#local/marketplaces/marketplaceDeeds.ts';
import { listByHand } from '#local/selvioServer/startContent/listByHand.ts';
import { ShopAtWork } from './support/shopAtWork.ts';

/** Listed without Selvio, so that nobody but the marketplace has its photo. */
const LISTED = [
  ['MERCARI', 'camera'],
  ['MERCARI_SHOPS', 'mug'],
  ['RAKUMA', 'coat'],
  ['YAHOO_AUCTION', 'shoes'],
  ['YAHOO_FURIMA', 'whiteShirt'],
] as const;

const questionAbout = (name: string) => `はじめまして。${name} はいつごろ届きますか？`;
const ANSWER = 'お問い合わせありがとうございます。\n明日の午前中に発送します。';

test("buyers' questions on five marketplaces are counted, and each gets the seller's answer once", async () => {
  const codes = LISTED.map(([code]) => code);
  await using shop = await ShopAtWork.open(codes, { hasProduct: false });
  const { state } = shop.marketplaces;
  listByHand(
    state,
    LISTED.map(([code, name]) => ({ name, basePrice: 1500, photoName: name, listedOn: [code] })),
  );
  const selvio = await shop.startSelvio();
  const page = await selvio.mainPage();
  await page.setViewport({ width: 1280, height: 800 });

  for (const [code, name] of LISTED) {
    const moment = { account: state.accountOf(code), now: shop.time.now() };
    const externalItemId = moment.account.records.listings[0]?.externalItemId ?? '';
    // A shop is asked before somebody buys.
    if (code === 'MERCARI_SHOPS') askQuestion(moment, externalItemId, questionAbout(name));
    else {
      const { externalSaleId } = buyListing(moment, externalItemId);
      writeTradeMessage(moment, externalSaleId, questionAbout(name));
    }
  }
  // Five questions, and a notice that is none. Until the logins are known, no inbox is read.
  const findCount = async () => {
    await page.evaluate(() => window.dispatchEvent(new Event('focus')));
    return page.$('nav ::-p-text(未読のメッセージ 6 件)');
  };
  await shop.time.leapWhile(() => expect.poll(findCount).not.toBeNull());

  // On Rakuma the marketplace's own page sends the seller's answer, and must not repeat it when the reply is lost.
  state.setTrouble('rakumaWeb', { kind: 'ANSWER_LOST' }, 'POST /transaction/comment');
  await page.locator('nav a ::-p-text(メッセージ)').click();
  for (const [, name] of LISTED) {
    // On a busy machine a marketplace may not be reached, and the screen asks to open the trade again.
    const findQuestion = async () => {
      await page.locator(`li[data-line-identity] ::-p-text(${name})`).click();
      return page.$(`[data-exchange-side=partner] ::-p-text(${questionAbout(name)})`);
    };
    await expect.poll(findQuestion, { interval: 500 }).not.toBeNull();
    await page.locator('textarea').fill(ANSWER);
    await page.locator('::-p-aria(送る[role="button"])').click();
    await page.locator('[role=dialog] button[aria-disabled=false]').click();
  }
  await page.locator('[data-exchange-side=seller] ::-p-text(明日の午前中に発送します。)').wait();
  const arePhotosShown = await page.$$eval('li[data-line-identity]', (lines) =>
    lines.map((line) => (line.querySelector('img')?.naturalWidth ?? 0) > 0),
  );
  expect(arePhotosShown).toEqual([true, true, true, true, true]);
  const textsOn = (code: string) => {
    const { listings, trades } = state.accountOf(code).records;
    const comments = listings.flatMap((listing) => listing.comments);
    return [...comments, ...trades.flatMap(({ messages }) => messages)].map(({ body }) => body);
  };
  await expect
    .poll(() => codes.map(textsOn))
    .toEqual(LISTED.map(([, name]) => [questionAbout(name), ANSWER]));
});
