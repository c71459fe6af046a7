import { shortJapanTimeTextOf } from '../fields/japanTimePolicy.ts';
import { type ListingState, ListingTaskState } from './listingStateEnums.ts';
import type { ListingTask, PlatformListingState } from './productDetail.ts';

// How a product stands on a marketplace, from the order to the sale. Every screen takes its words from here.

export type ListingStandingBadge = {
  readonly label: string;
  readonly tone: 'neutral' | 'success' | 'warning' | 'danger' | 'info';
  /** For where there is no room for the label. */
  readonly shortLabel?: string;
  /** Stands beside a clock in place of the label: the time of a listing today, or else its day. */
  readonly timeText?: string;
};

export const LISTING_TASK_STATE_BADGES: Readonly<Record<ListingTaskState, ListingStandingBadge>> = {
  WAITING: { label: '出品待ち', tone: 'info' },
  IN_FLIGHT: { label: '出品処理中', tone: 'info' },
  UNCERTAIN: { label: '結果確認中', tone: 'warning' },
  WARNING_HELD: { label: '警告の確認待ち', shortLabel: '確認待ち', tone: 'warning' },
  FAILED: { label: '出品できませんでした', shortLabel: '出品失敗', tone: 'danger' },
};

export const LISTING_STATE_BADGES: Readonly<Record<ListingState, ListingStandingBadge>> = {
  ON_SALE: { label: '販売中', tone: 'success' },
  PAUSED: { label: '公開停止', tone: 'warning' },
  WITHDRAWN: { label: '取り下げ済み', tone: 'neutral' },
  SOLD_OUT: { label: '売り切れ', tone: 'neutral' },
  LISTING_CANDIDATE: { label: '未出品', tone: 'neutral' },
  AWAITING_STOCK: { label: '在庫待ち', tone: 'info' },
};

/** For a product as a whole. Its marketplaces have words of their own for a missing stock. */
export const OUT_OF_STOCK_BADGE: ListingStandingBadge = { label: '在庫なし', tone: 'neutral' };

/** For what is still on sale until the main PC has ended it. */
export const AWAITING_WITHDRAWAL_BADGE: ListingStandingBadge = {
  label: '取り下げ待ち',
  shortLabel: '取下待ち',
  tone: 'warning',
};

export const WITHDRAWAL_FAILED_TEXT = '取り下げができませんでした';
export const NOT_DESTINATION_TEXT = '出品先にしていない';

/** Such as 12/25 19:26 に出品. */
export function plannedListingTextOf(scheduledAt: Date, now: Date): string {
  return `${shortJapanTimeTextOf(scheduledAt, now)} に出品`;
}

export function listingTaskBadgeOf(
  { scheduledAt, state }: Pick<ListingTask, 'scheduledAt' | 'state'>,
  now: Date,
): ListingStandingBadge {
  const badge = LISTING_TASK_STATE_BADGES[state];
  return state === ListingTaskState.WAITING && scheduledAt > now
    ? {
        ...badge,
        label: plannedListingTextOf(scheduledAt, now),
        timeText: todaysTimeOrDayOf(scheduledAt, now),
      }
    : badge;
}

function todaysTimeOrDayOf(moment: Date, now: Date): string {
  const [day = '', time = ''] = shortJapanTimeTextOf(moment, now).split(' ');
  return shortJapanTimeTextOf(now, now).startsWith(`${day} `) ? time : day;
}

export function listingStateBadgeOf(
  listingState: ListingState,
  { isWithdrawalAwaited }: Pick<PlatformListingState, 'isWithdrawalAwaited'>,
): ListingStandingBadge {
  return isWithdrawalAwaited ? AWAITING_WITHDRAWAL_BADGE : LISTING_STATE_BADGES[listingState];
}
