import { useId } from 'react';
import type { CustomerNotice } from '#screens/catalogue/serverAnswers/failureNotice.ts';
import { Checkbox } from '#screens/kit/basics/Checkbox.tsx';
import { linedSurfaceClass } from '#screens/kit/basics/controlClasses.ts';
import { ScreenNoticeLine } from '#screens/kit/notices/ScreenNoticeLine.tsx';
import { PlatformLogo } from '#screens/kit/platforms/PlatformLogo.tsx';
import { WindowActionRow } from '#screens/kit/windows/WindowActionRow.tsx';
import {
  windowPrimaryButtonClass,
  windowQuietDismissButtonClass,
} from '#screens/kit/windows/windowLooks.ts';
import { useWindowClosingHold } from '#screens/kit/windows/windowSurroundings.tsx';
import type { PlatformChoice } from './firstUseGuidancePolicy.ts';

type PlatformSelectionStepInputs = {
  readonly platformChoices: readonly PlatformChoice[];
  readonly canLeaveStep: boolean;
  readonly isSending: boolean;
  readonly notice: CustomerNotice | null;
  readonly onToggle: (platformCode: string) => void;
  readonly onNext: () => void;
  readonly onLater: () => void;
};

export function PlatformSelectionStep({
  platformChoices,
  canLeaveStep,
  isSending,
  notice,
  onToggle,
  onNext,
  onLater,
}: PlatformSelectionStepInputs) {
  useWindowClosingHold(isSending);
  const idPrefix = useId();
  return (
    <>
      <fieldset className="flex min-w-0 flex-col gap-3">
        <legend className="mb-3 font-medium">どのフリマで売りますか？</legend>
        <div className={linedSurfaceClass}>
          {platformChoices.map((choice) => (
            <label
              key={choice.platformCode}
              htmlFor={`${idPrefix}${choice.platformCode}`}
              className="flex min-h-12 items-center gap-3 px-4 py-2 not-has-disabled:hover:bg-hover"
            >
              <Checkbox
                id={`${idPrefix}${choice.platformCode}`}
                aria-label={choice.platformName}
                checked={choice.isChosen}
                disabled={choice.isAlreadySelected || isSending}
                onCheckedChange={() => onToggle(choice.platformCode)}
              />
              <PlatformLogo platform={choice} isDecorative />
              <span className="min-w-0 wrap-anywhere">{choice.platformName}</span>
            </label>
          ))}
        </div>
        {notice && <ScreenNoticeLine notice={notice} />}
      </fieldset>
      <WindowActionRow>
        <button
          type="button"
          disabled={isSending}
          onClick={onLater}
          className={windowQuietDismissButtonClass}
        >
          あとで設定する
        </button>
        <button
          type="button"
          disabled={!canLeaveStep || isSending}
          aria-busy={isSending}
          onClick={onNext}
          className={windowPrimaryButtonClass}
        >
          次へ
        </button>
      </WindowActionRow>
    </>
  );
}
