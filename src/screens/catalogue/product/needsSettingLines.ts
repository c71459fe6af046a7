import type { ListingFieldInput } from '#screens/catalogue/listingFieldChoices/listingFieldInputs.ts';
import { listingFieldsWithSellerDefaultsOf } from '#screens/catalogue/listingFieldChoices/listingFieldSellerDefaults.ts';
import { ServerPortErrorNumber } from '#shared/serverClient/serverPortErrorNumber.ts';
import {
  type NamedPlatform,
  PLATFORM_FALLBACK_NAME,
  platformNameOf,
} from '../platforms/platformNames.ts';
import { listMissingRequiredFields } from './listingFieldValues.ts';
import {
  LISTING_TASK_FIELDS_MISSING_GUIDE,
  NEEDS_SETTING_REASON_GUIDES,
  type NeedsSetting,
  type NeedsSettingDestination,
  type NeedsSettingGuide,
  NeedsSettingKind,
  NeedsSettingSubjectKind,
  UNKNOWN_NEEDS_SETTING_GUIDE,
  unknownWordsOf,
  VARIATION_NAME_MISSING_GUIDE,
} from './needsSettingReasons.ts';
import type { ListingSetting, ProductDetail } from './productDetail.ts';

/** One thing to set, however many listings need it. */
export type NeedsSettingLine = {
  readonly lineIdentity: string;
  readonly platformName: string;
  readonly text: string;
  readonly itemName: string;
  /** Named in the text. */
  readonly missingFields: readonly ListingFieldInput[];
  /** Where the seller can mend it; some things in either of two places. None where nobody knows the marketplace. */
  readonly destinations: readonly NeedsSettingDestination[];
  readonly errorNumber: string | null;
  readonly needsSettingCount: number;
};

type SettingWithSubjects = Pick<
  ListingSetting,
  'platformCode' | 'listingPages' | 'listingSwitches' | 'listingFields' | 'listingFieldsToSend'
>;

/** In the order in which they first appear. */
export function needsSettingLinesOf(
  needsSettings: readonly NeedsSetting[] | undefined,
  listingSettings: readonly SettingWithSubjects[],
  declaredPlatforms: readonly Pick<NamedPlatform, 'platformCode' | 'platformName'>[],
  variations: readonly Pick<ProductDetail['variations'][number], 'name'>[] = [],
): readonly NeedsSettingLine[] {
  const isNameMissing = variations.length > 1 && variations.some(({ name }) => !name?.trim());
  const lines = new Map<string, NeedsSettingLine>();
  for (const needsSetting of needsSettings ?? []) {
    const listingSetting = listingSettingOf(needsSetting, listingSettings);
    const platformCode = listingSetting?.platformCode ?? null;
    for (const known of guidesOf(needsSetting)) {
      const missingFields =
        listingSetting && GUIDES_OF_MISSING_FIELDS.includes(known)
          ? missingFieldsOf(listingSetting)
          : [];
      const isForName =
        known === LISTING_TASK_FIELDS_MISSING_GUIDE && missingFields.length === 0 && isNameMissing;
      const guide = isForName ? VARIATION_NAME_MISSING_GUIDE : known;
      const text = missingFields.length > 0 ? missingFieldsTextOf(missingFields) : guide.text;
      const lineIdentity = `${platformCode ?? ''}:${guide.destinationKind}:${text}`;
      const earlierLine = lines.get(lineIdentity);
      lines.set(
        lineIdentity,
        earlierLine
          ? { ...earlierLine, needsSettingCount: earlierLine.needsSettingCount + 1 }
          : {
              lineIdentity,
              platformName:
                platformCode === null
                  ? PLATFORM_FALLBACK_NAME
                  : platformNameOf(platformCode, declaredPlatforms),
              text,
              itemName: guide.itemName,
              missingFields,
              destinations: platformCode === null ? [] : destinationsOf(guide, platformCode),
              errorNumber:
                guide === UNKNOWN_NEEDS_SETTING_GUIDE && unknownWordsOf(needsSetting).length > 0
                  ? ServerPortErrorNumber.UNKNOWN_NEEDS_SETTING_TEXT.number
                  : null,
              needsSettingCount: 1,
            },
      );
    }
  }
  return [...lines.values()];
}

