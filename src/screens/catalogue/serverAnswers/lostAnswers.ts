import type { RecordReading } from '../saving/recordReading.ts';
import { isEndOpen, type ServerAnswer, ServerAnswerKind } from './serverAnswer.ts';

/** What the seller sent and got no answer to. The server may have taken it, and then refuses what follows. */
export class LostAnswers {
  readonly #requests = new Set<string>();

  /**
   * Reads again after each answer. When it failed, but the matter is settled by now, gives the lost requests
   * that may have settled it; else none.
   */
  async rereadAfter<RecordValue>(
    request: string,
    answer: ServerAnswer,
    reading: RecordReading<RecordValue>,
    isSettled: (latest: RecordValue) => boolean,
  ): Promise<readonly string[]> {
    if (isEndOpen(answer)) this.#requests.add(request);
    await reading.reread();
    const { notice, record } = reading.latest();
    const isKnown = answer.kind !== ServerAnswerKind.DONE && notice === null && record !== null;
    return isKnown && isSettled(record) ? [...this.#requests] : [];
  }
}
