import {
  enterNumberText,
  MAXIMUM_WHOLE_NUMBER,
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

export type HandedOverStockChange = Extract<
  StockChangeDecision,
  { readonly kind: StockChangeKind.CHANGE_STOCK | StockChangeKind.RESTORE_FROM_ZERO }
>;

export type RefusedStockInput = Extract<
  StockChangeDecision,
  { readonly kind: StockChangeKind.REFUSED_INPUT }
>;

/**
 * Saves a change, perhaps after asking the seller, and answers how that ended; no answer means saved.
 * Afterwards the owner reads the stock again and passes it with a new revision.
 */
// biome-ignore lint/suspicious/noConfusingVoidType: an operation that answers nothing fits too
type StockChangeAnswer = StockSaveOutcome | undefined | void;

export type StockSavingOperations = {
  readonly onStockChange: (
    change: HandedOverStockChange,
  ) => StockChangeAnswer | Promise<StockChangeAnswer>;
  readonly saveClock: StockSaveClock;
  /** Null when a later text is no longer refused. */
  readonly onRefusedInput: (refusal: RefusedStockInput | null) => void;
  /** Only a field that is shown hears of reads. */
  readonly isShown: () => boolean;
  /** The field has gone, and what was typed into it last can't be sent. */
  readonly onTextDropped: () => void;
};

export type StockSaving = ReturnType<typeof stockSavingOf>;

const savingsByAccount = new WeakMap<SavingAccount, Map<string, StockSaving>>();

/**
 * Stays when the field goes. One that is drawn anew while a change is on its way would show the stock from
 * before, and the seller's second try would count twice.
 */
export function stockSavingIn(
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

export function stockSavingOf(initialField: NumberField) {
  // Kept here and not in the drawing, so that timers and answers see the field as it is.
  let field = initialField;
  const listeners = new ChangeListeners('[stockSaving] 購読者の失敗');
  /** Those of the field that was drawn last. */
  let operations: () => StockSavingOperations;
  /** Reads before this one may hold the stock from before the last change. */
  let firstTellingRevision = 0;
  /** It may have arrived although it failed. Until a read tells, another change could count twice. */
  let failedChange: HandedOverStockChange | null = null;
  /** While it is set, the seller is typing. */
  let cancelPause: (() => void) | null = null;
  let isComposing = false;
  /** Then a read may still hold the stock before the change. */
  let isChangeUnderWay = false;
  /** An edit was decided that can't be sent yet. */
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
    // What is being typed now takes its place.
    hasWaitingSave = false;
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
    if (failedChange || (decision.kind !== StockChangeKind.UNCHANGED && isChangeUnderWay)) {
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
    failedChange = outcome === StockSaveOutcome.SAVED ? null : change;
    if (failedChange) hasFailedAtClosing = true;
    const stockNow =
      outcome === StockSaveOutcome.SAVED ? change.stockAfter : stockBeforeHandingOver(change);
    const isTyping = cancelPause !== null && field.isEditing;
    const followUp = stockFollowUpAfterAnswer(field, outcome);
    if (!isTyping && !followUp.field.isEditing) {
      hasWaitingSave = false;
      // Not left to the next read: without a connection there is none, and the stock would look saved.
      setField(numberFieldOf(stockNow));
      operations().onRefusedInput(null);
      return;
    }
    setField({ ...field, readValue: stockNow });
    if (followUp.shouldSaveWaitingEdit) saveWaitingEdit();
    else if (!operations().isShown()) dropUnsendableText();
  };

  const saveWaitingEdit = () => {
    if (!hasWaitingSave) return;
    hasWaitingSave = false;
    decideAndSave();
  };

  /** The field goes, and with it the reads. */
  const dropUnsendableText = () => {
    const isUnsendable =
      field.isEditing &&
      ((failedChange !== null && hasWaitingSave) ||
        decideStockChange({ stockField: field, isLeavingWindow: false }).kind ===
          StockChangeKind.REFUSED_INPUT);
    if (!isUnsendable) return;
    hasWaitingSave = false;
    setField(numberFieldOf(stockReadWhileEditing ?? field.readValue));
    operations().onTextDropped();
  };

  return {
    field: () => field,
    listenForChange: (listener: () => void) => listeners.add(listener),
    takeOperations: (newOperations: () => StockSavingOperations) => {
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
      const toldChange = failedChange;
      failedChange = null;
      if (!toldChange || !field.isEditing) {
        setField(stockFieldAfterRead(field, readStock, isChangeUnderWay));
        return;
      }
      setField({ ...field, readValue: stockAfterFailure(toldChange, readStock) });
      saveWaitingEdit();
    },
    saveAtClosing: () => {
      hasFailedAtClosing = false;
      const isTyping = cancelPause !== null;
      endPause();
      if (isTyping) decideAndSave();
    },
    dropUnsendableText,
    /** A text that can't be read stays in the field. */
    isSavedAtClosing: () => !hasFailedAtClosing && !field.isEditing,
  };
}

function stockBeforeHandingOver(change: HandedOverStockChange): number {
  return change.kind === StockChangeKind.CHANGE_STOCK ? change.stockBefore : 0;
}

/**
 * The stock that was read tells which of the two is likelier. Items sell meanwhile; only another device may
 * have added some.
 */
function stockAfterFailure(change: HandedOverStockChange, readStock: number): number {
  const unlikelinessOf = (stock: number) =>
    stock < readStock ? MAXIMUM_WHOLE_NUMBER + readStock - stock : stock - readStock;
  const stockBefore = stockBeforeHandingOver(change);
  return unlikelinessOf(change.stockAfter) < unlikelinessOf(stockBefore)
    ? change.stockAfter
    : stockBefore;
}
