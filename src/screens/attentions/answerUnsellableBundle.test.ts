import { expect, test, vi } from 'vitest';
import { PageState } from '#executor/jobs/ownListingSearch/pageLookupSelection.ts';
import { ProductState } from '#screens/catalogue/product/listingStateEnums.ts';
import type { ListingSetting, ProductDetail } from '#screens/catalogue/product/productDetail.ts';
import { doneOf, NOT_REACHED } from '#screens/notifications/sampleNotifications.ts';
import {
  samplePageOf,
  samplePlatformProductOf,
} from '#screens/product/platforms/samplePlatformProduct.ts';
import { answerUnsellableBundle } from './answerUnsellableBundle.ts';
import {
  type AnswerUnsellableBundleAction,
  NotificationActionKind,
} from './notificationDescription.ts';
import type { UnsellableBundleAnswerPorts } from './notificationScreenPorts.ts';
import { UnsellableBundleOperation } from './unsellableBundle.ts';

const { ADJUST_STOCK, RESTORE_FROM_TRASH, WITHDRAW } = UnsellableBundleOperation;
const BUNDLE_ID = 90;
const ACTION: AnswerUnsellableBundleAction = {
  kind: NotificationActionKind.ANSWER_UNSELLABLE_BUNDLE,
  productId: BUNDLE_ID,
  platformAccountId: 1,
  platformName: 'メルカリ',
  alternative: null,
};

/** The bundle holds one piece of each of three products. A product that isn't given can't be read. */
function portsOf(components: Record<number, Partial<ProductDetail>>, setting = {}) {
  const sample = samplePlatformProductOf({ MERCARI: setting });
  const [variation] = sample.variations;
  const bundlePage = {
    listingPageId: null,
    platformCode: 'MERCARI',
    components: [1, 2, 3].map((productId) => ({
      componentVariationId: variation?.variationId ?? 0,
      productId,
      productName: '',
      variationName: null,
      quantityPerSet: 1,
    })),
  };
  const products = new Map<number, ProductDetail>([
    [BUNDLE_ID, { ...sample, bundlePage }],
    ...Object.entries(components).map(([id, changes]): [number, ProductDetail] => [
      Number(id),
      { ...sample, productId: Number(id), ...changes },
    ]),
  ]);
  const restoreProduct = vi.fn<
    UnsellableBundleAnswerPorts['productOperationPort']['restoreProduct']
  >(async () => doneOf(null));
  const turnOffListingSwitch = vi.fn(async () => doneOf(null));
  const ports: UnsellableBundleAnswerPorts = {
    productReadingPort: {
      readProduct: async (productId) => {
        const product = products.get(productId);
        return product ? doneOf(product) : NOT_REACHED;
      },
    },
    productOperationPort: { restoreProduct, turnOffListingSwitch },
  };
  return { ports, restoreProduct, turnOffListingSwitch, sample };
}

test.each<[Partial<ListingSetting>, RegExp, number]>([
  [{ listingPages: [samplePageOf()] }, /受け付けました/, 1],
  [{}, /受け付けました/, 1],
  [{ listingPages: [samplePageOf({ state: PageState.ENDED })] }, /すでに終了/, 0],
  [{ platformAccountId: 2 }, /見つかりませんでした/, 0],
])('an acceptance is withdrawn where it still stands, case %#', async (setting, text, calls) => {
  const { ports, turnOffListingSwitch } = portsOf({}, setting);
  expect(await answerUnsellableBundle(ports, ACTION, WITHDRAW)).toMatchObject({
    outcome: { isDone: true, text: expect.stringMatching(text) },
  });
  expect(turnOffListingSwitch).toHaveBeenCalledTimes(calls);
});

test('the first component without stock is opened', async () => {
  const { sample } = portsOf({});
  const stocked = { variations: sample.variations.map((one) => ({ ...one, stock: 1 })) };
  const short = { variations: sample.variations.map((one) => ({ ...one, stock: 0 })) };
  const answerFor = (components: Record<number, Partial<ProductDetail>>) =>
    answerUnsellableBundle(portsOf(components).ports, ACTION, ADJUST_STOCK);
  expect(await answerFor({ 1: stocked, 2: short, 3: short })).toEqual({ productIdToOpen: 2 });
  expect(await answerFor({ 1: stocked, 2: stocked, 3: stocked })).toMatchObject({
    outcome: { isDone: true },
  });
  // The third product, which can't be read, may be the one without stock.
  expect(await answerFor({ 1: stocked, 2: stocked })).toMatchObject({ outcome: { isDone: false } });
});

test('components come back from the trash, and none that may still lie there is passed over', async () => {
  const trashed = { state: ProductState.TRASHED };
  const all = portsOf({ 1: trashed, 2: {}, 3: trashed });
  expect(await answerUnsellableBundle(all.ports, ACTION, RESTORE_FROM_TRASH)).toMatchObject({
    outcome: { text: 'ゴミ箱から戻しました。' },
  });
  expect(all.restoreProduct.mock.calls).toEqual([[1], [3]]);

  const unread = portsOf({ 1: trashed, 2: {} });
  expect(await answerUnsellableBundle(unread.ports, ACTION, RESTORE_FROM_TRASH)).toMatchObject({
    outcome: { isDone: false, shouldReread: true },
  });
  expect(unread.restoreProduct).toHaveBeenCalledOnce();

  const failing = portsOf({ 1: trashed, 2: trashed, 3: trashed });
  failing.restoreProduct.mockResolvedValueOnce(doneOf(null)).mockResolvedValue(NOT_REACHED);
  expect(await answerUnsellableBundle(failing.ports, ACTION, RESTORE_FROM_TRASH)).toMatchObject({
    outcome: { isDone: false, shouldReread: true },
  });
  expect(failing.restoreProduct).toHaveBeenCalledTimes(2);
});
