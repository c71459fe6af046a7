import { useCallback, useState } from 'react';
import type { AppUpdate } from './useUpdaterState.ts';

type Restart = {
  readonly isRestarting: boolean;
  /** Tells of the last restart that was asked for. */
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
      // The answer may take minutes: the executor first ends its work at the marketplaces.
      isAccepted = (await appUpdate?.restart()) ?? false;
    } catch (failure) {
      logFailure(failure);
    }
    // An accepted restart ends Selvio. After a refusal the seller may try again.
    setIsRestarting(isAccepted);
    setHasFailed(!isAccepted);
  }, [appUpdate, isRestarting, logFailure]);
  return { isRestarting, hasFailed, restart };
}
