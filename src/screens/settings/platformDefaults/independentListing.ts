import type { Confirmation } from '#screens/catalogue/confirmations/confirmation.ts';
import type { SelectedPlatformInSettings } from '#screens/catalogue/settings/sellerSettings.ts';

/** Listings on the source also appear on the target. */
export type IndependentListingSetting = {
  readonly crossListingSourcePlatformName: string;
  readonly crossListingTargetPlatformName: string;
  /** If true, the same product stands on the target twice. */
  readonly shouldListIndependentlyOnCrossListingTarget: boolean;
};

type PlatformNames = Omit<IndependentListingSetting, 'shouldListIndependentlyOnCrossListingTarget'>;

type TextOf = (names: PlatformNames) => string;

export const INDEPENDENT_LISTING_TEXTS: {
  readonly label: TextOf;
  readonly descriptionWhenOn: TextOf;
  readonly descriptionWhenOff: TextOf;
  readonly stopConfirmation: TextOf;
  readonly stopConfirmationLabel: string;
} = {
  label: ({ crossListingTargetPlatformName: target }) => `${target} に独立出品する`,
  descriptionWhenOn: ({
    crossListingSourcePlatformName: source,
    crossListingTargetPlatformName: target,
  }) =>
    `${source}の出品が ${target} にも掲載されている場合でも、Selvio から ${target} に出品します。同じ商品が ${target} に 2 つ掲載されます。`,
  descriptionWhenOff: ({
    crossListingSourcePlatformName: source,
    crossListingTargetPlatformName: target,
  }) =>
    `${source}の出品が ${target} にも掲載されている間は、Selvio から ${target} に出品しません。Selvio が出品した ${target} の出品がある場合は取り下げます。`,
  stopConfirmation: ({
    crossListingSourcePlatformName: source,
    crossListingTargetPlatformName: target,
  }) =>
    `${source}から ${target} に掲載されている商品は、Selvio が出品した ${target} の出品を取り下げます。取り下げた出品は元に戻せません。${source}の出品が終了しても、自動では再出品されません。オフにしますか？`,
  stopConfirmationLabel: 'オフにする',
};

/** Null when the marketplace's listings appear on no other one that the seller uses. */
export function independentListingSettingOf(
  {
    platformName,
    crossListingTargetPlatformCode,
    sellerPlatformPreference,
  }: SelectedPlatformInSettings,
  selectedPlatforms: readonly SelectedPlatformInSettings[],
): IndependentListingSetting | null {
  const { shouldListIndependentlyOnCrossListingTarget } = sellerPlatformPreference;
  const target = selectedPlatforms.find(
    ({ platformCode }) => platformCode === crossListingTargetPlatformCode,
  );
  return target && shouldListIndependentlyOnCrossListingTarget !== undefined
    ? {
        crossListingSourcePlatformName: platformName,
        crossListingTargetPlatformName: target.platformName,
        shouldListIndependentlyOnCrossListingTarget,
      }
    : null;
}

export function describeIndependentListingToggle(setting: IndependentListingSetting): {
  readonly label: string;
  readonly description: string;
} {
  const { label, descriptionWhenOn, descriptionWhenOff } = INDEPENDENT_LISTING_TEXTS;
  return {
    label: label(setting),
    description: setting.shouldListIndependentlyOnCrossListingTarget
      ? descriptionWhenOn(setting)
      : descriptionWhenOff(setting),
  };
}

export function independentListingStopConfirmationOf(names: PlatformNames): Confirmation {
  return {
    title: INDEPENDENT_LISTING_TEXTS.label(names),
    description: INDEPENDENT_LISTING_TEXTS.stopConfirmation(names),
    sections: [],
    confirmLabel: INDEPENDENT_LISTING_TEXTS.stopConfirmationLabel,
  };
}

/** Stopping withdraws listings. */
export function isIndependentListingStopConfirmationNeeded(
  currentValue: boolean,
  newValue: boolean,
): boolean {
  return currentValue && !newValue;
}
