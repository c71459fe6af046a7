import {
  type MessageThreadTarget,
  MessageThreadTargetKind,
} from '#executor/jobs/shared/platformMessagePolicy.ts';
import { japanCalendarMomentOf } from '#screens/catalogue/fields/japanCalendar.ts';
import { StatusColor } from '#screens/catalogue/lists/statusColor.ts';
import type { NamedPlatform } from '#screens/catalogue/platforms/platformNames.ts';
import { type ListingAnswer, ListingAnswerState } from './listingAnswers.ts';
import {
  isVoidedTradeState,
  SOLD_PRICE_PENDING_TEXTS,
  SoldSaleTradeState,
  TRADE_STATE_LABELS,
} from './soldSaleVocabulary.ts';

export enum ProductPhotoShape {
  PHOTO = 'PHOTO',
  /** Something that may bring a photo is still awaited. */
  LOADING = 'LOADING',
  NO_PHOTO = 'NO_PHOTO',
  /** A question to the shop that concerns no product. */
  INQUIRY = 'INQUIRY',
}

export type ProductPhoto =
  | { readonly shape: ProductPhotoShape.PHOTO; readonly photoUrl: string }
  | { readonly shape: Exclude<ProductPhotoShape, ProductPhotoShape.PHOTO> };

/** What is known of one message thread. */
export type TradeNameTagSource = {
  readonly thread: {
    readonly platform: NameTagPlatform;
    readonly threadTarget: MessageThreadTarget;
    readonly itemName: string;
    /** The item name is the item's own, no fallback. */
    readonly isProductNamed: boolean;
    readonly partnerName: string | null;
    readonly platformSoldPrice: number | null;
  };
  readonly listing: ListingAnswer;
  readonly platformPhoto: { readonly photoUrl: string | null; readonly isWaiting: boolean };
};

/** The compact identity of one message thread. */
export type TradeNameTag = {
  readonly itemName: string;
  readonly platform: NameTagPlatform;
  readonly partnerName: string | null;
  readonly photo: ProductPhoto;
  readonly kindText: string | null;
  readonly soldPrice: {
    /** Null while the price of a sold item isn't known. */
    readonly amountText: string | null;
    readonly isVoided: boolean;
  } | null;
  readonly soldDateText: string | null;
  readonly tradeBadge: { readonly label: string; readonly color: StatusColor } | null;
  readonly isTradeBadgeShownInLine: boolean;
  /** The product in Selvio. */
  readonly productId: number | null;
  readonly isSaleLinkShown: boolean;
  readonly outsideNote: OutsideNote | null;
};

type NameTagPlatform = Pick<NamedPlatform, 'platformCode' | 'platformName'>;

type OutsideNote = { readonly shownText: string; readonly hintText: string };

export const TRADE_NAME_TAG_WORDS = {
  fromSaleFrameTitle: '売上から開いた取引',
  inquiryKind: '問い合わせ',
  openProduct: '商品を開く',
  openSale: '売上を開く',
  soldPricePending: SOLD_PRICE_PENDING_TEXTS.inCard,
  outsideProduct: 'Selvio に登録していない商品です。',
  outsidePhotoNotTaken: '写真は取得できませんでした。',
  outsideNoteHintLabel: '商品名と写真の表示',
} as const;

export function tradeNameTagOf(
  source: TradeNameTagSource,
  unreadablePhotoUrls: ReadonlySet<string>,
  now: Date,
): TradeNameTag {
  const { thread, listing } = source;
  const { product } = listing;
  // Who asks a shop about a product has not bought the piece that was sold last.
  const soldTrade = isShopInquiry(thread.threadTarget) ? null : listing.soldTrade;
  const productName = product?.productName ?? null;
  const isNamed = thread.isProductNamed || productName !== null;
  const photo = productPhotoOf(source, unreadablePhotoUrls);
  return {
    itemName: thread.isProductNamed || productName === null ? thread.itemName : productName,
    platform: thread.platform,
    partnerName: thread.partnerName,
    photo,
    kindText:
      isShopInquiry(thread.threadTarget) && isNamed ? TRADE_NAME_TAG_WORDS.inquiryKind : null,
    ...(soldTrade
      ? soldFactsOf(soldTrade, thread.platformSoldPrice, now)
      : soldFactsWithoutSale(thread.platformSoldPrice)),
    productId: product && Number(product.productId),
    isSaleLinkShown: soldTrade !== null && soldTrade.saleId !== null,
    outsideNote: outsideNoteOf(source, photo),
  };
}