/** The seller's defaults count as values. */
export function missingFieldsOf(
  listingSetting: Pick<ListingSetting, 'platformCode' | 'listingFields' | 'listingFieldsToSend'>,
): readonly ListingFieldInput[] {
  return listMissingRequiredFields(
    listingSetting.platformCode,
    listingFieldsWithSellerDefaultsOf(listingSetting),
  );
}

/** What a new listing waits for, such as 「配送方法」「価格」. An auction for bids alone has brought no price. */
export function awaitedInputsTextOf(
  listingSetting: Parameters<typeof missingFieldsOf>[0] & Pick<ListingSetting, 'listingSwitches'>,
  { basePrice, variations }: Pick<ProductDetail, 'basePrice' | 'variations'>,
): string {
  const isUnpriced = listingSetting.listingSwitches.some(({ platformPrice, variationId }) => {
    const variation = variations.find((one) => one.variationId === variationId);
    return (platformPrice ?? variation?.variationPrice ?? basePrice) === 0;
  });
  const names = missingFieldsOf(listingSetting).map(({ label }) => label);
  return [...names, ...(isUnpriced ? ['価格'] : [])].map((name) => `「${name}」`).join('');
}

/** For lists of products. */
export function needsSettingMarkOf(
  needsSettings: readonly unknown[] | undefined,
): { readonly label: string } | null {
  return needsSettings?.length ? { label: '要設定' } : null;
}

const GUIDES_OF_MISSING_FIELDS: readonly NeedsSettingGuide[] = [
  NEEDS_SETTING_REASON_GUIDES.REQUIRED_LISTING_FIELD_MISSING,
  NEEDS_SETTING_REASON_GUIDES.SHIPPING_METHOD_REQUIRED_FIELD_MISSING,
  LISTING_TASK_FIELDS_MISSING_GUIDE,
];

function missingFieldsTextOf(missingFields: readonly ListingFieldInput[]): string {
  const names = missingFields.map(({ label }) => `「${label}」`);
  return `${names.join('')}が入っていません。`;
}

function destinationsOf(
  { destinationKind, secondDestinationKind }: NeedsSettingGuide,
  platformCode: string,
): readonly NeedsSettingDestination[] {
  const kinds = [destinationKind, ...(secondDestinationKind ? [secondDestinationKind] : [])];
  return kinds.map((kind) => ({ kind, platformCode }));
}

function listingSettingOf(
  { subjectKind, subjectId }: NeedsSetting,
  listingSettings: readonly SettingWithSubjects[],
): SettingWithSubjects | undefined {
  const hasSubject = ({ listingPages, listingSwitches }: SettingWithSubjects): boolean => {
    switch (subjectKind) {
      case null:
        return false;
      case NeedsSettingSubjectKind.LISTING_PAGE:
        return listingPages.some((page) => page.listingPageId === subjectId);
      case NeedsSettingSubjectKind.LISTING_SWITCH:
        return listingSwitches.some((one) => one.listingSwitchId === subjectId);
      case NeedsSettingSubjectKind.LISTING_TASK:
        return listingSwitches.some((one) => one.listingTask?.listingTaskId === subjectId);
    }
  };
  return listingSettings.find(hasSubject);
}

function guidesOf({ kind, reasons }: NeedsSetting) {
  if (reasons.length === 0) {
    return kind === NeedsSettingKind.LISTING_TASK_MISSING_REQUIRED_FIELDS
      ? [LISTING_TASK_FIELDS_MISSING_GUIDE]
      : [UNKNOWN_NEEDS_SETTING_GUIDE];
  }
  return reasons.map((reason) =>
    reason === null ? UNKNOWN_NEEDS_SETTING_GUIDE : NEEDS_SETTING_REASON_GUIDES[reason],
  );
}
