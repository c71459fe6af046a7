import { expect, test } from 'vitest';
import { readRefusalMessageOfInputPage } from './inputPageRefusal.ts';
import { unreadPageClueOf } from './unreadPageClue.ts';
import {
  readAuctionPageEnding,
  readAuctionUpdateFormFields,
  readCreatedAuctionId,
  readCrossListingMarkOfAuctionPage,
  readDateTimeWithOffset,
  readSubmitFormFields,
  readTradeNaviMessageFormFields,
} from './yahooAuctionHtmlReadingPolicy.ts';
import { refusedFieldTextsOf } from './yahooAuctionRefusedFieldTexts.ts';

const stateOf = (initialState: unknown) =>
  `<script id="__NEXT_DATA__" type="application/json">${JSON.stringify({ props: { pageProps: { initialState } } })}</script>`;
const auctionPage = (item: unknown) => stateOf({ item: { detail: { item } } });
const tradePage = (message: unknown) =>
  stateOf({ top: { type: 'seller', orderId: '1', auctionId: 'a1', crumb: 'c', message } });

test('the submit form is read as a browser would post it', () => {
  const controls = `<input name="a" value="1 &amp; 2 > 1"><input type=checkbox name=b>
    <input type="checkbox" name="c" checked><input value="unnamed">
    <select name="d"><option value="">-</option><option>x</option></select>
    <select name="e"><option value="1">1</option><option selected> two </option></select>
    <textarea name="f">&lt;b&gt;
</textarea>`;
  expect(
    readSubmitFormFields(
      `<form><input name="search"></form><form id="auction">${controls}</form>`,
    )?.map(({ fieldName, fieldText }) => `${fieldName}=${fieldText}`),
  ).toEqual(['a=1 & 2 > 1', 'c=on', 'd=', 'e=two', 'f=<b>\r\n']);
  expect(readSubmitFormFields('<form><input name="search"></form>')).toHaveLength(1);
  expect(readSubmitFormFields('<form></form>')).toBeNull();
});

test.each([
  '<table><form><tr><td><input name="a"></td></tr><tr><td><input name="b"></td></tr></form></table>',
  '<div><form><input name="a"></div><input name="b"></form><input name="c">',
  '<!-- <form><input name="c"></form> --><form><input name="a"><input name="b"></form>',
])('no field is lost in the markup around %s', (pageText) => {
  const names = readSubmitFormFields(pageText)?.map(({ fieldName }) => fieldName);
  expect(names).toEqual(['a', 'b']);
});

test.each<[string, (pageText: string) => unknown, string, unknown]>([
  [
    'a change form without its signature',
    readAuctionUpdateFormFields,
    '<form id="auction"><input name=".crumb" value="c"><input name="md5"></form>',
    null,
  ],
  ['the id of the path first', readCreatedAuctionId, '?aID=b2 /jp/auction/a1', 'a1'],
  [
    'a mark of false',
    readCrossListingMarkOfAuctionPage,
    '"isListingExternalFleaMarket":false',
    false,
  ],
  [
    'bids that are no whole number',
    readAuctionPageEnding,
    auctionPage({ status: 'closed', bids: 2.5, endTime: '2026-04-01T09:00:00+09:00' }),
    {
      auctionStatus: 'closed',
      bidCount: null,
      highestBidderCount: null,
      endTime: new Date('2026-04-01T00:00:00Z'),
    },
  ],
  ['a broken state', readAuctionPageEnding, '<script id="__NEXT_DATA__">{</script>', null],
  ['a time without an offset', readDateTimeWithOffset, '2026-04-01T09:00:00', null],
  ['a day that is none', readDateTimeWithOffset, '2026-02-30T09:00:00Z', null],
  [
    'an open trade',
    readTradeNaviMessageFormFields,
    tradePage({ canSend: true, remainingPostCount: 1 }),
    { orderId: '1', auctionId: 'a1', crumb: 'c' },
  ],
  [
    'a trade that takes no more messages',
    readTradeNaviMessageFormFields,
    tradePage({ canSend: true, remainingPostCount: 0 }),
    null,
  ],
])('reads %s', (_, read, pageText, expected) => {
  expect(read(pageText)).toEqual(expected);
});

const refusedField = (name: string, message = '') =>
  `<div><div class="is-error"><select name="${name}"></select></div>${message}</div>`;
const message = (text: string) => `<span class="inputError">${text}</span>`;

test.each([
  [
    'the box before the fields',
    `<div class="decErrorBox"><p class="decErrorBox__title">一</p><p>二</p></div>${refusedField('category', message('三'))}`,
    '一 二 / カテゴリ (category): 三',
  ],
  [
    'no hidden or mixed box',
    `<p class="is-hide"><b class="decErrorBox">一</b></p><noscript><b class="decErrorBox">二</b></noscript>
     <b class="decErrorBox x">三</b>`,
    null,
  ],
  [
    'no box that was never closed',
    '<div class="decErrorBox">一<form><input name="a">二</form>',
    null,
  ],
  ['a box with a blank in its class', '<div class="decErrorBox ">一</div>', '一'],
  ['no hint of an old page', '<p class="error">一</p>', null],
  [
    'a field that is hidden behind a prettier one',
    `<div class="is-error"><select name="category" style="display:none"></select>${message('一')}</div>`,
    'カテゴリ (category): 一',
  ],
  [
    'the message above a table',
    `<div>${message('一')}<div><table><tr><td class="is-error"><input name="Title"></table></div></div>`,
    '商品名 (Title): 一',
  ],
  [
    'the next message for one that is too long',
    refusedField('Title', message('長'.repeat(121)) + message('短い')),
    '商品名 (Title): 短い',
  ],
  [
    'one field of two controls',
    refusedField('Title') + refusedField('Title', message('一')),
    '商品名 (Title): 一',
  ],
  [
    'a block once, and not again when a field has it',
    `${refusedField('Title', '<div class="Error">一</div>')}<main><p class="Error">二</p><p class="Error">二</p></main>`,
    '商品名 (Title): 一 / 二',
  ],
  ['nothing in scripts', '<script>"<p class=\'Error\'>一</p>"</script>', null],
  ['nothing in JSON', '{"error":{}}', null],
])('the refusal tells %s', (_, pageText, expected) => {
  expect(readRefusalMessageOfInputPage(pageText)).toBe(expected);
});

test('refused fields are told in few words', () => {
  const fields = (...names: string[]) =>
    names.map((fieldName) => ({ fieldName, fieldMessage: null }));
  expect(refusedFieldTextsOf(fields('hoge', 'ImageWidth1', 'ImageFullPath1'))).toEqual([
    '商品画像',
  ]);
  expect(
    refusedFieldTextsOf(fields('Title', 'category', 'shipfee1', 'shipname1', 'loc_cd', 'other')),
  ).toEqual(['商品名 (Title)', 'カテゴリ (category)', '送料', '配送方法', 'ほか 2 件']);
});

test('the clue of an unread page has its innermost warnings, and nobody by name', () => {
  const pageText = `<title>a@example.com の画面</title>
    <div>上限<p>出品の上限です</p></div><p>断られた制限</p><p style="display: none">期限</p>`;
  expect(unreadPageClueOf(pageText, '断られた制限')).toBe(
    '頁の題「[REDACTED] の画面」・断りの文「断られた制限」・注意の文「出品の上限です」',
  );
  expect(unreadPageClueOf('{}', null)).toBeNull();
});
