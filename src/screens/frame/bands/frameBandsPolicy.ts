import { excludedPlatformsTextOf } from '#screens/catalogue/bands/excludedPlatforms.ts';
import {
  type OperationProgressBandView,
  operationProgressBandOf,
} from '#screens/catalogue/bands/workProgressPolicy.ts';
import type { RunningBulkOperation } from '#screens/catalogue/bulkOperations/bulkHistoryRecords.ts';
import {
  type ResumeAnswerProgress,
  ResumeAnswerStep,
  type ResumeQuestionView,
  ResumeQuestionViewKind,
  resumeQuestionViewOf,
} from '#screens/catalogue/confirmations/resumeQuestionPolicy.ts';
import { elapsedTextSinceContact } from '#screens/catalogue/fields/elapsedTextSinceContact.ts';
import {
  bulkOperationBandGuideOf,
  bulkOperationWordingOf,
} from '#screens/catalogue/guides/bulkOperationBandGuides.ts';
import { MAIN_PC_STOPPED_CONSEQUENCE_TEXT } from '#screens/catalogue/platformLogins/loginStandingTexts.ts';
import {
  type CustomerNotice,
  noticeOfFailedAnswer,
} from '#screens/catalogue/serverAnswers/failureNotice.ts';
import {
  type FailedServerAnswer,
  type ServerAnswer,
  ServerAnswerKind,
} from '#screens/catalogue/serverAnswers/serverAnswer.ts';
import type { PlatformOperatingDevice } from '#screens/catalogue/settings/sellerSettings.ts';
import {
  isThisMainPc,
  otherOperatingDeviceNameOf,
} from '#screens/settings/mainPc/platformOperatingDevice.ts';

export type FrameBandsReading = {
  // Each of these two answers is the last one that succeeded, if there was one.
  readonly operatingDeviceAnswer: ServerAnswer<PlatformOperatingDevice | null>;
  readonly runningBulkOperationsAnswer: ServerAnswer<readonly RunningBulkOperation[]>;
  /** Of the latest reading. */
  readonly failedAnswers: readonly FailedServerAnswer[];
  /** Null while the server answers. */
  readonly notReachedSince: Date | null;
  /** Null when this window has none. */
  readonly thisDeviceId: string | null;
  /** Another PC has taken over from this one since the window opened. */
  readonly hasLostMainRole: boolean;
  readonly now: Date;
};

export enum BulkOperationAbortStep {
  ABORTING = 'ABORTING',
  ABORTED = 'ABORTED',
  NOT_ABORTED = 'NOT_ABORTED',
}

export type BulkOperationAbortProgress =
  | { readonly kind: BulkOperationAbortStep.ABORTING | BulkOperationAbortStep.ABORTED }
  | { readonly kind: BulkOperationAbortStep.NOT_ABORTED; readonly notice: CustomerNotice };

export enum BandAbortViewKind {
  NONE = 'NONE',
  PRESSABLE = 'PRESSABLE',
  ABORTING = 'ABORTING',
  ABORTED = 'ABORTED',
}

export type BandAbortView =
  | { readonly kind: BandAbortViewKind.NONE | BandAbortViewKind.ABORTING }
  | { readonly kind: BandAbortViewKind.PRESSABLE; readonly hintText: string | null }
  | { readonly kind: BandAbortViewKind.ABORTED; readonly text: string };

/** What the seller did on the bands, by bulk operation id. */
export type BandProgresses = {
  readonly abortProgresses?: ReadonlyMap<string, BulkOperationAbortProgress>;
  readonly resumeAnswerProgresses?: ReadonlyMap<string, ResumeAnswerProgress>;
};

export type BulkOperationBand = Pick<RunningBulkOperation, 'operationKind'> & {
  readonly bulkOperationId: string;
  readonly label: string;
  readonly band: OperationProgressBandView;
  readonly abort: BandAbortView;
  readonly excludedPlatformsText: string | null;
  readonly resume: ResumeQuestionView;
  readonly wording: ReturnType<typeof bulkOperationWordingOf>;
  readonly decidedItemCount: number;
  readonly totalItemCount: number;
};

export type FrameBandsView = {
  readonly serverNotReachedBand: { readonly text: string; readonly consequenceText: string } | null;
  readonly operatingDeviceStoppedBand: {
    readonly text: string;
    readonly consequenceText: string;
    readonly hintText: string;
  } | null;
  readonly mainRoleLostBand: { readonly text: string; readonly consequenceText: string } | null;
  /** The oldest first. */
  readonly bulkOperationBands: readonly BulkOperationBand[];
  readonly notices: readonly CustomerNotice[];
};

