import {
  SettlementImportGuidance,
  type SettlementImportStatus,
  SettlementImportStatusKind,
  type SettlementImportTally,
} from '#executor/jobs/settlementImport/settlementImportStatus.ts';
import {
  SETTLEMENT_IMPORT_BEING_FIXED_TEXT,
  settlementImportGuidanceTextOf,
  unreachablePeriodTextOf,
} from '#executor/jobs/settlementImport/settlementImportTexts.ts';
import type { SettlementImportColumn } from '#screens/catalogue/accounting/accountingScreenBody.ts';
import { elapsedDurationTextOf } from '#screens/catalogue/bands/rereadAndSavedMarkPolicy.ts';
import { japanCalendarMomentOf } from '#screens/catalogue/fields/japanCalendar.ts';
import { type NamedPlatform, platformNameOf } from '#screens/catalogue/platforms/platformNames.ts';
import type { CustomerNotice } from '#screens/catalogue/serverAnswers/failureNotice.ts';
import { AccountingScreenErrorNumber } from '../accountingScreenErrorNumber.ts';
import {
  isSettlementImportImpossible,
  isSettlementImportLeftToMainPc,
  type SettlementImportStatuses,
} from './settlementImportStatuses.ts';

/** How far the import of one marketplace is. */
export type SettlementImportColumnView = {
  readonly platformCode: string;
  readonly platformName: string;
  readonly stateText: string;
  readonly beingFixedText: string | null;
  readonly notice: CustomerNotice | null;
  readonly tallyText: string | null;
  readonly unreachablePeriodText: string | null;
  readonly isImportAgainShown: boolean;
  readonly isSourcePreparationRestartShown: boolean;
  readonly isLoginShown: boolean;
};

export type SettlementImportColumnsView = {
  /** Why nothing is known of the imports. */
  readonly historyNotice: CustomerNotice | null;
  readonly isImportAgainShown: boolean;
  readonly columns: readonly SettlementImportColumnView[];
};

type NotImportedStatus = Extract<
  SettlementImportStatus,
  { readonly kind: SettlementImportStatusKind.NOT_IMPORTED }
>;

export const SOURCE_PREPARATION_RESTART_BUTTON_TEXT = '売上レポートを作り直す';
export const SETTLEMENT_IMPORTING_TEXT = '取り込み中';
export const NO_SETTLEMENT_SOURCE_TEXT = 'このフリマの売上の明細は取れません';

const NOT_IMPORTED_TEXT = '取り込めませんでした。';

export function describeSettlementImportColumns(
  columns: readonly SettlementImportColumn[],
  statuses: SettlementImportStatuses | null,
  platforms: readonly Pick<NamedPlatform, 'platformCode' | 'platformName'>[],
  now: Date,
): SettlementImportColumnsView {
  const errorNumber = statuses?.historyReadingErrorNumber ?? null;
  return {
    historyNotice: errorNumber === null ? null : historyNoticeOf(errorNumber),
    isImportAgainShown: errorNumber !== null && !isSettlementImportImpossible(errorNumber),
    columns: columns.map((column) => {
      const platformName = platformNameOf(column.platformCode, platforms);
      const status = statuses?.statusesByPlatform.get(column.platformCode);
      return {
        platformCode: column.platformCode,
        platformName,
        stateText: column.hasSettlementSourceSpec
          ? importedUntilTextOf(column.importedUntilAt, now)
          : NO_SETTLEMENT_SOURCE_TEXT,
        beingFixedText: column.isShapeChangeBeingFixed ? SETTLEMENT_IMPORT_BEING_FIXED_TEXT : null,
        notice: null,
        tallyText: null,
        unreachablePeriodText: null,
        isImportAgainShown: false,
        isSourcePreparationRestartShown: false,
        isLoginShown: false,
        ...(status && viewOfStatus(status, column, platformName, now)),
      };
    }),
  };
}

export function noticeOfNotImportedStatus(
  { errorNumber, guidance }: NotImportedStatus,
  platformName: string,
): CustomerNotice {
  const text =
    guidance === SettlementImportGuidance.IMPORT_AGAIN
      ? NOT_IMPORTED_TEXT
      : settlementImportGuidanceTextOf(guidance, platformName);
  return { text: text ?? serverRefusalTextOf(errorNumber, platformName), errorNumber };
}

