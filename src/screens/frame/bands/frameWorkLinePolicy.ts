import { BulkOperationKind } from '#executor/jobs/bulkOperationSending/bulkOperationKind.ts';
import { excludedPlatformsTextOf } from '#screens/catalogue/bands/excludedPlatforms.ts';
import { WorkLineTone } from '#screens/catalogue/bands/workProgressPolicy.ts';
import { declinedReasonTextOf } from '#screens/catalogue/bulkOperations/bulkDeclineReasons.ts';
import { itemStateSummaryOf } from '#screens/catalogue/bulkOperations/bulkOperationItemState.ts';
import {
  type ResumeQuestionView,
  ResumeQuestionViewKind,
} from '#screens/catalogue/confirmations/resumeQuestionPolicy.ts';
import { bulkOperationWordingOf } from '#screens/catalogue/guides/bulkOperationBandGuides.ts';
import {
  type FinishedBulkOperation,
  needsSeller,
  outcomeOf,
  undoneItemCountOf,
} from './finishedBulkOperations.ts';
import {
  type BandAbortView,
  BandAbortViewKind,
  type BulkOperationBand,
} from './frameBandsPolicy.ts';

export enum FrameWorkLineState {
  RUNNING = 'running',
  AWAITING_OPERATING_DEVICE = 'awaiting-operating-device',
  SEVERAL_RUNNING = 'several-running',
  AWAITING_ANSWER = 'awaiting-answer',
  FINISHED = 'finished',
  FINISHED_WITH_FAILURES = 'finished-with-failures',
  FINISHED_AWAITING_SELLER = 'finished-awaiting-seller',
  FINISHED_UNREAD = 'finished-unread',
}

export enum WorkLineOpeningKind {
  UNFINISHED_LIST = 'unfinished-list',
  BULK_OPERATION_RESULT = 'bulk-operation-result',
  /** Where the seller answers what an import waits for. */
  IMPORT_QUESTIONS = 'import-questions',
}

export type FrameWorkLineView = {
  readonly state: FrameWorkLineState;
  readonly tone: WorkLineTone;
  readonly title: string;
  /** Stands beside the title. */
  readonly titleCount: string | null;
  readonly supplement: string | null;
  /** Null without a progress bar. */
  readonly progressPercent: number | null;
  readonly progressLabel: string;
  readonly shownBulkOperationId: string;
  readonly opening: {
    readonly kind: WorkLineOpeningKind;
    /** For a narrow line. */
    readonly label: string;
    readonly wideLabel: string;
  };
  readonly abort: BandAbortView;
  readonly resume: ResumeQuestionView;
  readonly isDismissible: boolean;
  /** The line goes by itself after the seller has done something else. */
  readonly isDismissedAfterInteraction: boolean;
};

/** What asks for the seller comes first: a question, then what is left undone, then what runs. */
export function frameWorkLineViewOf(
  bands: readonly BulkOperationBand[],
  finished: readonly FinishedBulkOperation[],
): FrameWorkLineView | null {
  const askingBand = bands.find((band) => band.resume.kind !== ResumeQuestionViewKind.NONE);
  if (askingBand) return askingViewOf(askingBand, bands.length - 1, finished.filter(needsSeller));
  const unsettled = finished.find(needsSeller);
  if (unsettled) return finishedViewOf(unsettled, bands.length);
  const [firstBand, ...otherBands] = bands;
  if (firstBand) {
    return otherBands.length === 0 ? singleViewOf(firstBand) : severalViewOf(firstBand, bands);
  }
  const ended = finished.find(({ isListingJustStarted }) => !isListingJustStarted);
  return ended ? finishedViewOf(ended, 0) : null;
}

/** How a band ends: what became of its abort, and what was left out from the start. */
export function bandClosingTextOf({
  abort,
  excludedPlatformsText,
}: BulkOperationBand): string | null {
  const texts = [
    abort.kind === BandAbortViewKind.ABORTED ? abort.text : null,
    excludedPlatformsText,
  ].filter((text) => text !== null);
  return texts.length > 0 ? texts.join('\u3000') : null;
}

