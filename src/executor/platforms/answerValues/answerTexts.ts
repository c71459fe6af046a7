import { isMarketplacePhotoUrl } from '#shared/windowBridge/windowMarketplaceOrigins.ts';

/** Marketplaces cut long names to a number of bytes, so a name may end with half a character. */
export function shiftJisTextOf(bytes: Uint8Array): string {
  return new TextDecoder('shift_jis').decode(bytes);
}

/** Null for a text that is no time. Without a time zone it is Japan's, wherever the PC is. */
export function answerTimeOf(text: string): Date | null {
  const time = new Date(/T[\d:.]+$/.test(text) ? `${text}+09:00` : text);
  return Number.isNaN(time.getTime()) ? null : time;
}

export function productPhotoUrlOf(value: unknown): string | null {
  return isMarketplacePhotoUrl(value) ? value : null;
}
