import { type ReadValue, SaveEnd, type SaveOutcome } from '#screens/catalogue/saving/savedField.ts';
import { useSavedField } from '#screens/kit/saving/useSavedField.ts';
import type { SavingPlace } from '#screens/kit/saving/useSavingPlace.ts';

/** A value that is chosen, not typed. It is saved at once, or by a button. */
export function useSavedChoice<Value extends string>({
  read,
  place,
  isSavedByButton = false,
  save,
}: {
  readonly read: ReadValue<Value>;
  readonly place: SavingPlace;
  readonly isSavedByButton?: boolean;
  readonly save: (value: Value) => Promise<SaveOutcome>;
}) {
  const { value, text, isEditing, enterText, leave, choose } = useSavedField<Value>({
    read,
    place,
    isSavedByButton,
    textOf: (one) => one,
    readText: (one) => ({ value: one as Value }), // only chosen values are entered
    save: async (one) => {
      const outcome = await save(one);
      return outcome.end === SaveEnd.REFUSED
        ? { ...outcome, end: endOfRefusal(isSavedByButton) }
        : outcome;
    },
  });
  return {
    /** What was chosen and sent last, until a reading can tell better. */
    appliedValue: value,
    shownValue: text as Value, // the text of a value
    hasUnsavedValue: isEditing,
    choose: isSavedByButton ? enterText : choose,
    save: leave,
  };
}

/** A refused choice goes back. With a button it stays, and the button sends it again. */
function endOfRefusal(isSavedByButton: boolean): SaveEnd {
  return isSavedByButton ? SaveEnd.NOT_REACHED : SaveEnd.DECLINED;
}
