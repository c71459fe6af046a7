export type PlatformAccount = {
  readonly platformAccountId: string;
  readonly platformCode: string;
  readonly externalAccountId: string;
};

const PLATFORM_CODES = ['MERCARI', 'MERCARI_SHOPS', 'RAKUMA', 'YAHOO_FURIMA', 'YAHOO_AUCTION'];

/** Every seller has one on each marketplace. */
export const FIRST_ACCOUNTS: readonly PlatformAccount[] = PLATFORM_CODES.map(
  (platformCode, index) => ({
    platformAccountId: String(index + 1),
    platformCode,
    externalAccountId: platformCode,
  }),
);

/** Some sellers have a second account on a marketplace. A PC is logged in to one of the two. */
export const SECOND_ACCOUNTS: readonly PlatformAccount[] = PLATFORM_CODES.map(
  (platformCode, index) => ({
    platformAccountId: String(PLATFORM_CODES.length + index + 1),
    platformCode,
    externalAccountId: `second on ${platformCode}`,
  }),
);

export const PLATFORM_ACCOUNTS = [...FIRST_ACCOUNTS, ...SECOND_ACCOUNTS];

export const firstAccountIdOf = (platformCode: string): string | null =>
  FIRST_ACCOUNTS.find((one) => one.platformCode === platformCode)?.platformAccountId ?? null;

/** Mercari Shops sells all variations on one page. Elsewhere a page sells one piece of one variation. */
export const hasPagesWithStock = (platformCode: string): boolean =>
  platformCode === 'MERCARI_SHOPS';

export const platformCodeOf = (platformAccountId: string): string =>
  PLATFORM_ACCOUNTS.find((one) => one.platformAccountId === platformAccountId)?.platformCode ?? '';
