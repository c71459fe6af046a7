import { SettingsScreenErrorNumber } from '#screens/catalogue/errors/settingsScreenErrorNumber.ts';
import type { CustomerNotice } from '#screens/catalogue/serverAnswers/failureNotice.ts';
import { noticeOfError } from '#screens/session/executorRequests/executorRequestResult.ts';

export enum SleepPreventionReadingKind {
  READ = 'READ',
  NOT_CONNECTED = 'NOT_CONNECTED',
}

/** What this PC answered. */
export type SleepPreventionReading =
  | { readonly kind: SleepPreventionReadingKind.READ; readonly keepsPcAwake: boolean }
  | { readonly kind: SleepPreventionReadingKind.NOT_CONNECTED };

type SleepPreventionView = {
  readonly canChange: boolean;
  readonly isOn: boolean;
  readonly notice: CustomerNotice | null;
  readonly unavailableReason: string | null;
};

export function describeSleepPreventionSetting(
  reading: SleepPreventionReading,
): SleepPreventionView {
  if (reading.kind === SleepPreventionReadingKind.READ) {
    return { canChange: true, isOn: reading.keepsPcAwake, notice: null, unavailableReason: null };
  }
  const notice = noticeOfError(SettingsScreenErrorNumber.DEVICE_SETTINGS_NOT_CONNECTED);
  return {
    canChange: false,
    isOn: false,
    notice,
    unavailableReason: `${notice.text}（エラー番号 ${notice.errorNumber}）`,
  };
}

/** Null when this PC now does what was asked. */
export function findSleepPreventionChangeNotice(
  requestedKeepsPcAwake: boolean,
  keepsPcAwake: boolean,
): CustomerNotice | null {
  return keepsPcAwake === requestedKeepsPcAwake
    ? null
    : noticeOfError(SettingsScreenErrorNumber.SLEEP_PREVENTION_NOT_SAVED);
}