export function frameBandsViewOf(reading: FrameBandsReading & BandProgresses): FrameBandsView {
  const runningBulkOperations = runningBulkOperationsOf(reading).toSorted(byAge);
  return {
    serverNotReachedBand: serverNotReachedBandOf(reading),
    operatingDeviceStoppedBand: operatingDeviceStoppedBandOf(reading),
    mainRoleLostBand: mainRoleLostBandOf(reading),
    bulkOperationBands: runningBulkOperations.map((operation) => bandOf(operation, reading)),
    notices: withoutRepetitions([
      // Failures to reach the server have a band of their own.
      ...reading.failedAnswers
        .filter(({ kind }) => kind !== ServerAnswerKind.NOT_REACHED)
        .map((answer) => noticeOfFailedAnswer(answer)),
      ...runningBulkOperations.flatMap((operation) => failedProgressNoticesOf(operation, reading)),
    ]),
  };
}

export function runningBulkOperationsOf({
  runningBulkOperationsAnswer: answer,
}: FrameBandsReading): readonly RunningBulkOperation[] {
  return answer.kind === ServerAnswerKind.DONE ? answer.doneBody : [];
}

export function abortProgressOfAnswer(
  answer: ServerAnswer,
  bandName: string,
): BulkOperationAbortProgress {
  return answer.kind === ServerAnswerKind.DONE
    ? { kind: BulkOperationAbortStep.ABORTED }
    : {
        kind: BulkOperationAbortStep.NOT_ABORTED,
        notice: noticeOfFailedAnswer(answer, { bandName }),
      };
}

/** Only the main PC works on the marketplaces, so only there a login is of use. */
export function canLogInToPlatformsHereOf(reading: FrameBandsReading | null): boolean {
  if (!reading || reading.thisDeviceId === null) return false;
  return (
    reading.operatingDeviceAnswer.kind === ServerAnswerKind.DONE &&
    mainPcNameElsewhereOf(reading) === null
  );
}

/** Shorter outages pass without a word. */
const OUTAGE_TOLD_AFTER_MILLISECONDS = 60_000;

function serverNotReachedBandOf({
  notReachedSince,
  operatingDeviceAnswer,
  thisDeviceId,
  now,
}: FrameBandsReading): FrameBandsView['serverNotReachedBand'] {
  if (!notReachedSince) return null;
  if (now.getTime() - notReachedSince.getTime() < OUTAGE_TOLD_AFTER_MILLISECONDS) return null;
  const mainPc =
    operatingDeviceAnswer.kind === ServerAnswerKind.DONE ? operatingDeviceAnswer.doneBody : null;
  // Where this isn't the main PC, perhaps only this device is cut off, and the main PC works on.
  const isWorkingElsewhere =
    thisDeviceId === null || (mainPc !== null && mainPc.deviceId !== thisDeviceId);
  return {
    text: 'Selvio のサーバにつながりません。',
    consequenceText: isWorkingElsewhere
      ? '画面の内容は、最後につながったときのものです。'
      : 'つながるまで、売れてもほかのフリマから取り下げません。',
  };
}

const MAIN_PC_STOPPED_HINT_TEXT =
  'メイン PC で Selvio を開いてください。PC がスリープすると Selvio も止まります。メイン PC の「設定」の「メイン PC」で「Selvio が動いている間、PC をスリープさせない」を ON にできます。';

function operatingDeviceStoppedBandOf({
  operatingDeviceAnswer,
  thisDeviceId,
  now,
}: FrameBandsReading): FrameBandsView['operatingDeviceStoppedBand'] {
  if (operatingDeviceAnswer.kind !== ServerAnswerKind.DONE) return null;
  const device = operatingDeviceAnswer.doneBody;
  if (!device?.isStopped || device.deviceId === thisDeviceId) return null;
  const elapsedText = elapsedTextSinceContact(device.lastContactedAt, now);
  return {
    text: `メイン PC『${device.deviceName}』の Selvio が止まっています（最後の連絡: ${elapsedText}）。`,
    consequenceText: MAIN_PC_STOPPED_CONSEQUENCE_TEXT,
    hintText: MAIN_PC_STOPPED_HINT_TEXT,
  };
}

/** Whoever makes another PC the main one may leave this one on, in the belief that it still works. */
function mainRoleLostBandOf(reading: FrameBandsReading): FrameBandsView['mainRoleLostBand'] {
  const deviceName = mainPcNameElsewhereOf(reading);
  if (!reading.hasLostMainRole || deviceName === null) return null;
  return {
    text: `メイン PC が『${deviceName}』に変わりました。`,
    consequenceText: 'この PC の Selvio は、フリマでの出品や取り下げを止めています。',
  };
}

