import { ServerPortErrorNumber } from '#shared/serverClient/serverPortErrorNumber.ts';
import {
  type NamedPlatform,
  PLATFORM_FALLBACK_NAME,
  platformNameOf,
} from '../platforms/platformNames.ts';
import {
  LISTING_TASK_FIELDS_MISSING_GUIDE,
  NEEDS_SETTING_REASON_GUIDES,
  type NeedsSetting,
  type NeedsSettingDestination,
  NeedsSettingKind,
  NeedsSettingSubjectKind,
  UNKNOWN_NEEDS_SETTING_GUIDE,
  unknownWordsOf,
} from './needsSettingReasons.ts';
import type { ListingSetting } from './productDetail.ts';

/** One thing to set, however many listings need it. */
export type NeedsSettingLine = {
  readonly lineIdentity: string;
  readonly platformName: string;
  readonly text: string;
  /** Null when nobody knows which marketplace it is about. */
  readonly destination: NeedsSettingDestination | null;
  readonly errorNumber: string | null;
  readonly needsSettingCount: number;
};

type SettingWithSubjects = Pick<
  ListingSetting,
  'platformCode' | 'listingPages' | 'listingSwitches'
>;

/** In the order in which they first appear. */
export function needsSettingLinesOf(
  needsSettings: readonly NeedsSetting[] | undefined,
  listingSettings: readonly SettingWithSubjects[],
  declaredPlatforms: readonly Pick<NamedPlatform, 'platformCode' | 'platformName'>[],
): readonly NeedsSettingLine[] {
  const lines = new Map<string, NeedsSettingLine>();
  for (const needsSetting of needsSettings ?? []) {
    const platformCode = platformCodeOf(needsSetting, listingSettings);
    for (const guide of guidesOf(needsSetting)) {
      const lineIdentity = `${platformCode ?? ''}:${guide.destinationKind}:${guide.text}`;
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
              text: guide.text,
              destination:
                platformCode === null ? null : { kind: guide.destinationKind, platformCode },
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

/** Where the seller can mend it; some things in either of two places. */
export function needsSettingDestinationsOfLine({
  text,
  destination,
}: Pick<NeedsSettingLine, 'text' | 'destination'>): readonly NeedsSettingDestination[] {
  if (!destination) return [];
  const secondKind = Object.values(NEEDS_SETTING_REASON_GUIDES).find(
    (guide) => guide.text === text && guide.destinationKind === destination.kind,
  )?.secondDestinationKind;
  return secondKind ? [destination, { ...destination, kind: secondKind }] : [destination];
}

/** For lists of products. */
export function needsSettingMarkOf(
  needsSettings: readonly unknown[] | undefined,
): { readonly label: string } | null {
  return needsSettings?.length ? { label: '要設定' } : null;
}

function platformCodeOf(
  { subjectKind, subjectId }: NeedsSetting,
  listingSettings: readonly SettingWithSubjects[],
): string | null {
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
  return listingSettings.find(hasSubject)?.platformCode ?? null;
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
