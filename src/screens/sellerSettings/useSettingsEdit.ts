import { useState } from 'react';
import type { TextValues } from '#screens/catalogue/guides/textValues.ts';
import { SaveEnd } from '#screens/catalogue/saving/savedField.ts';
import { saveEndOfAnswer } from '#screens/catalogue/saving/saveEndOfAnswer.ts';
import type { CustomerNotice } from '#screens/catalogue/serverAnswers/failureNotice.ts';
import {
  type RefusedServerAnswer,
  type ServerAnswer,
  ServerAnswerKind,
} from '#screens/catalogue/serverAnswers/serverAnswer.ts';
import {
  changedSettingFieldsOf,
  hasNoFields,
  isEditSaved,
} from '#screens/catalogue/settingValues/settingRecords.ts';
import { useIsShown } from '#screens/kit/conditions/useIsShown.ts';
import { noticeOfSettingsAnswer, settingFailureTextValuesOf } from './settingsAnswerNotices.ts';
import type { ShownSettings } from './useShownSettings.ts';

type SettingsEditInputs<Settings extends object> = {
  /** Gets the fields that differ. */
  readonly send: (edit: Partial<Settings>) => Promise<ServerAnswer>;
  /** For the notice of a failure, beside the names of the fields. */
  readonly textValues?: TextValues;
  /** What to send once more, in place of an edit that was refused. */
  readonly editAfterRefusal?: (
    refusal: RefusedServerAnswer,
    edit: Partial<Settings>,
    current: Settings,
  ) => Partial<Settings> | null;
};

type SettingsEditEnd<Settings> = {
  readonly end: SaveEnd;
  readonly notice: CustomerNotice | null;
  /** Null when nothing was saved, or nothing differed. */
  readonly savedEdit: Partial<Settings> | null;
  /** The edit may have been saved all the same: a later reading tells. */
  readonly unansweredEdit: Partial<Settings> | null;
};

/** What one editor changes in a record of the settings, and what became of it. */
export function useSettingsEdit<Settings extends object>(
  shown: ShownSettings<Settings>,
  { send, textValues, editAfterRefusal }: SettingsEditInputs<Settings>,
) {
  const [failure, setFailure] = useState<SettingsEditEnd<Settings> | null>(null);
  const [savedEditCount, setSavedEditCount] = useState(0);
  const isShown = useIsShown();

  const sendEdit = async (edit: Partial<Settings>, current: Settings) => {
    const answer = await send(edit);
    const nextEdit =
      answer.kind === ServerAnswerKind.REFUSED && editAfterRefusal?.(answer, edit, current);
    return nextEdit ? { edit: nextEdit, answer: await send(nextEdit) } : { edit, answer };
  };

  /**
   * Takes the change from the settings as they are when its turn comes. For a saved field, which itself
   * shows and tells what could not be saved.
   */
  const saveEdit = (changeOf: (current: Settings) => Partial<Settings>) =>
    shown.saveInTurn<SettingsEditEnd<Settings>>(async (current, isInDoubt, readingNotice) => {
      if (readingNotice) {
        return { ...NOTHING_DIFFERS, end: SaveEnd.NOT_REACHED, notice: readingNotice };
      }
      const given = changeOf(current);
      const change = isInDoubt ? given : changedSettingFieldsOf(current, given);
      if (hasNoFields(change)) return NOTHING_DIFFERS;
      const { edit, answer } = await sendEdit(change, current);
      if (answer.kind === ServerAnswerKind.DONE) return { ...NOTHING_DIFFERS, savedEdit: edit };
      const end = saveEndOfAnswer(answer);
      return {
        end,
        notice: noticeOfSettingsAnswer(answer, {
          ...settingFailureTextValuesOf(edit),
          ...textValues,
        }),
        savedEdit: null,
        unansweredEdit: end === SaveEnd.NOT_REACHED ? edit : null,
      };
    });

  /** Saves a change that has no saved field, and shows here why it failed. */
  const requestEdit = async (changeOf: (current: Settings) => Partial<Settings>) => {
    const ended = await saveEdit(changeOf);
    const { end, notice, savedEdit } = ended;
    if (notice && !isShown.current) void shown.tellUnsavedChange(notice);
    if (notice || savedEdit) setFailure(notice && ended);
    if (savedEdit) setSavedEditCount((count) => count + 1);
    return { isSaved: end === SaveEnd.SAVED, savedEdit };
  };

  const hasArrived =
    failure?.unansweredEdit &&
    !shown.isInDoubt &&
    isEditSaved(shown.settings, failure.unansweredEdit);
  return {
    notice: (!hasArrived && failure?.notice) || null,
    savedEditCount,
    requestEdit,
    saveEdit,
  };
}

const NOTHING_DIFFERS = {
  end: SaveEnd.SAVED,
  notice: null,
  savedEdit: null,
  unansweredEdit: null,
} as const;
