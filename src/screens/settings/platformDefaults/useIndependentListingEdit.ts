import { ScreenOperation } from '#screens/catalogue/operations/screenOperation.ts';
import type {
  SelectedPlatformInSettings,
  SellerPlatformPreference,
} from '#screens/catalogue/settings/sellerSettings.ts';
import { askConfirmation } from '#screens/kit/confirmDialog/confirmDialog.ts';
import { useSettingsEdit } from '#screens/sellerSettings/useSettingsEdit.ts';
import type { ShownSettings } from '#screens/sellerSettings/useShownSettings.ts';
import type { SelvioSettingsScreenServer } from '#screens/server/settings/settingsScreenServer.ts';
import {
  INDEPENDENT_LISTING_TEXTS,
  type IndependentListingSetting,
  independentListingStopConfirmationOf,
  isIndependentListingStopConfirmationNeeded,
} from './independentListing.ts';

export type IndependentListingPort = Pick<
  SelvioSettingsScreenServer,
  'editSellerPlatformIndependentListing'
>;

export function useIndependentListingEdit(
  serverPort: IndependentListingPort,
  { platformCode, platformName }: SelectedPlatformInSettings,
  setting: IndependentListingSetting,
  shownPreference: ShownSettings<SellerPlatformPreference>,
) {
  const { notice, requestEdit } = useSettingsEdit(shownPreference, {
    send: (edit) =>
      serverPort.editSellerPlatformIndependentListing(
        { platformCode, ...edit },
        ScreenOperation.CHANGE_INDEPENDENT_LISTING,
      ),
    textValues: { platformName, fieldName: INDEPENDENT_LISTING_TEXTS.label(setting) },
  });

  const requestChange = async (newValue: boolean): Promise<void> => {
    const currentValue = setting.shouldListIndependentlyOnCrossListingTarget;
    if (
      isIndependentListingStopConfirmationNeeded(currentValue, newValue) &&
      !(await askConfirmation(independentListingStopConfirmationOf(setting)))
    ) {
      return;
    }
    await requestEdit(() => ({ shouldListIndependentlyOnCrossListingTarget: newValue }));
  };

  return { notice, requestChange };
}
