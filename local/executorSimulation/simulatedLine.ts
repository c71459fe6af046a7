import type { SeededRandom } from './seededRandom.ts';
import { never, type SimulatedPc } from './simulatedPc.ts';
import type { SimulatedTime } from './simulatedTime.ts';

/** After this the executor gives up on an answer. */
const ANSWER_LIMIT_MILLISECONDS = 20_000;
const ODD_ANSWERS_LIMIT = 2;

enum LineTrouble {
  NOT_REACHED = 'NOT_REACHED',
  ANSWER_LOST = 'ANSWER_LOST',
  /** The other side acts when nobody waits for the answer any more. */
  TAKEN_LATE = 'TAKEN_LATE',
  /** Something on the way sends the request a second time. */
  DOUBLED = 'DOUBLED',
  /** Something on the way answers in its place, perhaps before it has acted. */
  ODD_ANSWER = 'ODD_ANSWER',
}

/** With this, an adapter or a port of the server fails on an answer that it can't read. */
export class OddAnswer extends Error {}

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
  readonly #lastAnswers = new Map<string, readonly unknown[]>();
  readonly #oddCountByAction = new Map<string, number>();
  troubleProbability = 0;
  /** While it is renewed, something in front of it may answer. */
  isServerAway = false;
  /** Its readings come from a copy that hasn't heard of the latest changes. */
  isServerBehind = false;
  /** A request that is sent twice arrives the second time up to a minute later. */
  isDoublingLate = false;
  /** Every answer comes after the PC has given up on it. */
  isSlow = false;

  constructor(time: SimulatedTime, random: SeededRandom, log?: (text: string) => void) {
    this.#time = time;
    this.#random = random;
    this.#log = log;
  }

  /** While the server is behind, it answers a question as it did the time before last. */
  answerOfCopy<Answer>(question: string, answer: () => Answer): Answer {
    const [beforeLast, last] = this.#lastAnswers.get(question) ?? [];
    if (this.isServerBehind && beforeLast) return beforeLast as Answer; // to this very question
    const now = answer();
    this.#lastAnswers.set(question, [last, now]);
    return now;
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
    const isOdd = trouble === LineTrouble.ODD_ANSWER;
    const takeRequest = (): void => {
      if (isOdd && (this.isServerAway || this.#random.happens(0.5))) return;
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
      if (trouble === LineTrouble.DOUBLED) {
        const later = this.isDoublingLate ? this.#random.between(0, 60_000) : 0;
        this.#time.runAfter(delay + later, later > 0 ? question.answer : takeRequest);
      }
    }
    return new Promise((resolve, reject) => {
      const isAnswered = trouble === null || trouble === LineTrouble.DOUBLED || isOdd;
      pc.runAfter(isAnswered ? duration : ANSWER_LIMIT_MILLISECONDS, () => {
        if (isOdd) reject(new OddAnswer(action));
        else resolve(pc.hasSleptSince(sentAt) ? null : received);
      });
    });
  }

  #troubleOf({
    action,
    asked,
    canBeDoubled,
  }: Pick<Question<unknown>, 'action' | 'asked' | 'canBeDoubled'>): LineTrouble | null {
    if (this.isServerAway && asked === 'server') {
      return this.#random.pick([LineTrouble.NOT_REACHED, LineTrouble.ODD_ANSWER]);
    }
    if (this.isSlow) return LineTrouble.TAKEN_LATE;
    if (this.troubleProbability === 0 || !this.#random.happens(this.troubleProbability))
      return null;
    const trouble = this.#random.pick(Object.values(LineTrouble));
    if (trouble === LineTrouble.ODD_ANSWER) {
      // No more of them: the executor sets aside what fails time and again, until Selvio's next start.
      const oddCount = this.#oddCountByAction.get(action) ?? 0;
      if (oddCount === ODD_ANSWERS_LIMIT) return LineTrouble.ANSWER_LOST;
      this.#oddCountByAction.set(action, oddCount + 1);
    }
    return trouble === LineTrouble.DOUBLED && !canBeDoubled ? null : trouble;
  }
}
