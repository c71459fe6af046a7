import type { ReactNode } from 'react';
import { useLocation } from 'react-router';
import { buttonQuietClass } from '#screens/kit/basics/buttonClasses.ts';
import { cn } from '#screens/kit/basics/cn.ts';
import { focusRingClass } from '#screens/kit/basics/controlClasses.ts';
import { useIsNarrowFrameWidth } from '#screens/kit/conditions/widthConditions.tsx';
import { ScreenBackButton } from '#screens/kit/layouts/ScreenBackButton.tsx';
import { NO_FRAME_COUNTS } from '#screens/navigation/frameCounts.ts';
import { LinkConfirmingLeaving } from '#screens/navigation/leaving/LinkConfirmingLeaving.tsx';
import { phoneScreenHeadingOf } from '#screens/navigation/openedFramedScreen.ts';
import { ScreenBackButtonLook } from '#screens/navigation/screenBackPolicy.ts';
import {
  CONTACT_SCREEN_PATH,
  FIRST_SCREEN_PATH_IN_FRAME,
} from '#screens/navigation/screenPaths/screenPaths.ts';
import {
  ScreenTopBarSharingProvider,
  useSharedScreenTopBar,
} from '#screens/navigation/screenTopBarSharing.tsx';
import {
  frameTopBandFormOf,
  IDLE_LOGOUT_LABEL,
  LOGGING_OUT_LABEL,
  LogoutPlace,
  TitleSwitchSize,
} from '#screens/navigation/topBarPolicy.ts';
import { ScreenHostKind } from '#screens/session/screenHost/screenHostKind.ts';
import applicationIcon from '../../../../build/icons/icon.svg';
import { FRAMED_SCREENS } from '../framedScreens/framedScreens.tsx';
import { useFramedScreensShownHere } from '../framedScreens/useFramedScreensShownHere.ts';
import { PlatformAccountMarks } from '../platformAccounts/PlatformAccountMarks.tsx';
import { contactLinkOn } from '../webScreen/frameLinks.ts';
import { ScreenTitleSwitch, useIsTitleSwitchShown } from './ScreenTitleSwitch.tsx';

type ScreenTopBarInputs = {
  readonly onLogOut: () => void;
  readonly isLoggingOut: boolean;
};

/** The top bar over the screens that share it: they and the frame write into it what it shows. */
export function ScreenTopBarWithScreens({
  onLogOut,
  isLoggingOut,
  topBarLinks,
  children,
}: ScreenTopBarInputs & { readonly topBarLinks?: ReactNode; readonly children: ReactNode }) {
  return (
    <ScreenTopBarSharingProvider
      isNarrowFrameWidth={useIsNarrowFrameWidth()}
      logout={{ logOut: onLogOut, isLoggingOut }}
    >
      <ScreenTopBar onLogOut={onLogOut} isLoggingOut={isLoggingOut}>
        {topBarLinks}
      </ScreenTopBar>
      {children}
    </ScreenTopBarSharingProvider>
  );
}

/** On a narrow frame the bar has the heading of the screen below it. */
export function ScreenTopBar({
  onLogOut,
  isLoggingOut,
  children,
}: ScreenTopBarInputs & { readonly children?: ReactNode }) {
  const { pathname } = useLocation();
  const isNarrowFrameWidth = useIsNarrowFrameWidth();
  const framedScreens = useFramedScreensShownHere(FRAMED_SCREENS);
  const isTitleSwitchShown = useIsTitleSwitchShown(framedScreens);
  const shared = useSharedScreenTopBar();
  const { isSlotShown, logoutPlace } = frameTopBandFormOf({
    isNarrowFrameWidth,
    isSharedWithScreens: shared !== null,
  });
  const slot = isSlotShown ? shared?.slot : null;
  const heading = isNarrowFrameWidth
    ? phoneScreenHeadingOf(pathname, [...framedScreens, CONTACT_SCREEN])
    : null;
  const backPath = heading?.parentScreenPath ?? slot?.parentScreenPath;
  const title = slot?.screenTitle ?? heading?.screenTitle;
  return (
    <header
      className={cn(
        'flex min-h-12 shrink-0 items-center bg-white px-3',
        // The narrowest phones have no room to spare, and the buttons beside the title bring their own.
        slot?.besideTitle ? 'gap-1' : 'gap-2',
        // A notice of the screen's operations takes a line of its own.
        'has-[[role=alert]]:flex-wrap has-[[role=alert]]:pb-2',
        !isNarrowFrameWidth && 'border-b border-line',
      )}
    >
      {/* A product's state needs the room, and the way back leads to the same screen as the brand. */}
      {!slot?.isScreenTitleHidden && <BrandLink isMarkOnly={backPath !== undefined} />}
      {backPath !== undefined && (
        <ScreenBackButton parentScreenPath={backPath} look={ScreenBackButtonLook.TOP_BAND} />
      )}
      {title !== undefined &&
        (isTitleSwitchShown ? (
          <ScreenTitleSwitch
            framedScreens={framedScreens}
            titleSwitchSize={TitleSwitchSize.TOP_BAND}
            frameCounts={shared?.frameCounts ?? NO_FRAME_COUNTS}
          />
        ) : (
          <h1
            className={
              slot?.isScreenTitleHidden
                ? 'sr-only'
                : 'min-w-0 truncate text-lg font-semibold tracking-tight'
            }
          >
            {title}
          </h1>
        ))}
      {slot?.besideTitle && (
        <div className="min-w-0 overflow-clip whitespace-nowrap">{slot.besideTitle}</div>
      )}
      {children && (
        <div data-horizontal-scroll="" className="flex min-w-0 items-center gap-2 overflow-x-auto">
          {children}
        </div>
      )}
      <div className="grow" />
      <div className="contents *:shrink-0">
        {slot?.trailingOperation && (
          <div className={markAloneOnPhoneWidthClass}>{slot.trailingOperation}</div>
        )}
        <PlatformAccountMarks marks={shared?.platformAccountMarks ?? null} />
        {logoutPlace === LogoutPlace.TOP_BAND && (
          <button
            type="button"
            disabled={isLoggingOut}
            // As wide as with its longer label, so that the marks beside it stay where they are.
            className={cn(buttonQuietClass, 'min-w-[calc(11em+1rem)] justify-end')}
            onClick={onLogOut}
          >
            {isLoggingOut ? LOGGING_OUT_LABEL : IDLE_LOGOUT_LABEL}
          </button>
        )}
      </div>
    </header>
  );
}

/** Buttons beside the title have no room for their words, which are still read aloud. */
const markAloneOnPhoneWidthClass =
  'contents *:shrink-0 max-md:[&_button:has(>svg)]:gap-0 max-md:[&_button:has(>svg)]:text-[0px]';

/** The contact screen has no line in the frame, but a heading like every other screen. */
const CONTACT_SCREEN = {
  screenPath: CONTACT_SCREEN_PATH,
  screenTitle: contactLinkOn(ScreenHostKind.SELVIO_APP).label,
};

/** Beside a way back there is room for the mark alone. */
function BrandLink({ isMarkOnly }: { readonly isMarkOnly: boolean }) {
  return (
    <LinkConfirmingLeaving
      to={FIRST_SCREEN_PATH_IN_FRAME}
      className={cn(
        'flex min-h-11 shrink-0 items-center gap-1.5 rounded-lg px-1 text-sm font-semibold',
        focusRingClass,
      )}
    >
      <img src={applicationIcon} alt="" className="size-6 rounded-md" />
      <span className={cn(isMarkOnly && 'sr-only')}>Selvio</span>
    </LinkConfirmingLeaving>
  );
}
