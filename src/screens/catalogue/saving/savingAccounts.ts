import type { Removal } from '#shared/windowBridge/bridgeRecords.ts';
import { SavingAccount, type SavingAccountInputs } from './savingAccount.ts';

type KeptRecord<Kept> = {
  readonly account: SavingAccount;
  readonly kept: Kept;
  /** How many pages show the record. */
  openCount: number;
  /** The pages that show the record, and whoever else keeps it at hand. */
  holderCount: number;
};

/**
 * The saving accounts of one login, each with whatever belongs to its record. One stays as long as its
 * record is held or something typed into it is not saved.
 */
export class SavingAccounts {
  readonly #records = new Map<string, KeptRecord<unknown>>();
  #hasLoginEnded = false;

  recordOf<Kept>(
    recordId: string,
    make: () => { readonly kept: Kept } & SavingAccountInputs,
  ): KeptRecord<Kept> {
    const known = this.#records.get(recordId);
    // A record id stands for one kind of record.
    if (known) return known as KeptRecord<Kept>;
    const { kept, ...inputs } = make();
    const record = { account: new SavingAccount(inputs), kept, openCount: 0, holderCount: 0 };
    this.#records.set(recordId, record);
    return record;
  }

  /** Null when nothing of the record is held or unsaved. */
  accountOf(recordId: string): SavingAccount | null {
    return this.#records.get(recordId)?.account ?? null;
  }

  /** A page shows the record. Gives a function to call when the page goes. */
  open(recordId: string, record: KeptRecord<unknown>): Removal {
    const letGo = this.hold(recordId, record);
    record.openCount += 1;
    return () => {
      record.openCount -= 1;
      if (record.openCount === 0) record.account.dropTextsAwaitingButton();
      return letGo();
    };
  }

  /** Keeps a record at hand that a page may show soon. Gives a function that lets it go once. */
  hold(recordId: string, record: KeptRecord<unknown>): Removal {
    this.#records.set(recordId, record);
    record.holderCount += 1;
    let isHeld = true;
    return async () => {
      if (!isHeld) return;
      isHeld = false;
      record.holderCount -= 1;
      const isAllSaved = await record.account.flush();
      if (isAllSaved && record.holderCount === 0) this.#records.delete(recordId);
    };
  }

  /** Saves what can be saved, for whoever closes Selvio. Gives whether that is everything. */
  async flush(): Promise<boolean> {
    const accounts = [...this.#records.values()].map(({ account }) => account.flush());
    return (await Promise.all(accounts)).every(Boolean);
  }

  /** Something typed is not saved yet. */
  readonly isSaving = (): boolean =>
    [...this.#records.values()].some(
      ({ account }) => account.isSaving() || account.hasUnsavedText(),
    );

  /** Who takes the screen away now would save what is half typed. */
  readonly isTyping = (): boolean =>
    [...this.#records.values()].some(({ account }) => account.isTyping());

  readonly hasLoginEnded = (): boolean => this.#hasLoginEnded;

  /**
   * From now on nothing is sent and nothing told: the next seller may sit here already. Gives whether
   * something typed is lost with it.
   */
  endLogin(): boolean {
    const isTypingLost = this.isSaving();
    this.#hasLoginEnded = true;
    for (const { account } of this.#records.values()) account.end();
    this.#records.clear();
    return isTypingLost;
  }
}
