import { useCallback, useEffect, useRef, useState } from 'react';
import { useRepeatedReread } from '#screens/navigation/rereads/useRepeatedReread.ts';
import type { UpdaterState } from '#shared/windowBridge/bridgeRecords.ts';
import {
  type MandatoryRestartPlan,
  nextIdleSince,
  planMandatoryRestart,
  RESTART_TIMEOUT_MS,
} from './mandatoryRestartPlan.ts';
import type { AppUpdate } from './useUpdaterState.ts';

const CLOCK_TICK_MILLISECONDS = 1000;

type RestartRequest = { readonly askedAt: number; readonly isRejected: boolean };

export type MandatoryRestart = {
  readonly plan: MandatoryRestartPlan;
  readonly isPending: boolean;
  readonly hasFailed: boolean;
  readonly restart: () => void;
};

/** Restarts Selvio by itself once the update is ready and nothing runs. */
export function useMandatoryRestart(
  appUpdate: AppUpdate | undefined,
  updaterState: UpdaterState | null,
  busy: boolean,
): MandatoryRestart {
  const now = useClock();
  const [lastIdleSince, setLastIdleSince] = useState<number | null>(null);
  const ready = updaterState?.ready ?? false;
  const idleSince = nextIdleSince({ ready, busy, idleSince: lastIdleSince, now });
  if (idleSince !== lastIdleSince) setLastIdleSince(idleSince);
  const phase = updaterState?.phase ?? null;
  const plan = planMandatoryRestart({ phase, ready, busy, idleSince, now });

  const [request, setRequest] = useState<RestartRequest | null>(null);
  const hasFailed =
    request !== null && (request.isRejected || now - request.askedAt > RESTART_TIMEOUT_MS);
  const isPending = request !== null && !hasFailed;
  const restart = useCallback(async () => {
    if (isPending) return;
    const asked = { askedAt: performance.now(), isRejected: false };
    setRequest(asked);
    try {
      // Selvio ends with the installation, so no answer tells of a success.
      await appUpdate?.restart();
    } catch (failure) {
      console.error('[updateRequired] 再起動の要求に失敗', failure);
      setRequest((latest) => (latest === asked ? { ...asked, isRejected: true } : latest));
    }
  }, [appUpdate, isPending]);

  const restartedIdleSince = useRef<number | null>(null);
  const isDue = plan.action === 'restart';
  useEffect(() => {
    if (!isDue || restartedIdleSince.current === idleSince) return;
    restartedIdleSince.current = idleSince;
    void restart();
  }, [isDue, idleSince, restart]);

  return { plan, isPending, hasFailed, restart };
}

/** Runs on when the PC's time is set anew. */
function useClock(): number {
  const [now, setNow] = useState(() => performance.now());
  const tick = useCallback(async () => setNow(performance.now()), []);
  useRepeatedReread(tick, CLOCK_TICK_MILLISECONDS);
  return now;
}
