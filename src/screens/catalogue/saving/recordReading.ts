import {
  type CustomerNotice,
  noticeOfFailedAnswer,
} from '#screens/catalogue/serverAnswers/failureNotice.ts';
import {
  type FailedServerAnswer,
  type ServerAnswer,
  ServerAnswerKind,
} from '#screens/catalogue/serverAnswers/serverAnswer.ts';
import { ChangeListeners } from '#shared/changeListeners.ts';
import type { Removal } from '#shared/windowBridge/bridgeRecords.ts';

export type ReadingAnswer<RecordValue> =
  | { readonly isRead: true; readonly record: RecordValue }
  | { readonly isRead: false; readonly notice: CustomerNotice };

export type ReadRecord<RecordValue> = {
  /** Null until it was read once. A later reading that fails keeps it. */
  readonly record: RecordValue | null;
  /** Grows with the moment at which the reading began, over all records of the window. */
  readonly readingNumber: number;
  /** Why the last reading failed. */
  readonly notice: CustomerNotice | null;
};

let startedCount = 0;

/** The first reading that holds what is saved by now. */
export function nextReadingNumber(): number {
  return startedCount + 1;
}

/**
 * One record as the server has it. Of several readings the one that began last counts, whatever the order
 * of their answers: an older one may have left before something was saved.
 */
export class RecordReading<RecordValue> {
  readonly #read: () => Promise<ReadingAnswer<RecordValue>>;
  readonly #listeners = new ChangeListeners('[recordReading] 購読者の失敗');
  #latest: ReadRecord<RecordValue> = { record: null, readingNumber: 0, notice: null };
  #answeredNumber = 0;

  /** Failures are answers; the promise doesn't reject. */
  constructor(read: () => Promise<ReadingAnswer<RecordValue>>) {
    this.#read = read;
  }

  readonly latest = (): ReadRecord<RecordValue> => this.#latest;

  readonly listenForChange = (listener: () => void): Removal => this.#listeners.add(listener);

  /** Ends when a reading that began now or later has been answered. */
  readonly reread = async (): Promise<void> => {
    const readingNumber = nextReadingNumber();
    startedCount = readingNumber;
    const answer = await this.#read();
    if (readingNumber < this.#answeredNumber) return;
    this.#answeredNumber = readingNumber;
    this.#latest = answer.isRead
      ? { record: answer.record, readingNumber, notice: null }
      : { ...this.#latest, notice: answer.notice };
    this.#listeners.tellAll();
  };

  /**
   * Reads again right before something is sent that builds on what the seller has seen: another window, the
   * phone or a sale may have changed it since. Gives why it must not be sent, or null.
   */
  readonly noticeBeforeSending = async (
    noticeOfChange: (record: RecordValue) => CustomerNotice | null = () => null,
  ): Promise<CustomerNotice | null> => {
    await this.reread();
    const { notice, record } = this.#latest;
    return notice ?? (record === null ? null : noticeOfChange(record));
  };
}

/** A record that one request reads. */
export function newServerReading<RecordValue>(
  read: () => Promise<ServerAnswer<RecordValue>>,
  noticeOf?: NoticeOfFailure,
): RecordReading<RecordValue> {
  return new RecordReading(async () => readingAnswerOf(await read(), noticeOf));
}

export function readingAnswerOf<RecordValue>(
  answer: ServerAnswer<RecordValue>,
  noticeOf: NoticeOfFailure = noticeOfFailedAnswer,
): ReadingAnswer<RecordValue> {
  return answer.kind === ServerAnswerKind.DONE
    ? { isRead: true, record: answer.doneBody }
    : { isRead: false, notice: noticeOf(answer) };
}

type NoticeOfFailure = (answer: FailedServerAnswer) => CustomerNotice;
