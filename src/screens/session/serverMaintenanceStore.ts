import { ChangeListeners } from '#shared/changeListeners.ts';
import type { Removal } from '#shared/windowBridge/bridgeRecords.ts';

type ServerMaintenanceStore = {
  readonly reportUnderMaintenance: () => void;
  readonly reportAnsweredOutsideMaintenance: () => void;
  /** The seller asks for the screen again; the next answer tells whether maintenance is over. */
  readonly endMaintenanceToReread: () => void;
  readonly isUnderMaintenance: () => boolean;
  readonly listenForChange: (listener: () => void) => Removal;
};

/** Whether the Selvio server's last answer said that it is under maintenance. */
export function createServerMaintenanceStore(): ServerMaintenanceStore {
  const listeners = new ChangeListeners('[serverMaintenance] 聞き手が投げた');
  let isUnderMaintenance = false;

  const change = (isNowUnderMaintenance: boolean): void => {
    if (isNowUnderMaintenance === isUnderMaintenance) return;
    isUnderMaintenance = isNowUnderMaintenance;
    listeners.tellAll();
  };

  return {
    reportUnderMaintenance: () => change(true),
    reportAnsweredOutsideMaintenance: () => change(false),
    endMaintenanceToReread: () => change(false),
    isUnderMaintenance: () => isUnderMaintenance,
    listenForChange: (listener) => listeners.add(listener),
  };
}
