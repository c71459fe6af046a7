import type { UpdaterState } from '#shared/windowBridge/bridgeRecords.ts';

/** How long nothing may run before the countdown begins. */
export const QUIET_MS = 5000;
export const COUNTDOWN_MS = 30_000;

export type MandatoryRestartPlan =
  | {
      readonly action: 'wait';
      readonly reason: 'unsupported' | 'release' | 'error' | 'download' | 'work' | 'quiet';
    }
  | { readonly action: 'countdown'; readonly secondsLeft: number }
  | { readonly action: 'restart' };

type RestartFacts = {
  /** The update is downloaded. */
  readonly ready: boolean;
  /** Something runs that a restart would cut off. */
  readonly busy: boolean;
  /** Since when the update could have been installed; in milliseconds, like `now`. */
  readonly idleSince: number | null;
  readonly now: number;
};

export function nextIdleSince({ ready, busy, idleSince, now }: RestartFacts): number | null {
  return ready && !busy ? (idleSince ?? now) : null;
}

/** When Selvio restarts into the version that the server requires. */
export function planMandatoryRestart({
  phase,
  ready,
  busy,
  idleSince,
  now,
}: RestartFacts & {
  /** Null until the updater has told its state. */
  readonly phase: UpdaterState['phase'] | null;
}): MandatoryRestartPlan {
  if (phase === 'unsupported') return { action: 'wait', reason: 'unsupported' };
  if (!ready) {
    if (phase === 'waiting-release') return { action: 'wait', reason: 'release' };
    return { action: 'wait', reason: phase === 'error' ? 'error' : 'download' };
  }
  if (busy) return { action: 'wait', reason: 'work' };
  if (idleSince === null || now - idleSince < QUIET_MS) return { action: 'wait', reason: 'quiet' };
  const millisecondsLeft = QUIET_MS + COUNTDOWN_MS - (now - idleSince);
  return millisecondsLeft > 0
    ? { action: 'countdown', secondsLeft: Math.ceil(millisecondsLeft / 1000) }
    : { action: 'restart' };
}
