import { isAutoRelisted } from '../listings/autoRelist.ts';
import { switchesShownThroughOthers } from '../listings/crossListing.ts';
import type { ListingPage, ListingSetting } from '../listings/listing.ts';
import { onlyVariationIdOn, variationIdsOn } from '../listings/listing.ts';
import { type findPage, findPageOfItem } from '../listings/listingLookup.ts';
import { dropTasksOfPage, isInPlaceOf } from '../listings/listingTasks.ts';
import {
  type ListingSurroundings,
  listSwitches,
  unmetConditionsOf,
} from '../listings/listSwitches.ts';
import {
  fieldMismatchesOf,
  keepLinkedPrices,
  observeFields,
  observePrices,
  priceMismatchesOf,
} from '../listings/mismatches.ts';
import { needsSettingReasonsOf } from '../listings/needsSettings.ts';
import { reopenPage } from '../listings/reopenPage.ts';
import { PLATFORMS } from '../masters/platforms.ts';
import { type Notification, notify } from '../notifications/notify.ts';
import { questionAfter } from '../sales/saleCancellations.ts';
import { detectSale, type SaleIntake } from '../sales/saleIntakes.ts';
import { findVariation } from '../sales/soldPieces.ts';
import { takeTradeState } from '../sales/takeTradeState.ts';
import { tradesOfPage } from '../sales/tradeLookup.ts';
import { sellerSettingsOf } from '../seller/sellerSettings.ts';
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

/** The page has come to its end on the marketplace. */
export function takePageAsGone(
  surroundings: ListingSurroundings,
  place: PagePlace,
  cause: 'EXPIRED' | 'EXTERNAL',
): void {
  const { page, product, setting } = place;
  if (page.state === 'ENDED') return;
  // What Selvio was to end, and is gone, it has ended: only the answer or the report got lost.
  if (page.claimedEnding?.isForGood) {
    endPage(surroundings, place, page.claimedEnding.cause);
    listAnewWhatIsBack(surroundings, place);
    return;
  }
  const onPage = variationIdsOn(page);
  const settings = sellerSettingsOf(surroundings.seller);
  // What has sold elsewhere, or was withdrawn, is listed no more.
  const idsToSellOn = (place: ListingSetting) =>
    place.switches
      .filter(
        (one) =>
          onPage.includes(one.variationId) &&
          unmetConditionsOf(surroundings.seller, product, place, one).every(
            (condition) => condition === 'UNENDED_PAGE_ON_LISTING_SETTING',
          ),
      )
      .map(({ listingSwitchId }) => listingSwitchId);
  const ids = idsToSellOn(setting);
  const isRelisted = cause === 'EXPIRED' && ids.length > 0 && isAutoRelisted(setting, settings);
  const isHeld = isRelisted && needsSettingReasonsOf(product, setting, settings, onPage).length > 0;
  // Marketplaces that showed the auction, so that Selvio has ended its own listing there, or made none.
  const leftWithIt = switchesShownThroughOthers(product, settings).filter(
    ({ setting: other, switchIds }) =>
      !isRelisted &&
      other.pages.every(({ state }) => state === 'ENDED') &&
      idsToSellOn(other).some((id) => switchIds.includes(id)),
  );
  const isNextOrdered = setting.tasks.some((task) => isInPlaceOf(setting, page, task));
  const isLeftToSeller = ids.length + leftWithIt.length > 0 && !isNextOrdered;
  tellOfStop(surroundings, place, 'で出品が終わりました', {
    bodyTexts: [
      ...leftWithIt.map(
        ({ setting: other }) => `${PLATFORMS[other.platformCode].name}の掲載も終わりました。`,
      ),
      ...(isRelisted ? [isHeld ? HELD_RELISTING_TEXT : RELISTING_TEXT] : []),
      ...(isLeftToSeller && !isRelisted ? [SELLING_ON_TEXT] : []),
    ],
  });
  endPage(surroundings, place, cause);
  if (isRelisted) listSwitches(surroundings, product, setting, ids, { origin: 'AUTO_RELIST' });
}

/** Whoever puts pieces back while Selvio is ending their page was told that it goes on selling. */
export function listAnewWhatIsBack(
  surroundings: ListingSurroundings,
  { page, product, setting }: PagePlace,
): void {
  if (page.state !== 'ENDED' || page.stopCause !== 'STOCK_OUT') return;
  const onPage = variationIdsOn(page);
  const ids = setting.switches
    .filter(({ isLeftOut, variationId }) => !isLeftOut && onPage.includes(variationId))
    .map(({ listingSwitchId }) => listingSwitchId);
  listSwitches(surroundings, product, setting, ids, { origin: 'RELIST_AFTER_SALE' });
}

const SELLING_ON_TEXT = '続けて売るときは、商品を開いて出品してください。';

const HELD_RELISTING_TEXT =
  '入力が足りないため、自動再出品できません。商品を開いて入力してください。';

/**
 * If the seller listed it by hand as well, it would stand there twice. An auction for bids comes back with a
 * fixed price.
 */
const RELISTING_TEXT =
  '10 分ほどで、Selvio が即決の出品として自動で再出品します。フリマで出品し直す必要はありません。';

/** Somebody has stopped it on the marketplace, which keeps it. */
export function takePageAsStopped(surroundings: ListingSurroundings, place: PagePlace): void {
  tellOfStop(surroundings, place, 'で出品が停止されました', {
    bodyTexts: ['フリマの画面で再開すると、Selvio でも販売中に戻ります。'],
  });
  place.page.state = 'PAUSED';
  place.page.stopCause = 'EXTERNAL';
}

