import { useIsNarrowFrameWidth } from '#screens/kit/conditions/widthConditions.tsx';
import { ScreenBackButtonLook } from '#screens/navigation/screenBackPolicy.ts';
import { ScreenBackButton } from './ScreenBackButton.tsx';

type ScreenHeadingBandInputs = {
  readonly screenTitle: string;
  readonly parentScreenPath: string;
};

/** The title line of a screen that was opened from another one. A narrow frame has it in its top bar. */
export function ScreenHeadingBand({ screenTitle, parentScreenPath }: ScreenHeadingBandInputs) {
  if (useIsNarrowFrameWidth()) return null;
  return (
    <header className="flex min-h-12 shrink-0 items-center gap-2 border-b border-line bg-white px-2">
      <ScreenBackButton
        parentScreenPath={parentScreenPath}
        look={ScreenBackButtonLook.HEADING_BAND}
      />
      <h1 className="min-w-0 truncate text-lg font-semibold tracking-tight">{screenTitle}</h1>
    </header>
  );
}
