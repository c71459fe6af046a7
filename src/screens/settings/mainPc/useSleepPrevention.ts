import { useEffect, useState } from 'react';
import type { CustomerNotice } from '#screens/catalogue/serverAnswers/failureNotice.ts';
import type { WindowBridge } from '#shared/windowBridge/windowBridge.ts';
import {
  findSleepPreventionChangeNotice,
  type SleepPreventionReading,
  SleepPreventionReadingKind,
} from './sleepPrevention.ts';

export type SleepPreventionPort = Required<WindowBridge>['deviceSettings'];

/** Whether this PC stays awake while Selvio runs, as the host process keeps it. */
export function useSleepPrevention(deviceSettingsPort: SleepPreventionPort | null) {
  /** Null until this PC has answered. */
  const [reading, setReading] = useState<SleepPreventionReading | null>(null);
  const [changeNotice, setChangeNotice] = useState<CustomerNotice | null>(null);

  useEffect(() => {
    let isCurrent = true;
    void readingOf(() => deviceSettingsPort?.readKeepsPcAwake()).then((read) => {
      if (isCurrent) setReading(read);
    });
    return () => {
      isCurrent = false;
    };
  }, [deviceSettingsPort]);

  const change = async (keepsPcAwake: boolean): Promise<void> => {
    if (!deviceSettingsPort) return;
    const readBack = await readingOf(() => deviceSettingsPort.changeKeepsPcAwake(keepsPcAwake));
    setReading(readBack);
    if (readBack.kind === SleepPreventionReadingKind.READ) {
      setChangeNotice(findSleepPreventionChangeNotice(keepsPcAwake, readBack.keepsPcAwake));
    }
  };

  return { reading, changeNotice, change };
}

/** A host process that fails, or has no such setting, is not connected. */
async function readingOf(ask: () => Promise<boolean> | undefined): Promise<SleepPreventionReading> {
  try {
    const keepsPcAwake = await ask();
    if (keepsPcAwake !== undefined) return { kind: SleepPreventionReadingKind.READ, keepsPcAwake };
  } catch (failure) {
    console.error('[settingsScreen] この PC の設定を読み書きできなかった', failure);
  }
  return { kind: SleepPreventionReadingKind.NOT_CONNECTED };
}
