import { PlatformMarkCorner } from '#screens/catalogue/platforms/platformMarkLook.ts';
import { PlatformMark } from '#screens/kit/platforms/PlatformMark.tsx';
import { WindowActionRow } from '#screens/kit/windows/WindowActionRow.tsx';
import { windowPrimaryButtonClass } from '#screens/kit/windows/windowLooks.ts';
import type { PlatformAccountMark } from '#screens/navigation/platformAccountMark.ts';

type WelcomeStepInputs = {
  /** The marks that the top bar shows from now on, with what is still missing. */
  readonly marks: readonly PlatformAccountMark[];
  readonly onFinish: () => void;
};

export function WelcomeStep({ marks, onFinish }: WelcomeStepInputs) {
  return (
    <>
      <div className="flex flex-col items-center gap-3 py-4 text-center">
        <h3 className="text-xl font-semibold">準備完了!</h3>
        <p className="text-ink-soft">さぁ、始めましょう</p>
        <ul className="flex flex-col gap-3 text-left">
          {marks.map((mark) => (
            <li key={mark.platform.platformCode} className="flex items-center gap-3">
              <PlatformMark {...mark} />
              <span className="font-medium">{mark.platform.platformName}</span>
              {mark.look.corner !== PlatformMarkCorner.NONE && (
                <span aria-hidden="true" className="text-xs text-warning">
                  {mark.stateText}
                </span>
              )}
            </li>
          ))}
        </ul>
      </div>
      <WindowActionRow>
        <button type="button" onClick={onFinish} className={windowPrimaryButtonClass}>
          Selvio を開く
        </button>
      </WindowActionRow>
    </>
  );
}
