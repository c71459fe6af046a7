import { useEffect, useState } from 'react';
import type { UpdaterState } from '#shared/windowBridge/bridgeRecords.ts';
import type { WindowBridge } from '#shared/windowBridge/windowBridge.ts';

/** The host process's updater. */
export type AppUpdate = Required<WindowBridge>['appUpdate'];

/** What the updater last told. Null before that, and where there is none. */
export function useUpdaterState(
  appUpdate: AppUpdate | undefined,
  askForState: (appUpdate: AppUpdate) => Promise<UpdaterState>,
  logFailure: (failure: unknown) => void,
): UpdaterState | null {
  const [updaterState, setUpdaterState] = useState<UpdaterState | null>(null);
  useEffect(() => {
    if (!appUpdate) return;
    let isAnswerAwaited = true;
    const stopListening = appUpdate.onState((state) => {
      // A notice of the updater is newer than the answer that was asked for before.
      isAnswerAwaited = false;
      setUpdaterState(state);
    });
    askForState(appUpdate).then((state) => {
      if (isAnswerAwaited) setUpdaterState(state);
    }, logFailure);
    return () => {
      isAnswerAwaited = false;
      stopListening();
    };
  }, [appUpdate, askForState, logFailure]);
  return updaterState;
}
