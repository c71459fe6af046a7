import { expect, test } from 'vitest';
import { BulkTargetSelectionKind } from '#screens/catalogue/productList/productListEnums.ts';
import { productListQueryOf } from '#screens/catalogue/productList/productListQuery.ts';
import { INITIAL_PRODUCT_LIST_SCREEN_STATE } from '#screens/catalogue/productList/productListScreenState.ts';
import { ServerAnswerKind } from '#screens/catalogue/serverAnswers/serverAnswer.ts';
import { WindowOrders } from './windowOrders.ts';

const productListQuery = productListQueryOf(INITIAL_PRODUCT_LIST_SCREEN_STATE, {
  selectedPlatformCodes: [],
  tags: [],
});
const NOT_REACHED = { kind: ServerAnswerKind.NOT_REACHED } as const;
const lost = async () => NOT_REACHED;
const startedOf = (isAlreadyStarted: boolean) => async () =>
  ({ kind: ServerAnswerKind.DONE, doneBody: { isAlreadyStarted } }) as const;

test('an order whose answer got lost is known again, whichever marketplace was filled in first', async () => {
  const idOf = async (platformPriceChanges: Readonly<Record<string, string>>) => {
    let id = '';
    const order = {
      productListQuery,
      targetProducts: { kind: BulkTargetSelectionKind.ALL_MATCHING } as const,
      operationParameters: { platformPriceChanges },
    };
    await new WindowOrders().orderOnce(order, async (requestId) => {
      id = requestId;
      return NOT_REACHED;
    });
    return id;
  };
  const first = await idOf({ MERCARI: '+10 %', RAKUMA: '+5 %' });
  expect(await idOf({ RAKUMA: '+5 %', MERCARI: '+10 %' })).toBe(first);
  expect(await idOf({ RAKUMA: '+10 %', MERCARI: '+5 %' })).not.toBe(first);
});

const orderOf = (change: string, ...productIds: number[]) => ({
  productListQuery,
  targetProducts: { kind: BulkTargetSelectionKind.SELECTED, productIds } as const,
  change,
});

test('an order that shares products with one whose answer got lost is held back once', async () => {
  const { mayHaveStartedInPart, orderOnce } = new WindowOrders();
  await orderOnce(orderOf('+5', 1, 2), lost);
  expect(mayHaveStartedInPart(orderOf('+5', 2, 1))).toBe(false);
  expect(mayHaveStartedInPart(orderOf('+6', 2, 3))).toBe(false);
  expect(mayHaveStartedInPart(orderOf('+5', 2, 3))).toBe(true);
  expect(mayHaveStartedInPart(orderOf('+5', 2, 3))).toBe(false);
  await orderOnce(orderOf('+5', 2, 1), startedOf(false));
  expect(mayHaveStartedInPart(orderOf('+5', 1, 3))).toBe(false);
});

test.each([
  ['a change', orderOf('+7', 1)],
  ['what is ordered once for good', { idForGood: 'resend-1' }],
])('%s that had started is told from one that this window started', async (_, order) => {
  const isFromEarlierWindow = async (window: WindowOrders, isAlreadyStarted: boolean) =>
    (await window.orderOnce(order, startedOf(isAlreadyStarted))).isFromEarlierWindow;
  await new WindowOrders().orderOnce(order, lost);
  expect(await isFromEarlierWindow(new WindowOrders(), true)).toBe(true);

  const window = new WindowOrders();
  await window.orderOnce(order, lost);
  expect(await isFromEarlierWindow(window, true)).toBe(false);
});
