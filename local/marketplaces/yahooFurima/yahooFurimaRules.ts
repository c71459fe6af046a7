import { z } from 'zod';
import { PREFECTURES } from '#shared/prefectures.ts';
import {
  type ListingOnMarketplace,
  ListingState,
  newDigits,
  type SellerRecords,
  type TradeOnMarketplace,
} from '../marketplaceRecords.ts';

/** What the marketplace answers instead of doing it. */
export class YahooFurimaRefusal extends Error {
  readonly httpStatus: number;
  readonly code: string;

  constructor(httpStatus: number, code: string, message: string) {
    super(message);
    this.httpStatus = httpStatus;
    this.code = code;
  }
}

const content = z.object({
  description: z.string(),
  images: z.array(z.string()).min(1),
  productCategoryId: z.int().positive(),
  specs: z.array(z.strictObject({ id: z.int(), specRefs: z.array(z.int()) })),
  shipVendor: z.string(),
  timeToShip: z.enum(['ONE_TO_TWO_DAYS', 'TWO_TO_THREE_DAYS', 'THREE_TO_SEVEN_DAYS']),
  shippingPref: z.enum(PREFECTURES),
  itemStatus: z.enum(['NEW', 'USED10', 'USED20', 'USED40', 'USED60', 'USED80']),
  hashtags: z.array(z.string().min(1)),
  catalogId: z.string().min(1).optional(),
  brandId: z.int().positive().optional(),
  /** Of deliveries that only the marketplace's app can choose. */
  deliverySize: z.string().optional(),
  /** The bundle that a buyer asked for and that holds this item. */
  heldByBundleItemId: z.string().optional(),
  /** What a bundle was made of. */
  sourceItemIds: z.array(z.string()).optional(),
});

/** What a listing has beside what all marketplaces know of one. */
export type YahooFurimaContent = z.infer<typeof content>;

export function contentOf(listing: ListingOnMarketplace): YahooFurimaContent {
  return content.parse(listing.content);
}

/** All others are chosen in the marketplace's app alone. */
const webShipVendor = z.enum(['JAPAN_POST', 'YAMATO']);
const textWithLetters = z.string().regex(/\S/);

const editBody = z.strictObject({
  title: textWithLetters,
  ...content.omit({ deliverySize: true, heldByBundleItemId: true, sourceItemIds: true }).shape,
  price: z.int().positive(),
  shipVendor: webShipVendor,
  lang: z.literal('ja'),
  timezoneOffset: z.literal(-540),
});
const creationBody = editBody.extend({ uuid: z.uuid() });

type Moment = { readonly now: Date; readonly isKnownImage: (url: string) => boolean };

const DUPLICATE_WINDOW_MILLISECONDS = 120_000;
const SEPARATOR = /[\s、,，・]/;

export function createdListing(
  { listings }: SellerRecords,
  body: unknown,
  { now, isKnownImage }: Moment,
): ListingOnMarketplace {
  const { uuid, ...sent } = read(creationBody, body);
  if (!sent.images.every(isKnownImage)) throw wrongField('images');
  if (sent.hashtags.some((hashtag) => SEPARATOR.test(hashtag))) {
    const message = 'ハッシュタグに入力できない文字が含まれています';
    throw new YahooFurimaRefusal(400, 'hashtag', message);
  }
  const submissionToken = JSON.stringify(sent);
  const isRepeated = listings.some(
    (listing) =>
      listing.submissionToken === submissionToken &&
      now.getTime() - listing.listedAt.getTime() < DUPLICATE_WINDOW_MILLISECONDS,
  );
  if (isRepeated) {
    throw new YahooFurimaRefusal(400, 'spbfi-0214-03-1140', '同じ商品が出品されています');
  }
  const externalItemId = `z${newDigits(9)}`;
  return {
    externalItemId,
    urlId: null,
    title: sent.title,
    variants: [{ externalVariantId: externalItemId, name: null, price: sent.price, quantity: 1 }],
    state: ListingState.OPEN,
    listedAt: now,
    updatedAt: now,
    endedAt: null,
    comments: [],
    content: content.parse(sent),
    submissionToken,
  };
}

