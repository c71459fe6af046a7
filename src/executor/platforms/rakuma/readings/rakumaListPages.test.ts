import { expect, test } from 'vitest';
import { marketplaceOrigins } from '#shared/windowBridge/windowMarketplaceOrigins.ts';
import {
  listedDraftsOfDraftList,
  listingIdentifiersOfSellingPage,
  ownListingsOfPageReadOf,
  pageNumberOf,
  reconcileSellingPageReadOf,
  salesListPageReadOf,
} from './rakumaListPages.ts';

const ID = 'abcdef0123456789';
const image = (itemId: number) =>
  `${marketplaceOrigins().rakumaImage}/img/${itemId}/m/1.jpg?1700000000`;
const card = (data: string, itemId = 7, urlId = ID) =>
  `<div class=\\"media deal-item\\" data-item=\\"${data}\\"><a href=\\"/item/${urlId}\\"><img src=\\"${image(itemId)}\\"><\\/a><\\/div>`;
const list = (...cards: string[]) => `$("#list").append("${cards.join('')}");`;
const DATA =
  '{&quot;item_id&quot;:&quot;7&quot;,&quot;item_name&quot;:&quot;靴 &amp; 鞄&quot;,&quot;price&quot;:900}';

test('reads a card for each of its uses', () => {
  const answer = list(card(DATA), card(DATA), '<div class=\\"media deal-item\\">広告<\\/div>');
  const placedAt = new Date(1_700_000_000_000);
  expect(ownListingsOfPageReadOf(answer, 1)).toEqual([
    {
      externalItemId: '7',
      urlId: ID,
      title: '靴 & 鞄',
      listedTimeRange: { earliestListedAt: placedAt, latestListedAt: placedAt },
      imageReferencesOnPlatform: null,
      coverImageUrl: image(7),
    },
  ]);
  expect(salesListPageReadOf(answer, 2)).toMatchObject({
    pageContent: {
      soldListings: [
        {
          externalItemId: '7',
          soldPrice: 900,
          listedAt: placedAt,
          title: '靴 & 鞄',
          coverImageUrl: image(7),
        },
      ],
    },
    nextPagePosition: '3',
  });
  expect(reconcileSellingPageReadOf(answer, 1)).toMatchObject({
    listingsSeen: [{ title: '靴 & 鞄', observedPrices: [{ externalVariantId: '7', price: 900 }] }],
  });
});

test('a card without a name hides no listing, and one without a price no sale', () => {
  const answer = list(card('{}'));
  expect(ownListingsOfPageReadOf(answer, 1)).toBeNull();
  expect(listingIdentifiersOfSellingPage(answer, 1)?.listingsSeen).toEqual([
    { externalItemId: '7', urlId: ID },
  ]);
  expect(salesListPageReadOf(answer, 1)?.pageContent.soldListings).toMatchObject([
    { externalItemId: '7', soldPrice: null },
  ]);
});

test.each<[string, string, number, number | null]>([
  ['the message that nothing is on sale', list('<p>商品はありません<\\/p>'), 1, 0],
  ['nothing on the first page', list(), 1, null],
  ['nothing on a later page', list(), 3, 0],
  ['a whole page in place of the list', '<!DOCTYPE html><p>メンテナンス中</p>', 3, null],
  ['cards of which none is known', list('<div class=\\"media deal-item\\">?<\\/div>'), 3, null],
  ['white space', ' \n', 3, null],
])('%s', (_, answer, pageNumber, listingCount) => {
  expect(ownListingsOfPageReadOf(answer, pageNumber)?.length ?? null).toBe(listingCount);
});

test('takes back only the page positions that it gave', () => {
  const positions = [null, '2', '10', '1', '01', '2a', ''];
  expect(positions.map(pageNumberOf)).toEqual([1, 2, 10, null, null, null, null]);
});

test('reads the listed drafts whole or not at all', () => {
  const draft = (link: string) =>
    `<div class=\\"media deal-item\\"><h4 class=\\"media-heading deal-item__heading\\"> 靴 <\\/h4>${link}<\\/div>`;
  const answer = list(draft(`<a href=\\"/drafts/${ID}/edit\\">`));
  expect(listedDraftsOfDraftList(answer)).toEqual([{ draftUrlId: ID, title: '靴' }]);
  expect(listedDraftsOfDraftList(`${answer}${draft('')}`)).toBeNull();
  expect(listedDraftsOfDraftList("var item_list = '';")).toEqual([]);
  expect(listedDraftsOfDraftList(list())).toBeNull();
});
