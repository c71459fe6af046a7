import type { SeededRandom } from './seededRandom.ts';
import { never, type SimulatedPc } from './simulatedPc.ts';
import type { SimulatedTime } from './simulatedTime.ts';

/** After this the executor gives up on an answer. */
const ANSWER_LIMIT_MILLISECONDS = 20_000;

enum LineTrouble {
  NOT_REACHED = 'NOT_REACHED',
  ANSWER_LOST = 'ANSWER_LOST',
  /** The other side acts when nobody waits for the answer any more. */
  TAKEN_LATE = 'TAKEN_LATE',
  /** Something on the way sends the request a second time. */
  DOUBLED = 'DOUBLED',
}

type Question<Answer> = {
  readonly pc: SimulatedPc;
  readonly asked: string;
  readonly action: string;
  readonly answer: () => Answer;
  readonly answerMilliseconds: readonly [from: number, to: number];
  readonly canBeDoubled: boolean;
};

/** The line from the seller's PCs to the outside. */
export class SimulatedLine {
  readonly #time: SimulatedTime;
  readonly #random: SeededRandom;
  readonly #log: ((text: string) => void) | undefined;
  troubleProbability = 0;

  constructor(time: SimulatedTime, random: SeededRandom, log?: (text: string) => void) {
    this.#time = time;
    this.#random = random;
    this.#log = log;
  }

  /** Null when no answer came in time. */
  ask<Answer>(question: Question<Answer>): Promise<Answer | null> {
    const { action, answerMilliseconds, asked, pc } = question;
    if (pc.isDeadAt(action, false)) return never();
    const trouble = this.#troubleOf(question);
    const sentAt = this.#time.now();
    const duration = this.#random.between(...answerMilliseconds);
    this.#log?.(`${pc.deviceId} → ${asked}: ${action}${trouble ? ` (${trouble})` : ''}`);

    let received: Answer | null = null;
    const takeRequest = (): void => {
      const answer = question.answer();
      if (trouble === null || trouble === LineTrouble.DOUBLED) received = answer;
      pc.isDeadAt(action, true);
    };
    if (trouble !== LineTrouble.NOT_REACHED) {
      const delay =
        trouble === LineTrouble.TAKEN_LATE
          ? this.#random.between(ANSWER_LIMIT_MILLISECONDS, 2 * ANSWER_LIMIT_MILLISECONDS)
          : duration / 2;
      this.#time.runAfter(delay, takeRequest);
      if (trouble === LineTrouble.DOUBLED) this.#time.runAfter(delay, takeRequest);
    }
    return new Promise((resolve) => {
      const isAnswered = trouble === null || trouble === LineTrouble.DOUBLED;
      pc.runAfter(isAnswered ? duration : ANSWER_LIMIT_MILLISECONDS, () => {
        resolve(pc.hasSleptSince(sentAt) ? null : received);
      });
    });
  }

  #troubleOf({ canBeDoubled }: { readonly canBeDoubled: boolean }): LineTrouble | null {
    if (this.troubleProbability === 0 || !this.#random.happens(this.troubleProbability))
      return null;
    const trouble = this.#random.pick(Object.values(LineTrouble));
    return trouble === LineTrouble.DOUBLED && !canBeDoubled ? null : trouble;
  }
}
