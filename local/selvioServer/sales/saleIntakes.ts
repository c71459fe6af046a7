import { z } from 'zod';
import { seenInSellingList } from '../imports/listingSnapshots.ts';
import { type ListingPage, variationIdsOn } from '../listings/listing.ts';
import { findPageOfItem } from '../listings/listingLookup.ts';
import { type ListingSurroundings, listSwitches } from '../listings/listSwitches.ts';
import { PLATFORMS } from '../masters/platforms.ts';
import { endIncompleteBundles } from '../messages/endIncompleteBundles.ts';
import { greetBuyer } from '../messages/purchaseGreetingTasks.ts';
import { notify } from '../notifications/notify.ts';
import type { Product } from '../products/product.ts';
import { isReleased, platformAccountOf, settingsInUseOf } from '../seller/platformAccounts.ts';
import { newId, type SellerState, sellerPart } from '../sellerState.ts';
import { taskClaimRecord } from '../taskClaim.ts';
import { type PagePlace, sellFromPage } from './sellFromPage.ts';
import { findVariation, piecesOf } from './soldPieces.ts';
import { takeTradeState } from './takeTradeState.ts';
import { tradeRecord } from './trade.ts';
import { type TradePlace, tradesOfPage } from './tradeLookup.ts';

const saleIntakeRecord = z.object({
  saleIntakeId: z.int(),
  platformAccountId: z.int(),
  externalItemId: z.string(),
  urlId: z.string().nullable().default(null),
  /** As it was last seen on sale: the lists show it no more. */
  listingTitle: z.string().nullable().default(null),
  detectedVia: z.enum(['SALES_LIST', 'RECONCILE', 'WITHDRAWAL', 'MIGRATED']),
  /**
   * WAITING for the executor's look; the next two for the seller. A settled one is gone, but lists go on
   * telling of a listing that Selvio does not know: the seller wants to hear of it no more.
   */
  state: z.enum(['WAITING', 'UNCONFIRMED', 'UNLINKED', 'IGNORED']).default('WAITING'),
  firstSeenAt: z.iso.datetime().nullable().default(null),
  soldAt: z.iso.datetime().nullable().default(null),
  externalSaleId: z.string().nullable().default(null),
  externalVariantId: z.string().nullable().default(null),
  quantity: z.int().min(1).default(1),
  soldPrice: z.int().nullable().default(null),
  tradeState: tradeRecord.shape.tradeState,
  claim: taskClaimRecord.nullable().default(null),
  failedLookCount: z.int().default(0),
  /** After a look that told nothing. */
  retriedFrom: z.iso.datetime().nullable().default(null),
});

export type SaleIntake = z.infer<typeof saleIntakeRecord>;

export const saleIntakesOf = sellerPart(
  'saleIntakes',
  z.object({ intakes: z.array(saleIntakeRecord).default([]) }),
);

type DetectedSale = Pick<
  z.input<typeof saleIntakeRecord>,
  'platformAccountId' | 'externalItemId' | 'urlId' | 'detectedVia'
> &
  Partial<
    Pick<
      SaleIntake,
      'externalSaleId' | 'externalVariantId' | 'quantity' | 'soldPrice' | 'soldAt' | 'tradeState'
    >
  >;

/**
 * A listing was sold. Where only a list says so, the executor looks the page up before any stock changes.
 * Where a page sells several pieces, each order counts, and only the lists tell them.
 */
export function detectSale(surroundings: ListingSurroundings, sale: DetectedSale): void {
  const { now, seller, state } = surroundings;
  const { platformCode } = platformAccountOf(seller, sale.platformAccountId);
  const { hasQuantity, hasVariants } = PLATFORMS[platformCode];
  const isFromList = sale.detectedVia === 'SALES_LIST';
  if (hasQuantity && !isFromList) return;
  const { intakes } = saleIntakesOf(seller);
  let intake = findSaleIntake(seller, sale);
  if (!intake) {
    const saleIntakeId = newId(state);
    const listingTitle = seenInSellingList(seller, sale)?.title ?? null;
    const firstSeenAt = now.toISOString();
    intakes.push(saleIntakeRecord.parse({ ...sale, saleIntakeId, listingTitle, firstSeenAt }));
    intake = intakes.find((one) => one.saleIntakeId === saleIntakeId);
  }
  if (!intake || intake.state === 'IGNORED') return;
  if (hasVariants || !isFromList) settleSale(surroundings, intake);
  else if (isReleased(seller, sale)) leaveUnseenSales(surroundings, sale);
}

/**
 * Nobody looks any more whether it has sold on an account that was given up, and the other marketplaces go on
 * selling it.
 */
