import { z } from 'zod';
import {
  type ListingOnMarketplace,
  ListingState,
  newDigits,
  type SellerRecords,
} from '../marketplaceRecords.ts';

/** What the marketplace answers instead of doing it. */
export class MercariRefusal extends Error {
  readonly httpStatus: number;
  readonly code: string;
  readonly subErrorCode: string | undefined;

  constructor(httpStatus: number, code: string, message: string, subErrorCode?: string) {
    super(message);
    this.httpStatus = httpStatus;
    this.code = code;
    this.subErrorCode = subErrorCode;
  }
}

const id = z.string().min(1);
const textWithLetters = z.string().regex(/\S/);

const content = z.object({
  description: z.string(),
  photoPaths: z.array(z.string()).min(1),
  categoryId: id,
  conditionId: z.enum(['1', '2', '3', '4', '5', '6']),
  payerId: z.enum(['1', '2']),
  durationId: z.enum(['1', '2', '3']),
  areaId: z.string().regex(/^([1-9]|[1-3]\d|4[0-7]|99)$/),
  shippingMethodId: id,
  /** Of a parcel that the marketplace collects from the seller; its fee is part of the price. */
  collection: z.object({ classId: id, fee: z.int(), addressId: id }).nullable(),
  sizeId: id,
  brandId: id,
  attributes: z.array(z.object({ id, values: z.array(id) })),
  lastEditToken: z.string().optional(),
  deletedCommentIds: z.array(z.string()).optional(),
  /** Stands at the first item that a buyer wants together with others. */
  bundleRequests: z
    .array(
      z.object({
        bundleRequestId: id,
        suggestedPrice: z.int(),
        requestedAt: z.date(),
        itemIds: z.array(id),
      }),
    )
    .optional(),
  /** Which request a bundle was made for. */
  bundleRequestId: z.string().optional(),
});

export const contentFields = content.shape;

/** What a listing has beside what all marketplaces know of one. */
export type MercariContent = z.infer<typeof content>;

export function contentOf(listing: ListingOnMarketplace): MercariContent {
  return content.parse(listing.content);
}

/** From where the marketplace can collect parcels. */
export const DELIVERY_ADDRESSES = [
  { id: '70010001', prefecture: '大阪府', areaId: '27', isDefault: false },
  { id: '70010002', prefecture: '東京都', areaId: '13', isDefault: true },
] as const;

const COLLECTED_SHIPPING_METHOD = '16';
const LOWEST_PRICE_WITHOUT_COLLECTION = 300;
const DUPLICATE_WINDOW_MILLISECONDS = 1_800_000;

const yen = z
  .string()
  .regex(/^\d{1,9}$/)
  .transform(Number);

const listingForm = z.strictObject({
  name: textWithLetters,
  description: z.string(),
  price: yen,
  category_id: id,
  item_condition: contentFields.conditionId,
  shipping_payer: contentFields.payerId,
  shipping_method: id,
  shipping_from_area: contentFields.areaId,
  shipping_duration: contentFields.durationId,
  shipping_class: id.optional(),
  address_id: id.optional(),
  size: id,
  attributes: z.string(),
  uploaded_by_photo_service: z.literal('true'),
  sales_fee: yen,
  exhibit_token: z.string().regex(/^[0-9a-f]{32}$/),
  _ignore_warning: z.literal('true').optional(),
  photos: z.array(z.string()).min(1),
});
const creationForm = listingForm.extend({
  brand_name: id.refine((brandId) => brandId !== '0').optional(),
});
const editForm = listingForm.extend({ id, brand_name: id });

type Moment = {
  readonly now: Date;
  readonly isKnownPhoto: (path: string) => boolean;
  /** Under which the marketplace explains its warnings. */
  readonly guideAddress: string;
};

