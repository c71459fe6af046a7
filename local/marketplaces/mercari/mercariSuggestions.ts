import { z } from 'zod';
import { categoryIdsOfPhoto } from '../photoRecognition.ts';
import { read, wrongField } from './mercariRules.ts';

const unset = z.strictObject({
  value: z.null(),
  metadata: z.strictObject({
    source: z.literal('SOURCE_USER_FILLED'),
    isLastModified: z.literal(false),
    suggestionSourceId: z.literal(''),
  }),
});

const suggestionBody = z.strictObject({
  suggestionInput: z.strictObject({
    itemName: unset,
    description: unset,
    photos: z.strictObject({
      values: z.tuple([z.strictObject({ uri: z.string(), thumbnailUri: z.string() })]),
      metadata: unset.shape.metadata.extend({ isLastModified: z.literal(true) }),
    }),
    categoryId: unset,
    brandId: unset,
    conditionId: unset,
    sizeId: unset,
    price: unset,
    skuId: unset,
    attributes: z.strictObject({}),
  }),
  listingSessionId: z.uuid(),
});

export async function suggestionsOf(
  body: unknown,
  photoByPath: ReadonlyMap<string, File>,
): Promise<object> {
  const { photos } = read(suggestionBody, body).suggestionInput;
  const [{ thumbnailUri, uri }] = photos.values;
  const photo = photoByPath.get(uri);
  if (uri !== thumbnailUri || !photo) throw wrongField('photos');
  const categoryIds = categoryIdsOfPhoto(await photo.bytes());
  // The marketplace mixes numbers with texts, and names an id twice.
  const values = categoryIds.flatMap((id) => [id, String(id)]);
  return { suggestionOutput: { categoryId: { values } } };
}

const nothingChosen = z.tuple([]);

const searchBody = z.strictObject({
  searchSessionId: z.string().regex(/^[0-9a-f]{32}$/),
  pageSize: z.int().positive(),
  config: z.strictObject({ responseToggles: z.array(z.string()) }),
  imageSearchCondition: z.strictObject({
    photoBinary: z.base64().min(1),
    searchCondition: z.strictObject({
      keyword: z.string(),
      excludeKeyword: z.string(),
      sort: z.literal('SORT_SIMILARITY'),
      order: z.literal('ORDER_DESC'),
      status: z.array(z.enum(['STATUS_SOLD_OUT', 'STATUS_TRADING'])),
      sizeId: nothingChosen,
      categoryId: nothingChosen,
      brandId: nothingChosen,
      sellerId: nothingChosen,
      priceMin: z.literal(0),
      priceMax: z.literal(0),
      itemConditionId: z.array(z.int().min(1).max(6)).max(1),
      shippingPayerId: nothingChosen,
      shippingFromArea: nothingChosen,
      shippingMethod: nothingChosen,
      colorId: nothingChosen,
      hasCoupon: z.literal(false),
      attributes: nothingChosen,
      itemTypes: z.tuple([z.literal('ITEM_TYPE_MERCARI')]),
      skuIds: nothingChosen,
      shopIds: nothingChosen,
      excludeShippingMethodIds: nothingChosen,
    }),
  }),
  pageToken: z.literal(''),
});

const MUG_CATEGORY_ID = 1;

/** What others sold, with the condition in which they sold it. */
const MUGS_SOLD_BY_OTHERS = [
  { id: 'm20000000001', name: 'マグカップ 白', price: '1200', conditionId: 1, status: 'SOLD_OUT' },
  { id: 'm20000000002', name: 'マグカップ 青', price: '900', conditionId: 3, status: 'TRADING' },
  { id: 'm20000000003', name: 'マグカップ 2個', price: '1800', conditionId: 3, status: 'SOLD_OUT' },
];

export function similarItemsOf(body: unknown, now: Date): object {
  const { imageSearchCondition, pageSize } = read(searchBody, body);
  const { itemConditionId, status: wanted } = imageSearchCondition.searchCondition;
  const photo = Buffer.from(imageSearchCondition.photoBinary, 'base64');
  const isOfMug = categoryIdsOfPhoto(photo).includes(MUG_CATEGORY_ID);
  const found = (isOfMug ? MUGS_SOLD_BY_OTHERS : []).filter(
    ({ conditionId, status }) =>
      (itemConditionId[0] ?? conditionId) === conditionId &&
      wanted.some((one) => one === `STATUS_${status}`),
  );
  const items = found.slice(0, pageSize).map(({ id, name, price, status }, index) => ({
    id,
    name,
    price,
    status: `ITEM_STATUS_${status}`,
    thumbnails: [],
    updated: String(Math.floor(now.getTime() / 1000) - (index + 1) * 86_400),
  }));
  // Without anything similar there is no list at all.
  return items.length > 0 ? { items } : {};
}
