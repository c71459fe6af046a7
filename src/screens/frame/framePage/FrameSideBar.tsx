import { LifeBuoyIcon } from 'lucide-react';
import { useLocation } from 'react-router';
import { cn } from '#screens/kit/basics/cn.ts';
import { focusRingInsideClass } from '#screens/kit/basics/controlClasses.ts';
import type { FrameCounts } from '#screens/navigation/frameCounts.ts';
import { LinkConfirmingLeaving } from '#screens/navigation/leaving/LinkConfirmingLeaving.tsx';
import { isPageOpenableInBundle } from '#screens/navigation/screenPaths/developmentOnlyPaths.ts';
import { useScreenHost } from '#screens/session/screenHost/useScreenHost.tsx';
import {
  FramedLineKind,
  type FramedScreen,
  FramedScreenGroup,
  framedScreenGroupsOf,
  framedScreenLinesOf,
  lineSelectionOf,
} from '../navigation/framedScreen.ts';
import { FrameCountMark } from '../notices/FrameCountMark.tsx';
import { frameSubLinksOn } from '../webScreen/frameLinks.ts';
import { FramedScreenIcon, FramedScreenLink } from './FramedScreenLink.tsx';
import { PhoneOpeningQrLine } from './PhoneOpeningQrLine.tsx';

type FrameSideBarInputs = {
  readonly framedScreens: readonly FramedScreen[];
  readonly frameCounts: FrameCounts;
};

/** Leads to the screens of a wide frame. */
export function FrameSideBar({ framedScreens, frameCounts }: FrameSideBarInputs) {
  const groups = framedScreenGroupsOf(framedScreenLinesOf(framedScreens));
  const lineOf = (screen: FramedScreen) => (
    <FramedScreenLink
      key={screen.screenPath}
      framedScreen={screen}
      lineSelection={lineSelectionOf(screen, framedScreens, FramedLineKind.SIDEBAR_LINE)}
      lineClass={lineClassOf}
    >
      <FramedScreenIcon framedScreen={screen} />
      <span className="min-w-0 grow truncate">{screen.screenTitle}</span>
      <FrameCountMark countMarkKind={screen.countMarkKind} frameCounts={frameCounts} />
    </FramedScreenLink>
  );
  const accountScreens =
    groups.find(({ screenGroup }) => screenGroup === FramedScreenGroup.ACCOUNT)?.screens ?? [];
  return (
    <nav
      aria-label="新しい画面"
      className="flex w-48 shrink-0 flex-col overflow-y-auto border-r border-line bg-white px-2 *:flex *:flex-col *:gap-0.5 *:border-line *:py-2 *:not-first:border-t"
    >
      {groups
        .filter(({ screenGroup }) => screenGroup !== FramedScreenGroup.ACCOUNT)
        .map(({ screenGroup, screens }) => (
          <div key={screenGroup}>{screens.map(lineOf)}</div>
        ))}
      <div className="mt-auto">
        {accountScreens.map(lineOf)}
        <FrameSubLinks lineClassOf={lineClassOf} />
        <PhoneOpeningQrLine lineClass={lineClassOf(false)} />
      </div>
    </nav>
  );
}

type FrameSubLinksInputs = {
  readonly lineClassOf: (isSelected: boolean) => string;
  /** Runs with the press, also while the seller is still asked about unsaved work. */
  readonly onLinkFollowed?: () => void;
};

/** The links that belong to no screen of the frame. */
export function FrameSubLinks({ lineClassOf: classOf, onLinkFollowed }: FrameSubLinksInputs) {
  const { hostKind } = useScreenHost();
  const { pathname } = useLocation();
  return frameSubLinksOn(hostKind)
    .filter(({ destination }) => isPageOpenableInBundle(destination, 'production'))
    .map(({ destination, isOutsideScreenBundle, label }) => {
      const content = (
        <>
          <LifeBuoyIcon className="size-5" aria-hidden="true" />
          {label}
        </>
      );
      if (isOutsideScreenBundle) {
        return (
          <a
            key={destination}
            href={destination}
            target="_blank"
            rel="noopener noreferrer"
            className={classOf(false)}
            onClick={onLinkFollowed}
          >
            {content}
          </a>
        );
      }
      const isOpen = `${pathname}/`.startsWith(`${destination}/`);
      return (
        <LinkConfirmingLeaving
          key={destination}
          to={destination}
          aria-current={isOpen ? 'page' : undefined}
          className={classOf(isOpen)}
          onClick={onLinkFollowed}
        >
          {content}
        </LinkConfirmingLeaving>
      );
    });
}

function lineClassOf(isSelected: boolean): string {
  return cn(
    'flex min-h-9 items-center gap-2.5 rounded-lg px-2.5 text-left text-sm pointer-coarse:min-h-11 [&_svg]:size-4.5 [&_svg]:shrink-0',
    focusRingInsideClass,
    isSelected
      ? 'bg-fill font-semibold text-ink'
      : 'text-ink-soft hover:bg-hover hover:text-ink active:bg-fill',
  );
}
