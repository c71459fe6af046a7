import { useEffect, useState, useSyncExternalStore } from 'react';
import { toast } from 'sonner';
import {
  deletionConfirmationOf,
  registeredNamesOfKind,
} from '#screens/catalogue/accounting/registeredNames.ts';
import type {
  RegisteredTaxCsvName,
  TaxCsvDraft,
  TaxCsvFieldRefusal,
  TaxCsvName,
  TaxCsvSettings,
} from '#screens/catalogue/accounting/taxCsvSettings.ts';
import { JournalLineRole } from '#screens/catalogue/accounting/taxCsvVocabulary.ts';
import type { TaxSoftware } from '#screens/catalogue/accountingEnums.ts';
import type { Confirmation } from '#screens/catalogue/confirmations/confirmation.ts';
import type { NamedPlatform } from '#screens/catalogue/platforms/platformNames.ts';
import type { RecordReading } from '#screens/catalogue/saving/recordReading.ts';
import {
  type CustomerNotice,
  noticeOfFailedAnswer,
} from '#screens/catalogue/serverAnswers/failureNotice.ts';
import {
  type FailedServerAnswer,
  type ServerAnswer,
  ServerAnswerKind,
} from '#screens/catalogue/serverAnswers/serverAnswer.ts';
import {
  askConfirmation,
  type ConfirmWindowOptions,
  confirmDialog,
} from '#screens/kit/confirmDialog/confirmDialog.ts';
import { UnsavedWorkKind } from '#screens/navigation/leaving/leavingConfirmation.ts';
import { useReportUnsavedWork } from '#screens/navigation/leaving/unsavedWork.tsx';
import type { TaxCsvSettingPort } from '#screens/server/accounting/taxCsvSettingServer.ts';
import { payoutPlatformsOf } from './payoutFeeDescription.ts';
import type { TaxCsvPage } from './taxCsvLinePageContext.ts';
import {
  isRefusedFieldShown,
  noticeTextWithNumberOf,
  refusalNoticeOfSettingAnswer,
  SERVER_PORT_THREW_NOTICE,
} from './taxCsvRefusals.ts';
import { saveBlockReasonOf } from './taxCsvSaveBlock.ts';
import {
  draftOf,
  draftOverSettings,
  draftWithoutName,
  hasDraftChanged,
  settingsToSaveOf,
} from './taxCsvSettingDraftPolicy.ts';
import { useDescriptionPreviews } from './useDescriptionPreviews.ts';

export type TaxCsvSettingWindowInputs = {
  /** The line whose page opens first; null for the list, as for a line without a page. */
  readonly openingJournalLineRole: JournalLineRole | null;
  /** Stands at its field until the first change. */
  readonly openingFieldRefusal?: TaxCsvFieldRefusal | null;
  readonly server: TaxCsvSettingPort;
  /** Shared with `useTaxCsvSettings`, which shows what is saved here as well. */
  readonly reading: RecordReading<TaxCsvSettings>;
  readonly selectedPlatforms: readonly NamedPlatform[];
  /** Null while it isn't read. */
  readonly includesPayoutFeesInAccounting: boolean | null;
  readonly onClose: () => void;
};

export const SAVED_TEXT = '保存しました。次回の出力から反映されます。';
export const RESET_TEXT = '既定の形式に戻しました。';
const SOFTWARE_CHANGED_TEXT =
  '申告ソフトがほかの画面で変更されていたため、既定の形式に戻していません。';

export const UNSAVED_CLOSE_CONFIRMATION: ConfirmWindowOptions = {
  title: '保存していない変更があります',
  description: '変更を保存せずに閉じますか？',
  confirmLabel: '保存せずに閉じる',
  tone: 'danger',
};

export const RESET_CONFIRMATION: Confirmation = {
  title: '科目と摘要を既定の形式に戻しますか？',
  description:
    '出力する行・勘定科目・摘要の書式を、Selvio の既定の形式に戻します。登録した名前は削除されません。',
  sections: [],
  confirmLabel: '既定の形式に戻す',
};

