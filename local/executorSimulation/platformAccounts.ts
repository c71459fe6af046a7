export type PlatformAccount = { readonly platformAccountId: string; readonly platformCode: string };

/** The seller's accounts. */
export const PLATFORM_ACCOUNTS: readonly PlatformAccount[] = [
  'MERCARI',
  'MERCARI_SHOPS',
  'RAKUMA',
  'YAHOO_FURIMA',
  'YAHOO_AUCTION',
].map((platformCode, index) => ({ platformAccountId: String(index + 1), platformCode }));
