import { SCREEN_FRAME_ROOT_PATH } from '#screens/navigation/screenPaths/screenPaths.ts';

/** What of a framed screen tells where it is reached. Paths are segments below the frame's root. */
export type ReachedScreen = {
  readonly screenPath: string;
  readonly screenTitle: string;
  /** A screen with an icon and a line of its own is reached by a phone tab. */
  readonly phoneTabIcon?: unknown;
  /** The tab under which a phone shows the screen as selected. */
  readonly phoneTabScreenPath?: string;
  /** The line that stands for the screen, which then has none of its own. */
  readonly lineScreenPath?: string;
  readonly alsoSelectedScreenPaths?: readonly string[];
  /** Where going back leads from one of `alsoSelectedScreenPaths`. */
  readonly alsoSelectedScreenParentPath?: string;
};

type OpenedFramedScreen<Screen> = {
  readonly screen: Screen;
  readonly isDeeperThanScreen: boolean;
  readonly isAlsoSelectedPath: boolean;
};

export const MAX_PHONE_TABS = 4;

export function phoneTabScreensOf<Screen extends ReachedScreen>(
  framedScreens: readonly Screen[],
): readonly Screen[] {
  return framedScreens
    .filter((screen) => screen.phoneTabIcon && screen.lineScreenPath === undefined)
    .slice(0, MAX_PHONE_TABS);
}

/** The screens that a phone reaches through the sheet of the remaining screens. */
export function moreScreensOf<Screen extends ReachedScreen>(
  framedScreens: readonly Screen[],
): readonly Screen[] {
  const tabs = new Set(phoneTabScreensOf(framedScreens));
  return framedScreens.filter(
    (screen) =>
      !tabs.has(screen) &&
      screen.lineScreenPath === undefined &&
      screen.phoneTabScreenPath === undefined,
  );
}

export function openedFramedScreenOf<Screen extends ReachedScreen>(
  path: string,
  framedScreens: readonly Screen[],
): OpenedFramedScreen<Screen> | null {
  const root = `${SCREEN_FRAME_ROOT_PATH}/`;
  if (!path.startsWith(root)) return null;
  const [first, ...deeper] = path.slice(root.length).split('/').filter(Boolean);
  if (first === undefined) return null;
  const ownScreen = framedScreens.find((screen) => screen.screenPath === first);
  const screen =
    ownScreen ?? framedScreens.find((one) => one.alsoSelectedScreenPaths?.includes(first));
  if (!screen) return null;
  return { screen, isDeeperThanScreen: deeper.length > 0, isAlsoSelectedPath: !ownScreen };
}

/** The title over a phone's screen, and where its back button leads when it has one. */
export function phoneScreenHeadingOf(
  path: string,
  framedScreens: readonly ReachedScreen[],
): { readonly screenTitle: string; readonly parentScreenPath: string | null } | null {
  const opened = openedFramedScreenOf(path, framedScreens);
  if (!opened) return null;
  const parentPath = parentPathOf(opened);
  return {
    screenTitle: opened.screen.screenTitle,
    parentScreenPath: parentPath === undefined ? null : `${SCREEN_FRAME_ROOT_PATH}/${parentPath}`,
  };
}

export function isMoreScreenOpen(path: string, framedScreens: readonly ReachedScreen[]): boolean {
  const opened = openedFramedScreenOf(path, framedScreens);
  return opened !== null && moreScreensOf(framedScreens).includes(opened.screen);
}

function parentPathOf({
  screen,
  isDeeperThanScreen,
  isAlsoSelectedPath,
}: OpenedFramedScreen<ReachedScreen>): string | undefined {
  if (isAlsoSelectedPath && screen.alsoSelectedScreenParentPath !== undefined) {
    return screen.alsoSelectedScreenParentPath;
  }
  return isDeeperThanScreen ? screen.screenPath : screen.lineScreenPath;
}
