import type { ListingPage } from '../listings/listing.ts';
import { variationIdsOn } from '../listings/listing.ts';
import type { findPage } from '../listings/listingLookup.ts';
import { dropTasksOfPage } from '../listings/listingTasks.ts';
import { type ListingSurroundings, listSwitches } from '../listings/listSwitches.ts';
import { PLATFORMS } from '../masters/platforms.ts';
import { notify } from '../notifications/notify.ts';
import { questionAfter } from '../sales/saleCancellations.ts';
import { detectSale, type SaleIntake } from '../sales/saleIntakes.ts';
import { takeTradeState } from '../sales/takeTradeState.ts';
import { tradesOfPage } from '../sales/tradeLookup.ts';
import { preferenceOf, sellerSettingsOf } from '../seller/sellerSettings.ts';
import type { SellerState } from '../sellerState.ts';

type PagePlace = NonNullable<ReturnType<typeof findPage>>;

/** The page can't be bought any more: its sale is looked up, and no stock has changed yet. */
export function takePageAsSold(
  surroundings: ListingSurroundings,
  place: PagePlace,
  detectedVia: SaleIntake['detectedVia'],
): void {
  const { page, setting } = place;
  if (page.state === 'ENDED' && page.stopCause === 'SOLD') return;
  if (page.isOrderCancelled) {
    takePageAsGone(surroundings, place, 'EXTERNAL');
    return;
  }
  endPage(surroundings, place, 'SOLD');
  detectSale(surroundings, {
    platformAccountId: setting.platformAccountId,
    externalItemId: page.externalItemId,
    urlId: page.urlId,
    detectedVia,
  });
}

/** The page has come to its end on the marketplace, and Selvio has not asked for it. */
export function takePageAsGone(
  surroundings: ListingSurroundings,
  place: PagePlace,
  cause: 'EXPIRED' | 'EXTERNAL',
): void {
  const { page, product, setting } = place;
  if (page.state === 'ENDED') return;
  const onPage = variationIdsOn(page);
  endPage(surroundings, place, cause);
  notify(surroundings, {
    kind: 'PAGE_STOPPED_EXTERNALLY',
    title: 'フリマで出品が終わりました',
    productId: product.productId,
    platformCode: setting.platformCode,
    platformAccountId: setting.platformAccountId,
  });
  const settings = sellerSettingsOf(surroundings.seller);
  const autoRelist =
    setting.autoRelist === 'INHERIT'
      ? preferenceOf(settings, setting.platformCode).defaultAutoRelist
      : setting.autoRelist;
  if (cause !== 'EXPIRED' || autoRelist !== 'ENABLED') return;
  const ids = setting.switches
    .filter(({ variationId }) => onPage.includes(variationId))
    .map(({ listingSwitchId }) => listingSwitchId);
  listSwitches(surroundings, product, setting, ids, { origin: 'AUTO_RELIST' });
}

/** It is part of a listing of several products that a buyer has asked for. */
export function takePageAsHeld({ page }: PagePlace): void {
  if (page.state === 'ENDED') return;
  page.state = 'PAUSED';
  page.stopCause = 'BUNDLE_ACCEPTED';
}

/** The buyer has not bought the listings together, so each is on sale by itself again. */
export function tellOfFreePage(
  surroundings: ListingSurroundings,
  { product, setting }: PagePlace,
): void {
  notify(surroundings, {
    kind: 'BUNDLE_SOURCE_REOPENED',
    title: 'まとめ買いで止まっていた出品が、販売中に戻りました',
    productId: product.productId,
    platformCode: setting.platformCode,
    platformAccountId: setting.platformAccountId,
  });
}

/** Most marketplaces tell of no cancelled sale: the page for its one piece is unsold again, or gone. */
export function cancelSaleOfPage(
  surroundings: ListingSurroundings,
  { page, setting }: PagePlace,
): void {
  if (page.stopCause !== 'SOLD' || PLATFORMS[setting.platformCode].hasQuantity) return;
  const sale = tradesOfPage(surroundings.seller, page).at(-1);
  if (sale?.trade.tradeState === 'IN_PROGRESS') takeTradeState(surroundings, sale, 'CANCELLED');
}

/** The marketplace keeps the page of a sale that came to nothing: it can go on, if the seller says so. */
export function isStoppedByCancellation(
  seller: SellerState,
  { page, setting }: PagePlace,
): boolean {
  const sale = tradesOfPage(seller, page).at(-1);
  return (
    PLATFORMS[setting.platformCode].canResumePages &&
    page.state === 'ENDED' &&
    page.stopCause === 'SOLD' &&
    sale !== undefined &&
    questionAfter(sale.product, sale.trade) !== 'NONE'
  );
}

function endPage(
  surroundings: ListingSurroundings,
  { page, product, setting }: PagePlace,
  cause: ListingPage['stopCause'],
): void {
  if (page.endingCause === 'RELIST' && cause === 'SOLD') {
    // Its piece may be the last: nothing takes its place by itself.
    dropTasksOfPage(setting, page);
    notify(surroundings, {
      kind: 'RELIST_SKIPPED',
      title: '再出品しませんでした',
      productId: product.productId,
      platformCode: setting.platformCode,
      platformAccountId: setting.platformAccountId,
    });
  }
  page.state = 'ENDED';
  page.stopCause = cause;
  page.endedAt = surroundings.now.toISOString();
}
