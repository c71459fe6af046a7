import { z } from 'zod';
import { buyListing } from '../marketplaceDeeds.ts';
import {
  type ListingOnMarketplace,
  ListingState,
  newDigits,
  type SellerAccount,
  type SellerRecords,
  type TradeOnMarketplace,
  TradeProgress,
} from '../marketplaceRecords.ts';
import { IMAGE_SLOTS, LISTING_FORM_FIELD_NAMES, SHIP_METHODS } from './listingFormFieldNames.ts';

/** What the interfaces answer instead of doing it. */
export class YahooAuctionRefusal extends Error {
  readonly httpStatus: number;
  readonly code: string;

  constructor(httpStatus: number, code: string, message: string) {
    super(message);
    this.httpStatus = httpStatus;
    this.code = code;
  }
}

/** What the selling forms say on the input page, which comes back with it. */
export class InputPageRefusal extends Error {
  readonly fieldName: string;

  constructor(fieldName: string, message = '入力内容に誤りがあります。') {
    super(message);
    this.fieldName = fieldName;
  }
}

/** In page order; a name may come twice, and its last value counts. */
export type FormFields = readonly (readonly [name: string, value: string])[];

const content = z.object({
  descriptionHtml: z.string(),
  images: z.array(z.string()).min(1),
  category: z.string(),
  condition: z.enum(['new', 'used10', 'used20', 'used40', 'used60', 'used80']),
  shippingPayer: z.enum(['seller', 'buyer']),
  shipSchedule: z.enum(['1', '2', '7']),
  /** As the selling form counts the prefectures. */
  locationCode: z.int().min(1).max(47),
  closesAt: z.date(),
  /** None where buyers can only bid. The variant has the current price. */
  buyNowPrice: z.int().positive().nullable(),
  bidCount: z.int().nonnegative(),
  isCancelled: z.boolean(),
  isInClosedList: z.boolean(),
});

/** What an auction has beside what all marketplaces know of a listing. */
export type YahooAuctionContent = z.infer<typeof content>;

export function contentOf(listing: ListingOnMarketplace): YahooAuctionContent {
  return content.parse(listing.content);
}

const HALF_WIDTH_PRICE = /^[1-9]\d*$/;
const MAX_TITLE_CHARACTERS = 65;
const MAX_HOURS_AHEAD = 179;
const HOUR_MILLISECONDS = 3_600_000;

const listingForm = z.strictObject({
  ...Object.fromEntries(LISTING_FORM_FIELD_NAMES.map((name) => [name, z.string()])),
  mode: z.literal('submit'),
  category: z.string().regex(/^[1-9]\d*$/),
  tos: z.literal('yes'),
  Quantity: z.literal('1'),
  Title: z
    .string()
    .regex(/\S/)
    .refine((title) => [...title].length <= MAX_TITLE_CHARACTERS),
  istatus: content.shape.condition,
  retpolicy: z.enum(['0', '1']),
  submit_description: z.literal('html'),
  Description: z.string(),
  loc_cd: z
    .string()
    .regex(/^[1-9]\d?$/)
    .transform(Number)
    .pipe(content.shape.locationCode),
  shipping: content.shape.shippingPayer,
  shipschedule: content.shape.shipSchedule,
  ClosingYMD: z.iso.date(),
  ClosingTime: z.string().regex(/^(1?\d|2[0-3])$/),
  salesmode: z.literal('buynow'),
  StartPrice: z.string().regex(HALF_WIDTH_PRICE),
  BidOrBuyPrice: z.string().regex(HALF_WIDTH_PRICE),
  ppayreg: z.enum(['0', '1']),
});

type Moment = {
  readonly now: Date;
  /** True for a photo that was sent and registered, and is as large as the form says. */
  readonly isKnownImage: (url: string, width: string, height: string) => boolean;
};

type AuctionToList = { readonly title: string; readonly content: YahooAuctionContent };

