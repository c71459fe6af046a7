import { useCallback, useEffect, useMemo, useState } from 'react';
import { RESUME_ANSWER_SCREEN_OPERATIONS } from '#screens/catalogue/confirmations/resumeAnswerScreenOperations.ts';
import {
  type BulkOperationResumeAnswer,
  type ResumeAnswerProgress,
  ResumeAnswerStep,
  ResumeQuestionViewKind,
  resumeAnswerProgressOfAnswer,
} from '#screens/catalogue/confirmations/resumeQuestionPolicy.ts';
import { ScreenOperation } from '#screens/catalogue/operations/screenOperation.ts';
import { RecordReading } from '#screens/catalogue/saving/recordReading.ts';
import {
  type ServerAnswer,
  ServerAnswerKind,
} from '#screens/catalogue/serverAnswers/serverAnswer.ts';
import {
  isBulkAbortConfirmed,
  isResumeAnswerConfirmed,
} from '#screens/kit/confirmDialog/bulkStopConfirmations.ts';
import { useRepeatedReread } from '#screens/navigation/rereads/useRepeatedReread.ts';
import type { SelvioFrameBandsServer } from '#screens/server/frame/frameBandsServer.ts';
import type { ScreenHost } from '#screens/session/screenHost/screenHost.ts';
import { answerShownAfterTriggeredReread } from '#shared/windowBridge/screenRereadTrigger.ts';
import { useFrameReading } from '../notices/frameReading.ts';
import {
  abortProgressOfAnswer,
  type BulkOperationAbortProgress,
  BulkOperationAbortStep,
  type FrameBandsReading,
  type FrameBandsView,
  frameBandsViewOf,
  hasLostMainRoleAfter,
  runningBulkOperationsOf,
} from './frameBandsPolicy.ts';

export type FrameBandsPorts = Pick<
  ScreenHost,
  'mercariProfileRecreations' | 'persistentJobFailures'
> & {
  readonly serverPort: Pick<
    SelvioFrameBandsServer,
    | 'abortBulkOperation'
    | 'answerResumeQuestion'
    | 'readFinishedBulkOperationOutcome'
    | 'readFinishedItemCounts'
    | 'readPlatformOperatingDevice'
    | 'readRunningBulkOperations'
  >;
  readonly thisDeviceId: string | null;
  /** Takes the work over from another PC. Null in a browser. */
  readonly makeThisMainPc?: (() => Promise<ServerAnswer>) | null;
  readonly clock: { readonly now: () => Date };
};

/** What the seller decides about a bulk operation. `bandName` stands in the notice when it fails. */
export type BulkOperationRequests = {
  readonly requestAbort: (bulkOperationId: string, bandName: string) => Promise<void>;
  readonly requestResumeAnswer: (
    bulkOperationId: string,
    answer: BulkOperationResumeAnswer,
    bandName: string,
  ) => Promise<void>;
};

const REREADING_MILLISECONDS = 30_000;
/** With longer pauses the line would still count while the history says that all is done. */
const REREADING_MILLISECONDS_DURING_WORK = 5_000;

