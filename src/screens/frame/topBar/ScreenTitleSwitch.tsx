import { useLocation } from 'react-router';
import { cn } from '#screens/kit/basics/cn.ts';
import { focusRingInsideClass } from '#screens/kit/basics/controlClasses.ts';
import { type FrameCounts, titleSwitchCountKindOf } from '#screens/navigation/frameCounts.ts';
import { TitleSwitchSize, titleSwitchScreensOf } from '#screens/navigation/topBarPolicy.ts';
import { FramedScreenLink } from '../framePage/FramedScreenLink.tsx';
import type { FramedScreen } from '../navigation/framedScreen.ts';
import { FrameCountMark } from '../notices/FrameCountMark.tsx';

type ScreenTitleSwitchInputs = {
  readonly framedScreens: readonly FramedScreen[];
  readonly titleSwitchSize: TitleSwitchSize;
  readonly frameCounts: FrameCounts;
};

/** The heading of screens that belong together: their titles side by side. */
export function ScreenTitleSwitch({
  framedScreens,
  titleSwitchSize,
  frameCounts,
}: ScreenTitleSwitchInputs) {
  const screens = titleSwitchScreensOf(useLocation().pathname, framedScreens);
  if (screens.length === 0) return null;
  const titles = screens.map((screen) => screen.screenTitle);
  return (
    <nav
      aria-label={`${titles.join('と')}の切り替え`}
      data-horizontal-scroll=""
      className="flex min-w-0 gap-4 overflow-x-auto [scrollbar-width:none]"
    >
      {screens.map((screen) => (
        <FramedScreenLink
          key={screen.screenPath}
          framedScreen={screen}
          lineClass={(isSelected) =>
            cn(
              'relative flex items-center justify-center gap-1 rounded-md text-lg font-semibold tracking-tight whitespace-nowrap',
              focusRingInsideClass,
              CLASS_OF_SIZE[titleSwitchSize],
              isSelected
                ? 'after:absolute after:inset-x-0 after:bottom-0 after:h-0.5 after:rounded-full after:bg-accent'
                : 'text-ink-faint hover:text-ink',
            )
          }
        >
          {screen.screenTitle}
          <FrameCountMark
            countMarkKind={titleSwitchCountKindOf(screen.countMarkKind)}
            frameCounts={frameCounts}
          />
        </FramedScreenLink>
      ))}
    </nav>
  );
}

export function useIsTitleSwitchShown(framedScreens: readonly FramedScreen[]): boolean {
  return titleSwitchScreensOf(useLocation().pathname, framedScreens).length > 0;
}

const CLASS_OF_SIZE: Readonly<Record<TitleSwitchSize, string>> = {
  [TitleSwitchSize.TOP_BAND]: 'h-12 min-w-11',
  [TitleSwitchSize.SCREEN_TOP]: 'h-7',
};
