import { useSyncExternalStore } from 'react';
import { ChangeListeners } from '#shared/changeListeners.ts';
import type { Removal } from '#shared/windowBridge/bridgeRecords.ts';

type BusyWork = {
  readonly busy: boolean;
  /** In the order in which the work began. One for each piece of work, so the same may stand twice. */
  readonly labels: readonly string[];
};

type BusyWorkStore = {
  /** Gives what ends the work. Only its first call counts. */
  readonly begin: (label: string) => () => void;
  readonly getSnapshot: () => BusyWork;
  readonly subscribe: (listener: () => void) => Removal;
};

/** Work of the seller that a restart would cut off, such as a bulk operation. */
export function beginAppBusy(label: string): () => void {
  return appBusyStore.begin(label);
}

export function useAppBusy(): BusyWork {
  return useBusyWork(appBusyStore);
}

/** Work that goes on by itself, and that only a restart without a question has to wait for. */
export function createBackgroundWorkStore(): BusyWorkStore {
  return createBusyWorkStore('[backgroundWork] 購読者の失敗');
}

export const backgroundWorkStore = createBackgroundWorkStore();

export function beginBackgroundWork(label: string): () => void {
  return backgroundWorkStore.begin(label);
}

export function useBackgroundWork(store = backgroundWorkStore): BusyWork {
  return useBusyWork(store);
}

const appBusyStore = createBusyWorkStore('[appBusy] 購読者の失敗');

function createBusyWorkStore(listenerFailureLine: string): BusyWorkStore {
  const listeners = new ChangeListeners(listenerFailureLine);
  let works: readonly { readonly label: string }[] = [];
  let snapshot: BusyWork = { busy: false, labels: [] };

  const change = (changedWorks: typeof works): void => {
    works = changedWorks;
    snapshot = { busy: works.length > 0, labels: works.map(({ label }) => label) };
    listeners.tellAll();
  };

  return {
    begin: (label) => {
      const work = { label };
      change([...works, work]);
      return () => {
        if (works.includes(work)) change(works.filter((other) => other !== work));
      };
    },
    getSnapshot: () => snapshot,
    subscribe: (listener) => listeners.add(listener),
  };
}

function useBusyWork({ subscribe, getSnapshot }: BusyWorkStore): BusyWork {
  return useSyncExternalStore(subscribe, getSnapshot);
}