const NO_ABORT = { kind: BandAbortViewKind.NONE } as const;
const NO_RESUME_QUESTION = { kind: ResumeQuestionViewKind.NONE } as const;

const UNFINISHED_LIST_OPENING = {
  kind: WorkLineOpeningKind.UNFINISHED_LIST,
  label: '詳しく',
  wideLabel: '詳しく',
};

const RESULT_OPENING = {
  kind: WorkLineOpeningKind.BULK_OPERATION_RESULT,
  label: '結果を見る',
  wideLabel: '結果を見る',
};

function runningViewOf(band: BulkOperationBand) {
  return {
    titleCount: null,
    progressPercent: band.band.percent,
    progressLabel: band.label,
    shownBulkOperationId: band.bulkOperationId,
    opening: UNFINISHED_LIST_OPENING,
    abort: band.abort,
    resume: band.resume,
    isDismissible: false,
    isDismissedAfterInteraction: false,
  };
}

/** A question may stand there for hours, and must not keep back what else asks for the seller. */
function askingViewOf(
  band: BulkOperationBand,
  otherCount: number,
  unsettled: readonly FinishedBulkOperation[],
): FrameWorkLineView {
  return {
    ...runningViewOf(band),
    state: FrameWorkLineState.AWAITING_ANSWER,
    tone: WorkLineTone.ATTENTION,
    title: `${band.wording.sentenceLabel}が止まっています`,
    supplement: [
      withOthersRunning(`${band.band.countText} 件`, otherCount),
      ...unsettled.map(unsettledTextOf),
    ].join('・'),
    progressPercent: null,
  };
}

function unsettledTextOf(operation: FinishedBulkOperation): string {
  const { sentenceLabel } = bulkOperationWordingOf(operation.operationKind);
  const outcome = outcomeOf(operation);
  const undoneItemCount = outcome ? undoneItemCountOf(outcome) : 0;
  return `${sentenceLabel}: ${undoneItemCount > 0 ? undoneTextOf(undoneItemCount) : '確認を待っています'}`;
}

function undoneTextOf(undoneItemCount: number): string {
  return `${undoneItemCount} 件できませんでした`;
}

function singleViewOf(band: BulkOperationBand): FrameWorkLineView {
  const { countText, waitingText } = band.band;
  const view = { ...runningViewOf(band), titleCount: countText };
  return waitingText === null
    ? {
        ...view,
        state: FrameWorkLineState.RUNNING,
        tone: WorkLineTone.PLAIN,
        title: band.wording.progressiveText,
        supplement: bandClosingTextOf(band),
      }
    : {
        ...view,
        state: FrameWorkLineState.AWAITING_OPERATING_DEVICE,
        tone: WorkLineTone.WAITING,
        title: band.label,
        supplement: waitingText,
      };
}

const NAMED_BAND_COUNT = 2;

/** With several operations, the seller aborts and answers in the list that the line opens. */
function severalViewOf(
  firstBand: BulkOperationBand,
  bands: readonly BulkOperationBand[],
): FrameWorkLineView {
  const view = {
    ...runningViewOf(firstBand),
    progressPercent: summedPercentOf(bands),
    progressLabel: '一括操作',
    abort: NO_ABORT,
    resume: NO_RESUME_QUESTION,
  };
  if (bands.every(({ band }) => band.waitingText !== null)) {
    return {
      ...view,
      state: FrameWorkLineState.AWAITING_OPERATING_DEVICE,
      tone: WorkLineTone.WAITING,
      title: `一括操作 ${bands.length} 件`,
      supplement: firstBand.band.waitingText,
    };
  }
  const unnamedCount = bands.length - NAMED_BAND_COUNT;
  return {
    ...view,
    state: FrameWorkLineState.SEVERAL_RUNNING,
    tone: WorkLineTone.PLAIN,
    title: `一括操作 ${bands.length} 件が進んでいます`,
    supplement: [
      ...bands.slice(0, NAMED_BAND_COUNT).map(({ label, band }) => `${label} ${band.countText}`),
      ...(unnamedCount > 0 ? [`ほか ${unnamedCount} 件`] : []),
    ].join('・'),
  };
}

