import { type ReactNode, useId, useState } from 'react';
import {
  SummaryListFrame,
  SummaryOpeningKind,
} from '#screens/catalogue/lists/summaryLinePolicy.ts';
import { Checkbox } from '#screens/kit/basics/Checkbox.tsx';
import { cn } from '#screens/kit/basics/cn.ts';
import { surfaceClass } from '#screens/kit/basics/controlClasses.ts';
import { useIsTouchScreen } from '#screens/kit/conditions/widthConditions.tsx';
import { SummaryLine } from '#screens/kit/summaryLines/SummaryLine.tsx';
import { SummaryLineList } from '#screens/kit/summaryLines/SummaryLineList.tsx';
import { AiGenerationChoiceField } from '../content/AiGenerationChoiceField.tsx';
import { AI_GENERATION_CHOICE_HINT, AI_GENERATION_CHOICE_LABEL } from '../content/aiGeneration.ts';
import {
  ContentTemplateChoiceLine,
  ContentTemplateChooserBesideName,
  ContentTemplateEditingLink,
} from '../content/ContentTemplateChooser.tsx';
import type { ChoosableContentTemplate } from '../content/contentTemplateChoices.ts';
import { creationMethodSummaryOf } from './creationMethodSummary.ts';

const LABEL = '作り方';

export type CreationMethodLineInputs = {
  readonly contentTemplate: {
    readonly isAvailable: boolean;
    readonly isDisabled: boolean;
    readonly contentTemplates: readonly ChoosableContentTemplate[];
    readonly chosenContentTemplateId: number | null;
    readonly onChoose: (contentTemplateId: number | null) => void;
  };
  readonly aiGeneration: {
    readonly isAvailable: boolean;
    readonly isDisabled: boolean;
    readonly isChosen: boolean;
    readonly onChoose: (isChosen: boolean) => void;
  };
  /** Until the reading ends, nobody knows what the seller's defaults choose. */
  readonly isBeingRead?: boolean;
  /** The band at the bottom of the screen comes right after it. */
  readonly isFollowedByBand?: boolean;
};

/** How the new products are filled. Nothing is sent until the seller posts them. */
export function CreationMethodLine(inputs: CreationMethodLineInputs) {
  const { contentTemplate, aiGeneration } = inputs;
  const isTouchScreen = useIsTouchScreen();
  const chosenTemplate = contentTemplate.contentTemplates.find(
    ({ contentTemplateId }) => contentTemplateId === contentTemplate.chosenContentTemplateId,
  );
  const summary = creationMethodSummaryOf({
    isContentTemplateAvailable: contentTemplate.isAvailable,
    chosenContentTemplateName: chosenTemplate?.name ?? null,
    isAiGenerationAvailable: aiGeneration.isAvailable,
    isAiGenerationChosen: aiGeneration.isChosen,
  });
  if (summary === null) return null;
  return isTouchScreen ? (
    <FoldedLine {...inputs} summary={inputs.isBeingRead ? '読み込み中…' : summary} />
  ) : (
    <section
      aria-label={LABEL}
      className={cn(surfaceClass, 'flex flex-wrap items-center gap-x-5 gap-y-2 px-4 py-3')}
    >
      <h2 className="text-sm font-semibold text-ink-soft">{LABEL}</h2>
      {contentTemplate.isAvailable && <ContentTemplateChooserBesideName {...contentTemplate} />}
      {aiGeneration.isAvailable && <AiGenerationChoiceField {...aiGeneration} />}
      {contentTemplate.isAvailable && <ContentTemplateEditingLink className="ml-auto" />}
    </section>
  );
}

function FoldedLine({
  contentTemplate,
  aiGeneration,
  isFollowedByBand = false,
  summary,
}: CreationMethodLineInputs & { readonly summary: string }) {
  const [isOpen, setIsOpen] = useState(false);
  return (
    <div className={cn('-mx-4 border-t border-line', !isFollowedByBand && 'border-b')}>
      <SummaryLineList listLabel={LABEL} frame={SummaryListFrame.FLUSH}>
        <SummaryLine
          label={LABEL}
          summary={summary}
          opening={{
            kind: SummaryOpeningKind.IN_PLACE,
            isOpen,
            onOpenChange: setIsOpen,
            sheetTitle: LABEL,
          }}
        >
          <div className="flex flex-col gap-2">
            <div className="divide-y divide-line rounded-xl border border-line bg-white">
              {contentTemplate.isAvailable && <ContentTemplateChoiceLine {...contentTemplate} />}
              {aiGeneration.isAvailable && <AiChoiceLine {...aiGeneration} />}
            </div>
            {aiGeneration.isAvailable && <Hint>{AI_GENERATION_CHOICE_HINT}</Hint>}
            {contentTemplate.isAvailable && <ContentTemplateEditingLink className="self-start" />}
          </div>
        </SummaryLine>
      </SummaryLineList>
    </div>
  );
}

function Hint({ children }: { readonly children: ReactNode }) {
  return <p className="text-xs text-ink-faint">{children}</p>;
}

function AiChoiceLine({
  isChosen,
  isDisabled,
  onChoose,
}: Omit<CreationMethodLineInputs['aiGeneration'], 'isAvailable'>) {
  const checkboxId = useId();
  return (
    <label
      htmlFor={checkboxId}
      className="flex min-h-11 items-center justify-between gap-3 px-3 text-sm has-disabled:opacity-50"
    >
      {AI_GENERATION_CHOICE_LABEL}
      <Checkbox
        id={checkboxId}
        checked={isChosen}
        disabled={isDisabled}
        onCheckedChange={(checked) => onChoose(checked === true)}
      />
    </label>
  );
}