/** The seller edits a draft, which no reading touches. Names are registered and deleted at once. */
export function useTaxCsvSettingWindow({
  openingJournalLineRole,
  openingFieldRefusal = null,
  server,
  reading,
  selectedPlatforms,
  onClose,
}: TaxCsvSettingWindowInputs) {
  const { record: latestSettings, notice: readingNotice } = useSyncExternalStore(
    reading.listenForChange,
    reading.latest,
  );
  const [drafted, setDrafted] = useState<DraftOfSettings | null>(null);
  const draft = drafted?.draft ?? null;
  // Another device may have chosen another software since. The draft stays with its own.
  const settings =
    drafted && latestSettings?.taxSoftware !== drafted.madeFrom.taxSoftware
      ? drafted.madeFrom
      : latestSettings;
  const [isOpening, setIsOpening] = useState(true);
  const [openedPage, setOpenedPage] = useState<TaxCsvPage | null>(() =>
    pageOfRole(openingJournalLineRole),
  );
  const [windowNotice, setWindowNotice] = useState<CustomerNotice | null>(null);
  const [fieldRefusal, setFieldRefusal] = useState(openingFieldRefusal);
  const [isSending, setIsSending] = useState(false);
  /** Saved, though the settings could not be read again since. */
  const [savedDraft, setSavedDraft] = useState<TaxCsvDraft | null>(null);
  const previews = useDescriptionPreviews(server, settings, draft);

  useEffect(() => {
    let isNeeded = true;
    readAgain(reading).then((read) => {
      if (!isNeeded) return;
      // Settings from an earlier reading would undo what was saved since, perhaps on another device.
      if (read) setDrafted((typed) => typed ?? newDraftOf(read));
      setIsOpening(false);
    });
    return () => {
      isNeeded = false;
    };
  }, [reading]);

  const hasUnsavedChange =
    settings !== null && draft !== null && draft !== savedDraft && hasDraftChanged(settings, draft);
  useReportUnsavedWork(UnsavedWorkKind.SETTINGS_INPUT, hasUnsavedChange);

  const saveBlockReason =
    settings && draft && saveBlockReasonOf(settings, draft, payoutPlatformsOf(selectedPlatforms));

  const changeDraft = (change: (draft: TaxCsvDraft) => TaxCsvDraft) => {
    setFieldRefusal(null);
    setDrafted((current) => current && { ...current, draft: change(current.draft) });
  };

  /** Null when the port threw. */
  const ask = async <Answer extends ServerAnswer>(
    call: () => Promise<Answer>,
  ): Promise<Answer | null> => {
    setWindowNotice(null);
    try {
      return await call();
    } catch (failure) {
      console.error('[taxCsvSetting] 科目と摘要の口が投げた（約束は投げない）', failure);
      return null;
    }
  };

  const tellFailure = (answer: FailedServerAnswer | null): Promise<TaxCsvSettings | null> => {
    setWindowNotice(answer ? noticeOfFailedAnswer(answer) : SERVER_PORT_THREW_NOTICE);
    // Where only the answer got lost, the settings have changed.
    return readAgain(reading);
  };

  /** All lines are sent at once: those that the seller left alone, as the server has them by now. */
  const bringUpToDate = async (typed: DraftOfSettings): Promise<DraftOfSettings> => {
    const read = await readAgain(reading);
    if (typed.wasSent || read?.taxSoftware !== typed.madeFrom.taxSoftware) return typed;
    const draft = draftOverSettings(typed.draft, typed.madeFrom, read);
    return { ...typed, madeFrom: read, draft };
  };

  const save = async () => {
    if (!drafted || saveBlockReason !== null || isSending) return;
    setIsSending(true);
    const newest = await bringUpToDate(drafted);
    setDrafted({ ...newest, wasSent: true });
    const { draft, madeFrom } = newest;
    const answer = await ask(() =>
      server.editTaxCsvLineSettings(settingsToSaveOf(madeFrom, draft)),
    );
    const read = isDone(answer) ? await readAgain(reading) : null;
    setIsSending(false);
    if (answer?.kind === ServerAnswerKind.REFUSED) {
      const refusal = refusalNoticeOfSettingAnswer(answer, madeFrom.taxSoftware);
      setFieldRefusal(refusal);
      setOpenedPage((opened) => pageOfRole(refusal.journalLineRole) ?? opened);
    } else if (!isDone(answer)) {
      void tellFailure(answer);
    } else if (read) {
      toast.success(SAVED_TEXT);
      onClose();
    } else {
      setSavedDraft(draft);
    }
  };

  const resetSoftwareOfDraft = async () => {
    // The server resets whichever software is chosen by now.
    const present = await readAgain(reading);
    if (!present) return;
    if (present.taxSoftware !== settings?.taxSoftware) {
      setDrafted(newDraftOf(present));
      toast.error(SOFTWARE_CHANGED_TEXT);
      return;
    }
    const answer = await ask(server.resetTaxCsvLineSettings);
    if (!isDone(answer)) {
      void tellFailure(answer);
      return;
    }
    const read = await readAgain(reading);
    setFieldRefusal(null);
    // The draft from before the reset would undo it with the next save.
    setDrafted(read && newDraftOf(read));
    if (read) toast.success(RESET_TEXT);
  };

  const reset = async () => {
    if (isSending || !(await askConfirmation(RESET_CONFIRMATION))) return;
    setIsSending(true);
    await resetSoftwareOfDraft();
    setIsSending(false);
  };

  const deleteRegisteredName = async (registered: RegisteredTaxCsvName) => {
    if (!settings || isSending) return;
    const confirmation = deletionConfirmationOf(registered);
    if (confirmation && !(await askConfirmation(confirmation))) return;
    const { nameKind, name } = registered;
    // No save meanwhile: the draft still has the deleted name, and would bring it back.
    setIsSending(true);
    const answer = await ask(() =>
      server.deleteTaxCsvRegisteredName(settings.taxSoftware, { nameKind, name }),
    );
    const read = await (isDone(answer) ? readAgain(reading) : tellFailure(answer));
    if (isDone(answer) || (read && !isRegistered(settings.taxSoftware, registered, read))) {
      setWindowNotice(null);
      changeDraft((current) => draftWithoutName(current, registered));
    }
    setIsSending(false);
  };

  const registerName = async (name: TaxCsvName): Promise<string | null> => {
    if (!settings) return null;
    const answer = await ask(() => server.registerTaxCsvName(settings.taxSoftware, name));
    if (!isDone(answer)) {
      return noticeTextWithNumberOf(
        answer
          ? refusalNoticeOfSettingAnswer(answer, settings.taxSoftware).notice
          : SERVER_PORT_THREW_NOTICE,
      );
    }
    await reading.reread();
    return null;
  };

  /** Set for a refusal whose field isn't shown. */
  const unplacedNotice =
    settings && draft && fieldRefusal && !isRefusedFieldShown(fieldRefusal, settings, draft)
      ? fieldRefusal.notice
      : null;
  return {
    settings,
    draft,
    previews,
    openedPage,
    setOpenedPage,
    windowNotice: windowNotice ?? unplacedNotice ?? (isOpening ? null : readingNotice),
    fieldRefusal,
    isSending,
    saveBlockReason,
    changeDraft,
    save,
    reset,
    deleteRegisteredName,
    registerName,
    requestClose: async () => {
      if (!hasUnsavedChange || (await confirmDialog(UNSAVED_CLOSE_CONFIRMATION))) onClose();
    },
  };
}

