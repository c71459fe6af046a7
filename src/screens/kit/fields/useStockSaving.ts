import { type FocusEvent, useEffect, useLayoutEffect, useState } from 'react';
import {
  enterNumberText,
  type NumberField,
  numberFieldOf,
} from '#screens/catalogue/fields/numberFieldPolicy.ts';
import {
  decideStockChange,
  STOCK_SAVE_PAUSE_MILLISECONDS,
  type StockChangeDecision,
  StockChangeKind,
  type StockFieldEditKind,
  StockSaveOutcome,
  StockSaveTiming,
  stockFieldAfterHandingOver,
  stockFieldAfterRead,
  stockFollowUpAfterAnswer,
  stockSaveTimingOf,
} from '#screens/catalogue/fields/stockFieldPolicy.ts';
import { useLatestValue } from '#screens/kit/conditions/useLatestValue.ts';
import { type SavingPlace, useSavingPlace } from '#screens/kit/saving/useSavingPlace.ts';

export type StockSaveClock = {
  /** Runs the action once after the time, unless what this gives is called before. */
  readonly waitThen: (milliseconds: number, action: () => void) => () => void;
};

export const REAL_STOCK_SAVE_CLOCK: StockSaveClock = {
  waitThen: (milliseconds, action) => {
    const timer = setTimeout(action, milliseconds);
    return () => clearTimeout(timer);
  },
};

type HandedOverStockChange = Extract<
  StockChangeDecision,
  { readonly kind: StockChangeKind.CHANGE_STOCK | StockChangeKind.RESTORE_FROM_ZERO }
>;

type RefusedStockInput = Extract<
  StockChangeDecision,
  { readonly kind: StockChangeKind.REFUSED_INPUT }
>;

/**
 * Saves a change, perhaps after asking the seller, and answers how that ended; no answer means saved.
 * Afterwards the owner reads the stock again and passes it with a new revision.
 */
// biome-ignore lint/suspicious/noConfusingVoidType: an operation that answers nothing fits too
type StockChangeAnswer = StockSaveOutcome | undefined | void;

export type StockSavingInputs = {
  readonly readStock: number;
  readonly readRevision: number;
  readonly onStockChange: (
    change: HandedOverStockChange,
  ) => StockChangeAnswer | Promise<StockChangeAnswer>;
  readonly saveClock: StockSaveClock;
  readonly initialField: NumberField;
  /** Null when a later text is no longer refused. */
  readonly onRefusedInput: (refusal: RefusedStockInput | null) => void;
  readonly savingPlace?: SavingPlace;
};

/** Saves the stock while the seller edits it, one change after the other. */
export function useStockSaving({
  readStock,
  readRevision,
  initialField,
  savingPlace,
  onStockChange,
  ...operations
}: StockSavingInputs) {
  const [field, showField] = useState(initialField);
  const { account, fieldId, lane } = useSavingPlace(savingPlace, readRevision);
  const latestOperations = useLatestValue({
    ...operations,
    onStockChange: (change: HandedOverStockChange) =>
      account.enqueue(lane, () => onStockChange(change)),
  });
  const [saving] = useState(() =>
    stockSavingOf(initialField, showField, () => latestOperations.current),
  );

  // biome-ignore lint/correctness/useExhaustiveDependencies: a read of the same stock counts too
  useLayoutEffect(() => saving.takeRead(readStock), [saving, readStock, readRevision]);
  useEffect(() => {
    const closeField = account.addOpenField(
      fieldId,
      saving.saveAtClosing,
      false,
      saving.isSavedAtClosing,
    );
    return () => {
      closeField();
      if (saving.hasRefusedText()) account.fieldOf(fieldId).tellUnreadable();
    };
  }, [account, fieldId, saving]);

  return {
    field,
    editField: saving.editField,
    commitField: saving.commitField,
    followComposition: saving.followComposition,
    leaveField: ({ currentTarget, relatedTarget }: FocusEvent) => {
      if (!currentTarget.contains(relatedTarget)) saving.leaveField(!document.hasFocus());
    },
  };
}

