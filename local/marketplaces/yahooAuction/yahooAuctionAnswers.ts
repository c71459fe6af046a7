import {
  type ListingOnMarketplace,
  ListingState,
  type SellerAccount,
  type SellerRecords,
  type TradeOnMarketplace,
  TradeProgress,
} from '../marketplaceRecords.ts';
import { escaped, type MarketplaceAnswer, page } from '../marketplaceRoutes.ts';
import {
  contentOf,
  type FormFields,
  type InputPageRefusal,
  orderIdOf,
  remainingPostCountOf,
  wrongRequest,
} from './yahooAuctionRules.ts';

type ListReading = {
  /** Has "offset" and "limit". */
  readonly address: URL;
  readonly listsShowUntil: Date;
};

export function sellingListOf({ listings }: SellerRecords, reading: ListReading, now: Date) {
  const open = listings.filter(
    ({ listedAt, state }) => state === ListingState.OPEN && listedAt <= reading.listsShowUntil,
  );
  return listPageOf(open, reading, (listing) => {
    const { bidCount, buyNowPrice, closesAt } = contentOf(listing);
    return {
      ...listElementOf(listing),
      price: listing.variants[0]?.price,
      buyNowPrice,
      bidCount,
      watchCount: 0,
      leftTime: Math.floor((closesAt.getTime() - now.getTime()) / 1000),
    };
  });
}

export function closedUnsoldListOf({ listings }: SellerRecords, reading: ListReading): object {
  const closed = listings.filter((listing) => contentOf(listing).isInClosedList);
  return listPageOf(closed, reading, (listing) => ({
    ...listElementOf(listing),
    price: listing.variants[0]?.price,
  }));
}

const TRADE_BY_PROGRESS = {
  [TradeProgress.IN_PROGRESS]: { progress: 'SHIPPING', message: '発送をしてください' },
  [TradeProgress.COMPLETED]: { progress: 'COMPLETE', message: '取引が完了しました' },
  [TradeProgress.CANCELLED]: { progress: 'CANCEL', message: '取引が中止されました' },
};

export function soldListOf(
  { listings, trades }: SellerRecords,
  reading: ListReading,
  contactOrigin: string,
): object {
  const sold = trades.flatMap((trade) => {
    const listing = listings.find(({ externalItemId }) => externalItemId === trade.externalItemId);
    return listing && listing.listedAt <= reading.listsShowUntil ? [{ listing, trade }] : [];
  });
  return listPageOf(sold, reading, ({ listing, trade }) => ({
    ...listElementOf(listing),
    price: trade.soldPrice,
    soldInfo: {
      hasSeveralWinners: false,
      trade: TRADE_BY_PROGRESS[trade.progress],
      winner: {
        contactUrl: `${contactOrigin}/seller/top?aid=${trade.externalItemId}&oid=${orderIdOf(trade)}`,
      },
    },
  }));
}

function listPageOf<Element>(
  elements: readonly Element[],
  { address: { searchParams } }: ListReading,
  write: (element: Element) => object,
): object {
  const numberOf = (name: string, usual: number): number => {
    const text = searchParams.get(name) ?? String(usual);
    if (!/^\d+$/.test(text)) throw wrongRequest(name);
    return Number(text);
  };
  const offset = numberOf('offset', 0);
  const end = offset + Math.min(numberOf('limit', 100), 100);
  return {
    items: elements.slice(offset, end).map(write),
    totalResultsAvailable: elements.length,
  };
}

function listElementOf(listing: ListingOnMarketplace): object {
  const { closesAt, images } = contentOf(listing);
  return {
    auctionId: listing.externalItemId,
    title: listing.title,
    image: { url: images[0] },
    endTime: japanTimeTextOf(listing.endedAt ?? closesAt),
  };
}

const CONDITION_NAMES = {
  new: '未使用',
  used10: '未使用に近い',
  used20: '目立った傷や汚れなし',
  used40: 'やや傷や汚れあり',
  used60: '傷や汚れあり',
  used80: '全体的に状態が悪い',
};

/**
 * A cancelled auction keeps its page, which then counts as not found. A cancelled trade takes only the winner
 * off it.
 */
