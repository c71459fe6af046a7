import { addListingSetting } from '../listings/addListingSetting.ts';
import type { ListingSetting } from '../listings/listing.ts';
import { findPageOfItem } from '../listings/listingLookup.ts';
import { dropTasksOfPage } from '../listings/listingTasks.ts';
import { hasUnendedPage, type ListingSurroundings } from '../listings/listSwitches.ts';
import { observePrices } from '../listings/mismatches.ts';
import { movePage } from '../listings/movePage.ts';
import { openPage } from '../listings/openPage.ts';
import { keepOwnTexts } from '../listings/ownTexts.ts';
import { turnOn } from '../listings/withdraw.ts';
import { PLATFORMS } from '../masters/platforms.ts';
import { settleStopOf } from '../notifications/notify.ts';
import { comparableTitleOf } from '../products/duplicateProducts.ts';
import { type Product, variationsInUse } from '../products/product.ts';
import { platformAccountOf } from '../seller/platformAccounts.ts';
import { sellerSettingsOf } from '../seller/sellerSettings.ts';
import type { ImportRequest } from './importRequests.ts';
import { priceInSellingListOf } from './listingSnapshots.ts';
import type { ReadListing } from './readListing.ts';

type LinkedVariation = { readonly variationId: number; readonly externalVariantId: string | null };

/**
 * Makes a listing that exists a page of the product. What it says stays: a title and a text of its own become
 * those of the marketplace, or of the size that it sells, and about another price the seller is asked. False
 * where the product has nothing free that the listing could stand for, or the listing belongs to another product.
 */
export function linkListing(
  surroundings: ListingSurroundings,
  product: Product,
  request: ImportRequest,
  listing: ReadListing,
): boolean {
  const { now, seller, state } = surroundings;
  const { externalItemId, platformAccountId } = request;
  const earlier = findPageOfItem(seller, platformAccountId, externalItemId);
  if (earlier && earlier.page.state !== 'ENDED') {
    return earlier.product.productId === product.productId;
  }
  const { platformCode } = platformAccountOf(seller, platformAccountId);
  const setting =
    product.listingSettings.find((one) => one.platformAccountId === platformAccountId) ??
    addListingSetting(surroundings, product, platformCode);
  const linked = linkedVariationsOf(product, setting, request);
  const [first] = linked;
  if (!first) return false;

  const linkedIds = linked.map(({ variationId }) => variationId);
  const switches = setting.switches.filter((one) => linkedIds.includes(one.variationId));
  switches.forEach(turnOn);
  const switchIds = switches.map(({ listingSwitchId }) => listingSwitchId);
  const title = comparableTitleOf(listing.title);
  // What an uncertain task, or one that was claimed under this title, has perhaps made is this very listing.
  setting.tasks = setting.tasks.filter(
    ({ claimedTitles, listingSwitchIds, state: taskState }) =>
      !listingSwitchIds.some((id) => switchIds.includes(id)) ||
      (taskState !== 'UNCERTAIN' && !claimedTitles.map(comparableTitleOf).includes(title)),
  );
  setting.listingFields = { ...listing.listingFields, ...setting.listingFields };

  const settings = sellerSettingsOf(seller);
  const { hasQuantity, hasVariants } = PLATFORMS[platformCode];
  const hasSeveral = variationsInUse(product).length > 1;
  const isContentReplaced = hasVariants && hasSeveral;
  keepOwnTexts({ product, setting }, linkedIds, listing, settings);

  const standing = {
    urlId: request.urlId ?? listing.urlId,
    state: listing.state,
    stopCause: listing.state === 'PAUSED' ? ('EXTERNAL' as const) : ('NONE' as const),
  };
  if (earlier) {
    // The page was taken for ended, or is on sale once more.
    const externalIds = new Map(
      earlier.page.listedVariations.map((one) => [one.listedVariationId, one.externalVariantId]),
    );
    movePage(seller, earlier, { product, setting }, (id) => {
      const externalId = externalIds.get(id) ?? null;
      return (linked.find((one) => one.externalVariantId === externalId) ?? first).variationId;
    });
  } else {
    openPage(state, product, setting, {
      externalItemId,
      openedAt: now.toISOString(),
      listedVariations: linked,
      ...standing,
      ...(isContentReplaced && { lastSent: null }),
    });
  }
  const page = setting.pages.at(-1);
  if (!page) return false;
  settleStopOf(seller, { platformAccountId, productId: product.productId }, linkedIds);
  const quantityReadAt = hasQuantity ? listing.claimedAt : null;
  Object.assign(page, standing, { endedAt: null, endingCause: null, quantityReadAt });
  page.isForBidsAlone = listing.price === 0;
  page.isBegunByHand = true;
  const { description, title: listedTitle } = listing;
  const saysAsProduct = listedTitle === product.name && description === product.description;
  page.linkedTexts =
    isContentReplaced || saysAsProduct ? null : { title: listedTitle, description };
  for (const one of page.listedVariations) {
    const stock = product.variations.find((it) => it.variationId === one.variationId)?.stock ?? 0;
    const quantityRead = quantityOf(listing, linked, one.variationId) ?? stock;
    // A stock below the quantity read is the seller's own count: no earlier order has been taken from it yet.
    one.piecesForEarlierOrders = stock < quantityRead ? stock : stock - quantityRead;
  }
  const isSource = request.linkTargetProductId === null && (request.bundle?.isSource ?? true);
  page.contentAfterMove = isSource ? null : 'KEPT';
  dropTasksOfPage(setting, page);
  if (hasQuantity && page.lastSent) {
    // The marketplace hears of the product's stock where it knows another one.
    page.lastSent.variations = page.lastSent.variations.map((one) => ({
      ...one,
      quantity: quantityOf(listing, linked, one.variationId),
    }));
  }
  const price = listing.price ?? priceInSellingListOf(seller, request);
  if (price > 0) {
    const seen = linkedIds.map((variationId) => ({ variationId, price }));
    observePrices(product, setting, page, settings, seen, now);
    page.linkedPrices = [...page.observed.prices];
  }
  return true;
}

