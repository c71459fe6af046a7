import { useMemo, useState } from 'react';
import {
  type TaxCsvSettings,
  TaxCsvSettingsReading,
} from '#screens/catalogue/accounting/taxCsvSettings.ts';
import { TaxSoftware } from '#screens/catalogue/accountingEnums.ts';
import { newServerReading, type RecordReading } from '#screens/catalogue/saving/recordReading.ts';
import {
  type CustomerNotice,
  noticeOfFailedAnswer,
} from '#screens/catalogue/serverAnswers/failureNotice.ts';
import { ServerAnswerKind } from '#screens/catalogue/serverAnswers/serverAnswer.ts';
import { useRecordReading } from '#screens/kit/saving/useRecordReading.ts';
import type { TaxCsvSettingPort } from '#screens/server/accounting/taxCsvSettingServer.ts';
import {
  type TaxSoftwareSwitchConfirmation,
  taxSoftwareSwitchConfirmationOf,
} from './taxSoftwareSwitch.ts';

export type TaxCsvSettingsInUse = {
  /** Shared with the window that edits the settings: what it saves shows here as well. */
  readonly reading: RecordReading<TaxCsvSettings>;
  readonly settings: TaxCsvSettings | null;
  readonly settingsReading: TaxCsvSettingsReading;
  /** Why the last reading failed. Settings read before are kept beside it. */
  readonly settingsNotice: CustomerNotice | null;
  readonly rereadSettings: () => Promise<void>;
  readonly taxSoftware: TaxSoftware;
  readonly pendingSwitch: PendingTaxSoftwareSwitch | null;
  readonly softwareNotice: CustomerNotice | null;
  readonly isSavingSoftware: boolean;
  /** Asks first, by `pendingSwitch`, where choices of the seller would stop to apply. */
  readonly chooseTaxSoftware: (taxSoftware: TaxSoftware) => Promise<void>;
  readonly confirmSwitch: () => Promise<void>;
  readonly cancelSwitch: () => void;
};

export type PendingTaxSoftwareSwitch = {
  readonly nextTaxSoftware: TaxSoftware;
  readonly confirmation: TaxSoftwareSwitchConfirmation;
};

/** How the journals are written, and the software for which they are. */
export function useTaxCsvSettings(port: TaxCsvSettingPort): TaxCsvSettingsInUse {
  const reading = useMemo(() => newTaxCsvSettingsReading(port), [port]);
  const { record: settings, notice: settingsNotice } = useRecordReading(reading);
  const [pendingSwitch, setPendingSwitch] = useState<PendingTaxSoftwareSwitch | null>(null);
  const [softwareNotice, setSoftwareNotice] = useState<CustomerNotice | null>(null);
  const [isSavingSoftware, setIsSavingSoftware] = useState(false);

  const saveSoftware = async (taxSoftware: TaxSoftware) => {
    setPendingSwitch(null);
    setIsSavingSoftware(true);
    const answer = await port.editTaxCsvSoftware(taxSoftware);
    // Also after a failure: where only the answer got lost, the software has changed.
    await reading.reread();
    const { notice, record } = reading.latest();
    const isChosen = notice === null && record?.taxSoftware === taxSoftware;
    setSoftwareNotice(
      isChosen || answer.kind === ServerAnswerKind.DONE ? null : noticeOfFailedAnswer(answer),
    );
    setIsSavingSoftware(false);
  };

  return {
    reading,
    settings,
    settingsReading: settingsReadingOf(settings, settingsNotice),
    settingsNotice,
    rereadSettings: reading.reread,
    taxSoftware: settings?.taxSoftware ?? TaxSoftware.YAYOI,
    pendingSwitch,
    softwareNotice,
    isSavingSoftware,
    chooseTaxSoftware: async (nextTaxSoftware) => {
      const confirmation = settings && taxSoftwareSwitchConfirmationOf(settings, nextTaxSoftware);
      if (confirmation) setPendingSwitch({ nextTaxSoftware, confirmation });
      else await saveSoftware(nextTaxSoftware);
    },
    confirmSwitch: async () => {
      if (pendingSwitch) await saveSoftware(pendingSwitch.nextTaxSoftware);
    },
    cancelSwitch: () => setPendingSwitch(null),
  };
}

export function newTaxCsvSettingsReading(port: TaxCsvSettingPort): RecordReading<TaxCsvSettings> {
  return newServerReading(() => port.readTaxCsvSettings());
}

function settingsReadingOf(
  settings: TaxCsvSettings | null,
  notice: CustomerNotice | null,
): TaxCsvSettingsReading {
  if (settings) return TaxCsvSettingsReading.READ;
  return notice ? TaxCsvSettingsReading.NOT_READ : TaxCsvSettingsReading.READING;
}
