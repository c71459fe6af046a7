import { LISTING_SCREEN_PLATFORM_CODES } from '#screens/catalogue/product/productScreenWords.ts';

/** Null for a marketplace that this version doesn't know. */
export function listingPlatformCodeOf(platformCode: string): string | null {
  return LISTING_SCREEN_PLATFORM_CODES.includes(platformCode) ? platformCode : null;
}
