import { SnapshotRefreshStatusKind } from '#executor/jobs/snapshotRefresh/snapshotRefreshPolicy.ts';
import { ImportScreenErrorNumber } from '#screens/catalogue/errors/importScreenErrorNumber.ts';
import type { CustomerNotice } from '#screens/catalogue/serverAnswers/failureNotice.ts';
import { ScreenHostKind } from '#screens/session/screenHost/screenHostKind.ts';
import {
  SnapshotRefreshExecutorNotAnsweredKind,
  type SnapshotRefreshStatusesOnScreen,
  type SnapshotRefreshStatusOnScreen,
} from './executorRequestResult.ts';

/** An account that nobody has asked about yet is about to be read. */
export function isListBeingRead(
  statusByAccountId: SnapshotRefreshStatusesOnScreen | null,
  platformAccountId: number,
): boolean {
  if (!statusByAccountId) return false;
  const { READING } = SnapshotRefreshStatusKind;
  return (statusByAccountId.get(platformAccountId)?.kind ?? READING) === READING;
}

/** Why an account's listings are those of an earlier reading. Null when they aren't, or are being read. */
export function previousListWarningOf(
  accountLabel: string,
  platformAccountId: number,
  /** Null where nobody can be asked. */
  statusByAccountId: SnapshotRefreshStatusesOnScreen | null,
  hostKind: ScreenHostKind,
): CustomerNotice | null {
  return statusByAccountId
    ? warningOfStatus(accountLabel, statusByAccountId.get(platformAccountId))
    : noReadingPortWarningOf(accountLabel, hostKind);
}

function warningOfStatus(
  label: string,
  status: SnapshotRefreshStatusOnScreen | undefined,
): CustomerNotice | null {
  switch (status?.kind) {
    case undefined:
    case SnapshotRefreshStatusKind.READING:
    case SnapshotRefreshStatusKind.READ:
      return null;
    case SnapshotRefreshStatusKind.NOT_READ:
      return {
        text: `${label}の出品の一覧を最後まで読み込めませんでした。${PREVIOUS_LIST_TEXT}`,
        errorNumber: status.errorNumber,
      };
    case SnapshotRefreshStatusKind.SKIPPED:
      return {
        text: `${label}の出品の一覧を読みませんでした。${PREVIOUS_LIST_TEXT}`,
        errorNumber: status.errorNumber,
      };
    case SnapshotRefreshExecutorNotAnsweredKind.EXECUTOR_NOT_ANSWERED: {
      const { errorNumber, text } = status.failureNotice;
      return {
        text: `${label}の出品の一覧を読み直せませんでした。${PREVIOUS_LIST_TEXT}${text}`,
        errorNumber,
      };
    }
  }
}

function noReadingPortWarningOf(label: string, hostKind: ScreenHostKind): CustomerNotice {
  return hostKind === ScreenHostKind.SELVIO_APP
    ? {
        text: `${label}の出品の一覧を読み直せませんでした。${PREVIOUS_LIST_TEXT}Selvio を起動し直してください。`,
        errorNumber: ImportScreenErrorNumber.SNAPSHOT_REFRESH_NOT_CONNECTED.number,
      }
    : {
        text: `${label}の出品の一覧は、メイン PC の Selvio が前回読んだものです。メイン PC の Selvio が次に読んだら新しくなります。`,
        errorNumber: ImportScreenErrorNumber.SNAPSHOT_REFRESH_ONLY_ON_PC.number,
      };
}

const PREVIOUS_LIST_TEXT = '前回読んだ一覧を出しています。';
