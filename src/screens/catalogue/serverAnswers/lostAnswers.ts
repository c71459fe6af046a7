import type { RecordReading } from '../saving/recordReading.ts';
import { isEndOpen, type ServerAnswer, ServerAnswerKind } from './serverAnswer.ts';

/** Whose answer settled what the seller was asked, or wanted to record. */
export enum SettledBy {
  /** It is still open, or nobody can tell. */
  NOBODY = 'NOBODY',
  /** The server may have told so only when the seller sent it again. */
  THIS_ANSWER = 'THIS_ANSWER',
  /** Perhaps another one that the seller gave here before, and that got lost. */
  EARLIER_ANSWER = 'EARLIER_ANSWER',
  /** Another window, the phone, or Selvio itself. */
  SOMEBODY_ELSE = 'SOMEBODY_ELSE',
}

/**
 * What the seller answered in one matter without hearing of its end. The server may have taken it, and then
 * refuses what follows.
 */
export class LostAnswers {
  readonly #requests = new Set<string>();

  /** `request` tells one answer of the seller from another one. */
  settledBy(
    request: string,
    end: { readonly isDone: boolean; readonly isEndOpen: boolean; readonly isSettled: boolean },
  ): SettledBy {
    if (end.isDone) return SettledBy.THIS_ANSWER;
    if (end.isEndOpen) this.#requests.add(request);
    if (!end.isSettled) return SettledBy.NOBODY;
    if (this.#requests.size === 0) return SettledBy.SOMEBODY_ELSE;
    return [...this.#requests].every((one) => one === request)
      ? SettledBy.THIS_ANSWER
      : SettledBy.EARLIER_ANSWER;
  }

  /** Reads again after each answer, since only that tells whether a failed one was taken all the same. */
  async rereadAfter<RecordValue>(
    request: string,
    answer: ServerAnswer,
    reading: RecordReading<RecordValue>,
    isSettled: (latest: RecordValue) => boolean,
  ): Promise<SettledBy> {
    await reading.reread();
    const { notice, record } = reading.latest();
    return this.settledBy(request, {
      isDone: answer.kind === ServerAnswerKind.DONE,
      isEndOpen: isEndOpen(answer),
      isSettled: notice === null && record !== null && isSettled(record),
    });
  }
}
