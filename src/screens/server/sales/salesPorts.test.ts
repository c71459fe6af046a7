import { afterEach, beforeEach, expect, test } from 'vitest';
import { BundleListingObservedState } from '#executor/requests/bundleListingDetailsRequest.ts';
import { detectSale, leaveToSeller, saleIntakesOf } from '#local/selvioServer/sales/saleIntakes.ts';
import { accountInUseOf } from '#local/selvioServer/seller/platformAccounts.ts';
import { sellerOf } from '#local/selvioServer/sellerState.ts';
import { type SelvioServer, startSelvioServer } from '#local/selvioServer/selvioServer.ts';
import { putProduct } from '#local/selvioServer/startContent/putProduct.ts';
import { doneBodyOf } from '#local/selvioServer/testing/doneBodyOf.ts';
import { portPartsAnswering } from '#local/selvioServer/testing/portPartsAnswering.ts';
import { portPartsOf } from '#local/selvioServer/testing/portPartsOf.ts';
import { requestsTo } from '#local/selvioServer/testing/requestsTo.ts';
import { ScreenOperation } from '#screens/catalogue/operations/screenOperation.ts';
import { SaleIntakeIgnoreCause } from '#screens/catalogue/sales/saleRecords.ts';
import { SelvioSalesScreenServer } from './salesScreenServer.ts';

let server: SelvioServer;
let port: SelvioSalesScreenServer;

beforeEach(async () => {
  server = await startSelvioServer();
  port = new SelvioSalesScreenServer(portPartsOf(server));
});

afterEach(() => server.close());

function sell(externalItemIds: readonly string[]): void {
  server.change((state) => {
    const seller = sellerOf(state);
    const platformAccountId = accountInUseOf(seller, 'MERCARI')?.platformAccountId ?? 0;
    for (const externalItemId of externalItemIds) {
      const sale = { externalItemId, platformAccountId, urlId: null, soldPrice: 900 } as const;
      detectSale({ now: new Date(), seller, state }, { ...sale, detectedVia: 'RECONCILE' });
    }
  });
}

test('a sale of an unknown listing is linked to a product, as a bundle, or left out', async () => {
  const { productId, variations } = server.change((state) => {
    putProduct(state, { name: 'マフラー', listedOn: ['MERCARI'] });
    return putProduct(state, { name: 'ダウン コート', variations: [{ stock: 3 }] });
  });
  const variationId = variations[0]?.variationId ?? 0;
  sell(['m91', 'm92', 'm93']);
  const waiting = doneBodyOf(await port.readSaleIntakesAwaitingAnswer());
  expect(waiting).toMatchObject([
    { state: 'UNLINKED', externalItemId: 'm91', soldPrice: 900, product: null },
    {},
    {},
  ]);
  const [first = 0, second = 0, third = 0] = waiting.map(({ saleIntakeId }) => saleIntakeId);

  expect(doneBodyOf(await port.searchLinkTargetCandidates(' コート '))).toEqual([
    expect.objectContaining({ productId, productName: 'ダウン コート', stock: 3 }),
  ]);
  expect(doneBodyOf(await port.searchLinkTargetCandidates('  '))).toHaveLength(2);
  expect(doneBodyOf(await port.readLinkTargetProduct(productId))).toMatchObject({
    productId,
    variations: [{ variationId, stock: 3 }],
  });
  doneBodyOf(await port.linkSaleIntakeToProduct(first, { productId, variationId }));
  doneBodyOf(
    await port.linkSaleIntakeAsBundle(second, {
      componentVariationIds: [variationId],
      bundleListing: {
        observedState: BundleListingObservedState.SOLD,
        title: 'まとめ売り',
        description: '2 点',
        price: 1500,
        condition: null,
        shipping: { payer: 'SELLER', duration: null, originPrefecture: null },
      },
    }),
  );
  const bundle = sellerOf(server.state).products.find((one) => one.bundleComponents !== null);
  const readBundle = await port.readLinkTargetProduct(bundle?.productId ?? 0);
  expect(doneBodyOf(readBundle)).toMatchObject({ isBundle: true });
  const { IGNORE_SALE } = ScreenOperation;
  doneBodyOf(await port.ignoreSaleIntake(third, SaleIntakeIgnoreCause.MANUAL, IGNORE_SALE));
  expect(doneBodyOf(await port.readSaleIntakesAwaitingAnswer())).toEqual([]);
  expect(doneBodyOf(await port.readSales())).toMatchObject({
    totalCount: 2,
    sales: [{ productName: 'まとめ売り' }, { productId, tradeState: 'IN_PROGRESS' }],
  });
});

test('a sale that the marketplace does not confirm counts when the seller says so, and can come back', async () => {
  server.change((state) => {
    const seller = sellerOf(state);
    const [setting] = putProduct(state, { listedOn: ['MERCARI'] }).listingSettings;
    const surroundings = { now: new Date(), seller, state };
    const externalItemId = setting?.pages[0]?.externalItemId ?? '';
    const platformAccountId = setting?.platformAccountId ?? 0;
    const sale = { externalItemId, platformAccountId, urlId: null } as const;
    detectSale(surroundings, { ...sale, detectedVia: 'SALES_LIST' });
    const [intake] = saleIntakesOf(seller).intakes;
    if (intake) leaveToSeller(surroundings, intake, 'UNCONFIRMED');
  });
  const [waiting] = doneBodyOf(await port.readSaleIntakesAwaitingAnswer());
  expect(waiting).toMatchObject({ state: 'UNCONFIRMED', product: { productName: '商品' } });
  expect(doneBodyOf(await port.treatSaleIntakeAsSold(waiting?.saleIntakeId ?? 0, null))).toEqual({
    saleIntakeState: 'RECORDED',
  });
  server.change((state) => {
    const [trade] = sellerOf(state).products[0]?.trades ?? [];
    if (trade) trade.tradeState = 'COMPLETED';
  });
  const [sale] = doneBodyOf(await port.readSales()).sales;
  expect(sale).toMatchObject({ canRegisterReturn: true, cancellation: null });
  expect(doneBodyOf(await port.registerSaleReturn(sale?.saleId ?? 0))).toMatchObject({
    questionToUser: 'ASK_WHETHER_TO_RETURN_STOCK',
  });
});

test('a sale that waits for something unknown does not hide the others', async () => {
  server.change((state) => putProduct(state, { listedOn: ['MERCARI'] }));
  sell(['m91']);
  const { body } = await requestsTo(server).get('api/sale-intakes/awaiting-answer/');
  const newer = { state: 'NEWER', sold_price: 'malformed' };
  const { mismatches, parts } = portPartsAnswering({
    sale_intakes_awaiting_answer: [newer, ...body.sale_intakes_awaiting_answer],
  });
  expect(
    doneBodyOf(await new SelvioSalesScreenServer(parts).readSaleIntakesAwaitingAnswer()),
  ).toMatchObject([{ externalItemId: 'm91' }]);
  expect(mismatches).toEqual([]);
});
