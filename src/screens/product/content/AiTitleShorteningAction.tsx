import { SparklesIcon } from 'lucide-react';
import { useRef, useState } from 'react';
import type { TextValues } from '#screens/catalogue/guides/textValues.ts';
import type { CustomerNotice } from '#screens/catalogue/serverAnswers/failureNotice.ts';
import { buttonSecondaryClass, buttonSizeClass } from '#screens/kit/basics/buttonClasses.ts';
import { cn } from '#screens/kit/basics/cn.ts';
import type { OverrideFieldInputs } from '#screens/kit/fields/OverrideField.tsx';
import { ScreenNoticeLine } from '#screens/kit/notices/ScreenNoticeLine.tsx';
import { useLostAnswer } from '#screens/kit/saving/useLostAnswer.ts';
import {
  AI_TITLE_SHORTENING_RUNNING_LABEL,
  type AiTitleShorteningAnswer,
  aiTitleShorteningButtonLabelOf,
  aiTitleShorteningNoticeOf,
  aiTitleShorteningTargetOf,
} from './aiTitleShortening.ts';

type TitleField = Parameters<NonNullable<OverrideFieldInputs['renderBelowField']>>[1];

type AiTitleShorteningActionInputs = {
  readonly shownTitle: string;
  /** Of the marketplaces that get the title. */
  readonly maxTitleLengths: readonly number[];
  /** For the texts of failures. */
  readonly textValues?: TextValues;
  /** The action stands below this field. */
  readonly field: TitleField;
  /** Goes in the lane of the field, so that what was just typed there is saved first. */
  readonly shorten: (
    sourceTitle: string,
    titleOverrideAtPress: string | null,
  ) => Promise<AiTitleShorteningAnswer>;
};

/** Shows nothing for a title that fits. */
export function AiTitleShorteningAction({
  shownTitle,
  maxTitleLengths,
  textValues,
  field,
  shorten,
}: AiTitleShorteningActionInputs) {
  const [notice, setNotice] = useState<CustomerNotice | null>(null);
  const [isRunning, setIsRunning] = useState(false);
  const isPressHandled = useRef(false);
  const targetLength = aiTitleShorteningTargetOf(shownTitle, maxTitleLengths);
  const lookForResult = useLostAnswer(shownTitle);

  const press = async () => {
    if (isPressHandled.current) return;
    isPressHandled.current = true;
    setIsRunning(true);
    setNotice(null);
    const answer = await field.holdFieldWhile(() =>
      shorten(shownTitle.trim(), field.overrideTextOnField),
    );
    setNotice(aiTitleShorteningNoticeOf(answer, textValues));
    lookForResult({
      isDoneOn: (latestTitle) => latestTitle !== shownTitle,
      onFoundDone: () => setNotice(null),
    });
    setIsRunning(false);
    isPressHandled.current = false;
  };

  return (
    <>
      {targetLength !== null && (
        <button
          type="button"
          disabled={isRunning}
          onClick={press}
          className={cn(buttonSecondaryClass, buttonSizeClass.small, 'self-start')}
        >
          <SparklesIcon aria-hidden="true" />
          {isRunning
            ? AI_TITLE_SHORTENING_RUNNING_LABEL
            : aiTitleShorteningButtonLabelOf(targetLength)}
        </button>
      )}
      {notice && <ScreenNoticeLine notice={notice} />}
    </>
  );
}
