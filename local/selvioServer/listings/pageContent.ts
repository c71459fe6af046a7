import { createHash } from 'node:crypto';
import { withDefaultAttributes } from '../masters/categoryAttributes.ts';
import { PLATFORMS } from '../masters/platforms.ts';
import { onlySizeOf } from '../masters/sizes.ts';
import type { Product, Variation } from '../products/product.ts';
import { preferenceOf, type SellerSettings } from '../seller/sellerSettings.ts';
import { quantityOnPageOf } from '../stock/quantityOnPage.ts';
import { effectiveShippingOf, sellerShippingLevelsOf } from './effectiveShipping.ts';
import type { ListingSetting, ShownContent } from './listing.ts';
import type { Shipping } from './shipping.ts';
import { shortenTitle } from './shortenTitle.ts';

export type PageContent = {
  readonly title: string;
  readonly description: string;
  readonly photos: Product['photos'];
  readonly condition: Product['condition'];
  readonly listingFields: ListingSetting['listingFields'];
  readonly shipping: Shipping;
  readonly variations: readonly {
    readonly variation: Variation;
    readonly listingSwitchId: number;
    readonly price: number;
  }[];
};

/** What a page of the product on a marketplace is to say, with these variations on it. */
export function pageContentOf(
  product: Product,
  setting: ListingSetting,
  variationIds: readonly number[],
  settings: SellerSettings,
): PageContent {
  const variations = setting.switches
    .filter(({ variationId }) => variationIds.includes(variationId))
    .flatMap((one) => {
      const variation = product.variations.find(
        ({ variationId }) => variationId === one.variationId,
      );
      const price = finalPriceOf(product, setting, one.variationId, settings);
      return variation ? [{ variation, listingSwitchId: one.listingSwitchId, price }] : [];
    });
  const { hasVariants, maxTitleLength } = PLATFORMS[setting.platformCode];
  const [only] = hasVariants ? [] : variations;
  // A colour's own photos first: with the marketplace's, every colour would look the same there.
  const chosenPhotos = [
    only?.variation.selectedProductImageIds ?? [],
    setting.selectedProductImageIds,
  ].find((ids) => ids.length > 0);
  return {
    title: shortenTitle(
      wholeTitleOf(product, setting, only?.variation ?? null),
      maxTitleLength,
      only && titleEndingOf(only.variation),
    ),
    description:
      setting.descriptionOverride ?? only?.variation.descriptionOverride ?? product.description,
    photos: chosenPhotos
      ? chosenPhotos.flatMap((id) => product.photos.filter((one) => one.productImageId === id))
      : product.photos,
    condition: product.condition,
    listingFields: listingFieldsToSendOf(setting, settings),
    shipping: shippingToSendOf(product, setting, settings),
    variations,
  };
}

export function finalPriceOf(
  { basePrice, variations }: Product,
  { switches }: ListingSetting,
  variationId: number,
  { isPlatformPriceEnabled }: SellerSettings,
): number {
  const ownSwitch = switches.find((one) => one.variationId === variationId);
  const variation = variations.find((one) => one.variationId === variationId);
  const platformPrice = isPlatformPriceEnabled ? ownSwitch?.platformPrice : null;
  return platformPrice ?? variation?.price ?? basePrice;
}

/** The listing setting's own, and the seller's defaults for what it leaves open. */
export function listingFieldsToSendOf(
  { listingFields, platformCode }: ListingSetting,
  settings: SellerSettings,
): ListingSetting['listingFields'] {
  const { defaultListingFields } = preferenceOf(settings, platformCode);
  const fields = withDefaultAttributes(platformCode, { ...defaultListingFields, ...listingFields });
  const onlySize = onlySizeOf(platformCode, String(fields.category_id ?? ''));
  return (fields.size ?? '') === '' && onlySize ? { ...fields, size: onlySize } : fields;
}

/** INHERIT is left where nobody has said anything. */
export function shippingToSendOf(
  { shipping }: Product,
  setting: ListingSetting,
  settings: SellerSettings,
): Shipping {
  return effectiveShippingOf(setting.platformCode, [
    { source: 'LISTING_SETTING', shipping: setting.shipping },
    { source: 'PRODUCT', shipping },
    ...sellerShippingLevelsOf(settings, setting.platformCode),
  ]);
}

/** What is kept of a content, to see later whether a page shows it. */
export function shownContentOf(
  product: Product,
  setting: ListingSetting,
  { variations, ...content }: PageContent,
): ShownContent {
  const { hasQuantity, hasVariants } = PLATFORMS[setting.platformCode];
  const ofVariations = variations.map(({ price, variation }) => {
    const { janCode, name, skuCode, variationId } = variation;
    return [variationId, price, ...(hasVariants ? [name, skuCode, janCode] : [])];
  });
  return {
    contentHash: hashOf([content, ofVariations]),
    textHashes: {
      TITLE: hashOf(content.title),
      DESCRIPTION: hashOf(content.description),
      IMAGES: hashOf(content.photos),
      CONDITION: hashOf(content.condition),
      SHIPPING: hashOf(content.shipping),
    },
    listingFields: content.listingFields,
    variations: variations.map(({ price, variation: { variationId } }) => ({
      variationId,
      price,
      quantity: hasQuantity ? quantityOnPageOf(product, setting, variationId) : null,
    })),
  };
}

const hashOf = (content: unknown): string =>
  createHash('sha256').update(JSON.stringify(content)).digest('hex').slice(0, 32);

/** Before it is cut to what the marketplace takes. The variation is that of a page for one only. */
export function wholeTitleOf(
  product: Product,
  { titleOverride }: ListingSetting,
  variation: Variation | null,
): string {
  if (!variation) return titleOverride ?? product.name;
  if (titleOverride === null && variation.titleOverride !== null) return variation.titleOverride;
  return titleOfVariation(product, variation, titleOverride ?? product.name);
}

/** Where each variation has a page of its own, the title tells which one it is, also once the others are gone. */
export function titleOfVariation(
  product: Product,
  variation: Variation,
  title = product.name,
): string {
  const ending = titleEndingOf(variation);
  return title.endsWith(ending) ? title : title + ending;
}

export function titleEndingOf({ name }: Variation): string {
  return name ? ` ${name}` : '';
}