export function leaveUnseenSales(
  surroundings: ListingSurroundings,
  { platformAccountId }: Pick<SaleIntake, 'platformAccountId'>,
): void {
  const { seller } = surroundings;
  for (const sale of saleIntakesOf(seller).intakes) {
    const isWaiting = sale.platformAccountId === platformAccountId && sale.state === 'WAITING';
    if (isWaiting && findPageOfItem(seller, platformAccountId, sale.externalItemId)) {
      leaveToSeller(surroundings, sale, 'UNCONFIRMED');
    }
  }
}

/** Of a sale that has not been counted yet. */
export function findSaleIntake(
  seller: SellerState,
  sale: Pick<
    DetectedSale,
    'platformAccountId' | 'externalItemId' | 'externalSaleId' | 'externalVariantId'
  >,
): SaleIntake | undefined {
  const { platformCode } = platformAccountOf(seller, sale.platformAccountId);
  return saleIntakesOf(seller).intakes.find(
    (one) =>
      one.platformAccountId === sale.platformAccountId &&
      one.externalItemId === sale.externalItemId &&
      (!PLATFORMS[platformCode].hasQuantity ||
        (one.externalSaleId === sale.externalSaleId &&
          one.externalVariantId === sale.externalVariantId)),
  );
}

/** Whether the marketplace's lists name a sale of it that is neither counted nor denied yet. */
export function isPerhapsSold(
  seller: SellerState,
  { externalItemId, platformAccountId }: Pick<SaleIntake, 'externalItemId' | 'platformAccountId'>,
): boolean {
  return saleIntakesOf(seller).intakes.some(
    (one) => one.platformAccountId === platformAccountId && one.externalItemId === externalItemId,
  );
}

/**
 * The sale is certain: it counts now, unless only the seller knows what was sold, or says so with
 * `toldVariationId`.
 */
export function settleSale(
  surroundings: ListingSurroundings,
  intake: SaleIntake,
  toldVariationId: number | null = null,
): void {
  const { now, seller } = surroundings;
  const { externalItemId, platformAccountId } = intake;
  const { platformCode } = platformAccountOf(seller, platformAccountId);
  const place = findPageOfItem(seller, platformAccountId, externalItemId);
  const variationId =
    place && (soldVariationIdOf(place, intake.externalVariantId) ?? toldVariationId);
  if (!place || !variationId) {
    leaveToSeller(surroundings, intake, place ? 'UNCONFIRMED' : 'UNLINKED');
    return;
  }
  forgetSaleIntake(seller, intake);
  // The page of a product that was merged into another one sells the pieces of that one.
  const sold = { ...place, ...findVariation(seller, variationId) };
  const { product, setting } = sold;
  const earlier = tradeOf(seller, place, intake);
  if (earlier) {
    earlier.trade.externalSaleId ??= intake.externalSaleId;
    takeTradeState(surroundings, earlier, intake.tradeState);
    return;
  }
  const trade = sellFromPage(surroundings, sold, {
    variationId,
    externalSaleId: intake.externalSaleId,
    externalVariantId: intake.externalVariantId,
    quantity: intake.quantity,
    soldPrice: intake.soldPrice ?? shownPriceOf(place, variationId, intake.quantity),
    // The seller may answer days later, and the sale belongs into the books of its own day.
    soldAt: intake.soldAt ?? intake.firstSeenAt ?? now.toISOString(),
  });
  const [short] = trade.shortages;
  const missing = short && findVariation(seller, short.variationId)?.product;
  notify(surroundings, {
    kind: short ? 'DOUBLE_SALE' : 'SOLD',
    title: short ? '在庫より多く売れました' : '商品が売れました',
    // What is missing may be inside the bundle that was sold.
    bodyTexts: missing && missing !== product ? [product.name] : [],
    productId: (missing ?? product).productId,
    platformCode,
    platformAccountId,
    saleId: trade.saleId,
    variationId: short?.variationId ?? variationId,
  });
  const soldVariationIds = piecesOf(product, trade).map((pieces) => pieces.variationId);
  const soldProducts = new Set(
    soldVariationIds.flatMap((id) => findVariation(seller, id)?.product ?? []),
  );
  tellOfLostBids(surroundings, soldProducts, soldVariationIds);
  endIncompleteBundles(surroundings, soldVariationIds);
  greetBuyer(surroundings, sold, trade);
  takeTradeState(surroundings, { product, trade }, intake.tradeState);
  const switchIds = setting.switches
    .filter((one) => one.variationId === variationId)
    .map(({ listingSwitchId }) => listingSwitchId);
  listSwitches(surroundings, product, setting, switchIds, { origin: 'RELIST_AFTER_SALE' });
}

/**
 * An auction ends, and its bids are lost, because the thing has sold elsewhere. The sale's own notification has
 * no room for that.
 */
