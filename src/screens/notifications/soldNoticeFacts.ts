import { formatYen } from '#screens/catalogue/fields/japaneseNumberTexts.ts';
import {
  NotificationKind,
  type ScreenNotification,
  type SoldNotice,
  SoldNoticePlatformState,
} from '#screens/catalogue/notifications/notificationKinds.ts';
import {
  type PlatformMarkFacts,
  PlatformMarkState,
} from '#screens/catalogue/platforms/platformMarkLook.ts';
import {
  LISTING_STATE_BADGES,
  NOT_DESTINATION_TEXT,
  WITHDRAWAL_FAILED_TEXT,
} from '#screens/catalogue/product/listingStandings.ts';

type Platform = { readonly platformCode: string; readonly platformName: string };

/** What a sale has changed, at a glance. */
export type SoldNoticeFacts = {
  readonly priceText: string | null;
  /** The marketplace hasn't told the price yet. */
  readonly isPricePending: boolean;
  readonly stockText: string | null;
  readonly marks: readonly {
    readonly platform: Platform;
    readonly markFacts: PlatformMarkFacts;
    readonly stateText: string;
  }[];
  readonly failureTexts: readonly string[];
};

export const SOLD_NOTICE_TEXTS = {
  pricePending: '売れた価格は確認中',
  marksLabel: 'フリマごとの出品の状態',
} as const;

export const RELIST_SKIPPED_ON_SALE_TEXTS = {
  note: '在庫が残っていますが、自動では再出品しません。',
} as const;

/** A mark for every marketplace, in the order of the declared ones. */
export function soldNoticeFactsOf(
  { currency, platformStates, soldPrice, stockAfterSale, stockBeforeSale }: SoldNotice,
  declaredPlatforms: readonly Platform[],
): SoldNoticeFacts {
  const isPricePending = currency === 'JPY' && soldPrice === null;
  const platforms = [
    ...declaredPlatforms,
    ...platformStates.filter(
      ({ platformCode }) => !declaredPlatforms.some((one) => one.platformCode === platformCode),
    ),
  ];
  const marks = platforms.map(({ platformCode, platformName }) => {
    const state = platformStates.find((one) => one.platformCode === platformCode)?.state;
    const [markState, stateText] = state ? MARKS[state] : NO_DESTINATION_MARK;
    return {
      platform: { platformCode, platformName },
      markFacts: {
        state: markState,
        needsAttention: state === SoldNoticePlatformState.WITHDRAWAL_FAILING,
        needsLogin: false,
      },
      stateText,
    };
  });
  return {
    priceText: isPricePending
      ? SOLD_NOTICE_TEXTS.pricePending
      : currency === 'JPY'
        ? formatYen(soldPrice)
        : null,
    isPricePending,
    stockText: stockTextOf(stockBeforeSale, stockAfterSale),
    marks,
    failureTexts: marks
      .filter(({ markFacts }) => markFacts.needsAttention)
      .map(({ platform }) => `${platform.platformName}の${WITHDRAWAL_FAILED_TEXT}`),
  };
}

/** That a sold product isn't listed again is told with its sale, where both notifications stand in one list. */
export function linkRelistSkippedToSales(notifications: readonly ScreenNotification[]): {
  readonly notificationsToShow: readonly ScreenNotification[];
  readonly soldNotificationIdsWithRelistSkipped: ReadonlySet<number>;
} {
  const saleIdsOf = (kind: NotificationKind) =>
    new Set(
      notifications.flatMap(({ notificationKind, saleId }) =>
        notificationKind === kind && saleId !== null ? saleId : [],
      ),
    );
  const soldSaleIds = saleIdsOf(NotificationKind.SOLD);
  const skippedSaleIds = saleIdsOf(NotificationKind.RELIST_SKIPPED);
  const isOf =
    (kind: NotificationKind, saleIds: ReadonlySet<number>) => (one: ScreenNotification) =>
      one.notificationKind === kind && one.saleId !== null && saleIds.has(one.saleId);
  const isToldWithSale = isOf(NotificationKind.RELIST_SKIPPED, soldSaleIds);
  return {
    notificationsToShow: notifications.filter((one) => !isToldWithSale(one)),
    soldNotificationIdsWithRelistSkipped: new Set(
      notifications
        .filter(isOf(NotificationKind.SOLD, skippedSaleIds))
        .map(({ notificationId }) => notificationId),
    ),
  };
}

const { ON_SALE, PAUSED, SOLD_OUT, WITHDRAWN } = LISTING_STATE_BADGES;
const MARKS: Readonly<Record<SoldNoticePlatformState, readonly [PlatformMarkState, string]>> = {
  [SoldNoticePlatformState.SOLD]: [PlatformMarkState.SOLD_OUT, SOLD_OUT.label],
  [SoldNoticePlatformState.WITHDRAWN_BY_SALE]: [PlatformMarkState.WITHDRAWN, WITHDRAWN.label],
  [SoldNoticePlatformState.ENDED]: [PlatformMarkState.WITHDRAWN, '出品終了'],
  [SoldNoticePlatformState.ON_SALE]: [PlatformMarkState.ON_SALE, ON_SALE.label],
  [SoldNoticePlatformState.PAUSED]: [PlatformMarkState.PAUSED, PAUSED.label],
  [SoldNoticePlatformState.WITHDRAWAL_FAILING]: [
    PlatformMarkState.ON_SALE,
    `${ON_SALE.label}・要対応`,
  ],
};
const NO_DESTINATION_MARK = [PlatformMarkState.NOT_DESTINATION, NOT_DESTINATION_TEXT] as const;

function stockTextOf(before: number | null, after: number | null): string | null {
  if (after === null) return null;
  return before === null ? `在庫 ${after}` : `在庫 ${before} → ${after}`;
}
