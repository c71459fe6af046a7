import type { RelayedInbox } from '#executor/requests/platformMessagesRequest.ts';
import {
  type DeclaredPlatform,
  type NamedPlatform,
  platformNameOf,
} from '#screens/catalogue/platforms/platformNames.ts';
import { MessagesTab } from '#screens/catalogue/trades/readMarks.ts';

export type MessagesFilter = {
  readonly excludedPlatformCodes: readonly string[];
  readonly isUnreadOnly: boolean;
};

type FilterPlatform = Pick<NamedPlatform, 'platformCode' | 'platformName'>;

export const NO_MESSAGES_FILTER: MessagesFilter = {
  excludedPlatformCodes: [],
  isUnreadOnly: false,
};

export const MESSAGES_FILTER_WORDS = {
  opening: '絞り込み',
  windowTitle: '絞り込み',
  platformHeading: 'フリマ',
  allPlatforms: 'すべて',
  unreadOnly: '未読のみ',
  clearAllConditions: '条件をすべて外す',
  clearFilter: '絞り込みを外す',
} as const;

/** The marketplaces with messages, first the declared ones in their order. */
export function filterPlatformsOf(
  inboxes: readonly RelayedInbox[],
  platforms: readonly DeclaredPlatform[],
): readonly FilterPlatform[] {
  const readCodes = new Set(
    inboxes
      .filter((inbox) => inbox.inboxViewReading.isRead)
      .map(({ platformCode }) => platformCode),
  );
  const declaredCodes = platforms.map(({ platformCode }) => platformCode);
  return [...new Set([...declaredCodes, ...readCodes])]
    .filter((platformCode) => readCodes.has(platformCode))
    .map((platformCode) => ({
      platformCode,
      platformName: platformNameOf(platformCode, platforms),
    }));
}

export function platformFilterChoicesOf(
  filterPlatforms: readonly FilterPlatform[],
  { excludedPlatformCodes }: MessagesFilter,
): readonly { readonly platform: FilterPlatform; readonly isChosen: boolean }[] {
  return filterPlatforms.map((platform) => ({
    platform,
    isChosen: !excludedPlatformCodes.includes(platform.platformCode),
  }));
}

export function filterWithPlatformChosen(
  filter: MessagesFilter,
  platformCode: string,
  isChosen: boolean,
): MessagesFilter {
  const others = filter.excludedPlatformCodes.filter((code) => code !== platformCode);
  return { ...filter, excludedPlatformCodes: isChosen ? others : [...others, platformCode] };
}

export function appliedFilterConditionCountOf(
  { excludedPlatformCodes, isUnreadOnly }: MessagesFilter,
  filterPlatforms: readonly FilterPlatform[],
): number {
  const isPlatformExcluded = filterPlatforms.some(({ platformCode }) =>
    excludedPlatformCodes.includes(platformCode),
  );
  return Number(isPlatformExcluded) + Number(isUnreadOnly);
}

/** The opened line stays although opening it has marked it as read. */
export function filteredLinesOf<
  Line extends {
    readonly lineIdentity: string;
    readonly platform: FilterPlatform;
    readonly isUnread: boolean;
  },
>(
  lines: readonly Line[],
  { excludedPlatformCodes, isUnreadOnly }: MessagesFilter,
  openedLineIdentity: string | null,
): readonly Line[] {
  return lines.filter(
    ({ lineIdentity, platform, isUnread }) =>
      !excludedPlatformCodes.includes(platform.platformCode) &&
      (!isUnreadOnly || isUnread || lineIdentity === openedLineIdentity),
  );
}

export function filteredMessagesEmptyTextOf(tab: MessagesTab): string {
  return tab === MessagesTab.TRADE_MESSAGES
    ? '当てはまる取引メッセージはありません'
    : '当てはまるお知らせはありません';
}

export function filterResultLabelOf(count: number): string {
  return `${count.toLocaleString('ja-JP')} 件を見る`;
}