export function createdListing(
  records: SellerRecords,
  form: FormData,
  moment: Moment,
): ListingOnMarketplace {
  const sent = read(creationForm, withPhotos(fieldsOf(form)));
  if (!sent.photos.every(moment.isKnownPhoto)) throw wrongField('photo_1');
  refuseUsedToken(records, sent.exhibit_token, moment.now);
  const attributes = [...new URLSearchParams(sent.attributes)];
  if (attributes.some(([, value]) => value.includes(','))) throw wrongField('attributes');
  const created = contentSent(sent, attributes, sent.brand_name ?? '0');
  warn(sent, moment);
  return newListing(sent.name, sent.price, created, sent.exhibit_token, moment.now);
}

export function newListing(
  title: string,
  price: number,
  itsContent: MercariContent,
  submissionToken: string,
  now: Date,
): ListingOnMarketplace {
  const externalItemId = `m${newDigits(11)}`;
  return {
    externalItemId,
    urlId: null,
    title,
    variants: [{ externalVariantId: externalItemId, name: null, price, quantity: 1 }],
    state: ListingState.OPEN,
    listedAt: now,
    updatedAt: now,
    endedAt: null,
    comments: [],
    content: itsContent,
    submissionToken,
  };
}

/** An edit replaces all that the seller can say of a listing. */
export function editedListing(
  records: SellerRecords,
  form: FormData,
  moment: Moment,
): ListingOnMarketplace {
  const sent = read(editForm, withPhotos(fieldsOf(form)));
  const listing = findOwnListing(records, sent.id);
  if (listing.state === ListingState.SOLD) {
    throw new MercariRefusal(400, 'InvalidItemStatusException', '売り切れた商品は編集できません');
  }
  const before = contentOf(listing);
  if (!sent.photos.every((path) => before.photoPaths.includes(path) || moment.isKnownPhoto(path))) {
    throw wrongField('photo_1');
  }
  refuseUsedToken(records, sent.exhibit_token, moment.now);
  const attributes = [...new URLSearchParams(sent.attributes)];
  if (new Set(attributes.map(([attributeId]) => attributeId)).size < attributes.length) {
    throw wrongField('attributes');
  }
  const edited = contentSent(
    sent,
    attributes.flatMap(([attributeId, values]) =>
      values.split(',').map((value) => [attributeId, value] as const),
    ),
    sent.brand_name,
  );
  warn(sent, moment);
  return {
    ...listing,
    title: sent.name,
    variants: listing.variants.map((variant) => ({ ...variant, price: sent.price })),
    updatedAt: moment.now,
    content: { ...before, ...edited, lastEditToken: sent.exhibit_token },
  };
}

function contentSent(
  sent: z.infer<typeof listingForm>,
  attributes: readonly (readonly [string, string])[],
  brandId: string,
): MercariContent {
  const valuesById = new Map<string, string[]>();
  for (const [attributeId, value] of attributes) {
    if (!attributeId || !value) throw wrongField('attributes');
    valuesById.set(attributeId, [...(valuesById.get(attributeId) ?? []), value]);
  }
  return {
    description: sent.description,
    photoPaths: sent.photos,
    categoryId: sent.category_id,
    conditionId: sent.item_condition,
    payerId: sent.shipping_payer,
    durationId: sent.shipping_duration,
    areaId: sent.shipping_from_area,
    shippingMethodId: sent.shipping_method,
    collection: collectionOf(sent),
    sizeId: sent.size,
    brandId,
    attributes: [...valuesById].map(([attributeId, values]) => ({ id: attributeId, values })),
  };
}

function collectionOf(sent: z.infer<typeof listingForm>): MercariContent['collection'] {
  const { price, sales_fee: salesFee, shipping_class: classId, address_id: addressId } = sent;
  const usualSalesFee = Math.floor(price / 10);
  if (sent.shipping_method !== COLLECTED_SHIPPING_METHOD) {
    if (salesFee !== usualSalesFee) throw wrongField('sales_fee');
    if (classId || addressId) throw wrongField('shipping_class');
    return null;
  }
  if (!classId || classId === '0') throw wrongField('shipping_class');
  const address = DELIVERY_ADDRESSES.find((one) => one.id === addressId);
  if (!address) throw notFound('発送元の住所が見つかりません');
  if (sent.shipping_from_area !== address.areaId) throw wrongField('shipping_from_area');
  // No sales fee is taken of the parcel's fee, so the missing tenth tells it.
  const fee = (usualSalesFee - salesFee) * 10;
  if (fee <= 0) throw wrongField('sales_fee');
  if (price - fee < LOWEST_PRICE_WITHOUT_COLLECTION) throw wrongField('price');
  return { classId, fee, addressId: address.id };
}

