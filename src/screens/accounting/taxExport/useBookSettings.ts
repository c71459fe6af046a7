import { useState } from 'react';
import { ScreenOperation } from '#screens/catalogue/operations/screenOperation.ts';
import { RecordReading } from '#screens/catalogue/saving/recordReading.ts';
import { SavingAccount } from '#screens/catalogue/saving/savingAccount.ts';
import { noticeOfFailedAnswer } from '#screens/catalogue/serverAnswers/failureNotice.ts';
import {
  type ServerAnswer,
  ServerAnswerKind,
} from '#screens/catalogue/serverAnswers/serverAnswer.ts';
import type { SellerSettings } from '#screens/catalogue/settings/sellerSettings.ts';
import type {
  SellerTaxSetting,
  SellerTaxSettingEdit,
} from '#screens/catalogue/settings/taxSetting.ts';
import { useRecordReading } from '#screens/kit/saving/useRecordReading.ts';
import { SavedSettings } from '#screens/sellerSettings/savedSettings.ts';
import { showUnsavedSettingsChange } from '#screens/sellerSettings/useSellerSettingsRecord.ts';
import { type ShownSettings, useShownSettings } from '#screens/sellerSettings/useShownSettings.ts';

/** What the seller has settled for all tax software. Nothing of it is there until it is read. */
export type BookSettings = Partial<ReadBookSettings>;

type ReadBookSettings = SellerTaxSetting & Pick<SellerSettings, 'includesPayoutFeesInAccounting'>;

export type BookSettingsPort = {
  readonly readSellerSettings: (
    screenOperation: ScreenOperation,
  ) => Promise<ServerAnswer<ReadBookSettings>>;
  readonly editSellerTaxSetting: (edit: SellerTaxSettingEdit) => Promise<ServerAnswer>;
  readonly editAccountingInclusion: (includesPayoutFees: boolean) => Promise<ServerAnswer>;
};

export type ShownBookSettings = ShownSettings<BookSettings>;

const NOTHING_READ: BookSettings = {};

export function useBookSettings({ readSellerSettings }: BookSettingsPort) {
  const [{ place, reading }] = useState(() => ({
    place: {
      account: new SavingAccount({
        tellUnsaved: (_fieldId, notice) => showUnsavedSettingsChange(notice),
      }),
      savedSettings: new SavedSettings(),
    },
    reading: newBookSettingsReading(readSellerSettings),
  }));
  const { notice, readingNumber, record } = useRecordReading(reading, place.account);
  const read = { value: record ?? NOTHING_READ, readingNumber };
  return {
    shown: useShownSettings(place, 'books', read),
    isRead: record !== null,
    /** Why nothing is read. */
    notice: record ? null : notice,
    reread: reading.reread,
  };
}

export function sellerTaxSettingOf({
  businessEntityKind,
  isTaxableBusiness,
}: BookSettings): SellerTaxSetting | null {
  return businessEntityKind === undefined || isTaxableBusiness === undefined
    ? null
    : { businessEntityKind, isTaxableBusiness };
}

function newBookSettingsReading(readSellerSettings: BookSettingsPort['readSellerSettings']) {
  return new RecordReading<BookSettings>(async () => {
    const answer = await readSellerSettings(ScreenOperation.OPEN_ACCOUNTING);
    return answer.kind === ServerAnswerKind.DONE
      ? { isRead: true, record: answer.doneBody }
      : { isRead: false, notice: noticeOfFailedAnswer(answer) };
  });
}
