/** Why a bulk operation leaves out what is on a marketplace. In the server's words. */
export enum SellRefusalReason {
  PLATFORM_UNAVAILABLE = 'PLATFORM_UNAVAILABLE',
  PLATFORM_NOT_SELECTED = 'PLATFORM_NOT_SELECTED',
  ACCOUNT_RELEASED = 'ACCOUNT_RELEASED',
}

export type ExcludedPlatformCount = {
  readonly platformCode: string;
  readonly platformName: string;
  /** A `SellRefusalReason`, or a word that only the server knows yet. */
  readonly sellRefusalReason: string;
  readonly itemCount: number;
};

export function excludedPlatformsTextOf(
  excludedPlatformCounts: readonly ExcludedPlatformCount[],
): string | null {
  if (excludedPlatformCounts.length === 0) return null;
  return excludedPlatformCounts
    .map(
      ({ itemCount, platformName, sellRefusalReason }) =>
        `${platformName}を外したもの ${itemCount} 件（${reasonTextOf(sellRefusalReason)}）`,
    )
    .join('・');
}

function reasonTextOf(reason: string): string {
  switch (reason) {
    case SellRefusalReason.PLATFORM_NOT_SELECTED:
      return '利用するフリマに選ばれていない';
    case SellRefusalReason.PLATFORM_UNAVAILABLE:
      return '今は使えないフリマ';
    default:
      return '出品できない状態';
  }
}
