import { useCallback, useEffect, useRef } from 'react';
import { ServerAnswerKind } from '#screens/catalogue/serverAnswers/serverAnswer.ts';
import { useLatestValue } from '#screens/kit/conditions/useLatestValue.ts';
import { useRepeatedReread } from '#screens/navigation/rereads/useRepeatedReread.ts';
import type { SimilarCandidateCheck } from '#screens/server/imports/listingSnapshots.ts';
import type { FailureReportingPort } from '#screens/session/reportError.ts';
import type { ImportScreenPorts } from './importScreenPorts.ts';
import { hasSimilarCandidateCheckProgressed } from './similarCandidates/similarCandidateCheck.ts';

const ADVANCING_MILLISECONDS = 30_000;

export type SimilarCandidateCheckAdvancing = {
  readonly serverPort: Pick<ImportScreenPorts['serverPort'], 'advanceSimilarCandidateCheck'>;
  readonly shownCheck: SimilarCandidateCheck;
  readonly failureReportingPort: FailureReportingPort | undefined;
  /** Called when the check has found out more about the listings. */
  readonly onProgressed: () => unknown;
};

/** The server goes on with its check only when it is asked to: at once, and again and again. */
export function useSimilarCandidateCheckAdvancing(inputs: SimilarCandidateCheckAdvancing): void {
  const { serverPort } = inputs;
  const latestInputs = useLatestValue(inputs);
  const isFailureReported = useRef(false);
  const advance = useCallback(async () => {
    const answer = await serverPort.advanceSimilarCandidateCheck();
    const { failureReportingPort, onProgressed, shownCheck } = latestInputs.current;
    if (answer.kind === ServerAnswerKind.DONE) {
      if (hasSimilarCandidateCheckProgressed(shownCheck, answer.doneBody)) await onProgressed();
      return;
    }
    if (isFailureReported.current) return;
    isFailureReported.current = true;
    failureReportingPort?.reportFailure({
      operationName: 'similar_candidate_check_advancing',
      description:
        'advanceSimilarCandidateCheck: 似ている商品の確かめを進める頼みが済まなかった（画面は確認中の印のまま、間隔ごとに頼み直す）',
      details: {
        answerKind: answer.kind,
        errorNumber: 'errorNumber' in answer ? answer.errorNumber : null,
      },
    });
  }, [serverPort, latestInputs]);
  useEffect(() => void advance(), [advance]);
  useRepeatedReread(advance, ADVANCING_MILLISECONDS);
}