export function quantityOf(
  { quantity, variations }: ReadListing,
  linked: readonly LinkedVariation[],
  variationId: number,
): number | null {
  const externalId = linked.find((one) => one.variationId === variationId)?.externalVariantId;
  return variations?.find((one) => one.externalVariationId === externalId)?.quantity ?? quantity;
}

/**
 * As the seller has chosen, or else those that the listing has under the same names, or the first one that is not
 * on sale there yet.
 */
export function linkedVariationsOf(
  product: Product,
  setting: ListingSetting,
  { externalItemId, linkVariations: chosen, listing }: ImportRequest,
): readonly LinkedVariation[] {
  const { hasVariants } = PLATFORMS[setting.platformCode];
  const linkVariations = chosen.length > 0 ? chosen : variationsOfSameName(product, listing);
  const free = variationsInUse(product)
    .map(({ variationId }) => variationId)
    .filter((id) =>
      setting.switches.some((one) => one.variationId === id && !hasUnendedPage(setting, one)),
    );
  if (linkVariations.length === 0) {
    return free.slice(0, 1).map((variationId) => ({ variationId, externalVariantId: null }));
  }
  return linkVariations
    .filter(({ variationId }) => free.includes(variationId))
    .map(({ externalVariantId, variationId }) => ({
      variationId,
      // Where a listing has no variations, its own id stands there.
      externalVariantId:
        hasVariants && externalVariantId !== externalItemId ? externalVariantId : null,
    }));
}

function variationsOfSameName(
  product: Product,
  listing: ReadListing | null,
): ImportRequest['linkVariations'] {
  return variationsInUse(product).flatMap(({ name, variationId }) => {
    const [same, ...others] = (listing?.variations ?? []).filter((one) => one.name === name);
    return name && same && others.length === 0
      ? [{ externalVariantId: same.externalVariationId, variationId }]
      : [];
  });
}
