import { ScreenFrameErrorNumber } from '#screens/catalogue/errors/screenFrameErrorNumber.ts';
import { platformFailureInquiryLineOf } from '#screens/catalogue/guides/inquiryLine.ts';
import type { CustomerNotice } from '#screens/catalogue/serverAnswers/failureNotice.ts';
import { isScreenShownWithoutServerContract } from '#screens/navigation/screenPaths/screenPaths.ts';
import { DeviceErrorNumber } from '#shared/errors/deviceErrorNumber.ts';

export const SERVER_MAINTENANCE_NOTICE: CustomerNotice = {
  text: ScreenFrameErrorNumber.SERVER_UNDER_MAINTENANCE.customerGuide,
  errorNumber: ScreenFrameErrorNumber.SERVER_UNDER_MAINTENANCE.number,
};

export function isServerMaintenanceNoticeShownAt(
  isUnderMaintenance: boolean,
  path: string,
): boolean {
  return isUnderMaintenance && !isScreenShownWithoutServerContract(path);
}

/** For work in the background that does not mend itself. */
export function noticeOfPersistentJobFailure(errorNumber: string): CustomerNotice {
  return {
    text: `Selvio が裏で行っている処理（売れた一覧の確認など）がうまくいっていません。${platformFailureInquiryLineOf(errorNumber)}`,
    errorNumber,
  };
}

export const MERCARI_PROFILE_RECREATION_TITLE = 'メルカリのログイン情報を作り直しました';

export const MERCARI_PROFILE_RECREATION_NOTICE: CustomerNotice = {
  text: DeviceErrorNumber.MERCARI_PROFILE_RECREATED.customerGuide,
  errorNumber: DeviceErrorNumber.MERCARI_PROFILE_RECREATED.number,
};

/** Of the events of Mercari's Chrome, the one that takes its login away. */
export function isMercariProfileRecreationEvent(event: unknown): boolean {
  const { type }: Readonly<Record<string, unknown>> = Object(event);
  return type === 'profile-rotated';
}
