import type { CustomerNotice } from '#screens/catalogue/serverAnswers/failureNotice.ts';

export enum SaveEnd {
  SAVED = 'SAVED',
  /** The seller said no to what the change would do: the value goes back to what was there. */
  DECLINED = 'DECLINED',
  /** What was typed stays, for the seller to mend. */
  REFUSED = 'REFUSED',
  /** What was typed stays, and is sent again as soon as the seller leaves the field or its window. */
  NOT_REACHED = 'NOT_REACHED',
}

/** After a longer time, the seller may have changed the value on another device. */
const LONGEST_REPEATED_SENDING_MILLISECONDS = 10_000;

export type SaveOutcome = {
  readonly end: SaveEnd;
  /** For when no view shows the field any more. */
  readonly notice: CustomerNotice | null;
  /** A later reading tells that only the answer got lost. The owner takes back what it has told. */
  readonly onFoundSaved?: () => void;
};

export type SaveAnswer = SaveEnd | SaveOutcome;

export const SAVED_ELSEWHERE_NOTICE: CustomerNotice = {
  text: 'ほかの画面で先に変更されています。入力した内容をご確認ください。',
  errorNumber: '',
};
const SAVED_ELSEWHERE: SaveOutcome = {
  end: SaveEnd.NOT_REACHED,
  notice: SAVED_ELSEWHERE_NOTICE,
};

export type ReadValue<Value> = {
  readonly value: Value;
  readonly readingNumber: number;
};

/** Whether a text stands for a value. */
type TextTest<Value> = (text: string, value: Value) => boolean;

export type FieldSave<Value> = {
  readonly value: Value;
  readonly read: ReadValue<Value>;
  /** Saves of one lane go one after the other, with the questions that they ask. */
  readonly lane: string;
  readonly textOf: (value: Value) => string;
  /** Once no view shows the field, only the field tells of a failure, since it may send the request again. */
  readonly request: SaveRequest;
};

type SavedFieldInputs = {
  readonly enqueue: (lane: string, send: () => Promise<void>) => Promise<void>;
  readonly nextReadingNumber: () => number;
  readonly tellChange: () => void;
  /** No view shows the field any more. */
  readonly isLeft: () => boolean;
  readonly tellUnsaved: (notice: CustomerNotice | null) => void;
  /** Nothing is left to save, whatever was told before. */
  readonly tellSaved: () => void;
  /** What was typed or chosen is dropped, and what was there before applies again. */
  readonly tellDeclined: () => void;
};

enum TypedTextState {
  /** The seller stands in the field and has changed nothing. */
  HELD = 'HELD',
  CHANGED = 'CHANGED',
  /** The same text would be refused again. */
  REFUSED = 'REFUSED',
}

type TypedText<Value> = {
  readonly text: string;
  readonly state: TypedTextState;
  /** What applied when the typing began. Missing where nobody knows, as after a save that failed since. */
  readonly before?: { readonly value: Value } | undefined;
  /** Why it could not be saved. Missing in what the seller has typed since. */
  readonly failure?: SaveOutcome;
};

type SentValue<Value> = {
  readonly value: Value;
  /** Readings before this one may still hold the value from before. */
  readonly firstReadingNumber: number;
};

type RequestEnd = {
  readonly outcome: SaveOutcome;
  /** The first sending may have arrived, though its answer got lost. */
  readonly isAnswerLost: boolean;
};

/** What saves a field, or at once several that nobody may see apart. It ends in the same way for each. */
export class SaveRequest {
  readonly #send: () => SaveAnswer | Promise<SaveAnswer>;
  #end: Promise<RequestEnd> | null = null;

  constructor(send: () => SaveAnswer | Promise<SaveAnswer>) {
    this.#send = send;
  }

  end(isRepeatedWhenLost: () => boolean): Promise<RequestEnd> {
    this.#end ??= this.#sendOnceOrTwice(isRepeatedWhenLost);
    return this.#end;
  }

  async #sendOnceOrTwice(isRepeatedWhenLost: () => boolean): Promise<RequestEnd> {
    const sentAt = performance.now();
    const outcome = await this.#sendOnce();
    const isAnswerLost = outcome.end === SaveEnd.NOT_REACHED;
    const isRepeated =
      isAnswerLost &&
      performance.now() - sentAt < LONGEST_REPEATED_SENDING_MILLISECONDS &&
      isRepeatedWhenLost();
    return { outcome: isRepeated ? await this.#sendOnce() : outcome, isAnswerLost };
  }