export function auctionOfListingForm(
  fields: FormFields,
  { now, isKnownImage }: Moment,
): AuctionToList {
  const values = Object.fromEntries(fields);
  const { data, error } = listingForm.safeParse(values);
  if (!data) {
    const [issue] = error.issues;
    const names = issue?.code === 'unrecognized_keys' ? issue.keys : issue?.path;
    throw new InputPageRefusal(String(names?.[0]));
  }
  if (data.StartPrice !== data.BidOrBuyPrice) throw new InputPageRefusal('StartPrice');
  const images = IMAGE_SLOTS.flatMap((slot) => {
    const { [`ImageFullPath${slot}`]: url = '' } = values;
    const { [`ImageWidth${slot}`]: width = '', [`ImageHeight${slot}`]: height = '' } = values;
    if (url && !isKnownImage(url, width, height))
      throw new InputPageRefusal(`ImageFullPath${slot}`);
    return url ? [url] : [];
  });
  if (images.length === 0) throw new InputPageRefusal('ImageFullPath1');
  const shipMethods = SHIP_METHODS.filter((name) => values[name] !== '');
  if (shipMethods.length !== 1 || values[shipMethods[0] ?? ''] !== 'yes') {
    throw new InputPageRefusal('shipmethod_dummy');
  }
  const closesAt = new Date(`${data.ClosingYMD}T${data.ClosingTime.padStart(2, '0')}:00:00+09:00`);
  const hoursAhead = Math.floor((closesAt.getTime() - now.getTime()) / HOUR_MILLISECONDS);
  if (hoursAhead < 0 || hoursAhead > MAX_HOURS_AHEAD) throw new InputPageRefusal('ClosingYMD');
  return {
    title: data.Title,
    content: {
      descriptionHtml: data.Description,
      images,
      category: data.category,
      condition: data.istatus,
      shippingPayer: data.shipping,
      shipSchedule: data.shipschedule,
      locationCode: data.loc_cd,
      closesAt,
      buyNowPrice: Number(data.BidOrBuyPrice),
      bidCount: 0,
      isCancelled: false,
      isInClosedList: false,
    },
  };
}

export function refuseTitleOfLastListing({ listings }: SellerRecords, title: string): void {
  if (listings[0]?.title !== title) return;
  throw new InputPageRefusal('Title', 'すでに同じタイトルのオークションが出品されています');
}

export function listedAuction({ content, title }: AuctionToList, now: Date): ListingOnMarketplace {
  const externalItemId = `x${newDigits(10)}`;
  const price = content.buyNowPrice ?? 0;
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
    content,
    submissionToken: null,
  };
}

/** What the form for changing an open auction holds, beside its tokens. */
export function updateFormFieldsOf(listing: ListingOnMarketplace): FormFields {
  const { buyNowPrice, category, descriptionHtml, images } = contentOf(listing);
  return [
    ['aID', listing.externalItemId],
    ['category', category],
    ['Title', listing.title],
    ...IMAGE_SLOTS.map((slot) => [`ImageFullPath${slot}`, images[slot - 1] ?? ''] as const),
    ['Description', descriptionHtml],
    ['StartPrice', String(listing.variants[0]?.price)],
    ['BidOrBuyPrice', String(buyNowPrice ?? '')],
  ];
}

/** Here the form changes nothing else; an empty description leaves the old one. */
export function priceOfUpdateForm(listing: ListingOnMarketplace, fields: FormFields): number {
  const values = Object.fromEntries(fields);
  const { BidOrBuyPrice = '', StartPrice } = values;
  if (!HALF_WIDTH_PRICE.test(BidOrBuyPrice)) {
    throw new InputPageRefusal('BidOrBuyPrice', '半角数字で入力してください。');
  }
  if (StartPrice !== BidOrBuyPrice) throw new InputPageRefusal('StartPrice');
  for (const [name, before] of updateFormFieldsOf(listing)) {
    const isLeft = values[name] === before || (name === 'Description' && values[name] === '');
    if (!isLeft && !name.endsWith('Price')) throw new InputPageRefusal(name);
  }
  return Number(BidOrBuyPrice);
}

export function repricedAuction(
  listing: ListingOnMarketplace,
  price: number,
  now: Date,
): ListingOnMarketplace {
  return {
    ...listing,
    variants: listing.variants.map((variant) => ({ ...variant, price })),
    updatedAt: now,
    content: { ...listing.content, buyNowPrice: price },
  };
}

export function findOpenAuction({ listings }: SellerRecords, auctionId: string) {
  const listing = listings.find(({ externalItemId }) => externalItemId === auctionId);
  if (listing && listing.state !== ListingState.OPEN) {
    throw new YahooAuctionRefusal(400, 'S5106', 'このオークションは終了しています');
  }
  return listing;
}

const closeBody = z.strictObject({ hasCancelFee: z.boolean(), operation: z.literal('CANCEL') });

export function hasCancelFee(listing: ListingOnMarketplace): boolean {
  return contentOf(listing).bidCount > 0;
}

