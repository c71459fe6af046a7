import { PLATFORM_FALLBACK_NAME } from '#screens/catalogue/platforms/platformNames.ts';
import type {
  DetailPlatform,
  ListingSetting,
  ProductDetail,
} from '#screens/catalogue/product/productDetail.ts';

export type TitleShorteningNotice = { readonly platformCode: string; readonly text: string };

/** The marketplaces that get a shorter title than the seller's. */
export function titleShorteningNoticesOf({
  listingSettings,
  detailPlatforms = [],
}: Pick<ProductDetail, 'listingSettings' | 'detailPlatforms'>): readonly TitleShorteningNotice[] {
  const knownCodes = detailPlatforms.map(({ platformCode }) => platformCode);
  const unknownCodes = listingSettings
    .map(({ platformCode }) => platformCode)
    .filter((platformCode) => !knownCodes.includes(platformCode));
  return [...new Set([...knownCodes, ...unknownCodes])].flatMap((platformCode) => {
    const platform = detailPlatforms.find((one) => one.platformCode === platformCode);
    const titles = shortenedTitlesOf(
      listingSettings.filter((setting) => setting.platformCode === platformCode),
    );
    return titles.length === 0 || platform?.isSelected === false
      ? []
      : [{ platformCode, text: noticeTextOf(platform, titles) }];
  });
}

function shortenedTitlesOf(listingSettings: readonly ListingSetting[]): readonly string[] {
  const titles = listingSettings
    .flatMap(({ listingSwitches }) => listingSwitches)
    .flatMap(({ isTitleShortened, titleToSend }) =>
      isTitleShortened && titleToSend ? [titleToSend] : [],
    );
  return [...new Set(titles)];
}

function noticeTextOf(platform: DetailPlatform | undefined, titles: readonly string[]): string {
  const name = platform?.platformName || PLATFORM_FALLBACK_NAME;
  const reason =
    platform?.maxTitleLength === undefined
      ? `${name}は文字数に上限があるため`
      : `${name}は ${platform.maxTitleLength} 字までのため`;
  return titles.length === 1
    ? `${reason}、タイトルは「${titles[0]}」になります。`
    : `${reason}、種類 ${titles.length} つのタイトルが短くなります。`;
}