function serverRefusalTextOf(errorNumber: string, platformName: string): string {
  const { LOG_IN_AGAIN, NOT_AVAILABLE } = SettlementImportGuidance;
  const guidance = { 'E-ACCOUNTING-206': NOT_AVAILABLE, 'E-ACCOUNTING-207': LOG_IN_AGAIN }[
    errorNumber
  ];
  return (guidance && settlementImportGuidanceTextOf(guidance, platformName)) ?? NOT_IMPORTED_TEXT;
}

function historyNoticeOf(errorNumber: string): CustomerNotice {
  const text = isSettlementImportLeftToMainPc(errorNumber)
    ? AccountingScreenErrorNumber.SETTLEMENT_IMPORT_ONLY_ON_PC.customerGuide
    : '明細の取り込みを始められませんでした。';
  return { text, errorNumber };
}

function viewOfStatus(
  status: SettlementImportStatus,
  { importedUntilAt }: SettlementImportColumn,
  platformName: string,
  now: Date,
): Partial<SettlementImportColumnView> {
  switch (status.kind) {
    case SettlementImportStatusKind.IMPORTING:
      return { stateText: SETTLEMENT_IMPORTING_TEXT };
    case SettlementImportStatusKind.AWAITING_LOGIN_CHECK:
      return { stateText: 'ログインを確かめています' };
    case SettlementImportStatusKind.IMPORTED:
      return {
        stateText: importedUntilTextOf(status.importedUntil ?? importedUntilAt, now),
        tallyText: tallyTextOf(status.tally),
        unreachablePeriodText:
          status.unreachableBefore === null
            ? null
            : unreachablePeriodTextOf(status.unreachableBefore),
      };
    case SettlementImportStatusKind.NOT_IMPORTED: {
      const { IMPORT_AGAIN, LOG_IN_AGAIN, SOURCE_BEING_PREPARED } = SettlementImportGuidance;
      const isBeingPrepared = status.guidance === SOURCE_BEING_PREPARED;
      return {
        stateText: importedUntilTextOf(status.importedUntil ?? importedUntilAt, now),
        notice: columnNoticeOf(status, platformName, now),
        tallyText: tallyTextOf(status.tally),
        isImportAgainShown: isBeingPrepared || status.guidance === IMPORT_AGAIN,
        isSourcePreparationRestartShown: isBeingPrepared,
        isLoginShown: status.guidance === LOG_IN_AGAIN,
      };
    }
  }
}

/** Tells also how long the marketplace has been preparing its report. */
function columnNoticeOf(
  status: NotImportedStatus,
  platformName: string,
  now: Date,
): CustomerNotice {
  const notice = noticeOfNotImportedStatus(status, platformName);
  const { guidance, sourcePreparationRequestedAtUnixSeconds: requestedAt } = status;
  if (guidance !== SettlementImportGuidance.SOURCE_BEING_PREPARED || requestedAt === undefined) {
    return notice;
  }
  const elapsedText = elapsedDurationTextOf(requestedAt, now);
  return {
    ...notice,
    text: `${notice.text}${platformName}に売上レポートの作成を依頼してから${elapsedText}たちました。`,
  };
}

function importedUntilTextOf(importedUntil: Date | null, now: Date): string {
  if (!importedUntil) return 'まだ取り込んでいません';
  const { day, hour, minute, month, year } = japanCalendarMomentOf(importedUntil);
  const today = japanCalendarMomentOf(now);
  const isToday = day === today.day && month === today.month && year === today.year;
  const time = `${hour}時${String(minute).padStart(2, '0')}分まで取り込み済み`;
  // The last import may be of an earlier year: many sellers do their books once a year, for the tax return.
  const yearText = year === today.year ? '' : `${year}年`;
  return isToday ? time : `${yearText}${month}月${day}日 ${time}`;
}

function tallyTextOf(tally: SettlementImportTally | null): string | null {
  if (!tally) return null;
  return [
    `新しく保存 ${tally.savedCount} 件`,
    `保存済み ${tally.alreadySavedCount} 件`,
    `除外 ${tally.excludedCount} 件`,
    `検算で落ちた ${tally.rejectedCount} 件`,
    `食い違い ${tally.conflictingSettlementCount} 件`,
  ].join('・');
}
