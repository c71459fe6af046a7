import type { JobPorts } from '#executor/jobs/ports/jobPorts.ts';
import { LoginWindowCheckVerdict } from '../shared/loginStatePolicy.ts';

export const LOGIN_WINDOW_CHECK_WAIT_MILLISECONDS = 25_000;

type Waiter = (verdict: LoginWindowCheckVerdict) => void;

/** Login windows that wait for the verdict of their marketplace's next login check. */
export class LoginWindowCheckRequests {
  readonly #delayTimer: JobPorts['delayTimer'];
  readonly #waiters = new Map<string, ReadonlySet<Waiter>>();

  constructor(delayTimer: JobPorts['delayTimer']) {
    this.#delayTimer = delayTimer;
  }

  waitForVerdict(platformCode: string): Promise<LoginWindowCheckVerdict> {
    return new Promise((resolve) => {
      const waiter: Waiter = (verdict) => {
        cancelLimit();
        this.#remove(platformCode, waiter);
        resolve(verdict);
      };
      const cancelLimit = this.#delayTimer.runAfter(LOGIN_WINDOW_CHECK_WAIT_MILLISECONDS, () =>
        waiter(LoginWindowCheckVerdict.UNDETERMINED),
      );
      this.#waiters.set(platformCode, new Set([...this.#waitersOf(platformCode), waiter]));
    });
  }

  hasWaitersFor(platformCode: string): boolean {
    return this.#waiters.has(platformCode);
  }

  settle(platformCode: string, verdict: LoginWindowCheckVerdict): void {
    for (const waiter of this.#waitersOf(platformCode)) waiter(verdict);
  }

  settleAllAsUndetermined(): void {
    for (const platformCode of [...this.#waiters.keys()]) {
      this.settle(platformCode, LoginWindowCheckVerdict.UNDETERMINED);
    }
  }

  #waitersOf(platformCode: string): ReadonlySet<Waiter> {
    return this.#waiters.get(platformCode) ?? new Set();
  }

  #remove(platformCode: string, waiter: Waiter): void {
    const others = new Set(this.#waitersOf(platformCode));
    others.delete(waiter);
    if (others.size === 0) this.#waiters.delete(platformCode);
    else this.#waiters.set(platformCode, others);
  }
}
