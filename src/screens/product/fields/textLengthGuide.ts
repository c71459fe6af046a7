import { formatNumberJa } from '#screens/catalogue/fields/japaneseNumberTexts.ts';
import { textLengthOf } from '#screens/catalogue/fields/textLength.ts';
import { PLATFORM_FALLBACK_NAME } from '#screens/catalogue/platforms/platformNames.ts';
import type {
  DetailPlatform,
  ListingSetting,
  ProductDetail,
} from '#screens/catalogue/product/productDetail.ts';

export enum GuidedTextKind {
  TITLE = 'TITLE',
  DESCRIPTION = 'DESCRIPTION',
}

export enum TextLengthGuideTone {
  QUIET = 'QUIET',
  /** Too long for a marketplace. */
  WARNING = 'WARNING',
  /** Too long for Selvio: the text is not saved. */
  REFUSAL = 'REFUSAL',
}

export type TextLengthGuide = {
  readonly lengthText: string;
  readonly tone: TextLengthGuideTone;
  readonly guideText: string | null;
};

/** In code points. */
export type TextLimit = { readonly platformName: string; readonly maxLength: number };

export type TextLimits = {
  readonly titleLimits: readonly TextLimit[];
  readonly descriptionLimits: readonly TextLimit[];
};

/** Null for an empty text. */
export function textLengthGuideOf(
  kind: GuidedTextKind,
  text: string,
  /** Of Selvio; null for none. */
  ownMaximum: number | null,
  limits: readonly TextLimit[],
): TextLengthGuide | null {
  const length = textLengthOf(text);
  if (length === 0) return null;
  const lengthText = ownMaximum === null ? `${length}文字` : `${length}/${ownMaximum}文字`;
  if (ownMaximum !== null && length > ownMaximum) {
    const maximum = formatNumberJa(ownMaximum);
    return {
      lengthText,
      tone: TextLengthGuideTone.REFUSAL,
      guideText: `${maximum}文字を超えているため保存できません。${maximum}文字以内にしてください。`,
    };
  }
  const exceeded = limits.filter(({ maxLength }) => maxLength < length);
  if (exceeded.length === 0) {
    return { lengthText, tone: TextLengthGuideTone.QUIET, guideText: null };
  }
  return {
    lengthText,
    tone: TextLengthGuideTone.WARNING,
    guideText: `${exceededLimitsTextOf(exceeded)}${consequenceTextOf(kind, exceeded)}`,
  };
}

/** Of the marketplaces that get the product's own title, and of those that get its own description. */
export function productTextLimitsOf({
  listingSettings,
  detailPlatforms = [],
}: Pick<ProductDetail, 'listingSettings' | 'detailPlatforms'>): TextLimits {
  const platformsWithout = (override: 'titleOverride' | 'descriptionOverride') =>
    detailPlatforms.filter(
      ({ isSelected, platformCode }) =>
        isSelected &&
        listingSettings.some(
          (setting: ListingSetting) =>
            setting.platformCode === platformCode &&
            setting.releaseCause === null &&
            (setting[override] ?? null) === null,
        ),
    );
  return {
    titleLimits: limitsOf(platformsWithout('titleOverride'), 'maxTitleLength'),
    descriptionLimits: limitsOf(platformsWithout('descriptionOverride'), 'maxDescriptionLength'),
  };
}

export function listingSettingTextLimitsOf(
  platformCode: string,
  detailPlatforms: readonly DetailPlatform[],
): TextLimits {
  const platforms = detailPlatforms.filter((platform) => platform.platformCode === platformCode);
  return {
    titleLimits: limitsOf(platforms, 'maxTitleLength'),
    descriptionLimits: limitsOf(platforms, 'maxDescriptionLength'),
  };
}

function limitsOf(
  platforms: readonly DetailPlatform[],
  maximumName: 'maxTitleLength' | 'maxDescriptionLength',
): readonly TextLimit[] {
  return platforms.flatMap(({ platformName, [maximumName]: maxLength }) =>
    typeof maxLength === 'number'
      ? [{ platformName: platformName || PLATFORM_FALLBACK_NAME, maxLength }]
      : [],
  );
}

function exceededLimitsTextOf(exceeded: readonly TextLimit[]): string {
  const [first] = exceeded;
  if (exceeded.length === 1 && first) {
    return `${first.platformName}の上限（${formatNumberJa(first.maxLength)}文字）を超えています。`;
  }
  const limitTexts = exceeded.map(
    ({ platformName, maxLength }) => `${platformName}（${formatNumberJa(maxLength)}文字）`,
  );
  return `${limitTexts.join('・')}の上限を超えています。`;
}

function consequenceTextOf(kind: GuidedTextKind, exceeded: readonly TextLimit[]): string {
  if (kind === GuidedTextKind.TITLE) {
    return '出品時は、上限に収まるようタイトルを短くして出品します。';
  }
  const names = exceeded.map(({ platformName }) => platformName).join('・');
  const maximum = formatNumberJa(Math.min(...exceeded.map(({ maxLength }) => maxLength)));
  return `このままでは${names}への出品時にエラーになります。${maximum}文字以内にしてください。`;
}
