import { PlatformSessionErrorNumber } from '#executor/platformSessions/errors/platformErrorNumber.ts';
import { CallerMistakeError } from '#shared/errors/numberedError.ts';
import type { PacingSettings } from './pacingSettings.ts';

export type Clock = { readonly now: () => Date };

export type WaitClock = Clock & {
  /**
   * Now, for a wait that must not end too early: no later than has surely passed since its beginning was
   * noted, though the clock was set or the PC has slept.
   */
  readonly nowAfter: (noted: Date) => Date;
};

export type Wait = { readonly waitMilliseconds: (milliseconds: number) => Promise<void> };

type PlatformRequestPacingPorts = {
  readonly clock: WaitClock;
  readonly wait: Wait;
  readonly holdLog: {
    readonly logSendingHeld: (platformCode: string, holdMilliseconds: number) => void;
  };
};

type PacedSending<Answer> = {
  readonly platformCode: string;
  readonly send: () => Promise<Answer>;
  /** Null when the marketplace did not answer. */
  readonly httpStatusOfAnswer: (answer: Answer) => number | null;
  readonly answerWhileHeld: Answer;
};

type PlatformOperationUnit = {
  readonly platformCode: string;
  readonly unitKind: string;
  /** A job's unit is never part of the one that is open: the account may have two jobs at a time. */
  readonly isOfJob?: boolean;
};

const LOGIN_CHECK_UNIT_KIND = 'LOGIN_CHECK';

/**
 * Keeps the seller's accounts from being blocked: one request a marketplace at a time, a rest between
 * operations, and silence after the marketplace asked for it. One for the whole window.
 */
export class PlatformRequestPacing {
  readonly #ports: PlatformRequestPacingPorts;
  readonly #settings: PacingSettings;
  readonly #states = new Map<string, PacingState>();
  #lastOuterUnitNumber = 0;
  #isLoginAboutToChange = (_platformCode: string): boolean => false;
  #reportHoldEnd = (): void => {};

  constructor(ports: PlatformRequestPacingPorts, settings: PacingSettings) {
    this.#ports = ports;
    this.#settings = settings;
  }

  sendPaced<Answer>(sending: PacedSending<Answer>): Promise<Answer> {
    const state = this.#stateOf(sending.platformCode);
    const answer = state.lastTurn.then(() => this.#takeTurn(state, sending));
    state.lastTurn = answer.then(ignore, ignore);
    return answer;
  }

  isSendingHeld(platformCode: string): boolean {
    return (
      this.#isLoginAboutToChange(platformCode) ||
      this.#isHeldForRateLimit(this.#stateOf(platformCode))
    );
  }

  /** The seller may be changing to another account: only a login check finds out whose login it is. */
  holdWhile(isLoginAboutToChange: (platformCode: string) => boolean): void {
    this.#isLoginAboutToChange = isLoginAboutToChange;
  }

  /** After a hold, what the marketplace has refused and what waited meanwhile can be sent. */
  onHoldEnd(reportHoldEnd: () => void): void {
    this.#reportHoldEnd = reportHoldEnd;
  }

  /** For a refusal that the marketplace gave its own page; it may also come as an answer here. */
  receiveRateLimit(platformCode: string): void {
    this.#takeStatus(this.#stateOf(platformCode), platformCode, 429);
  }

  openOperationUnit({ isOfJob = false, platformCode, unitKind }: PlatformOperationUnit): void {
    const state = this.#stateOf(platformCode);
    if (unitKind === LOGIN_CHECK_UNIT_KIND) state.openLoginCheckCount += 1;
    if (state.openUnitCount === 0 || isOfJob) {
      this.#lastOuterUnitNumber += 1;
      state.outerUnitNumber = this.#lastOuterUnitNumber;
      state.outerUnitKind = unitKind;
    }
    // A unit of another kind may be another job's: its first request rests again.
    if (unitKind !== state.outerUnitKind) state.startedUnitNumber = null;
    state.openUnitCount += 1;
  }

  closeOperationUnit({ platformCode, unitKind }: PlatformOperationUnit): void {
    const state = this.#stateOf(platformCode);
    if (state.openUnitCount === 0) {
      throw new CallerMistakeError(
        PlatformSessionErrorNumber.OPERATION_UNIT_CLOSED_WITHOUT_OPENING,
        { platformCode, unitKind },
      );
    }
    if (unitKind === LOGIN_CHECK_UNIT_KIND) state.openLoginCheckCount -= 1;
    state.openUnitCount -= 1;
    if (state.openUnitCount === 0) state.outerUnitNumber = null;
  }

  currentOuterOperationUnitNumber(platformCode: string): number | null {
    return this.#stateOf(platformCode).outerUnitNumber;
  }

  /** The next request rests again, as if it were the first of its unit. */
  startNextOperationUnit(platformCode: string): void {
    this.#stateOf(platformCode).startedUnitNumber = null;
  }

  async #takeTurn<Answer>(state: PacingState, sending: PacedSending<Answer>): Promise<Answer> {
    if (this.#isHeldBack(state, sending.platformCode)) return sending.answerWhileHeld;

    const unitNumber = state.outerUnitNumber;
    const isFirstOfUnit = unitNumber === null || unitNumber !== state.startedUnitNumber;
    state.startedUnitNumber = unitNumber;
    if (isFirstOfUnit) await this.#rest(state, sending.platformCode);
    if (this.#isHeldBack(state, sending.platformCode)) return sending.answerWhileHeld;

    try {
      const answer = await sending.send();
      this.#takeStatus(state, sending.platformCode, sending.httpStatusOfAnswer(answer));
      return answer;
    } finally {
      // A request without an answer may have reached the marketplace all the same.
      state.lastSendingEndedAt = this.#ports.clock.now();
    }
  }

  #isHeldBack(state: PacingState, platformCode: string): boolean {
    const isLoginChecked = state.openLoginCheckCount > 0;
    return (
      (!isLoginChecked && this.#isLoginAboutToChange(platformCode)) ||
      this.#isHeldForRateLimit(state)
    );
  }

  #isHeldForRateLimit({ hold }: PacingState): boolean {
    return hold !== null && this.#millisecondsSince(hold.begunAt) < hold.milliseconds;
  }

  async #rest(state: PacingState, platformCode: string): Promise<void> {
    if (state.lastSendingEndedAt === null) return;
    const { defaultUnitRestMilliseconds, unitRestMillisecondsByPlatformCode } = this.#settings;
    const restMilliseconds = Math.max(
      unitRestMillisecondsByPlatformCode[platformCode] ?? 0,
      defaultUnitRestMilliseconds,
    );
    const millisecondsLeft = restMilliseconds - this.#millisecondsSince(state.lastSendingEndedAt);
    if (millisecondsLeft > 0) await this.#ports.wait.waitMilliseconds(millisecondsLeft);
  }

