import { useCallback, useEffect, useRef, useState } from 'react';
import { useRepeatedReread } from '#screens/navigation/rereads/useRepeatedReread.ts';
import type { UpdaterState } from '#shared/windowBridge/bridgeRecords.ts';
import {
  type MandatoryRestartPlan,
  nextIdleSince,
  planMandatoryRestart,
} from './mandatoryRestartPlan.ts';
import { useRestart } from './useRestart.ts';
import type { AppUpdate } from './useUpdaterState.ts';

const CLOCK_TICK_MILLISECONDS = 1000;

type MandatoryRestart = ReturnType<typeof useRestart> & { readonly plan: MandatoryRestartPlan };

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

  const restarting = useRestart(appUpdate, logRestartFailure);
  const { restart } = restarting;
  const restartedIdleSince = useRef<number | null>(null);
  const isDue = plan.action === 'restart';
  useEffect(() => {
    if (!isDue || restartedIdleSince.current === idleSince) return;
    restartedIdleSince.current = idleSince;
    void restart();
  }, [isDue, idleSince, restart]);

  return { plan, ...restarting };
}

/** A clock that runs on when the PC's time is set anew. */
function useClock(): number {
  const [now, setNow] = useState(() => performance.now());
  const tick = useCallback(async () => setNow(performance.now()), []);
  useRepeatedReread(tick, CLOCK_TICK_MILLISECONDS);
  return now;
}

function logRestartFailure(failure: unknown): void {
  console.error('[updateRequired] 再起動の要求に失敗', failure);
}