function stockSavingOf(
  initialField: NumberField,
  showField: (field: NumberField) => void,
  operations: () => Pick<StockSavingInputs, 'onStockChange' | 'saveClock' | 'onRefusedInput'>,
) {
  // Kept here and not in the drawing, so that timers and answers see the field as it is.
  let field = initialField;
  /** While it is set, the seller is typing. */
  let cancelPause: (() => void) | null = null;
  let isComposing = false;
  /** Then a read may still hold the stock before the change. */
  let isChangeUnderWay = false;
  /** An edit was decided while a change was on its way. */
  let hasWaitingSave = false;
  let stockReadWhileEditing: number | null = null;
  let hasFailedAtClosing = false;

  const setField = (newField: NumberField) => {
    field = newField;
    showField(newField);
  };

  const endPause = () => {
    cancelPause?.();
    cancelPause = null;
  };

  const beginPause = () => {
    endPause();
    // What an input method composes isn't typed yet: that pause has no end of its own.
    cancelPause = isComposing
      ? () => {}
      : operations().saveClock.waitThen(STOCK_SAVE_PAUSE_MILLISECONDS, () => {
          cancelPause = null;
          decideAndSave();
        });
  };

  const decideAndSave = (isLeavingWindow = false) => {
    if (!field.isEditing) return;
    const decision = decideStockChange({ stockField: field, isLeavingWindow });
    if (decision.kind === StockChangeKind.AWAIT_RETURN_TO_WINDOW) return;
    endPause();
    if (decision.kind === StockChangeKind.REFUSED_INPUT) {
      operations().onRefusedInput(decision);
      return;
    }
    operations().onRefusedInput(null);
    if (decision.kind !== StockChangeKind.UNCHANGED && isChangeUnderWay) {
      hasWaitingSave = true;
      return;
    }
    setField(
      decision.kind === StockChangeKind.UNCHANGED && stockReadWhileEditing !== null
        ? numberFieldOf(stockReadWhileEditing)
        : stockFieldAfterHandingOver(field, decision),
    );
    stockReadWhileEditing = null;
    if (decision.kind !== StockChangeKind.UNCHANGED) void handOver(decision);
  };

  const handOver = async (change: HandedOverStockChange) => {
    isChangeUnderWay = true;
    let outcome = StockSaveOutcome.NOT_SAVED;
    try {
      outcome = (await operations().onStockChange(change)) ?? StockSaveOutcome.SAVED;
    } finally {
      takeAnswer(change, outcome);
    }
  };

  const takeAnswer = (change: HandedOverStockChange, outcome: StockSaveOutcome) => {
    isChangeUnderWay = false;
    if (outcome === StockSaveOutcome.NOT_SAVED) hasFailedAtClosing = true;
    const isWaitingSaveDue = hasWaitingSave;
    hasWaitingSave = false;
    const stockNow =
      outcome === StockSaveOutcome.SAVED ? change.stockAfter : stockBeforeHandingOver(change);
    const isTyping = cancelPause !== null && field.isEditing;
    const followUp = stockFollowUpAfterAnswer(field, outcome);
    if (!isTyping && !followUp.field.isEditing) {
      // Not left to the next read: without a connection there is none, and the stock would look saved.
      setField(numberFieldOf(stockNow));
      operations().onRefusedInput(null);
      return;
    }
    setField({ ...field, readValue: stockNow });
    // What is being typed is decided at the end of its pause.
    if (!isTyping && followUp.shouldSaveWaitingEdit && isWaitingSaveDue) decideAndSave();
  };

  return {
    editField: (newField: NumberField, editKind: StockFieldEditKind) => {
      // Only the text is the seller's. An answer may have changed the rest since it was drawn.
      setField(enterNumberText(field, newField.enteredText));
      if (stockSaveTimingOf(field, editKind) === StockSaveTiming.NOW) decideAndSave();
      else beginPause();
    },
    commitField: () => decideAndSave(),
    leaveField: decideAndSave,
    followComposition: (isNowComposing: boolean) => {
      isComposing = isNowComposing;
      beginPause();
    },
    takeRead: (readStock: number) => {
      stockReadWhileEditing = field.isEditing && !isChangeUnderWay ? readStock : null;
      setField(stockFieldAfterRead(field, readStock, isChangeUnderWay));
    },
    saveAtClosing: () => {
      hasFailedAtClosing = false;
      const isTyping = cancelPause !== null;
      endPause();
      if (isTyping) decideAndSave();
    },
    hasRefusedText: () =>
      field.isEditing &&
      decideStockChange({ stockField: field, isLeavingWindow: false }).kind ===
        StockChangeKind.REFUSED_INPUT,
    /** A text that can't be read stays in the field. */
    isSavedAtClosing: () => !hasFailedAtClosing && !field.isEditing,
  };
}

function stockBeforeHandingOver(change: HandedOverStockChange): number {
  return change.kind === StockChangeKind.CHANGE_STOCK ? change.stockBefore : 0;
}
