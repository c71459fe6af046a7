import { createHash } from 'node:crypto';
import { z } from 'zod';
import { PREFECTURES } from '#shared/prefectures.ts';
import {
  type ListingOnMarketplace,
  ListingState,
  newDigits,
  type SellerRecords,
  TradeProgress,
} from '../marketplaceRecords.ts';

/** What the marketplace answers instead of doing it, with the status 200. */
export class MercariShopsRefusal extends Error {
  readonly violationType: string | null;

  constructor(message: string, violationType: string | null = null) {
    super(message);
    this.violationType = violationType;
  }
}

export const CATEGORY_ATTRIBUTES = [
  {
    id: 'attribute_color',
    title: 'カラー',
    required: false,
    flags: ['SEARCHABLE'],
    attributeType: 'TYPE_SELECT',
    attributeOptions: [
      { id: 'color_white', title: 'ホワイト', legacyId: 1 },
      { id: 'color_black', title: 'ブラック', legacyId: 2 },
    ],
  },
  {
    id: 'attribute_material',
    title: '素材',
    required: false,
    flags: [],
    attributeType: 'TYPE_TEXT',
    attributeOptions: [],
  },
];

const id = z.string().min(1);
const attribute = z
  .strictObject({
    id,
    title: z.string(),
    required: z.boolean(),
    type: z.literal('TYPE_SELECT'),
    flags: z.array(z.string()),
    options: z.array(z.strictObject({ id, title: z.string(), legacyId: z.int() })).min(1),
    inputValue: z.string(),
  })
  .refine(isOffered);

/** What a variant has beside what all marketplaces know of one. */
const variantContent = z.object({
  skuCode: z.string().nullable(),
  janCode: z.string().nullable(),
  attributes: z.array(attribute),
});

const BUSINESS_SHIPPING_METHOD = 'METHOD_MERCARI_SHIPPING_YAMATO_FOR_BUSINESS';
const shippingAndCondition = {
  condition: z.enum([
    'CONDITION_BRAND_NEW',
    'CONDITION_ALMOST_NEW',
    'CONDITION_CLEAN',
    'CONDITION_LITTLE_DIRTY',
    'CONDITION_DIRTY',
    'CONDITION_BAD',
  ]),
  shippingFromStateId: z.enum(
    PREFECTURES.map((_, index) => `jp${String(index + 1).padStart(2, '0')}`),
  ),
  shippingDurationType: z.enum([
    'DURATION_TYPE_ONE_TO_TWO_DAYS',
    'DURATION_TYPE_TWO_TO_THREE_DAYS',
    'DURATION_TYPE_FOUR_TO_SEVEN_DAYS',
  ]),
  shippingMethodType: id,
  shippingPayerType: z.enum(['PAYER_TYPE_SELLER', 'PAYER_TYPE_BUYER']),
};
const fixedFields = {
  countryRestrictionTemplateId: z.literal(''),
  isRefurbished: z.literal(false),
  channelListingScope: z.literal('CHANNEL_LISTING_SCOPE_ALL_CHANNELS'),
};
const businessShipping = z.strictObject({
  id: id.optional(),
  coolType: id,
  shippingFeeType: id,
});
const contentFields = {
  status: z.enum(['STATUS_OPENED', 'STATUS_UNOPENED']),
  description: z.string(),
  assetIds: z.array(id).min(1),
  categoryIds: z.array(id),
  brandIds: z.array(id),
  mercariBinForBusinessSetting: businessShipping.optional(),
  ...shippingAndCondition,
};
const content = z.object({
  ...contentFields,
  contentByVariantId: z.record(z.string(), variantContent),
  /** While a time sale runs, which lowers the price of the variants. */
  originalPrice: z.int().positive().optional(),
});

/** What a listing has beside what all marketplaces know of one. */
export type MercariShopsContent = z.infer<typeof content>;

export function contentOf(listing: ListingOnMarketplace): MercariShopsContent {
  return content.parse(listing.content);
}

const newVariant = z.strictObject({
  name: z.string(),
  quantity: z.int().nonnegative(),
  skuCode: z.string().optional(),
  janCode: z.string().optional(),
  attributes: z.array(attribute),
  maxQuantityPerOrder: z.null(),
});
const draftInput = z.strictObject({
  name: id,
  shopId: id,
  description: z.string(),
  price: z.null(),
  assetIds: z.null(),
  categoryIds: z.null(),
  brandIds: z.null(),
  ...shippingAndCondition,
  ...fixedFields,
  variants: z.array(newVariant).min(1),
});
const creationInput = z.strictObject({
  name: id,
  shopId: id,
  price: z.int().positive(),
  productDraftId: id,
  ...contentFields,
  ...fixedFields,
  variants: z.array(newVariant).min(1),
});
const updatedVariant = z.strictObject({
  ...newVariant.shape,
  id: id.optional(),
  stockSnapshotId: id.optional(),
  optionId: id.nullable(),
  optionTypeId: id.nullable(),
  skuCode: z.string().nullable(),
  janCode: z.string().nullable(),
  catalogSkuId: z.null(),
});
const updateInput = z.strictObject({
  id,
  name: z.string(),
  shopId: id,
  productSnapshotId: id,
  price: z.int().positive(),
  ...contentFields,
  ...fixedFields,
  variants: z.array(updatedVariant).min(1),
});
const deletionInput = z.strictObject({
  id,
  shopId: id,
  status: z.literal('STATUS_DELETED'),
  productSnapshotId: id,
});

