import { expect, test } from 'vitest';
import {
  type ContentToSend,
  DesiredPageAction,
  type PageReadingBeforeSending,
  type PageSyncToSend,
  type VariationToSync,
} from '../shared/pageSyncRecords.ts';
import { decidePageSyncSending } from './pageSyncSendingPolicy.ts';

const variation: VariationToSync = {
  variationId: '1',
  isKeptOnPage: true,
  desiredQuantity: 3,
  quantityChange: null,
  isRaiseAllowed: true,
  lastSentPrice: 4800,
  priceToSend: 4500,
  isListedOnPage: true,
};
const content: ContentToSend = {
  title: 'コート',
  description: null,
  condition: null,
  imagePaths: null,
  listingFields: { ship_method: '' },
  shipping: null,
  variations: [
    { variationId: '1', variationName: null, price: 4500, skuCode: null, janCode: null },
  ],
  itemsSentToPlatform: [],
  itemsNotReflected: [],
  listingFieldNamesKeptFromOpenPage: ['ship_method'],
};
const sync: PageSyncToSend = {
  desiredPageAction: DesiredPageAction.KEEP,
  isLowerOnly: false,
  variations: [variation],
  contentToSend: null,
  isWarningAccepted: false,
  shouldAcceptPlatformWarnings: false,
  consentedWarningKindCode: null,
  shouldDeleteProduct: false,
  lastSentListingFields: {},
  tradesAppliedToStock: [],
};
const readingOf = (
  quantity: number,
  changes: Partial<PageReadingBeforeSending> & { price?: number } = {},
): PageReadingBeforeSending => ({
  variationReadings: [{ variationId: '1', quantity, price: changes.price ?? 4800 }],
  quantitiesInOrdersNotYetApplied: [],
  observedListingFields: { ship_method: 'POST' },
  ...changes,
});
const pendingOrder = { quantitiesInOrdersNotYetApplied: [{ variationId: '1', quantity: 1 }] };

test.each<[string, Partial<PageSyncToSend>, PageReadingBeforeSending, number | null, string[]]>([
  ['as it is', {}, readingOf(3), 3, []],
  ['raised', {}, readingOf(1), 3, ['SELLING']],
  ['lowered', {}, readingOf(5), 3, ['PROTECTING']],
  ['lowered by an order too', {}, readingOf(5, pendingOrder), 2, ['PROTECTING']],
  ['never raised while an order is pending', {}, readingOf(1, pendingOrder), 1, []],
  ['never raised when only lowering', { isLowerOnly: true }, readingOf(1), 1, []],
  ['ended', { desiredPageAction: DesiredPageAction.END }, readingOf(5), null, ['PROTECTING']],
  ['with content', { contentToSend: content }, readingOf(3), 3, ['SELLING']],
  [
    'price changed by somebody',
    { contentToSend: content },
    readingOf(5, { price: 1 }),
    3,
    ['PROTECTING'],
  ],
  [
    'price that Selvio neither sent nor sends',
    {
      contentToSend: content,
      variations: [{ ...variation, lastSentPrice: null, priceToSend: null }],
    },
    readingOf(3),
    3,
    ['SELLING'],
  ],
  [
    'kept field not seen',
    { contentToSend: content },
    readingOf(3, { observedListingFields: {} }),
    3,
    [],
  ],
])('a page %s', (_name, wanted, reading, quantity, sides) => {
  const plan = decidePageSyncSending({ ...sync, ...wanted }, reading, false);
  expect(plan.quantitiesToSend[0]?.quantity ?? null).toBe(quantity);
  expect(plan.sendingSides).toEqual(sides);
});

const other = { ...variation, variationId: '2' };
const leaving = { ...variation, isKeptOnPage: false, desiredQuantity: 0 };
test.each<[string, VariationToSync[], string[], string[], [string, number][]]>([
  ['leaves the others', [leaving, other], [], ['1'], [['2', 3]]],
  ['stays without pieces as the last one', [leaving], [], [], [['1', 0]]],
  [
    'that the page lacks is told, so that it can join again',
    [variation, other],
    ['1'],
    ['1'],
    [['2', 3]],
  ],
])('a variation %s', (_name, variations, variationIdsGone, removed, quantities) => {
  const reading = readingOf(3, { variationIdsGone });
  const plan = decidePageSyncSending({ ...sync, variations }, reading, false);
  expect(plan.variationIdsToRemove).toEqual(removed);
  expect(plan.quantitiesToSend.map((one) => [one.variationId, one.quantity])).toEqual(quantities);
});

test('a kept field takes the value that the open page shows', () => {
  const plan = decidePageSyncSending({ ...sync, contentToSend: content }, readingOf(3), false);
  expect(plan.contentToSendOnPage?.pageItemValues).toContainEqual({
    item: 'LISTING_FIELDS',
    listingFields: { ship_method: 'POST' },
  });
});
