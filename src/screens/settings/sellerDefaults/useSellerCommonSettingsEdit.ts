import type { SellerCommonSettings } from '#screens/catalogue/settings/sellerSettings.ts';
import { sellerCommonSettingsEditScreenOperationOf } from '#screens/sellerSettings/settingsAnswerNotices.ts';
import { useSettingsEdit } from '#screens/sellerSettings/useSettingsEdit.ts';
import type { ShownSettings } from '#screens/sellerSettings/useShownSettings.ts';
import type { SelvioSettingsScreenServer } from '#screens/server/settings/settingsScreenServer.ts';

export type SellerCommonSettingsPort = Pick<SelvioSettingsScreenServer, 'editSellerCommonSettings'>;

export function useSellerCommonSettingsEdit(
  serverPort: SellerCommonSettingsPort,
  shown: ShownSettings<SellerCommonSettings>,
) {
  return useSettingsEdit(shown, {
    send: (edit) =>
      serverPort.editSellerCommonSettings(edit, sellerCommonSettingsEditScreenOperationOf(edit)),
  });
}
