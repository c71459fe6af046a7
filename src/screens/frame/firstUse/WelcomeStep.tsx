import type { NamedPlatform } from '#screens/catalogue/platforms/platformNames.ts';
import { PlatformChipList } from '#screens/kit/platforms/PlatformLogo.tsx';
import { WindowActionRow } from '#screens/kit/windows/WindowActionRow.tsx';
import { windowPrimaryButtonClass } from '#screens/kit/windows/windowLooks.ts';

type WelcomeStepInputs = {
  readonly selectedPlatforms: readonly NamedPlatform[];
  readonly onFinish: () => void;
};

export function WelcomeStep({ selectedPlatforms, onFinish }: WelcomeStepInputs) {
  return (
    <>
      <div className="flex flex-col items-center gap-3 py-4 text-center">
        <h3 className="text-xl font-semibold">準備完了!</h3>
        <p className="text-ink-soft">さぁ、始めましょう</p>
        <PlatformChipList selectedPlatforms={selectedPlatforms} />
      </div>
      <WindowActionRow>
        <button type="button" onClick={onFinish} className={windowPrimaryButtonClass}>
          Selvio を開く
        </button>
      </WindowActionRow>
    </>
  );
}
