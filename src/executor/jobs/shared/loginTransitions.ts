export enum LoginTransitionName {
  PLATFORM_LOGIN = 'platform_login',
  PLATFORM_LOGOUT = 'platform_logout',
}

/** The marketplaces' logins since the application was started. */
export type LoginWatch = {
  readonly sessionElapsedMilliseconds: number;
  readonly watchByPlatform: ReadonlyMap<string, PlatformLoginWatch>;
};

export type PlatformLoginWatch = {
  readonly isLoggedIn: boolean;
  /** How long `isLoggedIn` has been as it is, while the PC was awake and while it slept. */
  readonly heldAwakeMilliseconds: number;
  readonly heldSleepMilliseconds: number;
  readonly transitionCount: number;
};

/** Null while nobody can tell. */
export type LoginObservation = {
  readonly platformCode: string;
  readonly isLoggedIn: boolean | null;
};

export type ElapsedActivity = {
  readonly awakeMilliseconds: number;
  readonly sleepMilliseconds: number;
};

export type LoginTransition = {
  readonly name: LoginTransitionName;
  /** Named as the server reads them. */
  readonly parameters: {
    readonly platform: string;
    readonly held_seconds: number;
    readonly slept_seconds: number;
    readonly nth: number;
    readonly during_startup: boolean;
    readonly suppressed_after_this: boolean;
  };
};

export const LOGIN_WATCH_AT_START: LoginWatch = {
  sessionElapsedMilliseconds: 0,
  watchByPlatform: new Map(),
};
export const LOGIN_TRANSITION_EVENT_LIMIT_PER_PLATFORM = 60;
export const STARTUP_GRACE_MILLISECONDS = 5 * 60 * 1000;

/** The first status that is seen of a marketplace is no transition. */
export function watchLoginTransitions(
  watch: LoginWatch,
  observations: readonly LoginObservation[],
  elapsed: ElapsedActivity,
): { readonly loginWatch: LoginWatch; readonly loginTransitions: readonly LoginTransition[] } {
  const sessionElapsedMilliseconds =
    watch.sessionElapsedMilliseconds + elapsed.awakeMilliseconds + elapsed.sleepMilliseconds;
  const watchByPlatform = new Map(
    [...watch.watchByPlatform].map(([platformCode, held]) => [
      platformCode,
      heldLonger(held, elapsed),
    ]),
  );
  const loginTransitions: LoginTransition[] = [];
  for (const { isLoggedIn, platformCode } of observations) {
    const held = watchByPlatform.get(platformCode);
    if (isLoggedIn === null || isLoggedIn === held?.isLoggedIn) continue;
    const nth = held ? held.transitionCount + 1 : 0;
    watchByPlatform.set(platformCode, {
      isLoggedIn,
      heldAwakeMilliseconds: 0,
      heldSleepMilliseconds: 0,
      transitionCount: nth,
    });
    if (!held || nth > LOGIN_TRANSITION_EVENT_LIMIT_PER_PLATFORM) continue;
    loginTransitions.push({
      name: isLoggedIn ? LoginTransitionName.PLATFORM_LOGIN : LoginTransitionName.PLATFORM_LOGOUT,
      parameters: {
        platform: platformCode,
        held_seconds: Math.round(held.heldAwakeMilliseconds / 1000),
        slept_seconds: Math.round(held.heldSleepMilliseconds / 1000),
        nth,
        during_startup: sessionElapsedMilliseconds <= STARTUP_GRACE_MILLISECONDS,
        suppressed_after_this: nth === LOGIN_TRANSITION_EVENT_LIMIT_PER_PLATFORM,
      },
    });
  }
  return { loginWatch: { sessionElapsedMilliseconds, watchByPlatform }, loginTransitions };
}

function heldLonger(held: PlatformLoginWatch, elapsed: ElapsedActivity): PlatformLoginWatch {
  return {
    ...held,
    heldAwakeMilliseconds: held.heldAwakeMilliseconds + elapsed.awakeMilliseconds,
    heldSleepMilliseconds: held.heldSleepMilliseconds + elapsed.sleepMilliseconds,
  };
}
