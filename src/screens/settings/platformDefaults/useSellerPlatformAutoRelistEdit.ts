import { ScreenOperation } from '#screens/catalogue/operations/screenOperation.ts';
import type { ServerAnswer } from '#screens/catalogue/serverAnswers/serverAnswer.ts';
import type {
  PlatformPreferenceEdit,
  SelectedPlatformInSettings,
  SellerPlatformPreference,
} from '../sellerSettings.ts';
import { useSettingsEdit } from '../useSettingsEdit.ts';
import type { ShownSettings } from '../useShownSettings.ts';

export type PlatformAutoRelistPort = {
  readonly editSellerPlatformAutoRelist: (
    edit: PlatformPreferenceEdit<'defaultAutoRelist'>,
    screenOperation: ScreenOperation,
  ) => Promise<ServerAnswer>;
};

export function useSellerPlatformAutoRelistEdit(
  serverPort: PlatformAutoRelistPort,
  { platformCode, platformName }: SelectedPlatformInSettings,
  shownPreference: ShownSettings<SellerPlatformPreference>,
) {
  const { notice, requestEdit } = useSettingsEdit(shownPreference, {
    callName: 'editSellerPlatformAutoRelist',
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