  async #sendOnce(): Promise<SaveOutcome> {
    try {
      const answer = await this.#send();
      return typeof answer === 'string' ? { end: answer, notice: null } : answer;
    } catch (failure) {
      console.error('[savedField] 保存が投げた（届かなかったとして扱う）', failure);
      return { end: SaveEnd.NOT_REACHED, notice: null };
    }
  }
}

/**
 * A value on its way from the seller's keys to the server. The view shows the first that there is:
 *
 * | value            | begins                                   | ends                                              |
 * | ---------------- | ---------------------------------------- | ------------------------------------------------- |
 * | typed, `HELD`    | the seller enters the field              | dropped as they leave                             |
 * | typed, `CHANGED` | with each key; a save that never arrived | the field is left: waiting                        |
 * | typed, `REFUSED` | the server has refused it                | with the next key                                 |
 * | waiting          | saved, while its lane is busy            | replaced by a later one; its turn comes: sent     |
 * | sent             | its request leaves                       | saved: by a reading that began since. Else typed  |
 * | read             |                                          |                                                   |
 *
 * After a lost answer nobody knows what applies until a reading that began later tells. Until then whatever is
 * left is sent, also the value from before.
 */
export class SavedField<Value> {
  readonly #inputs: SavedFieldInputs;
  #typed: TypedText<Value> | null = null;
  #waiting: FieldSave<Value> | null = null;
  #sent: SentValue<Value> | null = null;
  /** Readings before this one can't tell whether a save arrived whose answer got lost. */
  #firstTellingReadingNumber = 0;
  #changeCount = 0;

  constructor(inputs: SavedFieldInputs) {
    this.#inputs = inputs;
  }

  /** Another number after every change, so that a view needn't follow the other fields. */
  readonly changeCount = (): number => this.#changeCount;

  typedText(): string | null {
    return this.#typed?.text ?? null;
  }

  hasUnsavedText(): boolean {
    return this.#typed !== null && this.#typed.state !== TypedTextState.HELD;
  }

  /** Why the text that stands there is not saved. */
  unsavedNotice(): CustomerNotice | null {
    return this.#typed?.failure?.notice ?? null;
  }

  /** What another device has saved since the typing began, and the typed text would replace. */
  newerValueIn(read: ReadValue<Value>): { readonly value: Value } | null {
    const before = this.#typed?.before;
    const now = this.#certainValueOver(read);
    if (!before || !now || !this.hasUnsavedText()) return null;
    return isSameApartFromSpace(now.value, before.value) ? null : now;
  }

  /** What applies as far as the seller knows: what was sent last, until a reading can tell better. */
  valueOver(read: ReadValue<Value>): Value {
    return this.#waiting ? this.#waiting.value : this.#sentValueOver(read);
  }

  /**
   * Called with the shown text when the seller enters the field: from then on no reading replaces it. What
   * it is typed over matters when the field closes.
   */
  enterText(text: string, shownText: string, read?: ReadValue<Value>): void {
    // A text that is typed over a failed one begins anew.
    const before =
      this.#typed && !this.#typed.failure ? this.#typed.before : this.#certainValueOver(read);
    if (text !== shownText) this.#typed = { text, state: TypedTextState.CHANGED, before };
    else this.#typed ??= { text, state: TypedTextState.HELD, before };
    this.#tellChange();
  }

