import type { CustomerNotice } from '#screens/catalogue/serverAnswers/failureNotice.ts';
import { ChangeListeners } from '#shared/changeListeners.ts';
import type { Removal } from '#shared/windowBridge/bridgeRecords.ts';
import { noticeOfInputHoldingListing } from './productInputSaving.ts';
import { nextReadingNumber } from './recordReading.ts';
import { SavedField } from './savedField.ts';

export type SavingAccountInputs = {
  /** Something is not saved, and no view shows the field that could tell it. A change may have no field. */
  readonly tellUnsaved: (fieldId: string, notice: CustomerNotice | null) => void;
  /** Every field that was told of is saved after all. */
  readonly takeBackUnsaved?: () => void;
  /** Reads the record now. A change whose answer got lost may stand there. */
  readonly isRecordAs?: (isExpected: RecordTest) => Promise<boolean>;
  /** For fields whose owner counts the readings itself. */
  readonly nextReadingNumber?: () => number;
};

/** Tests the record that the account belongs to. */
type RecordTest = (record: never) => boolean;

/** Listing, withdrawing and relisting go one at a time. */
export const LISTING_OPERATION_LANE = 'listing-operation';

export type ListingEnd<Answer> =
  | { readonly isSent: true; readonly answer: Answer }
  | { readonly isSent: false; readonly notice: CustomerNotice };

/** A field whose change lists the product: the listing waits for neither its lane nor its text. */
type CallingPlace = { readonly fieldId: string; readonly lane: string };

const WITHDRAWN_MEANWHILE: CustomerNotice = {
  text: '保存を待つ間に取り下げの操作をしたため、出品していません。',
  errorNumber: '',
};

type OpenField = {
  readonly fieldId: string;
  readonly leave: () => void;
  readonly isSaved: () => boolean;
};

/**
 * Everything that the seller has typed into one record and that the server has not confirmed. It outlives
 * the fields: what was typed in a window that has closed is still saved, and still there when it reopens.
 */
export class SavingAccount {
  readonly #inputs: SavingAccountInputs;
  readonly #listeners = new ChangeListeners('[savingAccount] 購読者の失敗');
  readonly #saveEndListeners = new ChangeListeners('[savingAccount] 保存の後の読み直しの失敗');
  readonly #fields = new Map<string, SavedField<unknown>>();
  readonly #waitingByLane = new Map<string, (() => Promise<void>)[]>();
  readonly #openFields = new Set<OpenField>();
  readonly #fieldIdsWithButton = new Set<string>();
  readonly #fieldIdsToldUnsaved = new Set<string>();
  /** The listings that still wait, in the order of the presses. */
  readonly #waitingListings: { readonly callingPlace: CallingPlace | null }[] = [];
  #changeCount = 0;
  #declinedCount = 0;
  #withdrawalCount = 0;
  #hasEnded = false;

  constructor(inputs: SavingAccountInputs) {
    this.#inputs = inputs;
  }

