import { useEffect, useSyncExternalStore } from 'react';
import {
  type ReadValue,
  type SaveAnswer,
  SaveEnd,
  SaveRequest,
} from '#screens/catalogue/saving/savedField.ts';
import { useLatestValue } from '#screens/kit/conditions/useLatestValue.ts';
import { answerPress } from '#screens/kit/notices/answerPress.ts';
import { type SavingPlace, useSavingPlace } from './useSavingPlace.ts';

/** No answer means saved. */
// biome-ignore lint/suspicious/noConfusingVoidType: an operation that answers nothing fits too
export type FieldSaveAnswer = SaveAnswer | void | Promise<SaveAnswer | void>;

export enum FieldLeaving {
  BY_SELLER = 'BY_SELLER',
  /** The field or its window goes away while the seller is still in it. */
  BY_CLOSING = 'BY_CLOSING',
}

export type SavedFieldInputs<Value> = {
  readonly read: ReadValue<Value>;
  readonly textOf: (value: Value) => string;
  /** For a value that other texts than that of `textOf` can stand for, too. */
  readonly isTextOf?: (text: string, value: Value) => boolean;
  /** Null when the text is refused, which the caller tells the seller. */
  readonly readText: (text: string, applyingValue: Value) => { readonly value: Value } | null;
  /** May be called once more after a lost answer. Once the view has gone, the field tells why it failed. */
  readonly save: (value: Value, leaving: FieldLeaving) => FieldSaveAnswer;
  /** The button calls `leave`, and closing saves nothing. */
  readonly isSavedByButton?: boolean;
  /** Without a place, the field keeps its text itself, and loses what fails after it has gone. */
  readonly place?: SavingPlace;
};

const SAVED_TEXT = '保存しました';

/** Binds a field to its saving account. */
export function useSavedField<Value>(inputs: SavedFieldInputs<Value>) {
  const { isSavedByButton, read, textOf } = inputs;
  const { isTextOf = (one, applying) => one === textOf(applying) } = inputs;
  const { account, fieldId, lane } = useSavingPlace(inputs.place, read.readingNumber);
  const field = account.fieldOf<Value>(fieldId);
  useSyncExternalStore(account.listenForChange, field.changeCount);
  const value = field.valueOver(read);
  const typedText = field.typedText();
  const text = typedText ?? textOf(value);
  const latest = useLatestValue(inputs);

  const send = async (newValue: Value, leaving: FieldLeaving): Promise<SaveAnswer> => {
    const answer = (await latest.current.save(newValue, leaving)) ?? SaveEnd.SAVED;
    const end = typeof answer === 'string' ? answer : answer.end;
    if (isSavedByButton && end === SaveEnd.SAVED) answerPress({ doneText: SAVED_TEXT });
    return answer;
  };
  const save = (newValue: Value, leaving: FieldLeaving) =>
    field.save({
      value: newValue,
      read: latest.current.read,
      lane,
      textOf,
      request: new SaveRequest(() => send(newValue, leaving)),
    });
  const leave = (leaving: FieldLeaving) => {
    const leftText =
      leaving === FieldLeaving.BY_CLOSING
        ? field.textAtClosing(latest.current.read, isTextOf)
        : field.textAtLeaving();
    if (leftText === null) return;
    const reading = latest.current.readText(leftText, field.valueOver(latest.current.read));
    if (reading) save(reading.value, leaving);
    else if (leaving === FieldLeaving.BY_CLOSING) field.tellUnreadable();
  };

  const latestLeave = useLatestValue(() => {
    if (!isSavedByButton) leave(FieldLeaving.BY_CLOSING);
  });
  useEffect(
    () => account.addOpenField(fieldId, () => latestLeave.current(), isSavedByButton),
    [account, fieldId, latestLeave, isSavedByButton],
  );

  useEffect(() => {
    field.dropAppliedText(read, isTextOf, isSavedByButton === true);
  });

  // A text that was kept would look saved without its refusal.
  useEffect(() => {
    const { current } = latest;
    const keptText = field.hasUnsavedText() ? field.typedText() : null;
    if (keptText !== null && !current.isSavedByButton) {
      current.readText(keptText, field.valueOver(current.read));
    }
  }, [field, latest]);

  return {
    value,
    text,
    isEditing: typedText !== null,
    /** Why the text that stands there could not be saved. */
    unsavedNotice: field.unsavedNotice(),
    enterText: (newText: string) =>
      field.enterText(newText, field.typedText() ?? textOf(value), read),
    leave: () => leave(FieldLeaving.BY_SELLER),
    /** For a view that goes away before the owner of the field does. */
    close: () => leave(FieldLeaving.BY_CLOSING),
    dropText: () => field.dropText(),
    /** For a value that is chosen, not typed. */
    choose: (newValue: Value) => save(newValue, FieldLeaving.BY_SELLER),
  };
}
