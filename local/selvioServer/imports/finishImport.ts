import { findPageOfItem } from '../listings/listingLookup.ts';
import type { ListingSurroundings } from '../listings/listSwitches.ts';
import { PLATFORMS } from '../masters/platforms.ts';
import { type Product, productRecord } from '../products/product.ts';
import { productOf } from '../products/productLookup.ts';
import { platformAccountOf } from '../seller/platformAccounts.ts';
import { newId, type SellerState } from '../sellerState.ts';
import {
  dropImportRequests,
  type ImportRequest,
  importRequestsOf,
  isOpenImportRequest,
} from './importRequests.ts';
import { linkListing, quantityOf } from './linkListing.ts';
import { priceInSellingListOf } from './listingSnapshots.ts';
import type { ReadListing } from './readListing.ts';
import { restockOnce } from './restockOnce.ts';
import {
  isMissingIn,
  sellBeforeLink,
  settleEarlierSales,
  waitingSalesOf,
} from './salesBeforeLink.ts';

type Read = { readonly request: ImportRequest; readonly listing: ReadListing };

/**
 * Once a listing was read: makes its product or links it, or leaves it to a question. Those of a bundle wait
 * for each other until one of them is sold. Gives the product, as soon as there is one.
 */
export function finishImport(
  surroundings: ListingSurroundings,
  request: ImportRequest,
): number | null {
  const { seller } = surroundings;
  const together = importedTogetherWith(seller, request);
  const read = together.flatMap((one): Read[] =>
    one.state === 'READ' && one.listing ? [{ request: one, listing: one.listing }] : [],
  );
  // What a buyer has taken is on sale elsewhere as long as the import waits.
  const isSold = together.some((one) => isSoldListing(seller, one));
  const waiting = together.filter(({ state }) => state === 'WAITING');
  if (waiting.length > 0 && !(isSold && canGoOnWithout(seller, waiting, read))) return null;
  if (!isSold) countPiecesListedAlone(read);
  const asking = read.filter(
    (one) =>
      !one.request.isAnswered &&
      // A stock that is empty by now has sold since the seller linked the listing, which is to end.
      (openMismatchesOf(seller, one).some(({ selvioStock }) => selvioStock > 0) ||
        (!isSold && emptyVariationsOf(one).length > 0)),
  );
  if (asking.length > 0) {
    for (const one of asking) one.request.state = 'AWAITING_ANSWER';
    return null;
  }
  const isAsked = together.some(({ state }) => state === 'AWAITING_ANSWER');
  const unread = together.filter(({ state }) => state !== 'READ');
  return isAsked ? null : takeListings(surroundings, read, unread);
}

/** A listing that is still to be read may be on sale again since an earlier buyer took it. */
function isSoldListing(seller: SellerState, request: ImportRequest): boolean {
  const { listing, requestedAt, wasSold } = request;
  const sales = waitingSalesOf(seller, request);
  return wasSold || sales.some((one) => listing || (one.firstSeenAt ?? '') >= (requestedAt ?? ''));
}

/** Whether the import can go on without these listings. They are linked to its product later. */
function canGoOnWithout(
  seller: SellerState,
  waiting: readonly ImportRequest[],
  read: readonly Read[],
): boolean {
  const isLink = waiting.some(({ linkTargetProductId }) => linkTargetProductId !== null);
  return (read.length > 0 || isLink) && !waiting.some((one) => tellsPieces(seller, one));
}

/** Whether the listing tells which pieces the product has, and how many. */
export function tellsPieces(seller: SellerState, { platformAccountId }: ImportRequest): boolean {
  return PLATFORMS[platformAccountOf(seller, platformAccountId).platformCode].hasQuantity;
}

/** A sale may settle what the seller was asked about the listings of its import, and ends their waiting. */
export function finishImportOfSold(
  surroundings: ListingSurroundings,
  sold: Pick<ImportRequest, 'externalItemId' | 'platformAccountId'>,
): void {
  const { seller } = surroundings;
  const request = importRequestsOf(seller).requests.find(
    (one) =>
      isOpenImportRequest(one) &&
      one.externalItemId === sold.externalItemId &&
      one.platformAccountId === sold.platformAccountId,
  );
  if (!request) return;
  for (const one of importedTogetherWith(seller, request)) {
    if (one.state === 'AWAITING_ANSWER') one.state = 'READ';
  }
  finishImport(surroundings, request);
}

