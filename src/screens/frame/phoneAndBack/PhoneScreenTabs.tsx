import { EllipsisIcon, LogOutIcon } from 'lucide-react';
import { type ReactNode, useRef, useState } from 'react';
import { useLocation } from 'react-router';
import { cn } from '#screens/kit/basics/cn.ts';
import { focusRingInsideClass } from '#screens/kit/basics/controlClasses.ts';
import { Drawer, DrawerContent, DrawerTitle } from '#screens/kit/overlays/Drawer.tsx';
import { type FrameCounts, NO_FRAME_COUNTS } from '#screens/navigation/frameCounts.ts';
import {
  isMoreScreenOpen,
  moreScreensOf,
  phoneTabScreensOf,
} from '#screens/navigation/openedFramedScreen.ts';
import { useSharedScreenTopBar } from '#screens/navigation/screenTopBarSharing.tsx';
import { IDLE_LOGOUT_LABEL, LOGGING_OUT_LABEL } from '#screens/navigation/topBarPolicy.ts';
import { FramedScreenIcon, FramedScreenLink } from '../framePage/FramedScreenLink.tsx';
import {
  FramedLineKind,
  type FramedScreen,
  FramedScreenGroup,
  framedScreenGroupsOf,
  lineSelectionOf,
  moreSheetEntranceScreensOf,
} from '../navigation/framedScreen.ts';
import { FrameCountMark } from '../notices/FrameCountMark.tsx';

type PhoneScreenTabsInputs = {
  readonly framedScreens: readonly FramedScreen[];
  /** Draws the links that belong to no screen, in the look of `moreSheetLineClassOf`. */
  readonly renderSubLines: (onLinkFollowed: () => void) => ReactNode;
  readonly frameCounts?: FrameCounts;
};

/** Stands below the screen on a narrow frame. What has no tab is in a sheet behind "その他". */
export function PhoneScreenTabs({
  framedScreens,
  renderSubLines,
  frameCounts = NO_FRAME_COUNTS,
}: PhoneScreenTabsInputs) {
  const [isSheetOpen, setIsSheetOpen] = useState(false);
  const moreButton = useRef<HTMLButtonElement>(null);
  const sheetTitle = useRef<HTMLHeadingElement>(null);
  const isMoreOpened = isMoreScreenOpen(useLocation().pathname, framedScreens);
  const closeSheet = () => setIsSheetOpen(false);
  const logout = useSharedScreenTopBar()?.logout;
  const isLogoutPressed = useRef(false);
  return (
    <>
      <nav
        aria-label="画面のタブ"
        className="flex shrink-0 border-t border-line bg-white pr-[env(safe-area-inset-right)] pb-[env(safe-area-inset-bottom)] pl-[env(safe-area-inset-left)]"
      >
        {phoneTabScreensOf(framedScreens).map((screen) => (
          <FramedScreenLink
            key={screen.screenPath}
            framedScreen={screen}
            lineSelection={lineSelectionOf(screen, framedScreens, FramedLineKind.PHONE_TAB)}
            lineClass={tabClassOf}
          >
            <FramedScreenIcon framedScreen={screen} className="size-6" />
            <span className="max-w-full truncate">{screen.screenTitle}</span>
            <FrameCountMark
              countMarkKind={screen.countMarkKind}
              frameCounts={frameCounts}
              className="absolute top-1 left-1/2 ml-1.5"
            />
          </FramedScreenLink>
        ))}
        <button
          ref={moreButton}
          type="button"
          aria-haspopup="dialog"
          aria-current={isMoreOpened ? 'page' : undefined}
          className={tabClassOf(isMoreOpened)}
          onClick={() => setIsSheetOpen(true)}
        >
          <EllipsisIcon className="size-6" aria-hidden="true" />
          その他
        </button>
      </nav>
      <Drawer open={isSheetOpen} onOpenChange={setIsSheetOpen}>
        <DrawerContent
          inert={!isSheetOpen}
          aria-describedby={undefined}
          onOpenAutoFocus={(event) => {
            event.preventDefault();
            // By itself the sheet would pass over its links, and focus the logout.
            sheetTitle.current?.focus();
          }}
          onCloseAutoFocus={(event) => {
            event.preventDefault();
            if (document.activeElement === document.body) moreButton.current?.focus();
            // The sheet closes first, so that the logout's question can give the focus back.
            if (isLogoutPressed.current) logout?.logOut();
            isLogoutPressed.current = false;
          }}
        >
          <DrawerTitle ref={sheetTitle} tabIndex={-1} className="px-4 pt-3 pb-1 outline-hidden">
            その他
          </DrawerTitle>
          <MoreScreenLines
            framedScreens={framedScreens}
            renderSubLines={renderSubLines}
            frameCounts={frameCounts}
            onClose={closeSheet}
            isLoggingOut={logout?.isLoggingOut}
            onLogOut={() => {
              isLogoutPressed.current = true;
              closeSheet();
            }}
          />
        </DrawerContent>
      </Drawer>
    </>
  );
}