type DraftOfSettings = {
  readonly madeFrom: TaxCsvSettings;
  readonly draft: TaxCsvDraft;
  /** The server may have the draft: a value typed back since it was sent has to be saved as well. */
  readonly wasSent: boolean;
};

function newDraftOf(settings: TaxCsvSettings): DraftOfSettings {
  return { madeFrom: settings, draft: draftOf(settings), wasSent: false };
}

function pageOfRole(role: JournalLineRole | null): TaxCsvPage | null {
  return role === JournalLineRole.OPTION_FEE ? null : role;
}

/** Also true for names of a tax software that isn't chosen now: they aren't read, and may still be there. */
function isRegistered(
  taxSoftware: TaxSoftware,
  { nameKind, name }: TaxCsvName,
  read: TaxCsvSettings,
): boolean {
  return (
    read.taxSoftware !== taxSoftware ||
    registeredNamesOfKind(read.registeredNames, nameKind).includes(name)
  );
}

type DoneAnswer = { readonly kind: ServerAnswerKind.DONE };

function isDone<Answer extends ServerAnswer>(
  answer: Answer | null,
): answer is Extract<Answer, DoneAnswer> {
  return answer?.kind === ServerAnswerKind.DONE;
}

/** Null when this reading failed, whatever was read before. */
async function readAgain(reading: RecordReading<TaxCsvSettings>): Promise<TaxCsvSettings | null> {
  await reading.reread();
  const { record, notice } = reading.latest();
  return notice ? null : record;
}