function importedTogetherWith(
  seller: SellerState,
  request: ImportRequest,
): readonly ImportRequest[] {
  const { bundle } = request;
  return bundle
    ? importRequestsOf(seller).requests.filter((one) => one.bundle?.bundleId === bundle.bundleId)
    : [request];
}

/** The product is gone, is a bundle, or has another listing there by now. */
const NO_PLACE_ON_PRODUCT = 'E-RELINK-109';

/** Null where none of the listings could become a page of the product. */
function takeListings(
  surroundings: ListingSurroundings,
  read: readonly Read[],
  unread: readonly ImportRequest[],
): number | null {
  const { seller } = surroundings;
  const source = read.find(({ request }) => request.bundle?.isSource) ?? read[0];
  const target =
    (source?.request ?? unread[0])?.linkTargetProductId ??
    productListedMeanwhile(seller, read) ??
    (source ? makeProduct(surroundings, read, source, unread) : null);
  const product = seller.products.find(
    (one) =>
      one.productId === target &&
      !one.isTrashed &&
      !one.isDeleted &&
      (!one.bundleComponents || read.every(({ request }) => isPageOf(seller, request, one))),
  );
  const linked = product && source ? linkAll(surroundings, product, read, source) : [];
  const recorded = product
    ? unread.filter(
        (one) => isSoldListing(seller, one) && sellBeforeLink(surroundings, product, one),
      )
    : [];
  const linkedIds = linked.map(({ request }) => request.importRequestId);
  for (const { request } of read) {
    if (linkedIds.includes(request.importRequestId)) continue;
    request.state = 'FAILED';
    request.errorNumber = NO_PLACE_ON_PRODUCT;
  }
  // What is still to be read, or tried again, joins the others.
  for (const request of target === null ? [] : [...read.map((one) => one.request), ...unread]) {
    request.linkTargetProductId = target;
    request.bundle = null;
  }
  const recordedIds = recorded.map(({ importRequestId }) => importRequestId);
  dropImportRequests(seller, [...linkedIds, ...recordedIds]);
  return linked.length > 0 ? target : null;
}

/** Each bundle has one listing of its own, which Selvio may have taken for ended. */
function isPageOf(
  seller: SellerState,
  { externalItemId, platformAccountId }: ImportRequest,
  { productId }: Product,
): boolean {
  return findPageOfItem(seller, platformAccountId, externalItemId)?.product.productId === productId;
}

/** Selvio may have made one of the listings itself, and have heard of it only since the import began. */
function productListedMeanwhile(seller: SellerState, read: readonly Read[]): number | null {
  const places = read.map(({ request }) =>
    findPageOfItem(seller, request.platformAccountId, request.externalItemId),
  );
  return places.find((place) => place && place.page.state !== 'ENDED')?.product.productId ?? null;
}

function linkAll(
  surroundings: ListingSurroundings,
  product: Product,
  read: readonly Read[],
  source: Read,
): readonly Read[] {
  restockOnce(surroundings.seller, product, source.request);
  const linked = read.filter(({ listing, request }) =>
    linkListing(surroundings, product, request, listing),
  );
  for (const { listing, request } of linked) settleEarlierSales(surroundings, request, listing);
  return linked;
}

type LinkMismatch = {
  readonly variationId: number;
  readonly variationName: string | null;
  readonly selvioStock: number;
  readonly platformQuantity: number;
};

/** Where a listing that is to be linked offers another quantity than there is in stock. */
export function linkMismatchesOf(
  seller: SellerState,
  { listing, request }: Read,
): readonly LinkMismatch[] {
  const { platformCode } = platformAccountOf(seller, request.platformAccountId);
  if (request.linkTargetProductId === null || !PLATFORMS[platformCode].hasQuantity) return [];
  const product = seller.products.find((one) => one.productId === request.linkTargetProductId);
  return request.linkVariations.flatMap(({ variationId }) => {
    const variation = product?.variations.find((one) => one.variationId === variationId);
    const platformQuantity = quantityOf(listing, request.linkVariations, variationId);
    const restocked = request.restockQuantities.find((one) => one.variationId === variationId);
    const selvioStock = restocked?.quantity ?? variation?.stock ?? 0;
    // Whoever leaves the stock at 0 has just said that the listing is to end.
    const isEnding = restocked?.quantity === 0;
    if (!variation || platformQuantity === null || isEnding) return [];
    if (platformQuantity === selvioStock) return [];
    return [{ variationId, variationName: variation.name, selvioStock, platformQuantity }];
  });
}