function tellOfLostBids(
  surroundings: ListingSurroundings,
  soldProducts: Iterable<Product>,
  soldVariationIds: readonly number[],
): void {
  const { seller } = surroundings;
  const isSoldOut = (id: number) => findVariation(seller, id)?.variation.stock === 0;
  const isEnding = (page: ListingPage) => {
    const onPage = variationIdsOn(page);
    const isSold = onPage.some((id) => soldVariationIds.includes(id));
    return page.state === 'OPEN' && page.isBegunByHand && isSold && onPage.every(isSoldOut);
  };
  for (const product of soldProducts) {
    for (const { pages, platformAccountId, platformCode } of settingsInUseOf(seller, product)) {
      const { changesOnlyPriceWhileOpen: isAuction, name } = PLATFORMS[platformCode];
      if (!isAuction || !pages.some(isEnding)) continue;
      notify(surroundings, {
        kind: 'CROSS_LISTING_WITHDRAWN',
        title: `${name}の出品を取り下げます`,
        bodyTexts: ['入札があれば取り消され、取消手数料がかかることがあります。'],
        productId: product.productId,
        platformCode,
        platformAccountId,
      });
    }
  }
}

/** Once Selvio knows a listing, or another variation on it: sales that were read before count now. */
export function settleSalesOf(surroundings: ListingSurroundings, place: PagePlace): void {
  const { page, setting } = place;
  const { hasVariants } = PLATFORMS[setting.platformCode];
  const waiting = saleIntakesOf(surroundings.seller).intakes.filter(
    ({ externalItemId, externalVariantId, platformAccountId, state }) =>
      platformAccountId === setting.platformAccountId &&
      externalItemId === page.externalItemId &&
      // Only in a shop is an unconfirmed sale certain: elsewhere it may never have happened.
      (state === 'UNLINKED' || (state === 'UNCONFIRMED' && hasVariants)) &&
      soldVariationIdOf(place, externalVariantId) !== null,
  );
  for (const sale of waiting) settleSale(surroundings, sale);
}

export function leaveToSeller(
  surroundings: ListingSurroundings,
  intake: SaleIntake,
  state: 'UNCONFIRMED' | 'UNLINKED',
): void {
  if (intake.state === state) return;
  const { externalItemId, listingTitle, platformAccountId } = intake;
  intake.state = state;
  notify(surroundings, {
    kind: state === 'UNLINKED' ? 'SALE_UNLINKED' : 'SALE_UNCONFIRMED',
    title:
      state === 'UNLINKED'
        ? '取り込んでいない出品が売れました'
        : '売れたか確かめられない出品があります',
    bodyTexts: [...(listingTitle === null ? [] : [listingTitle]), `出品 ID ${externalItemId}`],
    platformCode: platformAccountOf(surroundings.seller, platformAccountId).platformCode,
    platformAccountId,
    saleIntakeId: intake.saleIntakeId,
  });
}

export function forgetSaleIntake(seller: SellerState, { saleIntakeId }: SaleIntake): void {
  const kept = saleIntakesOf(seller);
  kept.intakes = kept.intakes.filter((one) => one.saleIntakeId !== saleIntakeId);
}

/** The trade that the sale is known as already. A page for one piece is sold again only after a cancellation. */
export function tradeOf(
  seller: SellerState,
  { page, setting }: PagePlace,
  sale: Pick<SaleIntake, 'externalSaleId' | 'externalVariantId'>,
): TradePlace | undefined {
  const { hasQuantity } = PLATFORMS[setting.platformCode];
  return tradesOfPage(seller, page).find(({ trade }) =>
    hasQuantity
      ? trade.externalSaleId === sale.externalSaleId &&
        trade.externalVariantId === sale.externalVariantId
      : trade.tradeState === 'IN_PROGRESS' ||
        trade.tradeState === 'COMPLETED' ||
        (trade.externalSaleId !== null && trade.externalSaleId === sale.externalSaleId),
  );
}

export function soldVariationIdOf(
  { page: { externalItemId, listedVariations }, setting }: PagePlace,
  externalVariantId: string | null,
): number | null {
  const named = listedVariations.find(
    (one) => one.externalVariantId !== null && one.externalVariantId === externalVariantId,
  );
  if (named) return named.variationId;
  const isVariantTold =
    PLATFORMS[setting.platformCode].hasVariants &&
    externalVariantId !== null &&
    externalVariantId !== externalItemId;
  // The variant may have joined the page a moment ago, so that its id is yet to be reported.
  const possible = listedVariations.filter((one) => !isVariantTold || !one.externalVariantId);
  const onPage = possible.filter(({ isRemoved }) => !isRemoved);
  const [only, ...others] = onPage.length > 0 ? onPage : possible;
  return only && others.length === 0 ? only.variationId : null;
}

function shownPriceOf({ page }: PagePlace, variationId: number, quantity: number): number | null {
  const shown = page.lastSent?.variations.find((one) => one.variationId === variationId);
  return shown?.price ? shown.price * quantity : null;
}