function summedPercentOf(bands: readonly BulkOperationBand[]): number {
  const decidedCount = bands.reduce((sum, band) => sum + band.decidedItemCount, 0);
  const totalCount = bands.reduce((sum, band) => sum + band.totalItemCount, 0);
  return totalCount === 0 ? 0 : Math.min(Math.floor((decidedCount * 100) / totalCount), 100);
}

function finishedViewOf(operation: FinishedBulkOperation, runningCount: number): FrameWorkLineView {
  const { bulkOperationId, operationKind, wasAborted } = operation;
  const { sentenceLabel } = bulkOperationWordingOf(operationKind);
  const { supplement, ...outcome } = outcomeViewOf(operation);
  return {
    opening: RESULT_OPENING,
    isDismissedAfterInteraction: false,
    ...outcome,
    title: wasAborted ? `${sentenceLabel}を中止しました` : `${sentenceLabel}が終わりました`,
    titleCount: null,
    supplement:
      supplement === null
        ? null
        : `${withOthersRunning(supplement, runningCount)}${leftOutTextOf(operation)}`,
    progressPercent: null,
    progressLabel: sentenceLabel,
    shownBulkOperationId: bulkOperationId,
    abort: NO_ABORT,
    resume: NO_RESUME_QUESTION,
    isDismissible: true,
  };
}

function outcomeViewOf(
  operation: FinishedBulkOperation,
): Pick<FrameWorkLineView, 'state' | 'tone' | 'supplement'> &
  Partial<Pick<FrameWorkLineView, 'opening' | 'isDismissedAfterInteraction'>> {
  const { wasAborted, decidedItemCount, operationKind, totalItemCount } = operation;
  const abortedText = wasAborted
    ? `${decidedItemCount} / ${totalItemCount} 件まで進めました`
    : null;
  const outcome = outcomeOf(operation);
  if (!outcome) {
    return {
      state: FrameWorkLineState.FINISHED_UNREAD,
      tone: WorkLineTone.PLAIN,
      supplement: abortedText,
    };
  }
  const { itemCounts } = outcome;
  const summary = itemCounts && itemStateSummaryOf(itemCounts.itemCountByState, operationKind);
  const undoneItemCount = undoneItemCountOf(outcome);
  if (undoneItemCount > 0) {
    return {
      state: FrameWorkLineState.FINISHED_WITH_FAILURES,
      tone: WorkLineTone.DANGER,
      supplement: summary ?? undoneTextOf(undoneItemCount),
      opening: {
        kind: WorkLineOpeningKind.BULK_OPERATION_RESULT,
        label: '見る',
        wideLabel: `できなかった ${undoneItemCount} 件を見る`,
      },
    };
  }
  if (needsSeller(operation)) {
    return {
      state: FrameWorkLineState.FINISHED_AWAITING_SELLER,
      tone: WorkLineTone.ATTENTION,
      supplement: summary,
      opening:
        operationKind === BulkOperationKind.IMPORT
          ? { kind: WorkLineOpeningKind.IMPORT_QUESTIONS, label: '確認する', wideLabel: '確認する' }
          : RESULT_OPENING,
    };
  }
  return {
    state: FrameWorkLineState.FINISHED,
    tone: wasAborted ? WorkLineTone.PLAIN : WorkLineTone.SUCCESS,
    supplement: abortedText ?? summary ?? 'できなかった商品はありません',
    isDismissedAfterInteraction: true,
  };
}

/** Why products were left out, and which marketplaces did not get them. */
function leftOutTextOf(operation: FinishedBulkOperation): string {
  const itemCounts = outcomeOf(operation)?.itemCounts;
  if (!itemCounts) return '';
  return [
    ...itemCounts.declinedReasonCounts.map(({ reason }) => declinedReasonTextOf(reason)),
    excludedPlatformsTextOf(itemCounts.excludedPlatformCounts),
  ]
    .map((text) => (text === null ? '' : `\u3000${text}`))
    .join('');
}

function withOthersRunning(text: string, otherCount: number): string {
  return otherCount > 0 ? `${text}・ほか ${otherCount} 件が進んでいます` : text;
}
