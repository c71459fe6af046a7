import { useEffect, useState } from 'react';
import {
  buildChosenFieldsEdit,
  type ChosenListingField,
  type ListingFieldProblem,
} from '#screens/catalogue/product/listingFieldsEdit.ts';
import type { ListingFieldValues } from '#screens/catalogue/product/listingFieldValues.ts';
import { SaveEnd, SaveRequest } from '#screens/catalogue/saving/savedField.ts';
import type { CustomerNotice } from '#screens/catalogue/serverAnswers/failureNotice.ts';
import { useLatestValue } from '#screens/kit/conditions/useLatestValue.ts';
import { FieldLeaving } from '#screens/kit/saving/useSavedField.ts';
import type { ListingScreenPorts } from '../ports/listingScreenPorts.ts';
import {
  type ListingFieldEntry,
  NONE_CHOSEN_ENTRY,
  shownEntryTextOf,
} from './enteredListingFields.ts';
import { ListingFieldsSaveTiming } from './listingFieldsSaveTiming.ts';
import { useListingFieldsSending } from './useListingFieldsSending.ts';

export type ListingFieldsSaving = {
  readonly isSending: boolean;
  readonly problems: readonly ListingFieldProblem[];
  readonly notice: CustomerNotice | null;
  /** For a typed text. Called with the shown text when the seller enters the field. */
  readonly enterText: (entry: ListingFieldEntry, text: string) => void;
  readonly leave: (entry: ListingFieldEntry) => void;
  readonly choose: (entry: ListingFieldEntry, value: string) => void;
  readonly chooseNone: (entry: ListingFieldEntry) => void;
  /** For the form's button: all that was entered goes out together, or nothing. */
  readonly saveAll: () => void;
};

