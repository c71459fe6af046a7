import { AnswerSheetDoneTexts } from '#screens/kit/answers/AnswerSheet.tsx';
import { QuestionCard } from '#screens/kit/answers/QuestionCard.tsx';
import { NoticeInView } from '#screens/kit/windows/NoticeInView.tsx';
import {
  OperationWindow,
  OperationWindowCloseActions,
} from '#screens/kit/windows/OperationWindow.tsx';
import { type BundleAnswerPorts, BundleRequestQuestionView } from './BundleRequestQuestionView.tsx';
import {
  type BundleRequestOpening,
  bundleRequestQuestionTitleOf,
} from './bundleRequestQuestions.ts';
import { useQuestionsInTurn } from './useQuestionsInTurn.ts';

type BundleRequestAnswerWindowInputs = {
  readonly isOpen: boolean;
  /** In the order in which they are asked. */
  readonly openings: readonly BundleRequestOpening[];
  readonly platformName: string;
  readonly ports: BundleAnswerPorts;
  /** Something may have changed on the server. */
  readonly onAnswered: () => unknown;
  readonly onClose: () => void;
};

/** Where the seller answers buyers who want several listings together. */
export function BundleRequestAnswerWindow({
  isOpen,
  openings,
  platformName,
  ports,
  onAnswered,
  onClose,
}: BundleRequestAnswerWindowInputs) {
  const {
    position,
    question: opening,
    notice,
    doneTexts,
    keepQuestion,
    takeAnswer,
  } = useQuestionsInTurn(openings, onAnswered);
  return (
    <OperationWindow isOpen={isOpen} onClose={onClose} title="まとめ依頼の対応">
      <div className="flex flex-col gap-4">
        {opening ? (
          <QuestionCard
            position={position}
            title={bundleRequestQuestionTitleOf(opening.questionKind, platformName)}
          >
            <BundleRequestQuestionView
              key={opening.questionIdentity}
              opening={opening}
              platformName={platformName}
              ports={ports}
              onSending={() => keepQuestion(opening)}
              onTried={(answer) => takeAnswer(opening, answer)}
            />
          </QuestionCard>
        ) : (
          <AnswerSheetDoneTexts texts={doneTexts} />
        )}
        <NoticeInView notice={notice} />
        {!opening && <OperationWindowCloseActions onClose={onClose} />}
      </div>
    </OperationWindow>
  );
}