type Moment = {
  readonly now: Date;
  readonly shopId: string;
  readonly isKnownAsset: (assetId: string) => boolean;
  readonly isKnownDraft: (draftId: string) => boolean;
};

export function checkDraft(input: unknown, { shopId }: Moment): void {
  if (readInput(draftInput, input).shopId !== shopId) throw wrongField('shopId');
}

export function createdListing(
  { listings }: SellerRecords,
  input: unknown,
  submissionToken: string,
  moment: Moment,
): ListingOnMarketplace {
  const { name, price, variants: sentVariants, ...sent } = readInput(creationInput, input);
  if (!moment.isKnownDraft(sent.productDraftId)) throw wrongField('productDraftId');
  checkContent(sent, moment);
  const usedSkuCodes = listings
    .filter(({ state }) => state !== ListingState.ENDED)
    .flatMap((listing) => Object.values(contentOf(listing).contentByVariantId))
    .map(({ skuCode }) => skuCode);
  if (sentVariants.some(({ skuCode }) => skuCode && usedSkuCodes.includes(skuCode))) {
    throw new MercariShopsRefusal('FAILED_PRECONDITION: 5004: sku code already exists');
  }
  const variants = sentVariants.map((variant) => ({ ...variant, id: newDigits(12) }));
  return {
    externalItemId: newDigits(12),
    urlId: null,
    title: name,
    variants: variants.map((variant) => ({
      externalVariantId: variant.id,
      name: variant.name,
      price,
      quantity: variant.quantity,
    })),
    state: ListingState.OPEN,
    listedAt: moment.now,
    updatedAt: moment.now,
    endedAt: null,
    comments: [],
    content: content.parse({ ...sent, contentByVariantId: contentByIdOf(variants) }),
    submissionToken,
  };
}

/**
 * An update replaces the whole product; a variant left out is gone. A quantity is set only where nobody
 * bought since it was read, and the answer doesn't tell.
 */
export function updatedListing(
  records: SellerRecords,
  input: unknown,
  moment: Moment,
): ListingOnMarketplace {
  const { name, price, variants: sentVariants, ...sent } = readInput(updateInput, input);
  const listing = findListing(records, sent.id);
  const before = contentOf(listing);
  refuseOldSnapshot(listing, sent.productSnapshotId);
  checkContent(sent, moment);
  if (before.originalPrice !== undefined && price !== before.originalPrice) {
    throw new MercariShopsRefusal('You cannot change the price while dual price exists');
  }
  if (!name || name.length > 130) {
    throw new MercariShopsRefusal('name error: out of range product name error');
  }
  if (sent.description.length > 3000) {
    throw new MercariShopsRefusal('description error: out of range product description error');
  }
  if (sentVariants.length > 1 && sentVariants.some((variant) => !variant.name)) {
    throw new MercariShopsRefusal('empty option name');
  }
  if (listing.variants.some((variant) => variant.name) && !sentVariants[0]?.name) {
    const message = 'optionTypes error: out of length product optionTypes error: 0';
    throw new MercariShopsRefusal(message);
  }
  const variants = sentVariants.map((variant) => {
    if (variant.id === undefined) return { ...variant, id: newDigits(12) };
    const known = listing.variants.find(
      ({ externalVariantId }) => externalVariantId === variant.id,
    );
    if (!known || !variant.stockSnapshotId) throw wrongField('variants');
    const isStockAsRead = variant.stockSnapshotId === stockSnapshotIdOf(records, variant.id);
    return {
      ...variant,
      id: variant.id,
      quantity: isStockAsRead ? variant.quantity : known.quantity,
    };
  });
  const soldPrice = before.originalPrice === undefined ? price : listing.variants[0]?.price;
  return {
    ...listing,
    title: name,
    variants: variants.map((variant) => ({
      externalVariantId: variant.id,
      name: variant.name,
      price: soldPrice ?? price,
      quantity: variant.quantity,
    })),
    ...stateOf(listing, sent.status, variants),
    updatedAt: moment.now,
    content: content.parse({
      ...sent,
      contentByVariantId: contentByIdOf(variants),
      originalPrice: before.originalPrice,
    }),
  };
}

/** Without pieces a product stays on show, but nobody can buy it. */
function stateOf(
  { state }: ListingOnMarketplace,
  status: MercariShopsContent['status'],
  variants: readonly { readonly quantity: number }[],
): Pick<ListingOnMarketplace, 'state'> & Partial<ListingOnMarketplace> {
  const isEmpty = variants.every(({ quantity }) => quantity === 0);
  if (isEmpty && state === ListingState.SOLD) return { state };
  const isStopped = isEmpty || status === 'STATUS_UNOPENED';
  return { state: isStopped ? ListingState.STOPPED : ListingState.OPEN, endedAt: null };
}