/** How the fields of one marketplace, kept in the product's account, are saved. */
export function useListingFieldsSaving(inputs: {
  readonly ports: Pick<ListingScreenPorts, 'serverPort'>;
  readonly platformCode: string;
  readonly platformName: string;
  readonly listingSettingId: number;
  /** Of the fields that the form shows. */
  readonly entries: readonly ListingFieldEntry[];
  /** Fields that the marketplace doesn't use with the present values of the others. Their texts aren't sent. */
  readonly hiddenFieldNames: readonly string[];
  readonly saveTiming: ListingFieldsSaveTiming;
  /** Called when a field holds something else than before. */
  readonly onEdited: () => void;
  readonly onSaved: (fieldValues: ListingFieldValues) => void;
}): ListingFieldsSaving {
  const { platformCode, entries, hiddenFieldNames, saveTiming } = inputs;
  const isSavedByButton = saveTiming === ListingFieldsSaveTiming.ON_SAVE_PRESSED;
  const sending = useListingFieldsSending(inputs.platformName);
  const [problems, setProblems] = useState<readonly ListingFieldProblem[]>([]);
  const latest = useLatestValue({ ...inputs, sending });

  /** Gives whether the fields can be read; else their texts stay. */
  const save = (savedEntries: readonly ListingFieldEntry[], isChosen: boolean): boolean => {
    const edit = buildChosenFieldsEdit(
      platformCode,
      savedEntries.map((entry) => chosenFieldOf(entry, shownEntryTextOf(entry))),
    );
    sending.clearNotice();
    setProblems(edit.isReady ? [] : edit.problems);
    if (!edit.isReady) return false;
    // One for all: the marketplace must not see a new category with the old size.
    const request = new SaveRequest(async () => {
      // The turn of the first one may come before the loop below has saved the others.
      await Promise.resolve();
      // While it waited, one of them may have been saved anew.
      const fieldValues = savedValuesOf(platformCode, savedEntries);
      const { listingSettingId, ports } = latest.current;
      const answer = await latest.current.sending.send(
        () => ports.serverPort.editListingFields(listingSettingId, fieldValues),
        isChosen,
      );
      if (answer === SaveEnd.SAVED) latest.current.onSaved(fieldValues);
      return answer;
    });
    for (const entry of savedEntries) {
      const { field, read, place } = entry;
      const value = shownEntryTextOf(entry).trim();
      field.save({ value, read, lane: place.lane, textOf: (text) => text, request });
    }
    return true;
  };

  const enterText = (entry: ListingFieldEntry, text: string) => {
    const shownText = shownEntryTextOf(entry);
    entry.field.enterText(text, shownText, entry.read);
    if (text !== shownText) inputs.onEdited();
  };
  const choose = (entry: ListingFieldEntry, text: string) => {
    enterText(entry, text);
    if (!isSavedByButton) save([entry], true);
  };
  const leave = (entry: ListingFieldEntry, leaving: FieldLeaving) => {
    // With a save button, a changed text stays in its field until the button is pressed.
    const isKept = isSavedByButton && entry.field.hasUnsavedText();
    if (isKept) return;
    const leftText =
      leaving === FieldLeaving.BY_CLOSING
        ? entry.field.textAtClosing(entry.read, isTextOf)
        : entry.field.textAtLeaving();
    if (leftText === null) return;
    if (hiddenFieldNames.includes(entry.fieldInput.fieldName)) entry.field.dropText();
    else if (!save([entry], false) && leaving === FieldLeaving.BY_CLOSING) {
      entry.field.tellUnreadable();
    }
  };

  const latestLeave = useLatestValue((fieldName: string) => {
    const entry = entries.find((one) => one.fieldInput.fieldName === fieldName);
    if (entry) leave(entry, FieldLeaving.BY_CLOSING);
  });
  const shownFieldNames = entries.map((entry) => entry.fieldInput.fieldName).join();
  const account = entries[0]?.place.account;
  // biome-ignore lint/correctness/useExhaustiveDependencies: the names stand for the entries
  useEffect(() => {
    const removals = entries.map(({ place, fieldInput: { fieldName } }) =>
      place.account.addOpenField(
        place.fieldId,
        () => latestLeave.current(fieldName),
        isSavedByButton,
      ),
    );
    return () => {
      for (const remove of removals) remove();
    };
  }, [account, shownFieldNames, isSavedByButton, latestLeave]);

  useEffect(() => {
    const foundEntries = entries.filter(({ field, read }) =>
      field.dropAppliedText(read, isTextOf, isSavedByButton),
    );
    if (foundEntries.length > 0) inputs.onSaved(savedValuesOf(platformCode, foundEntries));
  });

  return {
    isSending: sending.isSending,
    problems,
    notice: sending.notice,
    enterText,
    leave: (entry) => leave(entry, FieldLeaving.BY_SELLER),
    choose,
    chooseNone: (entry) => choose(entry, NONE_CHOSEN_ENTRY),
    saveAll: () => {
      const editedEntries = entries.filter(({ field }) => field.hasUnsavedText());
      const isHidden = ({ fieldInput }: ListingFieldEntry) =>
        hiddenFieldNames.includes(fieldInput.fieldName);
      const isRead = save(
        editedEntries.filter((entry) => !isHidden(entry)),
        false,
      );
      if (isRead) for (const { field } of editedEntries.filter(isHidden)) field.dropText();
    },
  };
}

const isTextOf = (text: string, value: string): boolean => text === value;

/** The values with which the fields were last saved, not what has been typed into them since. */
function savedValuesOf(
  platformCode: string,
  entries: readonly ListingFieldEntry[],
): ListingFieldValues {
  const edit = buildChosenFieldsEdit(
    platformCode,
    entries.map((entry) => chosenFieldOf(entry, entry.field.valueOver(entry.read))),
  );
  return edit.isReady ? edit.fieldValues : {};
}

function chosenFieldOf(
  { fieldInput: { fieldName } }: ListingFieldEntry,
  enteredText: string,
): ChosenListingField {
  const isNoneChosen = enteredText === NONE_CHOSEN_ENTRY;
  return {
    fieldName,
    enteredText: isNoneChosen ? '' : enteredText,
    isNoneChosen,
  };
}
