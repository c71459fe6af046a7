import type { PlatformCode } from '../listings/listing.ts';
import type { PageContent } from '../listings/pageContent.ts';
import { rakumaCategoryMaster } from '../masters/categories.ts';

export type ListedContent = Pick<
  PageContent,
  'condition' | 'description' | 'listingFields' | 'photos'
> & {
  readonly price: number;
  readonly listedAt: Date;
  /** The marketplace's ids. */
  readonly variants: readonly { readonly id: string; readonly skuCode: string | null }[];
};

/** The ids under which a marketplace knows a listing's photos. */
export function photoIdsOn(
  platformCode: PlatformCode,
  photos: ListedContent['photos'],
): readonly string[] {
  return photos.map(({ path }) => {
    const name = path.slice(path.lastIndexOf('/') + 1);
    if (platformCode === 'MERCARI') return `/photos/${name}`;
    return platformCode.startsWith('YAHOO') ? `/images/${name}` : name;
  });
}

/**
 * What a listing of the start content holds on each marketplace, in its own words. As the seller's settings
 * have it, the seller pays for the shipping, within two or three days, from Tokyo.
 */
export function contentOnMarketplace(
  platformCode: PlatformCode,
  listed: ListedContent,
  webOrigin: string,
): Readonly<Record<string, unknown>> {
  const { condition, description, listedAt, listingFields, photos, price, variants } = listed;
  const photoIds = photoIdsOn(platformCode, photos);
  const category = String(listingFields.category_id);
  const words = CONDITION_WORDS[condition === 'UNSET' ? 'LIKE_NEW' : condition];
  switch (platformCode) {
    case 'MERCARI':
      return {
        description,
        photoPaths: photoIds,
        categoryId: category,
        conditionId: words.mercari,
        payerId: '2',
        durationId: '2',
        areaId: '13',
        shippingMethodId: listingFields.ship_method,
        collection: null,
        sizeId: '0',
        brandId: '0',
        attributes: [],
      };
    case 'MERCARI_SHOPS':
      return {
        status: 'STATUS_OPENED',
        description,
        assetIds: photoIds,
        categoryIds: [category],
        brandIds: [],
        condition: words.mercariShops,
        shippingFromStateId: 'jp13',
        shippingDurationType: 'DURATION_TYPE_TWO_TO_THREE_DAYS',
        shippingMethodType: listingFields.ship_method,
        shippingPayerType: 'PAYER_TYPE_SELLER',
        contentByVariantId: Object.fromEntries(
          variants.map(({ id, skuCode }) => [id, { skuCode, janCode: null, attributes: [] }]),
        ),
      };
    case 'RAKUMA':
      return {
        detail: description,
        category: Number(category),
        p_category: rakumaCategoryMaster().find(({ id }) => id === Number(category))?.parentId,
        brand: null,
        size: Number(listingFields.size),
        size_name: '',
        status: words.rakuma,
        carriage: 1,
        delivery_method: Number(listingFields.delivery_method),
        delivery_date: 2,
        delivery_area: 13,
        request_required: 0,
        images: photoIds.map((temporaryImageId, index) => ({
          itemImageId: `${variants[0]?.id}${index}`,
          temporaryImageId,
          placedAt: listedAt,
        })),
      };
    case 'YAHOO_AUCTION':
      return {
        descriptionHtml: description,
        images: photoIds.map((path) => webOrigin + path),
        category,
        condition: words.yahoo.toLowerCase(),
        shippingPayer: 'seller',
        shipSchedule: '7',
        locationCode: 13,
        closesAt: new Date(listedAt.getTime() + LONGEST_AUCTION_MILLISECONDS),
        buyNowPrice: price,
        bidCount: 0,
        isCancelled: false,
        isInClosedList: false,
      };
    case 'YAHOO_FURIMA':
      return {
        description,
        images: photoIds.map((path) => webOrigin + path),
        productCategoryId: Number(category),
        specs: [],
        shipVendor: listingFields.ship_vendor,
        timeToShip: 'TWO_TO_THREE_DAYS',
        shippingPref: 'TOKYO',
        itemStatus: words.yahoo,
        hashtags: [],
      };
  }
}

const LONGEST_AUCTION_MILLISECONDS = 7 * 24 * 60 * 60 * 1000;

const CONDITION_WORDS = {
  NEW: { mercari: '1', mercariShops: 'CONDITION_BRAND_NEW', rakuma: 5, yahoo: 'NEW' },
  LIKE_NEW: { mercari: '2', mercariShops: 'CONDITION_ALMOST_NEW', rakuma: 4, yahoo: 'USED10' },
  NO_VISIBLE_DAMAGE: { mercari: '3', mercariShops: 'CONDITION_CLEAN', rakuma: 6, yahoo: 'USED20' },
  SLIGHT_DAMAGE: {
    mercari: '4',
    mercariShops: 'CONDITION_LITTLE_DIRTY',
    rakuma: 3,
    yahoo: 'USED40',
  },
  DAMAGE: { mercari: '5', mercariShops: 'CONDITION_DIRTY', rakuma: 2, yahoo: 'USED60' },
  POOR: { mercari: '6', mercariShops: 'CONDITION_BAD', rakuma: 1, yahoo: 'USED80' },
} as const;