/** Mismatches that no waiting sale explains. Such a sale is yet to be taken from the stock. */
export function openMismatchesOf(seller: SellerState, read: Read): readonly LinkMismatch[] {
  const { listing, request } = read;
  return linkMismatchesOf(seller, read).filter(({ platformQuantity, selvioStock, variationId }) => {
    const missing = waitingSalesOf(seller, request)
      .filter(({ externalVariantId }) => {
        const [only, ...others] = request.linkVariations;
        const linked = request.linkVariations.find(
          (one) => one.externalVariantId === externalVariantId,
        );
        return (linked ?? (others.length === 0 ? only : null))?.variationId === variationId;
      })
      .filter((sale) => isMissingIn(platformQuantity, sale, listing));
    const soldQuantity = missing.reduce((total, { quantity }) => total + quantity, 0);
    return selvioStock !== platformQuantity + soldQuantity;
  });
}

/** Variations of a product to be that are sold out on the marketplace. */
export function emptyVariationsOf({
  listing,
  request,
}: Read): NonNullable<ReadListing['variations']> {
  if (request.linkTargetProductId !== null) return [];
  return (listing.variations ?? []).filter(
    ({ quantity, restockQuantity }) => quantity === 0 && restockQuantity === undefined,
  );
}

/** A size that a shop has sold out may be on sale elsewhere, as a listing of its own: there is one piece. */
function countPiecesListedAlone(read: readonly Read[]): void {
  const idsOnSale = read
    .filter(({ listing }) => listing.state === 'OPEN')
    .map(({ request }) => request.bundle?.assignedExternalVariantId);
  for (const variation of read.flatMap(emptyVariationsOf)) {
    if (idsOnSale.includes(variation.externalVariationId)) variation.restockQuantity = 1;
  }
}

/** It says what the source says, and has the variations of the listing that has several. */
function makeProduct(
  { now, seller, state }: ListingSurroundings,
  read: readonly Read[],
  { listing, request: sourceRequest }: Read,
  unread: readonly ImportRequest[],
): number {
  const varied = read.find((one) => one.listing.variations !== null);
  const single = {
    externalVariationId: null,
    name: null,
    quantity: listing.quantity ?? 1,
    restockQuantity: undefined,
    skuCode: null,
    janCode: null,
  };
  const variations = (varied?.listing.variations ?? [single]).map((one) => ({
    ...one,
    variationId: newId(state),
  }));
  const isFree = (skuCode: string | null) =>
    skuCode !== null &&
    !seller.products.some(
      (one) => !one.isTrashed && one.variations.some((own) => own.skuCode === skuCode),
    );
  const prices = [{ listing, request: sourceRequest }, ...read].map(
    (one) => one.listing.price ?? priceInSellingListOf(seller, one.request),
  );
  const product: Product = productRecord.parse({
    productId: newId(state),
    name: listing.title,
    description: listing.description ?? '',
    condition: listing.condition,
    // With a price of 0, nothing lists the product until the seller has named one.
    basePrice: prices.find((price) => price > 0) ?? 0,
    shipping: listing.shipping,
    isToldApart: sourceRequest.isToldApart,
    createdAt: now.toISOString(),
    updatedAt: now.toISOString(),
    photos: listing.photoPaths.map((path) => ({ productImageId: newId(state), path })),
    variations: variations.map(
      ({ janCode, name, quantity, restockQuantity, skuCode, variationId }) => ({
        variationId,
        name,
        stock: restockQuantity ?? quantity,
        janCode,
        // A code names one product only.
        skuCode: isFree(skuCode) ? skuCode : null,
      }),
    ),
  });
  seller.products.push(product);
  for (const request of [...read.map((one) => one.request), ...unread]) {
    const assignedId = request.bundle?.assignedExternalVariantId;
    const own =
      request === varied?.request
        ? variations
        : [variations.find((one) => one.externalVariationId === assignedId) ?? variations[0]];
    request.linkVariations = own.flatMap((one) =>
      one
        ? [
            {
              externalVariantId: one.externalVariationId ?? request.externalItemId,
              variationId: one.variationId,
            },
          ]
        : [],
    );
  }
  return productOf(seller, product.productId).productId;
}