/** An edit replaces all that the seller can say of a listing. */
export function editedListing(
  listing: ListingOnMarketplace,
  body: unknown,
  { now, isKnownImage }: Moment,
): ListingOnMarketplace {
  refuseSold(listing);
  const before = contentOf(listing);
  if (!webShipVendor.safeParse(before.shipVendor).success) {
    throw new YahooFurimaRefusal(400, 'app-only', 'アプリから編集してください');
  }
  const sent = read(editBody, body);
  if (!sent.images.every((url) => before.images.includes(url) || isKnownImage(url))) {
    throw wrongField('images');
  }
  const { heldByBundleItemId, sourceItemIds } = before;
  return {
    ...listing,
    title: sent.title,
    variants: listing.variants.map((variant) => ({ ...variant, price: sent.price })),
    updatedAt: now,
    content: { ...content.parse(sent), heldByBundleItemId, sourceItemIds },
  };
}

export function deletedListing(listing: ListingOnMarketplace, now: Date): ListingOnMarketplace {
  refuseSold(listing);
  return { ...listing, state: ListingState.ENDED, updatedAt: now, endedAt: now };
}

/** Deleted ones are gone for their seller too. */
export function findListing({ listings }: SellerRecords, itemId: string): ListingOnMarketplace {
  const listing = listings.find(({ externalItemId }) => externalItemId === itemId);
  if (!listing || listing.state === ListingState.ENDED) {
    throw new YahooFurimaRefusal(404, 'spbfi-0212-03-1000', '商品が見つかりません');
  }
  return listing;
}

export function findTrade({ trades }: SellerRecords, itemId: string): TradeOnMarketplace {
  const trade = trades.find(({ externalItemId }) => externalItemId === itemId);
  if (!trade) throw new YahooFurimaRefusal(404, 'no-trade', '取引が見つかりません');
  return trade;
}

export function buyerIdOf({ externalSaleId }: TradeOnMarketplace): string {
  return `p${externalSaleId}`;
}

const messageBody = z.strictObject({
  sellerId: z.string(),
  buyerId: z.string(),
  text: textWithLetters,
  itemName: z.string(),
  itemImageUrl: z.string(),
  orderId: z.string(),
});

export function answeredTrade(
  trade: TradeOnMarketplace,
  body: unknown,
  { now, sellerId }: { readonly now: Date; readonly sellerId: string },
): TradeOnMarketplace {
  const sent = read(messageBody, body);
  if (sent.sellerId !== sellerId) throw wrongField('sellerId');
  if (sent.buyerId !== buyerIdOf(trade)) throw wrongField('buyerId');
  if (sent.orderId !== trade.externalSaleId) throw wrongField('orderId');
  const message = {
    externalMessageId: newDigits(9),
    body: sent.text,
    isSentBySeller: true,
    sentAt: now,
  };
  return { ...trade, messages: [...trade.messages, message], updatedAt: now };
}

function refuseSold({ state }: ListingOnMarketplace): void {
  if (state !== ListingState.SOLD) return;
  throw new YahooFurimaRefusal(400, 'sold', '売り切れた商品は変更できません');
}

function read<Body>(schema: z.ZodType<Body>, body: unknown): Body {
  const { data, error, success } = schema.safeParse(body);
  if (success) return data;
  const { path = [] } = error.issues[0] ?? {};
  throw wrongField(path.join('.'));
}

function wrongField(name: string): YahooFurimaRefusal {
  return name === 'itemStatus'
    ? new YahooFurimaRefusal(400, 'spbfw-0214-01-0007', '商品状態が不正です')
    : new YahooFurimaRefusal(400, 'field', `入力内容が不正です: ${name}`);
}