  #takeStatus(state: PacingState, platformCode: string, httpStatus: number | null): void {
    // During a hold only a request that left before can be answered, and says nothing new.
    if (httpStatus === null || this.#isHeldForRateLimit(state)) return;
    if (httpStatus !== 429) {
      state.hold = null;
      state.consecutiveRateLimits = 0;
      return;
    }
    const holds = this.#settings.sendingHoldMillisecondsAfterRateLimits;
    const milliseconds = holds[Math.min(state.consecutiveRateLimits, holds.length - 1)] ?? 0;
    state.consecutiveRateLimits += 1;
    state.hold = { begunAt: this.#ports.clock.now(), milliseconds };
    this.#ports.holdLog.logSendingHeld(platformCode, milliseconds);
    void this.#reportEndOf(state.hold);
  }

  /** A timer may be early, and the PC may sleep. */
  async #reportEndOf({ begunAt, milliseconds }: Hold): Promise<void> {
    let millisecondsLeft = milliseconds;
    while (millisecondsLeft > 0) {
      await this.#ports.wait.waitMilliseconds(millisecondsLeft);
      millisecondsLeft = milliseconds - this.#millisecondsSince(begunAt);
    }
    this.#reportHoldEnd();
  }

  #millisecondsSince(noted: Date): number {
    return this.#ports.clock.nowAfter(noted).getTime() - noted.getTime();
  }

  #stateOf(platformCode: string): PacingState {
    let state = this.#states.get(platformCode);
    if (!state) {
      state = {
        lastTurn: Promise.resolve(),
        lastSendingEndedAt: null,
        hold: null,
        openLoginCheckCount: 0,
        consecutiveRateLimits: 0,
        openUnitCount: 0,
        outerUnitNumber: null,
        outerUnitKind: null,
        startedUnitNumber: null,
      };
      this.#states.set(platformCode, state);
    }
    return state;
  }
}

type Hold = { readonly begunAt: Date; readonly milliseconds: number };

type PacingState = {
  lastTurn: Promise<void>;
  lastSendingEndedAt: Date | null;
  hold: Hold | null;
  openLoginCheckCount: number;
  consecutiveRateLimits: number;
  openUnitCount: number;
  /** Null while no unit is open. */
  outerUnitNumber: number | null;
  outerUnitKind: string | null;
  /** The outer unit in which a request has already started. */
  startedUnitNumber: number | null;
};

function ignore(): void {}
