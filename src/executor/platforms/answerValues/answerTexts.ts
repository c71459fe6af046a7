import { isMarketplacePhotoUrl } from '#shared/windowBridge/windowMarketplaceOrigins.ts';

/** Null when the bytes are not valid Shift_JIS. */
export function shiftJisTextOf(bytes: Uint8Array): string | null {
  try {
    return new TextDecoder('shift_jis', { fatal: true }).decode(bytes);
  } catch {
    return null;
  }
}

export function productPhotoUrlOf(value: unknown): string | null {
  return isMarketplacePhotoUrl(value) ? value : null;
}