export function deletedListing(
  records: SellerRecords,
  input: unknown,
  { now, shopId }: Moment,
): ListingOnMarketplace {
  const sent = readInput(deletionInput, input);
  const listing = findListing(records, sent.id);
  if (sent.shopId !== shopId) throw wrongField('shopId');
  refuseOldSnapshot(listing, sent.productSnapshotId);
  const isInTrade = records.trades.some(
    ({ externalItemId, progress }) =>
      externalItemId === listing.externalItemId && progress === TradeProgress.IN_PROGRESS,
  );
  if (isInTrade) throw new MercariShopsRefusal('FAILED_PRECONDITION: product has open orders');
  return { ...listing, state: ListingState.ENDED, updatedAt: now, endedAt: now };
}

/** Deleted ones are gone for their shop too. */
export function findListing({ listings }: SellerRecords, itemId: string): ListingOnMarketplace {
  const listing = listings.find(({ externalItemId }) => externalItemId === itemId);
  if (!listing || listing.state === ListingState.ENDED) {
    throw new MercariShopsRefusal('NOT_FOUND: product not found');
  }
  return listing;
}

/** Changes with what a seller writes, but not with the stock. */
export function productSnapshotIdOf(listing: ListingOnMarketplace): string {
  const { content: written, externalItemId, title, variants } = listing;
  const text = JSON.stringify([title, written, variants.map(({ name, price }) => [name, price])]);
  return `${externalItemId}-${createHash('sha256').update(text).digest('hex').slice(0, 16)}`;
}

/** Changes with each purchase and each quantity that the seller sets. */
export function stockSnapshotIdOf({ listings, trades }: SellerRecords, variantId: string): string {
  const variant = listings
    .flatMap(({ variants }) => variants)
    .find(({ externalVariantId }) => externalVariantId === variantId);
  const sales = trades.filter(({ externalVariantId }) => externalVariantId === variantId);
  return `${variantId}-${sales.length}-${variant?.quantity}`;
}

function refuseOldSnapshot(listing: ListingOnMarketplace, snapshotId: string): void {
  if (snapshotId === productSnapshotIdOf(listing)) return;
  const message = 'FAILED_PRECONDITION: 0: snapshot id does not match';
  throw new MercariShopsRefusal(message, 'PRODUCT_DIFFERENCE_FOUND');
}

type SentContent = Pick<
  MercariShopsContent,
  'assetIds' | 'categoryIds' | 'mercariBinForBusinessSetting' | 'shippingMethodType'
> & { readonly shopId: string };

function checkContent(sent: SentContent, { isKnownAsset, shopId }: Moment): void {
  if (sent.shopId !== shopId) throw wrongField('shopId');
  if (!sent.assetIds.every(isKnownAsset)) throw wrongField('assetIds');
  if (sent.categoryIds.length !== 1) {
    const message = 'FAILED_PRECONDITION: 0: categoryIds';
    throw new MercariShopsRefusal(message, 'INVALID_PRODUCT_CATEGORY_MASTER');
  }
  const isForBusiness = sent.shippingMethodType === BUSINESS_SHIPPING_METHOD;
  if (isForBusiness !== (sent.mercariBinForBusinessSetting !== undefined)) {
    throw wrongField('mercariBinForBusinessSetting');
  }
}

function contentByIdOf(
  variants: readonly {
    readonly id: string;
    readonly skuCode?: string | null | undefined;
    readonly janCode?: string | null | undefined;
    readonly attributes: z.infer<typeof variantContent>['attributes'];
  }[],
): MercariShopsContent['contentByVariantId'] {
  return Object.fromEntries(
    variants.map(({ attributes, id: variantId, janCode = null, skuCode = null }) => [
      variantId,
      { attributes, janCode, skuCode },
    ]),
  );
}

function isOffered(sent: {
  readonly id: string;
  readonly flags: readonly string[];
  readonly options: readonly { readonly id: string; readonly legacyId: number }[];
}): boolean {
  const offered = CATEGORY_ATTRIBUTES.find((one) => one.id === sent.id);
  return (
    offered?.flags.map((flag) => `FLAG_${flag}`).join() === sent.flags.join() &&
    sent.options.every((option) =>
      offered.attributeOptions.some(
        (one) => one.id === option.id && one.legacyId === option.legacyId,
      ),
    )
  );
}

/** Refuses what is missing, wrong or unknown. */
export function readInput<Input>(schema: z.ZodType<Input>, input: unknown): Input {
  const { data, error, success } = schema.safeParse(input);
  if (success) return data;
  const { message, path = [] } = error.issues[0] ?? {};
  throw wrongField([...path, message].join('.'));
}

export function wrongField(name: string): MercariShopsRefusal {
  return new MercariShopsRefusal(`FAILED_PRECONDITION: 0: ${name}`, 'INVALID_REQUEST_PARAMETER');
}
