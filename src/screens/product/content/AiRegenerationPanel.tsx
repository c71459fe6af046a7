import { SparklesIcon } from 'lucide-react';
import { useId, useState } from 'react';
import { ScreenOperation } from '#screens/catalogue/operations/screenOperation.ts';
import type { ProductContentSectionValues } from '#screens/catalogue/product/detailSectionValues.ts';
import type { AiGenerationOutcome } from '#screens/catalogue/product/productAnswerEnums.ts';
import type { CustomerNotice } from '#screens/catalogue/serverAnswers/failureNotice.ts';
import { isEndOpen, ServerAnswerKind } from '#screens/catalogue/serverAnswers/serverAnswer.ts';
import { buttonSecondaryClass, buttonSizeClass } from '#screens/kit/basics/buttonClasses.ts';
import { cn } from '#screens/kit/basics/cn.ts';
import { fieldLabelClass } from '#screens/kit/basics/controlClasses.ts';
import { Textarea } from '#screens/kit/basics/Input.tsx';
import { ScreenNoticeLine } from '#screens/kit/notices/ScreenNoticeLine.tsx';
import { useLostAnswer } from '#screens/kit/saving/useLostAnswer.ts';
import type { AiGenerationServerPort } from '#screens/server/product/aiServers.ts';
import type { ContentTemplateServerPort } from '#screens/server/product/contentTemplateServer.ts';
import { checkAiInstruction, noticeOfAiGenerationAnswer } from './aiGeneration.ts';
import { ContentTemplateChooser } from './ContentTemplateChooser.tsx';
import { useContentTemplateChoice } from './useContentTemplateChoice.ts';

type AiRegenerationPanelInputs = {
  readonly aiGenerationPort: AiGenerationServerPort;
  readonly contentTemplatePort: ContentTemplateServerPort | undefined;
  readonly productId: number;
  readonly content: Pick<ProductContentSectionValues, 'aiGenerationState' | 'savedContent'>;
  readonly isAwaitingAnswer: boolean;
  readonly onAwaitingAnswerChange: (isAwaitingAnswer: boolean) => void;
  /** Ends when the screen shows what the AI wrote. */
  readonly onRegenerated: (outcome: AiGenerationOutcome) => Promise<void>;
};

export function AiRegenerationPanel(inputs: AiRegenerationPanelInputs) {
  const [isOpen, setIsOpen] = useState(false);
  if (isOpen) return <OpenPanel {...inputs} />;
  return (
    <button
      type="button"
      aria-expanded={false}
      onClick={() => setIsOpen(true)}
      className={cn(buttonSecondaryClass, buttonSizeClass.small, 'w-fit')}
    >
      <SparklesIcon aria-hidden="true" />
      AI で作り直す…
    </button>
  );
}

function OpenPanel({
  aiGenerationPort,
  contentTemplatePort,
  productId,
  content,
  isAwaitingAnswer,
  onAwaitingAnswerChange,
  onRegenerated,
}: AiRegenerationPanelInputs) {
  const instructionId = useId();
  const [instruction, setInstruction] = useState('');
  const [notice, setNotice] = useState<CustomerNotice | null>(null);
  const templates = useContentTemplateChoice(contentTemplatePort);
  const lookForResult = useLostAnswer(content);

  const regenerate = async () => {
    const instructionProblem = checkAiInstruction(instruction);
    setNotice(instructionProblem);
    if (instructionProblem) return;
    lookForResult(null);
    onAwaitingAnswerChange(true);
    const { contentTemplateId, notice: readingNotice } = await templates.readChoiceToSend();
    if (readingNotice) {
      setNotice(readingNotice);
      onAwaitingAnswerChange(false);
      return;
    }
    const answer = await aiGenerationPort.generateProductContent(
      productId,
      { contentTemplateId, instruction },
      ScreenOperation.REGENERATE_PRODUCT_CONTENT,
    );
    setNotice(noticeOfAiGenerationAnswer(answer));
    // The fields stay locked until they show the new text: with the old one in them, they could undo it.
    if (answer.kind === ServerAnswerKind.DONE)
      await onRegenerated(answer.doneBody.generationOutcome);
    else if (isEndOpen(answer)) {
      lookForResult({
        isDoneOn: (latest) => textsOf(latest) !== textsOf(content),
        onFoundDone: () => setNotice(null),
      });
    }
    onAwaitingAnswerChange(false);
  };

  return (
    // biome-ignore lint/a11y/useSemanticElements: a fieldset would put its legend on its frame
    <div
      ref={takeFocus}
      tabIndex={-1}
      role="group"
      aria-label="AI で作り直す"
      className="flex w-full flex-col gap-3 rounded-lg bg-fill p-3 outline-hidden"
    >
      {templates.isAvailable && (
        <ContentTemplateChooser
          label="作り直しに使う商品テンプレート"
          contentTemplates={templates.contentTemplates}
          chosenContentTemplateId={templates.chosenContentTemplateId}
          isDisabled={isAwaitingAnswer}
          onChoose={templates.setChosenContentTemplateId}
        />
      )}
      <div className="flex flex-col gap-1">
        <label htmlFor={instructionId} className={fieldLabelClass}>
          AI への指示（この商品だけ。任意）
        </label>
        <Textarea
          id={instructionId}
          aria-label="AI への指示"
          placeholder="例: 必ず『限定』を入れる"
          value={instruction}
          disabled={isAwaitingAnswer}
          onChange={(event) => setInstruction(event.target.value)}
        />
      </div>
      <div className="flex flex-wrap items-center gap-2">
        <button
          type="button"
          disabled={isAwaitingAnswer}
          onClick={regenerate}
          className={cn(buttonSecondaryClass, buttonSizeClass.medium)}
        >
          AI で作り直す
        </button>
        {isAwaitingAnswer && (
          <span role="status" className="text-xs text-ink-soft">
            AI で作っています…
          </span>
        )}
      </div>
      {notice && <ScreenNoticeLine notice={notice} tone="warning" />}
    </div>
  );
}

/** Differs once the AI has written, or has begun to. */
function textsOf({
  aiGenerationState,
  savedContent,
}: AiRegenerationPanelInputs['content']): string {
  return JSON.stringify([aiGenerationState, savedContent.name, savedContent.description]);
}

/** The button that had the focus is gone. */
function takeFocus(panel: HTMLElement | null): void {
  panel?.focus({ preventScroll: true });
}
