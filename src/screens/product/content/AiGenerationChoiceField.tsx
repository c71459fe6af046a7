import { useId } from 'react';
import { Checkbox } from '#screens/kit/basics/Checkbox.tsx';
import { Label } from '#screens/kit/basics/Input.tsx';
import { InfoHint } from '#screens/kit/overlays/InfoHint.tsx';
import { AI_GENERATION_CHOICE_HINT, AI_GENERATION_CHOICE_LABEL } from './aiGeneration.ts';

export function AiGenerationChoiceField({
  isChosen,
  isDisabled,
  onChoose,
}: {
  readonly isChosen: boolean;
  readonly isDisabled: boolean;
  readonly onChoose: (isChosen: boolean) => void;
}) {
  const checkboxId = useId();
  return (
    <div className="flex min-w-0 items-center gap-2">
      <Checkbox
        id={checkboxId}
        checked={isChosen}
        disabled={isDisabled}
        onCheckedChange={(checked) => onChoose(checked === true)}
      />
      <Label htmlFor={checkboxId}>{AI_GENERATION_CHOICE_LABEL}</Label>
      <InfoHint label={AI_GENERATION_CHOICE_LABEL}>{AI_GENERATION_CHOICE_HINT}</InfoHint>
    </div>
  );
}