/** The main PC and the bulk operations under way; null until they were read once. */
export function useFrameBands(ports: FrameBandsPorts): BulkOperationRequests & {
  readonly bandsReading: FrameBandsReading | null;
  readonly view: FrameBandsView | null;
  readonly readBands: () => Promise<void>;
} {
  const { serverPort, thisDeviceId } = ports;
  const reading = useMemo(() => {
    const bands: RecordReading<FrameBandsReading> = new RecordReading(async () => {
      const record = await readingOf(ports);
      return { isRead: true, record: readingKeeping(bands.latest().record, record) };
    });
    return bands;
  }, [ports]);
  const { record: bandsReading, reread: readBands } = useFrameReading(reading);
  useEffect(() => void readBands(), [readBands]);

  const [abortProgresses, setAbortProgress] = useProgresses<BulkOperationAbortProgress>();
  const [resumeAnswerProgresses, setResumeAnswerProgress] = useProgresses<ResumeAnswerProgress>();
  useEffect(() => {
    // An operation that goes on after the seller's answer may stop and ask again.
    const asking = (bandsReading ? runningBulkOperationsOf(bandsReading) : []).filter(
      ({ isAwaitingResumeAnswer }) => isAwaitingResumeAnswer,
    );
    for (const [id, { kind }] of resumeAnswerProgresses) {
      const isAsking = asking.some(({ bulkOperationId }) => bulkOperationId === id);
      if (kind === ResumeAnswerStep.ANSWERED && !isAsking) setResumeAnswerProgress(id, null);
    }
  }, [bandsReading, resumeAnswerProgresses, setResumeAnswerProgress]);
  const view = useMemo(
    () =>
      bandsReading &&
      frameBandsViewOf({ ...bandsReading, abortProgresses, resumeAnswerProgresses }),
    [bandsReading, abortProgresses, resumeAnswerProgresses],
  );
  const isAnythingUnderWay = view?.bulkOperationBands.some(
    ({ resume }) => resume.kind === ResumeQuestionViewKind.NONE,
  );
  useRepeatedReread(
    readBands,
    isAnythingUnderWay ? REREADING_MILLISECONDS_DURING_WORK : REREADING_MILLISECONDS,
  );

  return {
    bandsReading,
    view,
    readBands,
    requestAbort: async (bulkOperationId, bandName) => {
      if (!(await isBulkAbortConfirmed())) return;
      setAbortProgress(bulkOperationId, { kind: BulkOperationAbortStep.ABORTING });
      const serverAnswer = await serverPort.abortBulkOperation(bulkOperationId);
      setAbortProgress(bulkOperationId, abortProgressOfAnswer(serverAnswer, bandName));
      await readBands();
    },
    requestResumeAnswer: async (bulkOperationId, answer, bandName) => {
      if (!(await isResumeAnswerConfirmed(answer))) return;
      setResumeAnswerProgress(bulkOperationId, { kind: ResumeAnswerStep.ANSWERING });
      const serverAnswer = await serverPort.answerResumeQuestion(
        bulkOperationId,
        answer,
        thisDeviceId,
        RESUME_ANSWER_SCREEN_OPERATIONS[answer],
      );
      setResumeAnswerProgress(
        bulkOperationId,
        resumeAnswerProgressOfAnswer(serverAnswer, bandName),
      );
      await readBands();
    },
  };
}

async function readingOf({
  clock,
  serverPort,
  thisDeviceId,
}: FrameBandsPorts): Promise<FrameBandsReading> {
  const [operatingDeviceAnswer, runningBulkOperationsAnswer] = await Promise.all([
    serverPort.readPlatformOperatingDevice(ScreenOperation.READ_OPERATING_DEVICE),
    serverPort.readRunningBulkOperations(),
  ]);
  const failedAnswers = [operatingDeviceAnswer, runningBulkOperationsAnswer].filter(
    (answer) => answer.kind !== ServerAnswerKind.DONE,
  );
  const now = clock.now();
  return {
    operatingDeviceAnswer,
    runningBulkOperationsAnswer,
    failedAnswers,
    notReachedSince: failedAnswers.some(({ kind }) => kind === ServerAnswerKind.NOT_REACHED)
      ? now
      : null,
    thisDeviceId,
    hasLostMainRole: false,
    now,
  };
}

/** Keeps the last answers: a stopped main PC is still to be told without the server. */
function readingKeeping(
  earlier: FrameBandsReading | null,
  reading: FrameBandsReading,
): FrameBandsReading {
  if (!earlier) return reading;
  const kept = {
    ...reading,
    notReachedSince:
      reading.notReachedSince && (earlier.notReachedSince ?? reading.notReachedSince),
    operatingDeviceAnswer: answerShownAfterTriggeredReread(
      earlier.operatingDeviceAnswer,
      reading.operatingDeviceAnswer,
    ),
    runningBulkOperationsAnswer: answerShownAfterTriggeredReread(
      earlier.runningBulkOperationsAnswer,
      reading.runningBulkOperationsAnswer,
    ),
  };
  return { ...kept, hasLostMainRole: hasLostMainRoleAfter(earlier, kept) };
}

function useProgresses<Progress>() {
  const [progresses, setProgresses] = useState<ReadonlyMap<string, Progress>>(new Map());
  const setProgress = useCallback(
    (bulkOperationId: string, progress: Progress | null) =>
      setProgresses((all) => {
        const others = new Map(all);
        others.delete(bulkOperationId);
        return progress === null ? others : others.set(bulkOperationId, progress);
      }),
    [],
  );
  return [progresses, setProgress] as const;
}
