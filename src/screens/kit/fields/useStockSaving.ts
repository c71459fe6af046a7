import { type FocusEvent, useEffect, useLayoutEffect, useSyncExternalStore } from 'react';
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
import type { SavingAccount } from '#screens/catalogue/saving/savingAccount.ts';
import { useLatestValue } from '#screens/kit/conditions/useLatestValue.ts';
import { type SavingPlace, useSavingPlace } from '#screens/kit/saving/useSavingPlace.ts';
import { ChangeListeners } from '#shared/changeListeners.ts';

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
  const { account, fieldId, lane } = useSavingPlace(savingPlace, readRevision);
  const saving = stockSavingIn(account, fieldId, initialField);
  const field = useSyncExternalStore(saving.listenForChange, saving.field);
  const latestOperations = useLatestValue({
    ...operations,
    onStockChange: (change: HandedOverStockChange) =>
      account.enqueue(lane, async () => {
        try {
          return await onStockChange(change);
        } finally {
          saving.ignoreReadsBefore(account.nextReadingNumber());
        }
      }),
  });

  useLayoutEffect(
    () => saving.useOperations(() => latestOperations.current),
    [saving, latestOperations],
  );
  // A read of the same stock counts too.
  useLayoutEffect(
    () => saving.takeRead(readStock, readRevision),
    [saving, readStock, readRevision],
  );
  useEffect(() => {
    const closeField = account.addOpenField(
      fieldId,
      saving.saveAtClosing,
      false,
      saving.isSavedAtClosing,
    );
    return () => {
      closeField();
      if (saving.dropRefusedText()) account.fieldOf(fieldId).tellUnreadable();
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

type StockSaving = ReturnType<typeof stockSavingOf>;

type StockSavingOperations = Pick<
  StockSavingInputs,
  'onStockChange' | 'saveClock' | 'onRefusedInput'
>;

const savingsByAccount = new WeakMap<SavingAccount, Map<string, StockSaving>>();

/**
 * Stays when the field goes. One that is drawn anew while a change is on its way would show the stock from
 * before, and the seller's second try would count twice.
 */
function stockSavingIn(
  account: SavingAccount,
  fieldId: string,
  initialField: NumberField,
): StockSaving {
  const savings = savingsByAccount.get(account) ?? new Map<string, StockSaving>();
  savingsByAccount.set(account, savings);
  const saving = savings.get(fieldId) ?? stockSavingOf(initialField);
  savings.set(fieldId, saving);
  return saving;
}

function stockSavingOf(initialField: NumberField) {
  // Kept here and not in the drawing, so that timers and answers see the field as it is.
  let field = initialField;
  const listeners = new ChangeListeners('[stockSaving] 購読者の失敗');
  /** Those of the field that was drawn last. */
  let operations: () => StockSavingOperations;
  /** Reads before this one may hold the stock from before the last change. */
  let firstTellingRevision = 0;
  /** A change failed, perhaps only its answer: what it left is what the next read tells. */
  let isStockUnsure = false;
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
    listeners.tellAll();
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
    isStockUnsure = outcome === StockSaveOutcome.NOT_SAVED;
    setField({ ...field, readValue: stockNow });
    // What is being typed is decided at the end of its pause.
    if (!isTyping && followUp.shouldSaveWaitingEdit && isWaitingSaveDue) decideAndSave();
  };

  return {
    field: () => field,
    listenForChange: (listener: () => void) => listeners.add(listener),
    useOperations: (newOperations: () => StockSavingOperations) => {
      operations = newOperations;
    },
    ignoreReadsBefore: (readRevision: number) => {
      firstTellingRevision = readRevision;
    },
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
    takeRead: (readStock: number, readRevision: number) => {
      if (readRevision < firstTellingRevision) return;
      stockReadWhileEditing = field.isEditing && !isChangeUnderWay ? readStock : null;
      const isStockTold = isStockUnsure && stockReadWhileEditing !== null;
      if (isStockTold) isStockUnsure = false;
      setField(
        isStockTold
          ? { ...field, readValue: readStock }
          : stockFieldAfterRead(field, readStock, isChangeUnderWay),
      );
    },
    saveAtClosing: () => {
      hasFailedAtClosing = false;
      const isTyping = cancelPause !== null;
      endPause();
      if (isTyping) decideAndSave();
    },
    /** Gives whether there was one. */
    dropRefusedText: () => {
      const isRefused =
        field.isEditing &&
        decideStockChange({ stockField: field, isLeavingWindow: false }).kind ===
          StockChangeKind.REFUSED_INPUT;
      if (isRefused) setField(numberFieldOf(stockReadWhileEditing ?? field.readValue));
      return isRefused;
    },
    /** A text that can't be read stays in the field. */
    isSavedAtClosing: () => !hasFailedAtClosing && !field.isEditing,
  };
}

function stockBeforeHandingOver(change: HandedOverStockChange): number {
  return change.kind === StockChangeKind.CHANGE_STOCK ? change.stockBefore : 0;
}
