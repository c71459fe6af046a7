import { ScreenOperation } from '#screens/catalogue/operations/screenOperation.ts';
import type {
  SelectedPlatformInSettings,
  SellerPlatformPreference,
} from '#screens/catalogue/settings/sellerSettings.ts';
import { useSettingsEdit } from '#screens/sellerSettings/useSettingsEdit.ts';
import type { ShownSettings } from '#screens/sellerSettings/useShownSettings.ts';
import type { SelvioSettingsScreenServer } from '#screens/server/settings/settingsScreenServer.ts';

export type PlatformAutoRelistPort = Pick<
  SelvioSettingsScreenServer,
  'editSellerPlatformAutoRelist'
>;

export function useSellerPlatformAutoRelistEdit(
  serverPort: PlatformAutoRelistPort,
  { platformCode, platformName }: SelectedPlatformInSettings,
  shownPreference: ShownSettings<SellerPlatformPreference>,
) {
  const { notice, requestEdit } = useSettingsEdit(shownPreference, {
    send: (edit) =>
      serverPort.editSellerPlatformAutoRelist(
        { platformCode, ...edit },
        ScreenOperation.SAVE_PLATFORM_DEFAULTS,
      ),
    textValues: { platformName },
  });
  return {
    notice,
    requestChange: (defaultAutoRelist: SellerPlatformPreference['defaultAutoRelist']) =>
      requestEdit(() => ({ defaultAutoRelist })),
  };
}
