import { announce } from '../notifications/announcements.ts';
import { notify } from '../notifications/notify.ts';
import type { Product } from '../products/product.ts';
import { detectSale } from '../sales/saleIntakes.ts';
import { takeTradeState } from '../sales/takeTradeState.ts';
import { accountInUseOf } from '../seller/platformAccounts.ts';
import { type ServerState, sellerOf } from '../sellerState.ts';

/** What has happened in the shop lately: news, and a few things that wait for the seller. */
export function putShopEvents(
  state: ServerState,
  {
    failed,
    mug,
    sold,
  }: { readonly failed: Product; readonly mug: Product; readonly sold: Product },
): void {
  const seller = sellerOf(state);
  const at = (time: string) => ({ now: new Date(time), seller, state });
  const accountOn = (code: 'MERCARI_SHOPS' | 'RAKUMA') =>
    accountInUseOf(seller, code)?.platformAccountId ?? 0;

  notify(at('2026-01-20T11:25:00Z'), {
    kind: 'SOLD',
    title: '商品が売れました',
    bodyTexts: [sold.name],
    productId: sold.productId,
    platformCode: 'MERCARI',
    saleId: sold.trades[0]?.saleId ?? null,
    variationId: sold.variations[0]?.variationId ?? null,
  });
  const [setting] = failed.listingSettings;
  const [task] = setting?.tasks ?? [];
  if (setting && task) {
    notify(at('2026-01-20T12:00:00Z'), {
      kind: 'LISTING_FAILED',
      title: '出品できませんでした',
      productId: failed.productId,
      platformCode: setting.platformCode,
      platformAccountId: setting.platformAccountId,
      answerSubject: { subjectKind: 'LISTING_TASK', subjectId: task.listingTaskId },
    });
  }

  // The buyer of a mug has changed their mind.
  const page = mug.listingSettings[0]?.pages[0];
  if (page?.listedVariations[0]) {
    page.listedVariations[0].externalVariantId = 'mug-brown';
    detectSale(at('2026-01-21T02:10:00Z'), {
      platformAccountId: accountOn('MERCARI_SHOPS'),
      externalItemId: page.externalItemId,
      externalSaleId: 'order-1',
      externalVariantId: 'mug-brown',
      urlId: null,
      detectedVia: 'SALES_LIST',
      soldPrice: 2200,
    });
  }
  const [mugSale] = mug.trades;
  if (mugSale) takeTradeState(at('2026-01-21T09:00:00Z'), mug, mugSale, 'CANCELLED');

  detectSale(at('2026-01-21T10:30:00Z'), {
    platformAccountId: accountOn('RAKUMA'),
    externalItemId: '4f1c0a9d2b7e',
    urlId: null,
    detectedVia: 'RECONCILE',
    soldPrice: 1800,
  });

  announce(state, {
    kind: 'tutorial',
    title: 'Selvio へようこそ',
    pages: [
      {
        title: '売れたら、ほかのフリマは自動で取り下げ',
        body: '商品が売れると、ほかのフリマの出品を Selvio が取り下げます。',
      },
    ],
  });
}
