import { formatYen } from '#screens/catalogue/fields/japaneseNumberTexts.ts';
import type { CustomerNotice } from '#screens/catalogue/serverAnswers/failureNotice.ts';
import type { MarketResearchReading, SoldListing } from '../ports/marketResearchReadings.ts';
import {
  estimateMarketPrice,
  isFewSoldPricesEstimate,
  type MarketPriceEstimate,
} from './marketPriceEstimate.ts';

export enum MarketResearchDisplayKind {
  ESTIMATED = 'ESTIMATED',
  NO_SOLD_LISTINGS = 'NO_SOLD_LISTINGS',
  NOT_READ = 'NOT_READ',
}

export type MarketResearchDisplay =
  | {
      readonly kind: MarketResearchDisplayKind.ESTIMATED;
      readonly marketPriceLines: MarketPriceLines;
      /** The latest sale first. */
      readonly soldListingCards: readonly SoldListingCard[];
    }
  | { readonly kind: MarketResearchDisplayKind.NO_SOLD_LISTINGS; readonly text: string }
  | { readonly kind: MarketResearchDisplayKind.NOT_READ; readonly failureNotice: CustomerNotice };

export type MarketPriceLines = {
  readonly marketPriceText: string;
  readonly rangeText: string;
  readonly countText: string;
  readonly weightingText: string;
  readonly fewSoldPricesNoteText: string | null;
};

export type SoldListingCard = Pick<
  SoldListing,
  'externalItemId' | 'title' | 'thumbnailUrl' | 'pageUrl'
> & { readonly priceText: string; readonly soldAtText: string };

export const NO_MARKET_RESEARCH_PLATFORM_TEXT =
  'この PC の Selvio で相場を調べられるフリマがありません。';

export function marketResearchDisplayOf(
  reading: MarketResearchReading,
  now: Date,
): MarketResearchDisplay {
  if (!reading.isRead) {
    return {
      kind: MarketResearchDisplayKind.NOT_READ,
      failureNotice: reading.failureNotice,
    };
  }
  const sales = reading.soldListings.map((listing) => ({
    listing,
    price: listing.price,
    soldAt: soldTimeOf(listing),
  }));
  const estimate = estimateMarketPrice(sales, now);
  if (!estimate) {
    return {
      kind: MarketResearchDisplayKind.NO_SOLD_LISTINGS,
      text: '似た商品の売れた記録は見つかりませんでした。',
    };
  }
  return {
    kind: MarketResearchDisplayKind.ESTIMATED,
    marketPriceLines: marketPriceLinesOf(estimate),
    soldListingCards: sales
      .toSorted((one, other) => (other.soldAt?.getTime() ?? 0) - (one.soldAt?.getTime() ?? 0))
      .map(({ listing, soldAt }) => ({
        externalItemId: listing.externalItemId,
        title: listing.title,
        thumbnailUrl: listing.thumbnailUrl,
        pageUrl: listing.pageUrl,
        priceText: formatYen(listing.price),
        soldAtText: soldAtTextOf(soldAt, now),
      })),
  };
}

export function soldAtTextOf(soldAt: Date | null, now: Date): string {
  if (!soldAt) return '売れた日不明';
  const days = Math.floor((now.getTime() - soldAt.getTime()) / DAY_MILLISECONDS);
  if (days < 1) return '今日';
  return days <= 7 ? `${days} 日前` : SHORT_DATE_FORMAT.format(soldAt);
}

function marketPriceLinesOf(estimate: MarketPriceEstimate): MarketPriceLines {
  const { soldPriceCount, lightenedOutlierCount } = estimate;
  const outlierText =
    lightenedOutlierCount > 0 ? `・離れた価格 ${lightenedOutlierCount} 件を軽く数えました` : '';
  return {
    marketPriceText: formatYen(estimate.marketPrice),
    rangeText: `価格の幅 ${formatYen(estimate.lowerPrice)}〜${formatYen(estimate.upperPrice)}`,
    countText: `中央の価格 ${formatYen(estimate.medianPrice)}・売れた商品 ${soldPriceCount} 件`,
    weightingText: `最近売れた商品ほど重く数えています（30 日で半分）${outlierText}`,
    fewSoldPricesNoteText: isFewSoldPricesEstimate(soldPriceCount)
      ? '件数が少ないため参考値です'
      : null,
  };
}

function soldTimeOf({ soldAt }: SoldListing): Date | null {
  const time = new Date(soldAt ?? Number.NaN);
  return Number.isNaN(time.getTime()) ? null : time;
}

const DAY_MILLISECONDS = 86_400_000;

const SHORT_DATE_FORMAT = new Intl.DateTimeFormat('ja-JP', {
  month: '2-digit',
  day: '2-digit',
  timeZone: 'Asia/Tokyo',
});
