import { useEffect, useState } from 'react';
import { toast } from 'sonner';
import { ScreenOperation } from '#screens/catalogue/operations/screenOperation.ts';
import { textWithErrorNumberOf } from '#screens/catalogue/saving/productInputSaving.ts';
import { newServerReading, type RecordReading } from '#screens/catalogue/saving/recordReading.ts';
import type { CustomerNotice } from '#screens/catalogue/serverAnswers/failureNotice.ts';
import type { SellerSettings } from '#screens/catalogue/settings/sellerSettings.ts';
import { useSavingAccounts } from '#screens/kit/saving/useSavingAccounts.ts';
import type { SelvioSettingsScreenServer } from '#screens/server/settings/settingsScreenServer.ts';
import { SavedSettings } from './savedSettings.ts';
import { noticeOfSettingsAnswer } from './settingsAnswerNotices.ts';
import type { SettingsSavingPlace } from './useShownSettings.ts';

export type SellerSettingsReadingPort = Pick<SelvioSettingsScreenServer, 'readSellerSettings'>;

const RECORD_ID = 'seller-settings';

/** The seller's settings, and the account of what is changed in them. */
export function useSellerSettingsRecord(serverPort: SellerSettingsReadingPort): {
  readonly reading: RecordReading<SellerSettings>;
  readonly savingPlace: SettingsSavingPlace;
} {
  const accounts = useSavingAccounts();
  const [record] = useState(() =>
    accounts.recordOf(RECORD_ID, () => ({
      kept: { reading: readingOf(serverPort), savedSettings: new SavedSettings() },
      tellUnsaved: (_fieldId, notice) => showUnsavedSettingsChange(notice),
    })),
  );
  useEffect(() => accounts.open(RECORD_ID, record), [accounts, record]);
  const [savingPlace] = useState(() => ({
    account: record.account,
    savedSettings: record.kept.savedSettings,
  }));
  return { reading: record.kept.reading, savingPlace };
}

function readingOf(serverPort: SellerSettingsReadingPort): RecordReading<SellerSettings> {
  return newServerReading(
    () => serverPort.readSellerSettings(ScreenOperation.OPEN_SETTINGS),
    noticeOfSettingsAnswer,
  );
}

/** Tells of a failed change whose page the seller has left. */
export function showUnsavedSettingsChange(notice: CustomerNotice | null): void {
  const description = notice && textWithErrorNumberOf(notice);
  toast.error('「設定」の変更を保存できませんでした', {
    // Changes that fail together are told once.
    id: `seller-settings ${description}`,
    description,
    duration: Number.POSITIVE_INFINITY,
  });
}
