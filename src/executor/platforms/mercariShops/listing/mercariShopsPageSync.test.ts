import { expect, test } from 'vitest';
import {
  DesiredPageAction,
  type PageSyncSendingPlan,
  PageSyncSendingSide,
  type PageToSync,
} from '#executor/jobs/shared/pageSyncRecords.ts';
import {
  PRODUCT,
  pageOfNodes,
  shopsSession,
} from '#executor/platforms/mercariShops/testing/shopsSession.ts';
import { MercariShopsImageSending } from './mercariShopsListingCreation.ts';
import { MercariShopsPageSync } from './mercariShopsPageSync.ts';

const PAGE: PageToSync = {
  platformAccountId: '3',
  externalItemId: 'product-1',
  urlId: null,
  listedVariations: [{ variationId: '1', externalVariantId: null }],
  pageSyncToSend: {
    desiredPageAction: DesiredPageAction.KEEP,
    isLowerOnly: false,
    variations: [],
    contentToSend: null,
    isWarningAccepted: false,
    shouldAcceptPlatformWarnings: false,
    consentedWarningKindCode: null,
    shouldDeleteProduct: false,
    lastSentListingFields: {},
    tradesAppliedToStock: [],
  },
};
const ENDING: PageToSync = {
  ...PAGE,
  pageSyncToSend: { ...PAGE.pageSyncToSend, desiredPageAction: DesiredPageAction.END },
};
const DELETION: PageToSync = {
  ...ENDING,
  pageSyncToSend: { ...ENDING.pageSyncToSend, shouldDeleteProduct: true },
};
const PLAN: PageSyncSendingPlan = {
  hasProtectingSide: true,
  pageOperationToSend: null,
  quantitiesToSend: [
    { variationId: '1', quantity: 1, sendingSide: PageSyncSendingSide.PROTECTING },
  ],
  variationIdsToRemove: [],
  variationIdsToAdd: [],
  isContentSent: false,
  contentToSendOnPage: null,
  isSentAcceptingWarning: false,
  priceComparison: null,
  listingFieldComparison: null,
  keptListingFieldNamesNotObserved: [],
  contentRefusal: null,
  sendingSides: [PageSyncSendingSide.PROTECTING],
};
const ORDER = {
  id: '1',
  displayId: 'order_1',
  openedAt: 1,
  status: 'STATUS_WAITING_SHIPPING',
  shippingSegments: [
    { orderProducts: [{ productId: 'product-1', quantity: 1, variant: { id: 'variant-1' } }] },
  ],
  orderProducts: [{ lineId: 1 }],
};

function pageSyncOf(quantityAfter: number, ordersAfter: readonly object[] = [], status?: string) {
  let isSent = false;
  const { endpointsAsked, session } = shopsSession({
    EditProductPage: () => {
      const quantity = isSent ? quantityAfter : 2;
      const variants = PRODUCT.variants.map((variant) => ({ ...variant, quantity }));
      const statusNow = { id: status ?? PRODUCT.status.id };
      return { shopProduct: { ...PRODUCT, variants, status: statusNow } };
    },
    ShopOrdersPage: () => ({ orders: pageOfNodes(isSent ? ordersAfter : []) }),
    UpdateProductV2: () => {
      isSent = true;
      return { updateProductV2: { id: 'product-1' } };
    },
    UpdateProductStatus: () => ({ updateProductStatus: true }),
  });
  const clock = { now: () => new Date(0) };
  const imageSending = new MercariShopsImageSending(session);
  return { endpointsAsked, pageSync: new MercariShopsPageSync(session, clock, imageSending) };
}

test.each([
  ['that is reflected', 1, [], { isSent: true }, true],
  ['that was dropped', 2, [], { triage: { errorNumber: 'E-ADAPTER-211' } }, true],
  ['that a sale overtook', 1, [ORDER], { triage: { errorNumber: 'E-ADAPTER-211' } }, false],
])('an update %s', async (_case, quantityAfter, ordersAfter, outcome, isPlanStillTrue) => {
  const { endpointsAsked, pageSync } = pageSyncOf(quantityAfter, ordersAfter);
  expect(await pageSync.readPageBeforeSending(PAGE)).toMatchObject({
    succeededValue: { variationReadings: [{ variationId: '1', quantity: 2, price: 1000 }] },
  });
  expect(await pageSync.sendPageSync(PAGE, PLAN, [])).toMatchObject(outcome);
  const reading = ['EditProductPage', 'ShopOrdersPage'];
  expect(endpointsAsked).toEqual([...reading, 'UpdateProductV2', ...reading]);
  const sendingAnew = [...reading, 'UpdateProductV2', ...reading];
  await pageSync.sendPageSync(PAGE, PLAN, []);
  expect(endpointsAsked.splice(0).slice(5)).toEqual(isPlanStillTrue ? sendingAnew : reading);
  const ending = { ...PLAN, pageOperationToSend: DesiredPageAction.END as const };
  await pageSync.sendPageSync(ENDING, ending, []);
  // No order that can't be read keeps a sold product on sale.
  expect(endpointsAsked).toEqual(['EditProductPage', 'UpdateProductV2', 'EditProductPage']);
});

test('a product that can still be read was not deleted', async () => {
  const plan = { ...PLAN, pageOperationToSend: DesiredPageAction.END as const };
  expect(await pageSyncOf(2).pageSync.sendPageSync(DELETION, plan, [])).toMatchObject({
    isSent: false,
    triage: { errorNumber: 'E-ADAPTER-001' },
  });
});

test('a product is deleted though not all of it can be read any more', async () => {
  let product: object | null = PRODUCT;
  const { session } = shopsSession({
    EditProductPage: () => ({ shopProduct: product }),
    UpdateProductStatus: ({ input }) => {
      const isAsRead = JSON.stringify(input).includes('newest');
      if (isAsRead) product = null;
      return { updateProductStatus: isAsRead };
    },
  });
  const clock = { now: () => new Date(0) };
  const pageSync = new MercariShopsPageSync(session, clock, new MercariShopsImageSending(session));
  // An attempt that had nothing to send.
  await pageSync.readPageBeforeSending(DELETION);
  product = { ...PRODUCT, price: null, snapshotId: 'newest' };
  expect(await pageSync.readPageBeforeSending(DELETION)).toMatchObject({ isSucceeded: false });
  const plan = { ...PLAN, pageOperationToSend: DesiredPageAction.END as const };
  await pageSync.sendPageSync(DELETION, plan, []);
  expect(product).toBeNull();
});

test.each([
  ['E-ADAPTER-201', DesiredPageAction.RESUME as const],
  ['E-ADAPTER-210', null],
])('%s is thrown with nothing sent', async (errorNumber, pageOperationToSend) => {
  const { endpointsAsked, pageSync } = pageSyncOf(2);
  await expect(
    pageSync.sendPageSync(DELETION, { ...PLAN, pageOperationToSend }, []),
  ).rejects.toMatchObject({ errorNumber });
  expect(endpointsAsked).toEqual([]);
});

test.each([
  ['STATUS_OPENED', { observationKind: 'OPEN' }],
  ['STATUS_UNOPENED', { observationKind: 'STOPPED' }],
  ['STATUS_OTHER', { isRead: false }],
])('a page of %s', async (status, check) => {
  expect(await pageSyncOf(2, [], status).pageSync.checkPage(PAGE)).toMatchObject(check);
});
