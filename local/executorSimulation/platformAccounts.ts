export type PlatformAccount = { readonly platformAccountId: string; readonly platformCode: string };

/** The seller's accounts. */
export const PLATFORM_ACCOUNTS: readonly PlatformAccount[] = [
  'MERCARI',
  'MERCARI_SHOPS',
  'RAKUMA',
  'YAHOO_FURIMA',
  'YAHOO_AUCTION',
].map((platformCode, index) => ({ platformAccountId: String(index + 1), platformCode }));

/** One page with all variations there. Elsewhere a page sells one piece of one variation. */
export const hasPagesWithStock = (platformCode: string): boolean =>
  platformCode === 'MERCARI_SHOPS';

export const platformCodeOf = (platformAccountId: string): string =>
  PLATFORM_ACCOUNTS.find((one) => one.platformAccountId === platformAccountId)?.platformCode ?? '';