export function auctionPage(
  listing: ListingOnMarketplace,
  { trades }: SellerRecords,
  { isSeenBySeller }: { readonly isSeenBySeller: boolean },
): MarketplaceAnswer {
  const content = contentOf(listing);
  const trade = trades.find(({ externalItemId }) => externalItemId === listing.externalItemId);
  const winnerCount = trade && trade.progress !== TradeProgress.CANCELLED ? 1 : 0;
  const endedStatus = content.isCancelled ? 'cancelled' : 'closed';
  const item = {
    auctionId: listing.externalItemId,
    title: listing.title,
    status: listing.state === ListingState.OPEN ? 'open' : endedStatus,
    price: listing.variants[0]?.price,
    bids: content.bidCount + winnerCount,
    highestBidders: { totalHighestBidders: winnerCount },
    startTime: japanTimeTextOf(listing.listedAt),
    endTime: japanTimeTextOf(listing.endedAt ?? content.closesAt),
    conditionName: CONDITION_NAMES[content.condition],
    descriptionHtml: content.descriptionHtml,
    descriptionUlt: { isOriginHtml: true },
    img: content.images.map((image) => ({ image })),
    chargeForShipping: content.shippingPayer === 'seller' ? 'seller' : 'winner',
    shippingUlt: { shipSchedule: Number(content.shipSchedule) },
    seller: { location: { prefCode: prefectureNumberOf(content.locationCode) } },
    isListingExternalFleaMarket: false,
    ...(isSeenBySeller && { amISellerInfo: {}, resubmit: { numResubmit: 0 } }),
  };
  const httpStatus = content.isCancelled ? 404 : 200;
  return pageWithState(listing.title, { item: { detail: { item } } }, httpStatus);
}

/** The selling form has six prefectures in another order than their official one. */
function prefectureNumberOf(locationCode: number): string {
  const isYamanashiOrNagano = locationCode === 15 || locationCode === 16;
  const isOfHokuriku = locationCode >= 17 && locationCode <= 20;
  const number = locationCode + (isYamanashiOrNagano ? 4 : 0) - (isOfHokuriku ? 2 : 0);
  return String(number).padStart(2, '0');
}

export function accountPage({ accountId, displayName }: SellerAccount): MarketplaceAnswer {
  return pageWithState('マイオク', {
    userSelf: { common: { aucUserId: accountId }, myTop: { displayName } },
  });
}

export function tradePage(
  trade: TradeOnMarketplace,
  account: SellerAccount,
  crumb: string,
): MarketplaceAnswer {
  const remainingPostCount = remainingPostCountOf(trade);
  return pageWithState('取引ナビ', {
    top: {
      type: 'seller',
      auctionId: trade.externalItemId,
      orderId: orderIdOf(trade),
      crumb,
      item: { user: { type: 'buyer', name: trade.buyerName } },
      message: {
        canSend: remainingPostCount > 0,
        remainingPostCount,
        messages: messagesByDayOf(trade, account.displayName),
      },
    },
  });
}

export function messagesByDayOf(
  { buyerName, messages }: TradeOnMarketplace,
  sellerName: string,
): readonly object[] {
  const written = messages.map(({ body, isSentBySeller, sentAt }) => {
    const [, month, day, hour, minute] = japanTimeTextOf(sentAt).split(/[-T:+]/);
    const name = isSentBySeller ? sellerName : buyerName;
    return {
      date: `${Number(month)}月${Number(day)}日`,
      message: { time: `${Number(hour)}:${minute}`, body, isOwn: isSentBySeller, name },
    };
  });
  return [...Map.groupBy(written, ({ date }) => date)].map(([date, ofDay]) => ({
    date,
    dailyMessages: ofDay.map(({ message }) => message),
  }));
}

function pageWithState(title: string, initialState: object, httpStatus = 200): MarketplaceAnswer {
  const state = JSON.stringify({ props: { pageProps: { initialState } } });
  return page(
    escaped(title),
    `<script id="__NEXT_DATA__" type="application/json">${state.replaceAll('<', '\\u003c')}</script>`,
    httpStatus,
  );
}

function japanTimeTextOf(time: Date): string {
  const inJapan = new Date(time.getTime() + 9 * 3_600_000);
  return `${inJapan.toISOString().slice(0, 19)}+09:00`;
}

export const INPUT_PAGE_TITLE = 'Yahoo!オークション - 出品：商品情報入力';

export function formPage(
  title: string,
  action: string,
  fields: FormFields,
  more = '',
): MarketplaceAnswer {
  const inputs = fields.map(
    ([name, value]) => `<input type="hidden" name="${escaped(name)}" value="${escaped(value)}">`,
  );
  return page(
    title,
    `<form name="auction" method="post" action="${action}">${inputs.join('')}</form>${more}`,
  );
}

export function refusedInputPage({ fieldName, message }: InputPageRefusal): MarketplaceAnswer {
  return page(
    INPUT_PAGE_TITLE,
    `<div class="decErrorBox"><p>${message}</p></div>
    <div><input class="is-error" name="${escaped(fieldName)}"></div>`,
  );
}
