import { expect, test } from 'vitest';
import { SnapshotListingState } from './listingSnapshots.ts';
import {
  settleZeroStockAnswers,
  ZeroStockLinkChoice,
  zeroStockQuestionsOf,
} from './zeroStockQuestions.ts';

const { KEEP_ZERO_AND_END_LISTING, RESTOCK_AND_KEEP_LISTING } = ZeroStockLinkChoice;
const product = {
  productId: 9,
  name: 'コート',
  variations: [
    { variationId: 1, name: 'S', stock: 0 },
    { variationId: 2, name: null, stock: 1 },
  ],
};
const links = [1, 2].map((variationId) => ({ externalVariantId: `v${variationId}`, variationId }));

test('only a listing on sale asks, and only for what is sold out', () => {
  expect(zeroStockQuestionsOf(SnapshotListingState.OPEN, links, product)).toEqual([
    { variationId: 1, text: '紐付ける種類「S」の在庫は 0 です。' },
  ]);
  expect(zeroStockQuestionsOf(SnapshotListingState.PAUSED, links, product)).toEqual([]);
});

test.each([
  { choice: null, enteredStock: '3', outcome: 'E-SCREEN-762' },
  { choice: RESTOCK_AND_KEEP_LISTING, enteredStock: '１，０００', outcome: 1000 },
  { choice: RESTOCK_AND_KEEP_LISTING, enteredStock: '0', outcome: 'E-SCREEN-760' },
  { choice: RESTOCK_AND_KEEP_LISTING, enteredStock: '1.5', outcome: 'E-SCREEN-760' },
  { choice: KEEP_ZERO_AND_END_LISTING, enteredStock: '3', outcome: null },
])('$choice with "$enteredStock" gives $outcome', ({ outcome, ...input }) => {
  const settled = settleZeroStockAnswers([{ variationId: 1, text: '' }], new Map([[1, input]]));
  expect(settled.isSettled ? settled.answers[0]?.restockQuantity : settled.notice.errorNumber).toBe(
    outcome,
  );
});
