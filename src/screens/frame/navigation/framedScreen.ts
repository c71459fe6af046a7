import type { LucideIcon } from 'lucide-react';
import type { ComponentType } from 'react';
import type { FrameCountKind } from '#screens/navigation/frameCounts.ts';
import type { ReachedScreen } from '#screens/navigation/openedFramedScreen.ts';
import { SCREEN_FRAME_ROOT_PATH } from '#screens/navigation/screenPaths/screenPaths.ts';
import type { ScreenTitleSwitchGroup } from '#screens/navigation/topBarPolicy.ts';

/** The side bar shows the groups in this order. */
export enum FramedScreenGroup {
  DAILY = 'daily',
  OCCASIONAL = 'occasional',
  ACCOUNT = 'account',
}

export type FramedScreen = ReachedScreen & {
  readonly page: ComponentType;
  readonly phoneTabIcon?: LucideIcon;
  /** For a screen without a phone tab. */
  readonly lineIcon?: LucideIcon;
  /** Daily when absent. */
  readonly screenGroup?: FramedScreenGroup;
  readonly countMarkKind?: FrameCountKind;
  readonly titleSwitchGroup?: ScreenTitleSwitchGroup;
  readonly moreSheetEntranceLabel?: string;
  readonly isShownOnlyWithThisPc?: boolean;
  readonly hasPagesBelow?: boolean;
};

/** Where a line leads to a screen. */
export enum FramedLineKind {
  SIDEBAR_LINE = 'SIDEBAR_LINE',
  PHONE_TAB = 'PHONE_TAB',
}

/** A browser has no PC behind it, and leaves out the screens that need one. */
export function framedScreensShownOf(
  framedScreens: readonly FramedScreen[],
  isSelvioAppHost: boolean,
): readonly FramedScreen[] {
  return framedScreens.filter((screen) => isSelvioAppHost || !screen.isShownOnlyWithThisPc);
}

export function moreSheetEntranceScreensOf(
  framedScreens: readonly FramedScreen[],
): readonly FramedScreen[] {
  return framedScreens.filter((screen) => screen.moreSheetEntranceLabel !== undefined);
}

export function framedScreenLinesOf(
  framedScreens: readonly FramedScreen[],
): readonly FramedScreen[] {
  return framedScreens.filter((screen) => screen.lineScreenPath === undefined);
}

export function framedScreenGroupsOf(framedScreens: readonly FramedScreen[]): readonly {
  readonly screenGroup: FramedScreenGroup;
  readonly screens: readonly FramedScreen[];
}[] {
  return Object.values(FramedScreenGroup)
    .map((screenGroup) => ({
      screenGroup,
      screens: framedScreens.filter(
        (screen) => (screen.screenGroup ?? FramedScreenGroup.DAILY) === screenGroup,
      ),
    }))
    .filter(({ screens }) => screens.length > 0);
}

/** Selected on its own path, on its further ones, and below all of them. */
export function isFramedScreenLineSelected(
  { alsoSelectedScreenPaths = [], screenPath }: LineSelection,
  path: string,
): boolean {
  return [screenPath, ...alsoSelectedScreenPaths].some((one) =>
    `${path}/`.startsWith(`${SCREEN_FRAME_ROOT_PATH}/${one}/`),
  );
}

/** The screen as its line sees it: selected also on the screens that the line stands for. */
export function lineSelectionOf(
  framedScreen: FramedScreen,
  framedScreens: readonly FramedScreen[],
  lineKind: FramedLineKind,
): FramedScreen {
  const { alsoSelectedScreenPaths = [], screenPath } = framedScreen;
  const stoodForScreens = framedScreens.filter(
    (screen) =>
      screen.lineScreenPath === screenPath ||
      (lineKind === FramedLineKind.PHONE_TAB && screen.phoneTabScreenPath === screenPath),
  );
  return {
    ...framedScreen,
    alsoSelectedScreenPaths: [
      ...alsoSelectedScreenPaths,
      ...stoodForScreens.map((screen) => screen.screenPath),
    ],
  };
}

type LineSelection = Pick<FramedScreen, 'alsoSelectedScreenPaths' | 'screenPath'>;