/** The look of every line in the sheet. */
export function moreSheetLineClassOf(isSelected: boolean): string {
  return cn(
    'flex min-h-11 w-full items-center gap-3 rounded-lg px-3 text-left text-sm hover:bg-hover active:bg-fill disabled:opacity-40',
    focusRingInsideClass,
    isSelected ? 'bg-fill font-semibold' : 'text-ink-soft',
  );
}

function tabClassOf(isSelected: boolean): string {
  return cn(
    'relative flex min-h-14 min-w-0 flex-1 flex-col items-center justify-center gap-0.5 px-1 text-2xs',
    focusRingInsideClass,
    isSelected ? 'font-semibold text-ink' : 'text-ink-faint',
  );
}

function MoreScreenLines({
  framedScreens,
  renderSubLines,
  frameCounts,
  onClose,
  isLoggingOut,
  onLogOut,
}: Required<PhoneScreenTabsInputs> & {
  readonly onClose: () => void;
  /** Undefined where the seller can't log out. */
  readonly isLoggingOut: boolean | undefined;
  readonly onLogOut: () => void;
}) {
  const groups = framedScreenGroupsOf(moreScreensOf(framedScreens));
  const accountScreens =
    groups.find(({ screenGroup }) => screenGroup === FramedScreenGroup.ACCOUNT)?.screens ?? [];
  const lineOf = (screen: FramedScreen) => (
    <FramedScreenLink
      key={screen.screenPath}
      framedScreen={screen}
      lineSelection={lineSelectionOf(screen, framedScreens, FramedLineKind.SIDEBAR_LINE)}
      lineClass={moreSheetLineClassOf}
      onLinkFollowed={onClose}
    >
      <FramedScreenIcon framedScreen={screen} className="size-5" />
      {screen.screenTitle}
      <FrameCountMark countMarkKind={screen.countMarkKind} frameCounts={frameCounts} />
    </FramedScreenLink>
  );
  return (
    <nav
      aria-label="その他の画面"
      className="flex flex-col overflow-y-auto px-1 pb-2 *:border-line *:py-1 *:not-first:border-t"
    >
      {groups
        .filter(({ screenGroup }) => screenGroup !== FramedScreenGroup.ACCOUNT)
        .map(({ screenGroup, screens }) => (
          <div key={screenGroup}>{screens.map(lineOf)}</div>
        ))}
      <div>
        {accountScreens.map(lineOf)}
        {renderSubLines(onClose)}
      </div>
      <div>
        {moreSheetEntranceScreensOf(framedScreens).map((screen) => (
          <FramedScreenLink
            key={screen.screenPath}
            framedScreen={screen}
            lineClass={moreSheetLineClassOf}
            onLinkFollowed={onClose}
          >
            <FramedScreenIcon framedScreen={screen} className="size-5" />
            {screen.moreSheetEntranceLabel}
          </FramedScreenLink>
        ))}
        {isLoggingOut !== undefined && (
          <button
            type="button"
            disabled={isLoggingOut}
            className={moreSheetLineClassOf(false)}
            onClick={onLogOut}
          >
            <LogOutIcon className="size-5" aria-hidden="true" />
            {isLoggingOut ? LOGGING_OUT_LABEL : IDLE_LOGOUT_LABEL}
          </button>
        )}
      </div>
    </nav>
  );
}
