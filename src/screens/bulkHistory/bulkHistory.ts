import { excludedPlatformsTextOf } from '#screens/catalogue/bands/excludedPlatforms.ts';
import {
  type OperationProgressBandView,
  operationProgressBandOf,
} from '#screens/catalogue/bands/workProgressPolicy.ts';
import { declinedReasonTextOf } from '#screens/catalogue/bulkOperations/bulkDeclineReasons.ts';
import type { BulkHistoryRecord } from '#screens/catalogue/bulkOperations/bulkHistoryRecords.ts';
import { itemStateSummaryOf } from '#screens/catalogue/bulkOperations/bulkOperationItemState.ts';
import {
  type ResumeAnswerProgress,
  ResumeAnswerStep,
  type ResumeQuestionView,
  resumeQuestionViewOf,
} from '#screens/catalogue/confirmations/resumeQuestionPolicy.ts';
import { japanTimeTextOf } from '#screens/catalogue/fields/japanTimePolicy.ts';
import { bulkOperationLabelOf } from '#screens/catalogue/guides/bulkOperationBandGuides.ts';
import type { CustomerNotice } from '#screens/catalogue/serverAnswers/failureNotice.ts';

export const BULK_HISTORY_SCREEN_TITLE = '一括の履歴';

/** Counts operations, or the items of one operation. */
export const BULK_HISTORY_PAGE_SIZE = 20;

/** A running operation finishes about one item a second. */
export const BULK_HISTORY_REREADING_MILLISECONDS = 10_000;

export type BulkHistoryLine = {
  readonly bulkOperationId: string;
  readonly label: string;
  readonly startedAtText: string;
  readonly band: OperationProgressBandView;
  /** How its items ended. Null while it runs. */
  readonly resultText: string | null;
  /** Null while it waits for the seller's answer. */
  readonly statusText: string | null;
  readonly declinedLines: readonly string[];
  readonly excludedPlatformsText: string | null;
  readonly resume: ResumeQuestionView;
  /** Why the answer was not taken. */
  readonly resumeNotice: CustomerNotice | null;
};

export type BulkHistoryPaging = {
  readonly rangeText: string;
  /** Null where there is no such page. */
  readonly previousOffset: number | null;
  readonly nextOffset: number | null;
};

export function bulkHistoryLineOf(
  operation: BulkHistoryRecord,
  resumeAnswer?: ResumeAnswerProgress,
): BulkHistoryLine {
  const { finishedAt, isAwaitingResumeAnswer, itemCountByState } = operation;
  return {
    bulkOperationId: operation.bulkOperationId,
    label: bulkOperationLabelOf(operation.operationKind),
    startedAtText: japanTimeTextOf(operation.createdAt),
    band: operationProgressBandOf({
      finishedCount: operation.decidedItemCount,
      totalCount: operation.totalItemCount,
      isAwaitingOperatingDevice: false,
    }),
    resultText:
      finishedAt && itemCountByState
        ? itemStateSummaryOf(itemCountByState, operation.operationKind)
        : null,
    statusText: statusTextOf(operation),
    declinedLines: operation.declinedReasonCounts.map(
      ({ itemCount, reason }) => `見送り ${itemCount} 件: ${declinedReasonTextOf(reason)}`,
    ),
    excludedPlatformsText: excludedPlatformsTextOf(operation.excludedPlatformCounts),
    resume: resumeQuestionViewOf(isAwaitingResumeAnswer, resumeAnswer),
    // An answer that got lost may have been taken: then there is no question any more.
    resumeNotice:
      isAwaitingResumeAnswer && resumeAnswer?.kind === ResumeAnswerStep.NOT_ANSWERED
        ? resumeAnswer.notice
        : null,
  };
}

export function bulkHistoryPagingOf(
  offset: number,
  shownCount: number,
  totalCount: number,
): BulkHistoryPaging {
  const lastPageOffset =
    Math.floor(Math.max(0, totalCount - 1) / BULK_HISTORY_PAGE_SIZE) * BULK_HISTORY_PAGE_SIZE;
  const nextOffset = offset + BULK_HISTORY_PAGE_SIZE;
  return {
    rangeText:
      shownCount === 0
        ? `全 ${totalCount} 件`
        : `${offset + 1}〜${offset + shownCount} 件目（全 ${totalCount} 件）`,
    previousOffset:
      offset <= 0 ? null : Math.max(0, Math.min(offset - BULK_HISTORY_PAGE_SIZE, lastPageOffset)),
    nextOffset: nextOffset < totalCount ? nextOffset : null,
  };
}

function statusTextOf({
  finishedAt,
  isAwaitingResumeAnswer,
  wasAborted,
}: BulkHistoryRecord): string | null {
  if (isAwaitingResumeAnswer) return null;
  if (finishedAt === null) return '進めています';
  return wasAborted ? '中止しました' : '終わりました';
}
