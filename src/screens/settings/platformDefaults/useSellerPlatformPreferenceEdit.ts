import { ScreenOperation } from '#screens/catalogue/operations/screenOperation.ts';
import type { CustomerNotice } from '#screens/catalogue/serverAnswers/failureNotice.ts';
import type {
  SelectedPlatformInSettings,
  SellerPlatformPreference,
} from '#screens/catalogue/settings/sellerSettings.ts';
import { useSettingsEdit } from '#screens/sellerSettings/useSettingsEdit.ts';
import type { ShownSettings } from '#screens/sellerSettings/useShownSettings.ts';
import type { SelvioSettingsScreenServer } from '#screens/server/settings/settingsScreenServer.ts';

type DefaultListingFields = SellerPlatformPreference['defaultListingFields'];

export type PlatformPreferencePort = Pick<
  SelvioSettingsScreenServer,
  'editSellerPlatformPreference'
>;

/** The default listing fields of one marketplace, for all editors that change them. */
export type PlatformPreferenceEditing = {
  readonly currentDefaultListingFields: DefaultListingFields;
  readonly notice: CustomerNotice | null;
  readonly isSending: boolean;
  readonly savedEditCount: number;
  /** Null changes nothing. Gives whether the fields hold the change now. */
  readonly requestEdit: (
    editOf: (
      current: DefaultListingFields,
    ) => Pick<SellerPlatformPreference, 'defaultListingFields'> | null,
  ) => Promise<boolean>;
};

export function useSellerPlatformPreferenceEdit(
  serverPort: PlatformPreferencePort,
  { platformCode, platformName }: SelectedPlatformInSettings,
  shownPreference: ShownSettings<SellerPlatformPreference>,
): PlatformPreferenceEditing {
  const { notice, savedEditCount, requestEdit } = useSettingsEdit(shownPreference, {
    send: (edit) =>
      serverPort.editSellerPlatformPreference(
        { platformCode, ...edit },
        ScreenOperation.SAVE_PLATFORM_DEFAULTS,
      ),
    textValues: { platformName },
  });
  return {
    currentDefaultListingFields: shownPreference.settings.defaultListingFields,
    notice,
    isSending: shownPreference.isSending,
    savedEditCount,
    requestEdit: async (editOf) => {
      const { isSaved } = await requestEdit(
        (current) => editOf(current.defaultListingFields) ?? {},
      );
      return isSaved;
    },
  };
}
