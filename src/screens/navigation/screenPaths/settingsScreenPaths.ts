import { SCREEN_FRAME_ROOT_PATH } from './screenPaths.ts';

export const SETTINGS_SCREEN_PATH = 'settings';
export const SETTINGS_SCREEN_PATH_IN_FRAME = `${SCREEN_FRAME_ROOT_PATH}/${SETTINGS_SCREEN_PATH}`;

export const PLATFORMS_SETTINGS_PAGE_PATH_IN_FRAME = `${SETTINGS_SCREEN_PATH_IN_FRAME}/platforms`;
export const LISTING_DEFAULTS_SETTINGS_PAGE_PATH_IN_FRAME = `${SETTINGS_SCREEN_PATH_IN_FRAME}/listing-defaults`;
export const PRICE_SETTINGS_PAGE_PATH_IN_FRAME = `${SETTINGS_SCREEN_PATH_IN_FRAME}/price`;

export const CONTENT_TEMPLATES_SECTION_MARK = 'content-templates';
export const CONTENT_TEMPLATES_SECTION_PATH_IN_FRAME = `${SETTINGS_SCREEN_PATH_IN_FRAME}#${CONTENT_TEMPLATES_SECTION_MARK}`;

export const SHIPPING_DEFAULTS_SECTION_MARK = 'shipping-defaults';
export const SHIPPING_DEFAULTS_SETTINGS_PATH_IN_FRAME = `${LISTING_DEFAULTS_SETTINGS_PAGE_PATH_IN_FRAME}#${SHIPPING_DEFAULTS_SECTION_MARK}`;

export const PLATFORM_PRICE_SECTION_MARK = 'platform-price';
export const PLATFORM_PRICE_SETTINGS_PATH_IN_FRAME = `${PRICE_SETTINGS_PAGE_PATH_IN_FRAME}#${PLATFORM_PRICE_SECTION_MARK}`;

const PLATFORM_SECTION_MARK_START = 'platform-';

export function platformSectionMarkOf(platformCode: string): string {
  return `${PLATFORM_SECTION_MARK_START}${platformCode}`;
}

export function platformSettingsSectionPathOf(platformCode: string): string {
  return `${PLATFORMS_SETTINGS_PAGE_PATH_IN_FRAME}#${platformSectionMarkOf(platformCode)}`;
}

/** Without a platform, the page of all platforms. */
export function settingsScreenPathOf(platformCode: string | null): string {
  return platformCode === null
    ? PLATFORMS_SETTINGS_PAGE_PATH_IN_FRAME
    : `${SETTINGS_SCREEN_PATH_IN_FRAME}#${platformSectionMarkOf(platformCode)}`;
}

export function isPlatformSectionMark(hash: string): boolean {
  const start = `#${PLATFORM_SECTION_MARK_START}`;
  return hash.startsWith(start) && hash.length > start.length;
}

export function platformCodeOfSettingsMark(
  hash: string,
  platformCodes: readonly string[],
): string | null {
  return platformCodes.find((code) => hash === `#${platformSectionMarkOf(code)}`) ?? null;
}
