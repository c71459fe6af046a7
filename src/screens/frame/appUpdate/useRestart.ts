import { useCallback, useState } from 'react';
import type { AppUpdate } from './useUpdaterState.ts';

type Restart = {
  readonly isRestarting: boolean;
  /** The last one that was asked for. */
  readonly hasFailed: boolean;
  readonly restart: () => void;
};

/** Asks for the restart into a downloaded update. */
export function useRestart(
  appUpdate: AppUpdate | undefined,
  logFailure: (failure: unknown) => void,
): Restart {
  const [isRestarting, setIsRestarting] = useState(false);
  const [hasFailed, setHasFailed] = useState(false);
  const restart = useCallback(async () => {
    if (isRestarting) return;
    setIsRestarting(true);
    let isAccepted = false;
    try {
      // Comes late: the executor first ends its work at the marketplaces, which may take minutes.
      isAccepted = (await appUpdate?.restart()) ?? false;
    } catch (failure) {
      logFailure(failure);
    }
    // Selvio ends with the installation, so whatever goes on was refused.
    setIsRestarting(isAccepted);
    setHasFailed(!isAccepted);
  }, [appUpdate, isRestarting, logFailure]);
  return { isRestarting, hasFailed, restart };
}
