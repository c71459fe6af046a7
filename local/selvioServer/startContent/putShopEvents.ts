import { PLATFORMS } from '../masters/platforms.ts';
import { announce } from '../notifications/announcements.ts';
import { notify } from '../notifications/notify.ts';
import type { Product } from '../products/product.ts';
import { detectSale } from '../sales/saleIntakes.ts';
import { takeTradeState } from '../sales/takeTradeState.ts';
import { accountInUseOf } from '../seller/platformAccounts.ts';
import { newId, type ServerState, sellerOf } from '../sellerState.ts';
import { digitsOf, newItemIdsOn } from './idsOnMarketplace.ts';

type ProductsOfEvents = {
  readonly failed: Product;
  readonly mug: Product;
  readonly sold: Product;
  readonly soldTwice: Product;
};

/** What has happened in the shop lately: news, and a few things that wait for the seller. */
export function putShopEvents(
  state: ServerState,
  { failed, mug, sold, soldTwice }: ProductsOfEvents,
  before: (hours: number) => Date,
): void {
  const seller = sellerOf(state);
  const at = (hoursAgo: number) => ({ now: before(hoursAgo), seller, state });
  const accountOn = (code: 'MERCARI_SHOPS' | 'RAKUMA') =>
    accountInUseOf(seller, code)?.platformAccountId ?? 0;

  const [setting] = failed.listingSettings;
  const [task] = setting?.tasks ?? [];
  if (setting && task) {
    notify(at(26), {
      kind: 'LISTING_FAILED',
      title: `${PLATFORMS[setting.platformCode].name}に出品できませんでした`,
      productId: failed.productId,
      platformCode: setting.platformCode,
      platformAccountId: setting.platformAccountId,
      answerSubject: { subjectKind: 'LISTING_TASK', subjectId: task.listingTaskId },
    });
  }

  // The buyer of a mug has changed their mind.
  const page = mug.listingSettings[0]?.pages[0];
  for (const listed of page?.listedVariations ?? []) {
    listed.externalVariantId = digitsOf(listed.listedVariationId, 12);
  }
  if (page?.listedVariations[0]) {
    detectSale(at(20), {
      platformAccountId: accountOn('MERCARI_SHOPS'),
      externalItemId: page.externalItemId,
      externalSaleId: `order_${digitsOf(newId(state), 10)}`,
      externalVariantId: page.listedVariations[0].externalVariantId,
      urlId: null,
      detectedVia: 'SALES_LIST',
      soldPrice: 2200,
    });
  }
  const [mugSale] = mug.trades;
  if (mugSale) takeTradeState(at(12), { product: mug, trade: mugSale }, 'CANCELLED');

  detectSale(at(10), {
    platformAccountId: accountOn('RAKUMA'),
    ...newItemIdsOn('RAKUMA', state),
    detectedVia: 'RECONCILE',
    soldPrice: 6800,
  });

  // Two buyers were faster than Selvio, whose PC was switched off.
  const soldPages = soldTwice.listingSettings.flatMap(({ pages, platformAccountId }) =>
    pages.map(({ externalItemId, urlId }) => ({ externalItemId, platformAccountId, urlId })),
  );
  soldPages.forEach((soldPage, index) => {
    detectSale(at(5 - index), { ...soldPage, detectedVia: 'RECONCILE' });
  });

  notify(at(3), {
    kind: 'SOLD',
    title: '商品が売れました',
    productId: sold.productId,
    platformCode: 'MERCARI',
    saleId: sold.trades[0]?.saleId ?? null,
    variationId: sold.variations[0]?.variationId ?? null,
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
