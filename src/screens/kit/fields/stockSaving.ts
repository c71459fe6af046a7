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
  stockSaveTimingOf,
} from '#screens/catalogue/fields/stockFieldPolicy.ts';
import type { SavingAccount } from '#screens/catalogue/saving/savingAccount.ts';
import { ChangeListeners } from '#shared/changeListeners.ts';

export type StockSaveClock = {
  /** Runs the action once after the time, unless the returned function is called before. */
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

/** What the seller does with the field. */
enum StockEdit {
  NONE = 'NONE',
  TYPING = 'TYPING',
  UNREADABLE = 'UNREADABLE',
  WAITING = 'WAITING',
}

/** What became of the change that was handed over last. */
enum LastChange {
  SETTLED = 'SETTLED',
  UNDER_WAY = 'UNDER_WAY',
  UNCERTAIN = 'UNCERTAIN',
}

type StockSavingState = {
  readonly field: NumberField;
  readonly edit: StockEdit;
  readonly lastChange:
    | { readonly state: LastChange.SETTLED | LastChange.UNDER_WAY }
    | { readonly state: LastChange.UNCERTAIN; readonly change: HandedOverStockChange };
  /** What applies when the edit comes to nothing. */
  readonly stockReadWhileEditing: number | null;
  /** Reads before this one may hold the stock from before the last change. */
  readonly firstTellingRevision: number;
  readonly hasFailedSinceClosing: boolean;
};

/**
 * The edit and the last change go on side by side.
 *
 * | edit         | begins                              | ends                                              |
 * | ------------ | ----------------------------------- | ------------------------------------------------- |
 * | `NONE`       |                                     | with a key or a step                              |
 * | `TYPING`     | with each key or step               | after a pause, by Enter or by leaving: is decided |
 * | `UNREADABLE` | decided, and no stock               | with the next key                                 |
 * | `WAITING`    | decided, and the last change is out | is decided anew once that is `SETTLED`            |
 *
 * | last change | begins                          | a read then                                       |
 * | ----------- | ------------------------------- | ------------------------------------------------- |
 * | `SETTLED`   | saved or refused                | is shown, but never over an edit                  |
 * | `UNDER_WAY` | handed over                     | may be from before it, and tells nothing          |
 * | `UNCERTAIN` | its answer got lost             | tells whether it arrived: `SETTLED`               |
 */
export function stockSavingOf(initialField: NumberField) {
  // Kept here and not in the drawing, so that timers and answers see the field as it is.
  let state: StockSavingState = {
    field: initialField,
    edit: StockEdit.NONE,
    lastChange: { state: LastChange.SETTLED },
    stockReadWhileEditing: null,
    firstTellingRevision: 0,
    hasFailedSinceClosing: false,
  };
  const listeners = new ChangeListeners('[stockSaving] 購読者の失敗');
  /** Those of the field that was drawn last. */
  let operations: () => StockSavingOperations;
  let cancelPause = () => {};
  let isComposing = false;

  const change = (changed: Partial<StockSavingState>) => {
    state = { ...state, ...changed };
    listeners.tellAll();
  };

  const show = (stock: number) =>
    change({ field: numberFieldOf(stock), edit: StockEdit.NONE, stockReadWhileEditing: null });

  const goOnTyping = () => {
    cancelPause();
    change({ edit: StockEdit.TYPING });
    // What an input method composes isn't typed yet: that pause has no end of its own.
    if (!isComposing) {
      cancelPause = operations().saveClock.waitThen(STOCK_SAVE_PAUSE_MILLISECONDS, decide);
    }
  };

  const decide = (isLeavingWindow = false) => {
    if (state.edit === StockEdit.NONE) return;
    const decision = decideStockChange({ stockField: state.field, isLeavingWindow });
    if (decision.kind === StockChangeKind.AWAIT_RETURN_TO_WINDOW) return;
    cancelPause();
    const isRefused = decision.kind === StockChangeKind.REFUSED_INPUT;
    operations().onRefusedInput(isRefused ? decision : null);
    const { field, lastChange, stockReadWhileEditing } = state;
    if (isRefused) {
      change({ edit: StockEdit.UNREADABLE });
    } else if (lastChange.state === LastChange.UNCERTAIN) {
      change({ edit: StockEdit.WAITING });
    } else if (decision.kind === StockChangeKind.UNCHANGED) {
      show(stockReadWhileEditing ?? field.readValue);
    } else if (lastChange.state === LastChange.UNDER_WAY) {
      change({ edit: StockEdit.WAITING });
    } else {
      show(decision.stockAfter);
      void handOver(decision);
    }
  };

  const handOver = async (handedOver: HandedOverStockChange) => {
    change({ lastChange: { state: LastChange.UNDER_WAY } });
    let outcome = StockSaveOutcome.NOT_REACHED;
    try {
      outcome = (await operations().onStockChange(handedOver)) ?? StockSaveOutcome.SAVED;
    } finally {
      takeAnswer(handedOver, outcome);
    }
  };

  const takeAnswer = (handedOver: HandedOverStockChange, outcome: StockSaveOutcome) => {
    const isSaved = outcome === StockSaveOutcome.SAVED;
    const stockNow = isSaved ? handedOver.stockAfter : stockBeforeHandingOver(handedOver);
    change({
      lastChange:
        outcome === StockSaveOutcome.NOT_REACHED
          ? { state: LastChange.UNCERTAIN, change: handedOver }
          : { state: LastChange.SETTLED },
      hasFailedSinceClosing: state.hasFailedSinceClosing || !isSaved,
    });
    // An edit that was decided over a refused stock goes with it.
    const isDropped = outcome === StockSaveOutcome.NOT_SAVED && state.edit !== StockEdit.TYPING;
    if (state.edit === StockEdit.NONE || isDropped) {
      // Not left to the next read: without a connection there is none, and the stock would look saved.
      show(stockNow);
      operations().onRefusedInput(null);
      return;
    }
    change({ field: { ...state.field, readValue: stockNow } });
    if (!isSaved && !operations().isShown()) dropUnsendableText();
    else decideIfWaiting();
  };

  const decideIfWaiting = () => {
    if (state.edit === StockEdit.WAITING) decide();
  };

  /** The field goes, and with it the reads. */
  const dropUnsendableText = () => {
    const { edit, field, lastChange, stockReadWhileEditing } = state;
    const isWaitingForRead =
      edit === StockEdit.WAITING && lastChange.state === LastChange.UNCERTAIN;
    if (edit !== StockEdit.UNREADABLE && !isWaitingForRead) return;
    show(stockReadWhileEditing ?? field.readValue);
    operations().onTextDropped();
  };

  return {
    field: () => state.field,
    listenForChange: (listener: () => void) => listeners.add(listener),
    takeOperations: (newOperations: () => StockSavingOperations) => {
      operations = newOperations;
    },
    ignoreReadsBefore: (firstTellingRevision: number) => change({ firstTellingRevision }),
    editField: (newField: NumberField, editKind: StockFieldEditKind) => {
      // Only the text is the seller's. An answer may have changed the rest since it was drawn.
      change({ field: enterNumberText(state.field, newField.enteredText) });
      goOnTyping();
      if (stockSaveTimingOf(state.field, editKind) === StockSaveTiming.NOW) decide();
    },
    leaveField: decide,
    followComposition: (isNowComposing: boolean) => {
      isComposing = isNowComposing;
      if (state.edit !== StockEdit.NONE) goOnTyping();
    },
    takeRead: (readStock: number, readRevision: number) => {
      const { edit, field, lastChange } = state;
      const isTelling = readRevision >= state.firstTellingRevision;
      if (!isTelling || lastChange.state === LastChange.UNDER_WAY) return;
      change({ lastChange: { state: LastChange.SETTLED } });
      if (edit === StockEdit.NONE) {
        show(readStock);
        return;
      }
      // The seller types over the stock that they saw.
      const readValue =
        lastChange.state === LastChange.UNCERTAIN
          ? stockAfterFailure(lastChange.change, readStock)
          : field.readValue;
      change({ field: { ...field, readValue }, stockReadWhileEditing: readStock });
      decideIfWaiting();
    },
    saveAtClosing: () => {
      change({ hasFailedSinceClosing: false });
      if (state.edit === StockEdit.TYPING) decide();
    },
    dropUnsendableText,
    /** A text that can't be read stays in the field. */
    isSavedAtClosing: () => !state.hasFailedSinceClosing && state.edit === StockEdit.NONE,
  };
}

function stockBeforeHandingOver(change: HandedOverStockChange): number {
  return change.kind === StockChangeKind.CHANGE_STOCK ? change.stockBefore : 0;
}

/**
 * The stock that was read tells whether the change has probably arrived. Items sell meanwhile; only
 * another device may have added some.
 */
function stockAfterFailure(change: HandedOverStockChange, readStock: number): number {
  const unlikelinessOf = (stock: number) =>
    stock < readStock ? MAXIMUM_WHOLE_NUMBER + readStock - stock : stock - readStock;
  const stockBefore = stockBeforeHandingOver(change);
  return unlikelinessOf(change.stockAfter) < unlikelinessOf(stockBefore)
    ? change.stockAfter
    : stockBefore;
}