export function cancelledAuction(
  listing: ListingOnMarketplace,
  body: unknown,
  now: Date,
): ListingOnMarketplace {
  const { data } = closeBody.safeParse(body);
  if (data?.hasCancelFee !== hasCancelFee(listing)) throw wrongRequest('hasCancelFee');
  const content = { ...listing.content, isCancelled: true, isInClosedList: true };
  return { ...listing, state: ListingState.ENDED, updatedAt: now, endedAt: now, content };
}

type Deed = { readonly account: SellerAccount; readonly now: Date };

const LEAST_BID_STEP = 10;

/** A tenth more than the price so far. Who would pay the buy-now price buys. */
export function bidOnAuction({ account, now }: Deed, auctionId: string): void {
  const listing = findOpenAuction(account.records, auctionId);
  if (!listing) throw new Error(`no auction ${auctionId} to bid on`);
  const { bidCount, buyNowPrice } = contentOf(listing);
  const price = listing.variants[0]?.price ?? 0;
  const bid = price + Math.max(LEAST_BID_STEP, Math.floor(price / 10));
  if (buyNowPrice !== null && bid >= buyNowPrice) {
    buyAuctionNow({ account, now }, auctionId);
    return;
  }
  account.changeListing(auctionId, {
    variants: listing.variants.map((variant) => ({ ...variant, price: bid })),
    content: { ...listing.content, bidCount: bidCount + 1 },
  });
}

/** Whatever others have bid so far. */
export function buyAuctionNow({ account, now }: Deed, auctionId: string): void {
  const listing = findOpenAuction(account.records, auctionId);
  const buyNowPrice = listing && contentOf(listing).buyNowPrice;
  if (!buyNowPrice) throw new Error(`${auctionId} takes bids only`);
  const variants = listing.variants.map((variant) => ({ ...variant, price: buyNowPrice }));
  account.changeListing(auctionId, { variants });
  buyListing({ account, now }, auctionId);
}

/** As if its time were up. */
export function endAuction({ account, now }: Deed, auctionId: string): void {
  const listing = findOpenAuction(account.records, auctionId);
  if (!listing) throw new Error(`no auction ${auctionId} to end`);
  account.changeListing(auctionId, { content: { ...listing.content, closesAt: now } });
  closePassedAuctions({ account, now });
}

/** With a bid the thing goes to the highest bidder, else it stays unsold. */
export function closePassedAuctions({ account, now }: Deed): void {
  for (const listing of account.records.listings) {
    if (listing.state !== ListingState.OPEN) continue;
    const { externalItemId } = listing;
    const { bidCount, closesAt } = contentOf(listing);
    if (closesAt > now) continue;
    if (bidCount > 0) {
      buyListing({ account, now: closesAt }, externalItemId);
      continue;
    }
    account.changeListing(externalItemId, {
      state: ListingState.ENDED,
      endedAt: closesAt,
      content: { ...listing.content, isInClosedList: true },
    });
  }
}

/** Of the form that the marketplace gives its order ids. */
export function orderIdOf({ externalSaleId }: TradeOnMarketplace): string {
  return externalSaleId.replace(/^(\d{3})(\d{3})(\d+)$/, '$1-$2-$3');
}

const MAX_OWN_MESSAGES = 50;

export function remainingPostCountOf({ messages, progress }: TradeOnMarketplace): number {
  if (progress === TradeProgress.CANCELLED) return 0;
  return MAX_OWN_MESSAGES - messages.filter(({ isSentBySeller }) => isSentBySeller).length;
}

const messageBody = z.strictObject({
  body: z.string().regex(/\S/),
  auctionId: z.string(),
  orderId: z.string(),
});

export function answeredTrade(
  { trades }: SellerRecords,
  sent: unknown,
  now: Date,
): TradeOnMarketplace {
  const { data } = messageBody.safeParse(sent);
  const trade = trades.find(
    (one) => one.externalItemId === data?.auctionId && orderIdOf(one) === data.orderId,
  );
  if (!data || !trade || remainingPostCountOf(trade) < 1) throw wrongRequest('message');
  const message = {
    externalMessageId: newDigits(9),
    body: data.body,
    isSentBySeller: true,
    sentAt: now,
  };
  return { ...trade, messages: [...trade.messages, message], updatedAt: now };
}

export function wrongRequest(name: string): YahooAuctionRefusal {
  return new YahooAuctionRefusal(400, 'field', `不正な値です: ${name}`);
}
