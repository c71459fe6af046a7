import {
  type ImportDetail,
  type ImportedListingDetails,
  ImportedListingState,
  type ListingInSellingList,
  type ListingToImport,
  type SellingListPage,
} from '#executor/jobs/adapterPorts/importPorts.ts';
import { ListingStateInSellingList } from '#executor/jobs/marketplaceLists/sellingListSteps.ts';
import type { ListingFields } from '#executor/jobs/shared/listingTaskRecords.ts';
import type { ShippingRead } from '#executor/jobs/shared/reconcileRecords.ts';
import { allOrNothingOf } from '#executor/platforms/answerValues/jsonValues.ts';
import {
  conditionOfShopsCondition,
  durationOfShopsDuration,
  payerOfShopsPayer,
  prefectureOfShopsPrefectureId,
} from '#executor/platforms/mercariShops/listing/mercariShopsCodes.ts';
import { unchangedPriceOf } from '#executor/platforms/mercariShops/listing/shopsProductToResend.ts';
import { createdAtOf, type ShopsListedProductsPage } from './shopsProductPageReaders.ts';
import type { ShopsProductSnapshot, ShopsVariant } from './shopsProductReaders.ts';

const LISTING_STATES: ReadonlyMap<string, ListingStateInSellingList> = new Map([
  ['STATUS_OPENED', ListingStateInSellingList.OPEN],
  ['STATUS_UNOPENED', ListingStateInSellingList.PAUSED],
]);

const IMPORTED_STATES: ReadonlyMap<
  string,
  ImportedListingState.OPEN | ImportedListingState.STOPPED
> = new Map([
  ['STATUS_OPENED', ImportedListingState.OPEN],
  ['STATUS_UNOPENED', ImportedListingState.STOPPED],
]);

/** Null when one product is in a state that is not known. */
export function sellingListPageReadOf({
  listedProducts,
  nextCursor,
}: ShopsListedProductsPage): SellingListPage<ListingInSellingList> | null {
  const listingsSeen = allOrNothingOf(listedProducts, (product) => {
    const listingState = LISTING_STATES.get(product.statusId);
    if (!listingState) return null;
    return {
      externalItemId: product.productId,
      title: product.productName,
      price: unchangedPriceOf(product),
      firstImageUrl: product.firstImageUrl,
      platformListedAt: createdAtOf(product),
      listingState,
    };
  });
  return listingsSeen && { listingsSeen, nextPagePosition: nextCursor, totalListingCount: null };
}

/** Every product has a variant; one without is not read whole. */
export function variationsReadFromPlatformOf({
  variants,
}: Pick<ShopsProductSnapshot, 'variants'>): ImportedListingDetails['variations'] {
  if (variants.length === 0) return null;
  return variants.map(({ janCode, quantity, skuCode, variantId, variantName }) => ({
    externalVariationId: variantId,
    variationName: variantName || null,
    quantity,
    skuCode: skuCode || null,
    janCode: janCode || null,
  }));
}

/** Leaves out a field whose value can't be told for the product as a whole. */
export function listingFieldsReadFromProduct({
  brandIds,
  categoryIds,
  shippingMethodType,
  variants,
}: ShopsProductSnapshot): ListingFields {
  const [attributes = {}, ...otherAttributes] = variants.map(chosenAttributesOf);
  const attributesText = JSON.stringify(attributes);
  return {
    ...(categoryIds.length === 1 && { category_id: categoryIds[0] }),
    ...(shippingMethodType !== null && { ship_method: shippingMethodType }),
    ...(brandIds.length < 2 && { brand: brandIds[0] ?? null }),
    ...(otherAttributes.every((other) => JSON.stringify(other) === attributesText) && {
      attributes,
    }),
  };
}

export function importedShippingOf({
  shippingDurationType,
  shippingFromStateId,
  shippingPayerType,
}: ShopsProductSnapshot): ShippingRead {
  return {
    payer: payerOfShopsPayer(shippingPayerType),
    duration: durationOfShopsDuration(shippingDurationType),
    originPrefecture: prefectureOfShopsPrefectureId(shippingFromStateId),
  };
}

export function importDetailReadingOf(
  product: ShopsProductSnapshot,
  { shouldReadPrice }: Pick<ListingToImport, 'shouldReadPrice'>,
): ImportDetail | null {
  const listingState = IMPORTED_STATES.get(product.statusId);
  const variations = variationsReadFromPlatformOf(product);
  if (!listingState || !product.thumbnailImageUrls || !variations) return null;
  return {
    listingState,
    listingDetails: {
      title: product.productName,
      description: product.description.replaceAll('\r\n', '\n'),
      imageUrls: product.thumbnailImageUrls,
      price: shouldReadPrice ? unchangedPriceOf(product) : null,
      condition: conditionOfShopsCondition(product.conditionId),
      shipping: importedShippingOf(product),
      listingFields: listingFieldsReadFromProduct(product),
      variations,
      quantity: null,
      urlId: null,
      numericItemId: null,
      auctionResubmit: null,
    },
  };
}

/** In the order of the attributes' ids, so that the choices of two variants can be compared. */
function chosenAttributesOf({
  attributes,
}: ShopsVariant): Readonly<Record<string, string | readonly string[]>> {
  return Object.fromEntries(
    attributes
      .filter(
        ({ attributeOptions, attributeType }) =>
          attributeType === 'TYPE_SELECT' && attributeOptions.length > 0,
      )
      .toSorted((one, other) => (one.attributeId < other.attributeId ? -1 : 1))
      .map(({ attributeId, attributeOptions }) => {
        const optionIds = attributeOptions.map(({ optionId }) => optionId);
        const [onlyId = ''] = optionIds;
        return [attributeId, optionIds.length === 1 ? onlyId : optionIds];
      }),
  );
}
