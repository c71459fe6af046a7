import { getPlatform, type PlatformKey } from '#screens/kit/platforms/registry.ts';

/** The marketplaces as the screens, the executor and the server name them. */
export enum ListingPlatformCode {
  MERCARI = 'MERCARI',
  MERCARI_SHOPS = 'MERCARI_SHOPS',
  RAKUMA = 'RAKUMA',
  YAHOO_FURIMA = 'YAHOO_FURIMA',
  YAHOO_AUCTION = 'YAHOO_AUCTION',
}

/** Null for a code that isn't one of the five. */
export function platformKeyOfPlatformCode(platformCode: string): PlatformKey | null {
  return KEY_BY_CODE.get(platformCode) ?? null;
}

export function platformCodeOfPlatformKey(platformKey: string): ListingPlatformCode | null {
  return (
    Object.values(ListingPlatformCode).find((code) => KEY_BY_CODE.get(code) === platformKey) ?? null
  );
}

/** Whoever logs in to one of these is logged in to the others too. */
export function platformCodesOfSameLogin(
  platformCode: ListingPlatformCode,
): readonly ListingPlatformCode[] {
  return YAHOO_PLATFORM_CODES.includes(platformCode) ? YAHOO_PLATFORM_CODES : [platformCode];
}

const YAHOO_PLATFORM_CODES = [ListingPlatformCode.YAHOO_FURIMA, ListingPlatformCode.YAHOO_AUCTION];

export function opensLoginInVisibleChrome(platformCode: string): boolean {
  const platformKey = platformKeyOfPlatformCode(platformCode);
  return platformKey !== null && getPlatform(platformKey).loginStrategy === 'automated-chrome';
}

/** Null for a marketplace that has no login window. */
export function loginWindowOfPlatformCode(
  platformCode: string,
): { readonly platformKey: PlatformKey; readonly loginUrl: string } | null {
  const platformKey = platformKeyOfPlatformCode(platformCode);
  if (platformKey === null || opensLoginInVisibleChrome(platformCode)) return null;
  return { platformKey, loginUrl: getPlatform(platformKey).loginUrl };
}

const KEY_BY_CODE: ReadonlyMap<string, PlatformKey> = new Map([
  [ListingPlatformCode.MERCARI, 'MERCARI'],
  [ListingPlatformCode.MERCARI_SHOPS, 'MERCARI_SHOPS'],
  [ListingPlatformCode.RAKUMA, 'RAKUMA'],
  [ListingPlatformCode.YAHOO_FURIMA, 'YAHOO'],
  [ListingPlatformCode.YAHOO_AUCTION, 'YAHOO_AUCTION'],
]);
