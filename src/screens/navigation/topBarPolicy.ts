import { openedFramedScreenOf, type ReachedScreen } from './openedFramedScreen.ts';

export enum LogoutPlace {
  TOP_BAND = 'TOP_BAND',
  /** The phone's sheet of the remaining screens. */
  MORE_SHEET = 'MORE_SHEET',
}

export enum TitleSwitchSize {
  TOP_BAND = 'TOP_BAND',
  SCREEN_TOP = 'SCREEN_TOP',
}

/** Screens of one group share a title switch. */
export enum ScreenTitleSwitchGroup {
  NOTIFICATIONS_AND_SALES = 'NOTIFICATIONS_AND_SALES',
}

type TitleSwitchedScreen = ReachedScreen & {
  readonly titleSwitchGroup?: ScreenTitleSwitchGroup;
};

export const IDLE_LOGOUT_LABEL = 'ログアウト';
export const LOGGING_OUT_LABEL = 'ログアウトしています…';

/** On a narrow frame the top bar shows the heading of the screen, and has no room for the logout. */
export function frameTopBandFormOf({
  isNarrowFrameWidth,
  isSharedWithScreens,
}: {
  readonly isNarrowFrameWidth: boolean;
  readonly isSharedWithScreens: boolean;
}): { readonly logoutPlace: LogoutPlace; readonly isSlotShown: boolean } {
  const isSlotShown = isNarrowFrameWidth && isSharedWithScreens;
  return { logoutPlace: isSlotShown ? LogoutPlace.MORE_SHEET : LogoutPlace.TOP_BAND, isSlotShown };
}

/** The screens whose titles stand side by side; none when the opened screen stands alone. */
export function titleSwitchScreensOf<Screen extends TitleSwitchedScreen>(
  path: string,
  framedScreens: readonly Screen[],
): readonly Screen[] {
  const group = openedFramedScreenOf(path, framedScreens)?.screen.titleSwitchGroup;
  if (group === undefined) return [];
  const screens = framedScreens.filter((screen) => screen.titleSwitchGroup === group);
  return screens.length > 1 ? screens : [];
}