export function refuseUsedToken({ listings }: SellerRecords, token: string, now: Date): void {
  const isUsed = listings.some(
    (listing) =>
      (listing.submissionToken === token &&
        now.getTime() - listing.listedAt.getTime() < DUPLICATE_WINDOW_MILLISECONDS) ||
      listing.content.lastEditToken === token,
  );
  if (isUsed) throw new MercariRefusal(409, 'ExhibitDuplicateException', '既に出品されています');
}

const WARNINGS = [
  { article: '911', words: /食品|お菓子|クッキー|チョコレート/ },
  { article: '892', words: /化粧品|化粧水|医薬部外品/ },
];

/** The seller may list it all the same, having read the guide. */
function warn(sent: z.infer<typeof listingForm>, { guideAddress }: Moment): void {
  const warning = WARNINGS.find(({ words }) => words.test(`${sent.name}\n${sent.description}`));
  if (!warning || sent._ignore_warning) return;
  const link = `${guideAddress}/guide/articles/${warning.article}/`;
  const message = JSON.stringify({ text: '表示をご確認ください', guide_links: [{ link }] });
  throw new MercariRefusal(200, 'ItemCreationWarningException', message);
}

const statusForm = z.strictObject({ item_id: id, status: z.enum(['cancel', 'on_sale']) });

export function listingWithStatus(
  records: SellerRecords,
  form: FormData,
  now: Date,
): ListingOnMarketplace {
  const { item_id: itemId, status } = read(statusForm, fieldsOf(form));
  const listing = findOwnListing(records, itemId);
  if (listing.state === ListingState.SOLD) {
    throw new MercariRefusal(400, 'Bad Request', 'この商品は既に購入されているため変更できません');
  }
  return status === 'cancel'
    ? { ...listing, state: ListingState.ENDED, updatedAt: now, endedAt: now }
    : { ...listing, state: ListingState.OPEN, updatedAt: now };
}

/** What its seller took off the marketplace cannot be changed any more. */
export function findOwnListing({ listings }: SellerRecords, itemId: string): ListingOnMarketplace {
  const listing = listings.find(({ externalItemId }) => externalItemId === itemId);
  if (!listing || listing.state === ListingState.ENDED) throw notFound('商品が見つかりません');
  return listing;
}

export function read<Body>(schema: z.ZodType<Body>, body: unknown): Body {
  const { data, error, success } = schema.safeParse(body);
  if (success) return data;
  throw wrongField(error.issues[0]?.path.join('.') || (error.issues[0]?.message ?? ''));
}

export function wrongField(name: string): MercariRefusal {
  return new MercariRefusal(400, 'ValidationException', `入力内容が不正です: ${name}`);
}

export function notFound(message: string): MercariRefusal {
  return new MercariRefusal(404, 'RecordNotFoundException', message);
}

export function fieldsOf(form: FormData): Readonly<Record<string, unknown>> {
  const fields = Object.fromEntries(form);
  if (Object.keys(fields).length < [...form].length) throw wrongField('twice the same');
  return fields;
}

/** The photos come as "photo_1", "photo_2" and so on. */
function withPhotos(fields: Readonly<Record<string, unknown>>): object {
  const photos: unknown[] = [];
  const others = { ...fields };
  for (let name = 'photo_1'; name in others; name = `photo_${photos.length + 1}`) {
    photos.push(others[name]);
    delete others[name];
  }
  return { ...others, photos };
}