function tellOfStop(
  surroundings: ListingSurroundings,
  place: PagePlace,
  whatHappened: string,
  details: Partial<Pick<Notification, 'bodyTexts'>> = {},
) {
  const { claimedEnding, stopCause } = place.page;
  // Selvio itself may have done it a moment ago, and whoever has told of a cancelled trade expects it.
  if (claimedEnding || stopCause === 'TRADE_CANCELLED') return;
  tellOfPage(surroundings, place, { kind: 'PAGE_STOPPED_EXTERNALLY', whatHappened, ...details });
}

/**
 * What the page shows beside its state. Until the seller has decided about what somebody else has changed, no
 * change goes there.
 */
export function observeContent(
  surroundings: ListingSurroundings,
  place: PagePlace,
  seen: {
    readonly prices: Parameters<typeof observePrices>[4];
    readonly fields: ListingSetting['listingFields'] | undefined;
  },
): void {
  const { now, seller } = surroundings;
  const { page, product, setting } = place;
  const settings = sellerSettingsOf(seller);
  observePrices(product, setting, page, settings, seen.prices, now);
  if (seen.fields) observeFields(setting, page, settings, seen.fields, now);
  if (page.state === 'ENDED') return;
  const isNew = (one: { readonly changedAt: string } | null) =>
    one?.changedAt === now.toISOString();
  const answerSubject = { subjectKind: 'LISTING_PAGE', subjectId: page.listingPageId } as const;
  if (priceMismatchesOf(product, setting, page, settings).some(isNew)) {
    const whatHappened = 'で価格が変更されました';
    tellOfPage(surroundings, place, { kind: 'PAGE_PRICE_MISMATCH', whatHappened, answerSubject });
  }
  if (isNew(page.observed.fields) && fieldMismatchesOf(setting, page, settings).length > 0) {
    const kind = 'PAGE_LISTING_FIELD_MISMATCH';
    const whatHappened = 'で出品の内容が変更されました';
    tellOfPage(surroundings, place, { kind, whatHappened, answerSubject });
  }
}

function tellOfPage(
  surroundings: ListingSurroundings,
  { page, product, setting }: PagePlace,
  {
    whatHappened,
    ...notification
  }: Pick<Notification, 'kind'> &
    Partial<Pick<Notification, 'answerSubject' | 'bodyTexts'>> & {
      /** After the marketplace's name. */
      readonly whatHappened: string;
    },
): void {
  notify(surroundings, {
    ...notification,
    title: `${PLATFORMS[setting.platformCode].name}${whatHappened}`,
    productId: product.productId,
    variationId: onlyVariationIdOn(page),
    platformCode: setting.platformCode,
    platformAccountId: setting.platformAccountId,
  });
}

/**
 * It is part of a listing of several products that a buyer has asked for. Once the sale of that has counted, the next
 * piece is listed, as after any other sale.
 */
export function takePageAsHeld(
  surroundings: ListingSurroundings,
  { page, product, setting }: PagePlace,
  hold: { readonly bundle_listing_external_item_id: string } | undefined,
): void {
  if (page.state === 'ENDED') return;
  const { now, seller } = surroundings;
  const bundle =
    hold && findPageOfItem(seller, setting.platformAccountId, hold.bundle_listing_external_item_id);
  if (!bundle || tradesOfPage(seller, bundle.page).length === 0) {
    Object.assign(page, { state: 'PAUSED', stopCause: 'BUNDLE_ACCEPTED' });
    return;
  }
  Object.assign(page, { state: 'ENDED', stopCause: 'SOLD', endedAt: now.toISOString() });
  const onPage = variationIdsOn(page);
  const switchIds = setting.switches
    .filter(({ variationId }) => onPage.includes(variationId))
    .map(({ listingSwitchId }) => listingSwitchId);
  listSwitches(surroundings, product, setting, switchIds, { origin: 'RELIST_AFTER_SALE' });
}

/** The buyer has not bought the listings together, so each is on sale by itself again, also what has sold since. */
export function takePageAsFree(
  surroundings: ListingSurroundings,
  { page, product, setting }: PagePlace,
): void {
  reopenPage(setting, page, { state: 'OPEN', stopCause: 'NONE' });
  const onPage = variationIdsOn(page);
  const isToSell = product.variations.some(
    ({ stock, variationId }) => stock > 0 && onPage.includes(variationId),
  );
  if (!isToSell) return;
  notify(surroundings, {
    kind: 'BUNDLE_SOURCE_REOPENED',
    title: 'まとめ買いで止まっていた出品が、販売中に戻りました',
    productId: product.productId,
    platformCode: setting.platformCode,
    platformAccountId: setting.platformAccountId,
  });
}

/** With the end of a bundle's own listing. What has sold elsewhere would stand there until the lists are read. */
export function freePagesOfBundle(
  surroundings: ListingSurroundings,
  { product: { bundleComponents }, setting: { platformAccountId } }: PagePlace,
): void {
  for (const { variationId } of bundleComponents ?? []) {
    const product = findVariation(surroundings.seller, variationId)?.product;
    const setting = product?.listingSettings.find(
      (one) => one.platformAccountId === platformAccountId,
    );
    const page = setting?.pages.find(
      (one) => isHeldForBundle(one) && variationIdsOn(one).includes(variationId),
    );
    if (product && setting && page) takePageAsFree(surroundings, { page, product, setting });
  }
}

export function isHeldForBundle({ state, stopCause }: ListingPage): boolean {
  return state === 'PAUSED' && stopCause === 'BUNDLE_ACCEPTED';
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
  keepLinkedPrices({ page, product, setting }, sellerSettingsOf(surroundings.seller));
}
