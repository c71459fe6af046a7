import type { ScreenOperation } from '#screens/catalogue/operations/screenOperation.ts';
import type { ServerAnswer } from '#screens/catalogue/serverAnswers/serverAnswer.ts';
import type { SellerCommonSettings } from '#screens/catalogue/settings/sellerSettings.ts';
import { sellerCommonSettingsEditScreenOperationOf } from '#screens/sellerSettings/settingsAnswerNotices.ts';
import { useSettingsEdit } from '#screens/sellerSettings/useSettingsEdit.ts';
import type { ShownSettings } from '#screens/sellerSettings/useShownSettings.ts';

export type SellerCommonSettingsPort = {
  /** Sends the fields that the edit holds; null is a value. */
  readonly editSellerCommonSettings: (
    edit: Partial<SellerCommonSettings>,
    screenOperation: ScreenOperation,
  ) => Promise<ServerAnswer>;
};

export function useSellerCommonSettingsEdit(
  serverPort: SellerCommonSettingsPort,
  shown: ShownSettings<SellerCommonSettings>,
) {
  return useSettingsEdit(shown, {
    send: (edit) =>
      serverPort.editSellerCommonSettings(edit, sellerCommonSettingsEditScreenOperationOf(edit)),
  });
}