export function hasLostMainRoleAfter(
  earlier: FrameBandsReading,
  reading: FrameBandsReading,
): boolean {
  if (mainPcNameElsewhereOf(reading) === null) return false;
  const { operatingDeviceAnswer, thisDeviceId } = earlier;
  return (
    earlier.hasLostMainRole ||
    (operatingDeviceAnswer.kind === ServerAnswerKind.DONE &&
      isThisMainPc(operatingDeviceAnswer.doneBody, thisDeviceId))
  );
}

function mainPcNameElsewhereOf({
  operatingDeviceAnswer,
  thisDeviceId,
  now,
}: FrameBandsReading): string | null {
  return operatingDeviceAnswer.kind === ServerAnswerKind.DONE
    ? otherOperatingDeviceNameOf(operatingDeviceAnswer.doneBody, thisDeviceId, now)
    : null;
}

function byAge(one: RunningBulkOperation, other: RunningBulkOperation): number {
  return (
    one.createdAt.getTime() - other.createdAt.getTime() ||
    Number(one.bulkOperationId) - Number(other.bulkOperationId)
  );
}

function bandOf(
  operation: RunningBulkOperation,
  { abortProgresses, resumeAnswerProgresses }: BandProgresses,
): BulkOperationBand {
  const { bulkOperationId, decidedItemCount, totalItemCount } = operation;
  const wording = bulkOperationWordingOf(operation.operationKind);
  const band = operationProgressBandOf({
    finishedCount: decidedItemCount,
    totalCount: totalItemCount,
    isAwaitingOperatingDevice: operation.isAwaitingOperatingDevice,
  });
  const resume = resumeQuestionViewOf(
    operation.isAwaitingResumeAnswer,
    resumeAnswerProgresses?.get(bulkOperationId),
  );
  const isAbortOffered =
    operation.isAbortable && !band.isFinished && resume.kind === ResumeQuestionViewKind.NONE;
  return {
    bulkOperationId,
    operationKind: operation.operationKind,
    label: wording.label,
    band,
    abort: abortViewOf(operation, isAbortOffered, abortProgresses?.get(bulkOperationId)),
    excludedPlatformsText: excludedPlatformsTextOf(operation.excludedPlatformCounts),
    resume,
    wording,
    decidedItemCount,
    totalItemCount,
  };
}

const ABORTED_TEXT = '中止しました';

function abortViewOf(
  operation: RunningBulkOperation,
  isAbortOffered: boolean,
  progress: BulkOperationAbortProgress | undefined,
): BandAbortView {
  const { continuingAfterAbortText, abortHintText } = bulkOperationBandGuideOf(
    operation.operationKind,
  );
  if (operation.wasAborted) {
    const continuingCount = operation.pendingItemCount + operation.awaitingResultItemCount;
    return {
      kind: BandAbortViewKind.ABORTED,
      text:
        continuingCount === 0
          ? ABORTED_TEXT
          : `${ABORTED_TEXT}・${continuingAfterAbortText} ${continuingCount} 件`,
    };
  }
  if (progress?.kind === BulkOperationAbortStep.ABORTED) {
    return { kind: BandAbortViewKind.ABORTED, text: ABORTED_TEXT };
  }
  if (!isAbortOffered) return { kind: BandAbortViewKind.NONE };
  return progress?.kind === BulkOperationAbortStep.ABORTING
    ? { kind: BandAbortViewKind.ABORTING }
    : { kind: BandAbortViewKind.PRESSABLE, hintText: abortHintText };
}

/** Without requests whose answer alone was lost: the server has carried them out. */
function failedProgressNoticesOf(
  { bulkOperationId, isAwaitingResumeAnswer, wasAborted }: RunningBulkOperation,
  { abortProgresses, resumeAnswerProgresses }: BandProgresses,
): readonly CustomerNotice[] {
  const abort = abortProgresses?.get(bulkOperationId);
  const resumeAnswer = resumeAnswerProgresses?.get(bulkOperationId);
  return [
    ...(abort?.kind === BulkOperationAbortStep.NOT_ABORTED && !wasAborted ? [abort.notice] : []),
    ...(resumeAnswer?.kind === ResumeAnswerStep.NOT_ANSWERED && isAwaitingResumeAnswer
      ? [resumeAnswer.notice]
      : []),
  ];
}

function withoutRepetitions(notices: readonly CustomerNotice[]): readonly CustomerNotice[] {
  return notices.filter(
    ({ text, errorNumber }, position) =>
      notices.findIndex((other) => other.text === text && other.errorNumber === errorNumber) ===
      position,
  );
}
