import { CheckIcon } from 'lucide-react';
import { Checkbox as CheckboxPrimitive } from 'radix-ui';
import { useId } from 'react';
import {
  nextChosenOf,
  type PlatformChoice,
  unavailablePlatformChoicesOf,
} from '#screens/catalogue/platforms/platformChoicePolicy.ts';
import { PlatformMarkPictureTone } from '#screens/catalogue/platforms/platformMarkLook.ts';
import { buttonLinkClass } from '#screens/kit/basics/buttonClasses.ts';
import { cn } from '#screens/kit/basics/cn.ts';
import { fieldLabelClass, focusRingClass } from '#screens/kit/basics/controlClasses.ts';
import { PlatformChoiceChipPicture } from './PlatformPicture.tsx';

/** Chooses a set of marketplaces at once. */
export type PlatformChoicePreset = {
  readonly label: string;
  readonly onApply: () => void;
};

type PlatformChoiceChipsInputs = {
  readonly groupLabel: string;
  readonly choices: readonly PlatformChoice[];
  readonly onChosenChange: (platformCode: string, isChosen: boolean) => void;
  readonly choicePresets?: readonly PlatformChoicePreset[];
  readonly isDisabled?: boolean;
};

export function PlatformChoiceChips({
  groupLabel,
  choices,
  onChosenChange,
  choicePresets = [],
  isDisabled = false,
}: PlatformChoiceChipsInputs) {
  const headingId = useId();
  const unavailableChoices = unavailablePlatformChoicesOf(choices);
  return (
    <fieldset
      aria-labelledby={headingId}
      data-platform-choice-chips=""
      className="flex min-w-0 flex-col gap-2"
    >
      <div className="flex flex-wrap items-center gap-x-1">
        <span
          id={headingId}
          data-platform-choice-heading=""
          className={cn(fieldLabelClass, 'mr-auto py-1')}
        >
          {groupLabel}
        </span>
        {choicePresets.map(({ label, onApply }) => (
          <button
            key={label}
            type="button"
            data-platform-choice-preset=""
            disabled={isDisabled}
            onClick={() => onApply()}
            className={cn(buttonLinkClass, 'text-xs')}
          >
            {label}
          </button>
        ))}
      </div>
      <div className="flex flex-wrap gap-2">
        {choices.map((choice) => (
          <Chip
            key={choice.platform.platformCode}
            choice={choice}
            isDisabled={isDisabled}
            onChosenChange={onChosenChange}
          />
        ))}
      </div>
      {unavailableChoices.length > 0 && (
        <ul className="flex flex-col gap-0.5 text-xs text-ink-faint">
          {unavailableChoices.map(({ platform, unavailableReason }) => (
            <li key={platform.platformCode}>
              {platform.platformName}: {unavailableReason}
            </li>
          ))}
        </ul>
      )}
    </fieldset>
  );
}

function Chip({
  choice,
  isDisabled,
  onChosenChange,
}: {
  readonly choice: PlatformChoice;
} & Required<Pick<PlatformChoiceChipsInputs, 'isDisabled' | 'onChosenChange'>>) {
  const { platform, isChosen, unavailableReason } = choice;
  return (
    <CheckboxPrimitive.Root
      checked={isChosen}
      aria-label={platform.platformName}
      aria-disabled={Boolean(unavailableReason)}
      disabled={isDisabled}
      data-platform-choice={platform.platformCode}
      onCheckedChange={() => {
        const nextChosen = nextChosenOf(choice);
        if (nextChosen !== null) onChosenChange(platform.platformCode, nextChosen);
      }}
      className={cn(
        'relative flex min-h-9 items-center gap-1.5 rounded-full border bg-white pr-3.5 pl-1.5 text-sm whitespace-nowrap transition-colors duration-100 disabled:opacity-50 pointer-coarse:min-h-11',
        focusRingClass,
        unavailableReason
          ? 'cursor-not-allowed border-line bg-fill text-ink-faint'
          : isChosen
            ? 'border-accent font-medium hover:bg-hover'
            : 'border-dashed border-mark text-ink-faint hover:bg-hover',
      )}
    >
      <PlatformChoiceChipPicture
        platform={platform}
        pictureTone={isChosen ? PlatformMarkPictureTone.COLORED : PlatformMarkPictureTone.GRAY}
      />
      {platform.platformName}
      {isChosen && (
        // At the corner, so that a press never moves the chips around it.
        <span
          aria-hidden="true"
          data-platform-choice-chip-check=""
          className="absolute -top-1 right-0 flex size-4 items-center justify-center rounded-full bg-accent text-white ring-2 ring-white"
        >
          <CheckIcon className="size-2.5 stroke-4" />
        </span>
      )}
    </CheckboxPrimitive.Root>
  );
}