  fieldOf<Value>(fieldId: string): SavedField<Value> {
    const known = this.#fields.get(fieldId);
    // A field id stands for one kind of value.
    if (known) return known as SavedField<Value>;
    const isLeft = () => !this.isFieldShown(fieldId) && !this.#hasEnded;
    const field = new SavedField<Value>({
      enqueue: this.enqueue,
      nextReadingNumber: this.nextReadingNumber,
      tellChange: () => this.#tellChange(),
      isLeft,
      tellUnsaved: (notice) => {
        if (!isLeft()) return;
        this.#fieldIdsToldUnsaved.add(fieldId);
        this.#inputs.tellUnsaved(fieldId, notice);
      },
      tellSaved: () => {
        const wasTold = this.#fieldIdsToldUnsaved.delete(fieldId);
        if (wasTold && this.#fieldIdsToldUnsaved.size === 0) this.#inputs.takeBackUnsaved?.();
      },
      tellDeclined: this.tellDeclined,
    });
    this.#fields.set(fieldId, field as SavedField<unknown>); // the same field, kept with the others
    return field;
  }

  /** The first reading that holds what is saved by now. */
  readonly nextReadingNumber = (): number =>
    (this.#inputs.nextReadingNumber ?? nextReadingNumber)();

  readonly listenForChange = (listener: () => void): Removal => this.#listeners.add(listener);

  /** Whoever shows the record reads it anew after every save, whatever its end. */
  readonly listenForSaveEnd = (listener: () => void): Removal =>
    this.#saveEndListeners.add(listener);

  /** Another number after every change. */
  readonly changeCount = (): number => this.#changeCount;

  /** For a change without a field that has failed: nothing is left of it to save. */
  readonly tellDeclined = (): void => {
    this.#declinedCount += 1;
  };

  /**
   * Grows when a change was dropped after a question or a failure. Nothing is left to save then, yet the
   * record doesn't hold what the seller had entered.
   */
  readonly declinedCount = (): number => this.#declinedCount;

  readonly isSaving = (): boolean => this.#waitingByLane.size > 0;

  readonly isSavingInLane = (lane: string): boolean => this.#waitingByLane.has(lane);

  /** For a change without a field, when the view that would show why it failed has gone. */
  readonly tellUnsavedChange = async (
    notice: CustomerNotice,
    isDoneOn?: RecordTest,
  ): Promise<void> => {
    if (isDoneOn && (await this.#inputs.isRecordAs?.(isDoneOn))) return;
    if (!this.#hasEnded) this.#inputs.tellUnsaved('', notice);
  };

  /** Something typed is neither saved nor on its way. */
  readonly hasUnsavedText = (): boolean => this.unsavedFieldIds().length > 0;

  /** What the seller is asked about before leaving the page: everything else is saved by leaving. */
  readonly hasTextAwaitingButton = (): boolean =>
    [...this.#fieldIdsWithButton].some((fieldId) => this.fieldOf(fieldId).hasUnsavedText());

  /** A shown field holds what is saved as soon as the field goes, and that may be half of a price. */
  readonly isTyping = (): boolean =>
    this.unsavedFieldIds().some(
      (fieldId) => this.isFieldShown(fieldId) && !this.#fieldIdsWithButton.has(fieldId),
    );

  /** The page has gone, and the seller knew that this text goes with it. */
  dropTextsAwaitingButton(): void {
    for (const fieldId of this.#fieldIdsWithButton) this.fieldOf(fieldId).dropText();
  }

  /** The fields whose text is neither saved nor on its way. */
  readonly unsavedFieldIds = (): readonly string[] =>
    [...this.#fields].flatMap(([fieldId, field]) => (field.hasUnsavedText() ? [fieldId] : []));

  readonly isFieldShown = (fieldId: string): boolean =>
    [...this.#openFields].some((open) => open.fieldId === fieldId);

  dropTextsOf(isGone: (fieldId: string) => boolean): void {
    for (const fieldId of this.unsavedFieldIds()) {
      if (isGone(fieldId)) this.fieldOf(fieldId).dropText();
    }
  }

  /**
   * A view shows the field until the returned function is called. `leave` does what the seller's leaving would do.
   * A field that keeps its own text also tells whether all of it was saved after the leaving.
   */
  readonly addOpenField = (
    fieldId: string,
    leave: () => void,
    isSavedByButton = false,
    isSaved = () => true,
  ): Removal => {
    if (isSavedByButton) this.#fieldIdsWithButton.add(fieldId);
    else this.#fieldIdsWithButton.delete(fieldId);
    const openField = { fieldId, leave, isSaved };
    this.#openFields.add(openField);
    return () => {
      this.#openFields.delete(openField);
      leave();
      // The field's unsaved text is out of sight now.
      if (this.fieldOf(fieldId).hasUnsavedText()) this.#tellChange();
    };
  };

  /** Saves of one lane go one after the other. The promise ends as `send` does. */
  readonly enqueue = <Answer>(
    lane: string,
    send: () => Answer | Promise<Answer>,
  ): Promise<Answer> => {
    const { promise, resolve, reject } = Promise.withResolvers<Answer>();
    if (this.#hasEnded) return promise;
    const save = async () => {
      try {
        resolve(await send());
      } catch (failure) {
        reject(failure);
      }
    };
    const waiting = this.#waitingByLane.get(lane);
    if (waiting) waiting.push(save);
    else void this.#runLane(lane, save);
    return promise;
  };

  /** The login has ended: nothing more is sent or told. */
  end(): void {
    this.#hasEnded = true;
  }

  /** The seller withdraws what the record is about, and waits for no save to do so. */
  readonly tellWithdrawal = (): void => {
    this.#withdrawalCount += 1;
  };

  /**
   * The only road for what lists the product of this record: it goes out with all that was typed and chosen
   * before, or not at all. Photos may take minutes to save, and what the seller withdraws meanwhile stays
   * withdrawn.
   */
  readonly listing = async <Answer>(
    send: () => Promise<Answer>,
    callingPlace: CallingPlace | null = null,
  ): Promise<ListingEnd<Answer>> => {
    const withdrawalCountBefore = this.#withdrawalCount;
    const listing = { callingPlace };
    this.#waitingListings.push(listing);
    this.#tellChange();
    // Two listings that are called from lanes would wait for each other: only the later one waits.
    const isWaitedFor = (lane: string) =>
      !this.#waitingListings
        .slice(this.#waitingListings.indexOf(listing))
        .some((one) => one.callingPlace?.lane === lane);
    const inputNotice = await noticeOfInputHoldingListing({
      declinedCount: this.declinedCount,
      flush: () => this.#flushLanes(isWaitedFor, callingPlace?.fieldId),
      hasTextAwaitingButton: this.hasTextAwaitingButton,
    });
    this.#waitingListings.splice(this.#waitingListings.indexOf(listing), 1);
    const isWithdrawn = this.#withdrawalCount > withdrawalCountBefore;
    const notice = isWithdrawn ? WITHDRAWN_MEANWHILE : inputNotice;
    return notice
      ? { isSent: false, notice }
      : { isSent: true, answer: await this.enqueue(LISTING_OPERATION_LANE, send) };
  };

  /** For whoever closes a window or leaves the screen. Gives whether everything typed is saved. */
  readonly flush = (): Promise<boolean> => this.#flushLanes(() => true);

  async #flushLanes(
    isWaitedFor: (lane: string) => boolean,
    exceptFieldId?: string,
  ): Promise<boolean> {
    const leftFields = [...this.#openFields].filter(({ fieldId }) => fieldId !== exceptFieldId);
    for (const { leave } of leftFields) leave();
    while ([...this.#waitingByLane.keys()].some(isWaitedFor)) {
      const { promise, resolve } = Promise.withResolvers<void>();
      const stopListening = this.listenForChange(resolve);
      await promise;
      stopListening();
    }
    return (
      this.unsavedFieldIds().every((fieldId) => fieldId === exceptFieldId) &&
      leftFields.every(({ isSaved }) => isSaved())
    );
  }

  async #runLane(lane: string, firstSave: () => Promise<void>): Promise<void> {
    const waiting = [firstSave];
    this.#waitingByLane.set(lane, waiting);
    this.#tellChange();
    for (let save = waiting.shift(); save && !this.#hasEnded; save = waiting.shift()) {
      await save();
      this.#saveEndListeners.tellAll();
    }
    this.#waitingByLane.delete(lane);
    this.#tellChange();
  }

  #tellChange(): void {
    this.#changeCount += 1;
    this.#listeners.tellAll();
  }
}
