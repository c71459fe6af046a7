import { pagePathOf } from '#screens/catalogue/lists/listBesidePagePolicy.ts';
import {
  CONTENT_TEMPLATES_SECTION_MARK,
  isPlatformSectionMark,
  platformCodeOfSettingsMark,
} from '#screens/navigation/screenPaths/settingsScreenPaths.ts';

/** In the order shown. The values are the words of the pages' paths. */
export enum SettingsPage {
  PLATFORMS = 'platforms',
  MAIN_PC = 'main-pc',
  LISTING_DEFAULTS = 'listing-defaults',
  PRICE = 'price',
  CONTENT_TEMPLATES = 'product-templates',
  TAX = 'tax',
}

export const SETTINGS_PAGE_TITLES: Readonly<Record<SettingsPage, string>> = {
  [SettingsPage.PLATFORMS]: 'フリマとアカウント',
  [SettingsPage.MAIN_PC]: 'メイン PC',
  [SettingsPage.LISTING_DEFAULTS]: '出品の既定値',
  [SettingsPage.PRICE]: '価格',
  [SettingsPage.CONTENT_TEMPLATES]: '商品テンプレート',
  [SettingsPage.TAX]: '税の設定',
};

export const SETTINGS_PAGE_GROUP_TITLES: Readonly<Record<SettingsPage, string>> = {
  [SettingsPage.PLATFORMS]: 'フリマ',
  [SettingsPage.MAIN_PC]: 'フリマ',
  [SettingsPage.LISTING_DEFAULTS]: '出品',
  [SettingsPage.PRICE]: '出品',
  [SettingsPage.CONTENT_TEMPLATES]: '出品',
  [SettingsPage.TAX]: '会計',
};

/** What a location of the router holds. */
type Address = { readonly pathname: string; readonly hash: string };

export function platformSettingsPagePathOf(listPath: string, platformCode: string): string {
  return pagePathOf(pagePathOf(listPath, SettingsPage.PLATFORMS), platformCode);
}

/** By its path or, as older links have it, by the mark of a section. */
export function openedSettingsPageOf(
  { pathname, hash }: Address,
  listPath: string,
  shownPages: readonly SettingsPage[],
): SettingsPage | null {
  const platformsPath = pagePathOf(listPath, SettingsPage.PLATFORMS);
  const path = pathname.startsWith(`${platformsPath}/`)
    ? platformsPath
    : withoutTrailingSlash(pathname);
  const openedPage = path === listPath ? pageOfSectionMark(hash) : null;
  return (
    shownPages.find((page) => page === openedPage || path === pagePathOf(listPath, page)) ?? null
  );
}

export function openedPlatformCodeOf(
  { pathname, hash }: Address,
  listPath: string,
  platformCodes: readonly string[],
): string | null {
  const path = withoutTrailingSlash(pathname);
  const codeOfPath = platformCodes.find(
    (platformCode) => path === platformSettingsPagePathOf(listPath, platformCode),
  );
  if (codeOfPath !== undefined) return codeOfPath;
  const hasSections = path === listPath || path === pagePathOf(listPath, SettingsPage.PLATFORMS);
  return hasSections ? platformCodeOfSettingsMark(hash, platformCodes) : null;
}

export function shownSettingsPagesOf({
  hasThisDevice,
  hasContentTemplates,
}: {
  readonly hasThisDevice: boolean;
  readonly hasContentTemplates: boolean;
}): readonly SettingsPage[] {
  return Object.values(SettingsPage).filter((page) => {
    if (page === SettingsPage.MAIN_PC) return hasThisDevice;
    return page !== SettingsPage.CONTENT_TEMPLATES || hasContentTemplates;
  });
}

/** For the top bar of a narrow frame. Empty while the list of pages is shown. */
export function settingsTopBandHeadingOf({
  openedPage,
  openedPlatformName,
  listPath,
}: {
  readonly openedPage: SettingsPage | null;
  readonly openedPlatformName: string | null;
  readonly listPath: string;
}): { readonly screenTitle?: string; readonly parentScreenPath?: string } {
  if (openedPage === null) return {};
  return openedPage === SettingsPage.PLATFORMS && openedPlatformName !== null
    ? {
        screenTitle: openedPlatformName,
        parentScreenPath: pagePathOf(listPath, SettingsPage.PLATFORMS),
      }
    : { screenTitle: SETTINGS_PAGE_TITLES[openedPage], parentScreenPath: listPath };
}

export function appVersionLineOf(installedVersion: string | null): string | null {
  return installedVersion ? `Selvio v${installedVersion}` : null;
}

function pageOfSectionMark(hash: string): SettingsPage | null {
  if (isPlatformSectionMark(hash)) return SettingsPage.PLATFORMS;
  return hash === `#${CONTENT_TEMPLATES_SECTION_MARK}` ? SettingsPage.CONTENT_TEMPLATES : null;
}

function withoutTrailingSlash(path: string): string {
  return path.replace(/\/$/, '');
}
