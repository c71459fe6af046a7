import type { ResearchedSoldListing } from '#executor/jobs/adapterPorts/researchPorts.ts';
import { nonEmptyTextOf } from '#executor/platforms/answerValues/jsonValues.ts';
import { MERCARI_ITEM_CONDITION_BY_CONDITION } from '#executor/platforms/mercari/listing/mercariListingCodes.ts';
import { fieldOf } from '#executor/platforms/mercari/requests/mercariResponseBody.ts';
import { mercariItemPageUrlOf } from './mercariItemAddresses.ts';

export const MERCARI_IMAGE_SEARCH_PAGE_SIZE = 30;
/** In pixels. */
export const MERCARI_IMAGE_SEARCH_MAX_PHOTO_LONG_EDGE = 400;

const SOLD_STATUSES: readonly unknown[] = ['ITEM_STATUS_SOLD_OUT', 'ITEM_STATUS_TRADING'];

export function mercariImageSearchRequestBody(
  photoBase64: string,
  productCondition: string | null,
  searchSessionId: string,
): Readonly<Record<string, unknown>> {
  const conditionCode = MERCARI_ITEM_CONDITION_BY_CONDITION.get(productCondition ?? '');
  return {
    searchSessionId,
    pageSize: MERCARI_IMAGE_SEARCH_PAGE_SIZE,
    config: { responseToggles: ['WITH_FILTERING', 'WITH_CATEGORY_FACETS_SUGGEST'] },
    imageSearchCondition: {
      photoBinary: photoBase64,
      searchCondition: {
        keyword: '',
        excludeKeyword: '',
        sort: 'SORT_SIMILARITY',
        order: 'ORDER_DESC',
        status: ['STATUS_SOLD_OUT', 'STATUS_TRADING'],
        sizeId: [],
        categoryId: [],
        brandId: [],
        sellerId: [],
        priceMin: 0,
        priceMax: 0,
        itemConditionId: conditionCode === undefined ? [] : [Number(conditionCode)],
        shippingPayerId: [],
        shippingFromArea: [],
        shippingMethod: [],
        colorId: [],
        hasCoupon: false,
        attributes: [],
        itemTypes: ['ITEM_TYPE_MERCARI'],
        skuIds: [],
        shopIds: [],
        excludeShippingMethodIds: [],
      },
    },
    pageToken: '',
  };
}

/** The most similar first. An answer without items found nothing. */
export function readMercariSoldListings(body: unknown): readonly ResearchedSoldListing[] | null {
  if (typeof body !== 'object' || body === null) return null;
  const items = fieldOf(body, ['items']);
  if (items === undefined) return [];
  if (!Array.isArray(items)) return null;
  const soldItems = items.filter((item) => SOLD_STATUSES.includes(fieldOf(item, ['status'])));
  const listings = soldItems.map(soldListingOf).filter((listing) => listing !== null);
  return listings.length === soldItems.length ? listings : null;
}

function soldListingOf(item: unknown): ResearchedSoldListing | null {
  const externalItemId = nonEmptyTextOf(fieldOf(item, ['id']));
  const price = fieldOf(item, ['price']);
  if (externalItemId === null || typeof price !== 'string' || !/^\d+$/.test(price)) return null;
  const title = fieldOf(item, ['name']);
  const thumbnails = fieldOf(item, ['thumbnails']);
  return {
    externalItemId,
    title: typeof title === 'string' ? title : '',
    price: Number(price),
    soldAt: soldAtOf(fieldOf(item, ['updated'])),
    thumbnailUrl: Array.isArray(thumbnails) ? nonEmptyTextOf(thumbnails[0]) : null,
    pageUrl: mercariItemPageUrlOf(externalItemId),
  };
}

function soldAtOf(updated: unknown): Date | null {
  const seconds = typeof updated === 'string' ? Number(updated) : 0;
  const time = new Date(seconds * 1000);
  return seconds > 0 && !Number.isNaN(time.getTime()) ? time : null;
}