/** The product's own photo comes before the marketplace's. */
export function productPhotoOf(
  { thread, listing, platformPhoto }: TradeNameTagSource,
  unreadablePhotoUrls: ReadonlySet<string>,
): ProductPhoto {
  const photoUrl = [listing.product?.coverImageUrl, platformPhoto.photoUrl].find(
    (url) => url && !unreadablePhotoUrls.has(url),
  );
  const photo: ProductPhoto | null = photoUrl ? { shape: ProductPhotoShape.PHOTO, photoUrl } : null;
  if (isGeneralShopInquiry(thread.threadTarget)) {
    return photo ?? { shape: ProductPhotoShape.INQUIRY };
  }
  // A marketplace photo would soon give way to the product's own.
  if (listing.answerState === ListingAnswerState.WAITING) {
    return { shape: ProductPhotoShape.LOADING };
  }
  return (
    photo ?? {
      shape: platformPhoto.isWaiting ? ProductPhotoShape.LOADING : ProductPhotoShape.NO_PHOTO,
    }
  );
}

/** For an item that is no product of Selvio. */
export function outsideNoteOf(
  { thread, listing }: TradeNameTagSource,
  photo: ProductPhoto,
): OutsideNote | null {
  const isOutsideProduct =
    !isShopInquiry(thread.threadTarget) &&
    listing.answerState === ListingAnswerState.READ &&
    listing.product === null;
  if (!isOutsideProduct || photo.shape === ProductPhotoShape.LOADING) return null;
  return {
    shownText: TRADE_NAME_TAG_WORDS.outsideProduct,
    hintText:
      photo.shape === ProductPhotoShape.PHOTO
        ? platformDisplayHintTextOf(thread.platform.platformName)
        : TRADE_NAME_TAG_WORDS.outsidePhotoNotTaken,
  };
}

export function platformDisplayHintTextOf(platformName: string): string {
  return `商品名と写真は${platformName}の表示です。`;
}

/** Such as 3月7日に売れた, with the year in front when it isn't the current one. */
export function soldDateTextOf(soldAt: string, now: Date): string {
  const { year, month, day } = japanCalendarMomentOf(new Date(soldAt));
  const yearText = year === japanCalendarMomentOf(now).year ? '' : `${year}年`;
  return `${yearText}${month}月${day}日に売れた`;
}

type SoldFacts = Pick<
  TradeNameTag,
  'soldPrice' | 'soldDateText' | 'tradeBadge' | 'isTradeBadgeShownInLine'
>;

function soldFactsOf(
  { soldPrice, soldAt, tradeState }: NonNullable<ListingAnswer['soldTrade']>,
  platformSoldPrice: number | null,
  now: Date,
): SoldFacts {
  return {
    soldPrice: {
      amountText: amountTextOf(soldPrice ?? platformSoldPrice),
      isVoided: isVoidedTradeState(tradeState),
    },
    soldDateText: soldDateTextOf(soldAt, now),
    tradeBadge: { label: TRADE_STATE_LABELS[tradeState], color: StatusColor.GRAY },
    isTradeBadgeShownInLine: tradeState !== SoldSaleTradeState.IN_PROGRESS,
  };
}

function soldFactsWithoutSale(platformSoldPrice: number | null): SoldFacts {
  const amountText = amountTextOf(platformSoldPrice);
  return {
    soldPrice: amountText === null ? null : { amountText, isVoided: false },
    soldDateText: null,
    tradeBadge: null,
    isTradeBadgeShownInLine: false,
  };
}

function amountTextOf(priceYen: number | null): string | null {
  return priceYen === null ? null : `¥${priceYen.toLocaleString('ja-JP')}`;
}

function isShopInquiry(target: MessageThreadTarget): boolean {
  return target.targetKind === MessageThreadTargetKind.SHOP_INQUIRY;
}

function isGeneralShopInquiry(target: MessageThreadTarget): boolean {
  return (
    target.targetKind === MessageThreadTargetKind.SHOP_INQUIRY &&
    target.externalProductId === null &&
    target.externalOrderId === null
  );
}