  /** The seller leaves the field. Gives the text that must now be read as a value. */
  textAtLeaving(): string | null {
    if (this.#typed?.state === TypedTextState.CHANGED) return this.#typed.text;
    if (this.#typed?.state === TypedTextState.HELD) this.dropText();
    return null;
  }

  /**
   * The field goes away, maybe long after its text was typed. What another device has saved since is newer:
   * only the seller in the field may replace it.
   */
  textAtClosing(read: ReadValue<Value>, isTextOf: TextTest<Value>): string | null {
    this.dropAppliedText(read, isTextOf, true);
    const text = this.textAtLeaving();
    if (text === null || !this.#typed || !this.newerValueIn(read)) return text;
    const { failure = SAVED_ELSEWHERE } = this.#typed;
    this.#typed = { ...this.#typed, failure };
    this.#tellChange();
    this.#inputs.tellUnsaved(failure.notice);
    return null;
  }

  /** What was typed as the field went away can't be read as a value. */
  tellUnreadable(): void {
    this.#inputs.tellUnsaved(null);
  }

  /** The seller gives up what was typed. */
  dropText(): void {
    this.#typed = null;
    this.#tellChange();
  }

  /**
   * Nothing is left to save. A save arrived whose answer got lost: sent again by leaving, it would undo what
   * another window has saved since. Or the seller typed what applies, which then waits for no button.
   * Gives whether a save was found.
   */
  dropAppliedText(
    read: ReadValue<Value>,
    isTextOf: TextTest<Value>,
    isUnsentTextDropped: boolean,
  ): boolean {
    if (!this.#typed || !this.hasUnsavedText() || this.#isUncertain(read)) return false;
    const { text, failure } = this.#typed;
    if (!failure && !isUnsentTextDropped) return false;
    if (!isTextOf(text, this.valueOver(read))) return false;
    this.dropText();
    failure?.onFoundSaved?.();
    this.#inputs.tellSaved();
    return failure !== undefined;
  }

  /** The typed text stands for this value. Of several that wait, the last one is sent. */
  save(save: FieldSave<Value>): void {
    const isChanged = this.#isUncertain(save.read) || save.value !== this.valueOver(save.read);
    this.#typed = null;
    if (isChanged) {
      const isInLane = this.#waiting !== null;
      this.#waiting = save;
      if (!isInLane) void this.#inputs.enqueue(save.lane, () => this.#sendWaiting());
    } else {
      this.#inputs.tellSaved();
    }
    this.#tellChange();
  }

  async #sendWaiting(): Promise<void> {
    const save = this.#waiting;
    this.#waiting = null;
    if (!save) return;
    const sentBefore = this.#sent;
    const valueBefore = this.#sentValueOver(save.read);
    if (!this.#isUncertain(save.read) && save.value === valueBefore) return;
    this.#sent = { value: save.value, firstReadingNumber: Number.POSITIVE_INFINITY };
    const { outcome, isAnswerLost } = await save.request.end(
      // A field out of view is not left again, and no reading tells what became of its value.
      () => this.#waiting === null && this.#inputs.isLeft(),
    );
    const { end, notice } = outcome;
    const firstReadingNumber = this.#inputs.nextReadingNumber();
    if (isAnswerLost) this.#firstTellingReadingNumber = firstReadingNumber;
    if (end === SaveEnd.SAVED) {
      this.#firstTellingReadingNumber = 0;
      this.#sent = { value: save.value, firstReadingNumber };
      this.#inputs.tellSaved();
    } else {
      this.#sent = sentBefore;
      const isReplaced = this.hasUnsavedText() || this.#waiting !== null;
      // What has been typed since began over the value that failed.
      if (this.#typed) this.#typed = { ...this.#typed, before: undefined };
      if (!isReplaced && end === SaveEnd.DECLINED) {
        this.#inputs.tellDeclined();
        // The seller declines without a notice. With one, a refused choice goes back to what was there.
        if (notice) this.#inputs.tellUnsaved(notice);
      } else if (!isReplaced) {
        const state = end === SaveEnd.REFUSED ? TypedTextState.REFUSED : TypedTextState.CHANGED;
        const before = { value: valueBefore };
        this.#typed = { text: save.textOf(save.value), state, before, failure: outcome };
        this.#inputs.tellUnsaved(notice);
      }
    }
    this.#tellChange();
  }

  #tellChange(): void {
    this.#changeCount += 1;
    this.#inputs.tellChange();
  }

  #certainValueOver(read?: ReadValue<Value>): { readonly value: Value } | undefined {
    return read && !this.#isUncertain(read) ? { value: this.valueOver(read) } : undefined;
  }

  #isUncertain(read: ReadValue<Value>): boolean {
    return read.readingNumber < this.#firstTellingReadingNumber;
  }

  #sentValueOver(read: ReadValue<Value>): Value {
    return this.#sent && read.readingNumber < this.#sent.firstReadingNumber
      ? this.#sent.value
      : read.value;
  }
}

/** The server may save a text without the space around it. */
function isSameApartFromSpace(one: unknown, other: unknown): boolean {
  return typeof one === 'string' && typeof other === 'string'
    ? one.trim() === other.trim()
    : one === other;
}
