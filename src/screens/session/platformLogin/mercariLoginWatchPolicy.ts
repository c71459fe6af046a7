import { LoginWindowCheckVerdict } from '#executor/jobs/shared/loginStatePolicy.ts';

export enum MercariLoginWatchEnding {
  SIGNED_IN = 'SIGNED_IN',
  WINDOW_CLOSED = 'WINDOW_CLOSED',
  EVALUATION_FAILED = 'EVALUATION_FAILED',
  ALREADY_WATCHING = 'ALREADY_WATCHING',
  CHECK_ASKING_TIMED_OUT = 'CHECK_ASKING_TIMED_OUT',
  /** The page shows an old login that the executor can't use. */
  STALE_LOGIN_LEFT = 'STALE_LOGIN_LEFT',
}

/** Counted under these names. */
export enum MercariLoginOperationObservation {
  SIGN_IN_MARK_LEFT = 'mercari_login_flag_left',
  CHROME_FORCE_CLOSED = 'mercari_login_chrome_killed',
  WINDOW_CLOSED_BEFORE_SIGN_IN = 'mercari_login_window_closed',
  EVALUATION_FAILED = 'mercari_login_eval_failed',
}

export type MercariLoginWatchRound = { readonly endsOnStaleLogin: boolean };

export const WATCH_ROUND_KEEPING_LOGIN: MercariLoginWatchRound = { endsOnStaleLogin: false };

const MAX_FAILED_READINGS_IN_A_ROW = 15;
const ASKING_LIMIT_MILLISECONDS = 180_000;
const RELOAD_AFTER_MILLISECONDS = 10_000;

/** What a watch has seen so far. */
export type MercariLoginWatchState = {
  /** Whether the page has shown a login at every reading; null before the first one. */
  readonly isSignedInThroughout: boolean | null;
  /** Counts only verdicts on a page that was signed in throughout. */
  readonly loggedOutVerdictCount: number;
  readonly failedReadingsInARow: number;
  /** Since when the page shows a login without a break. */
  readonly signedInSince: Date | null;
  readonly isPageReloaded: boolean;
  readonly firstAskedAt: Date | null;
};

export const NOTHING_WATCHED: MercariLoginWatchState = {
  isSignedInThroughout: null,
  loggedOutVerdictCount: 0,
  failedReadingsInARow: 0,
  signedInSince: null,
  isPageReloaded: false,
  firstAskedAt: null,
};

/** A page that couldn't be read gives null for `isSignedIn`. */
export function stateAfterReading(
  state: MercariLoginWatchState,
  isSignedIn: boolean | null,
  now: Date,
): MercariLoginWatchState {
  if (isSignedIn === null) {
    return { ...state, failedReadingsInARow: state.failedReadingsInARow + 1 };
  }
  if (!isSignedIn) {
    return {
      ...state,
      isSignedInThroughout: false,
      failedReadingsInARow: 0,
      signedInSince: null,
      isPageReloaded: false,
    };
  }
  const signedInSince = state.signedInSince ?? now;
  return {
    ...state,
    isSignedInThroughout: state.isSignedInThroughout ?? true,
    failedReadingsInARow: 0,
    signedInSince,
    firstAskedAt: state.firstAskedAt ?? signedInSince,
  };
}

export function isReadingGivenUp({ failedReadingsInARow }: MercariLoginWatchState): boolean {
  return failedReadingsInARow > MAX_FAILED_READINGS_IN_A_ROW;
}

type StepAfterVerdict = {
  readonly state: MercariLoginWatchState;
  /** Null while the watch goes on. */
  readonly ending: MercariLoginWatchEnding | null;
  /** The executor has contradicted the page for the second time. */
  readonly isStaleLoginFound: boolean;
  readonly reloadsPage: boolean;
};

export function decideAfterVerdict(
  state: MercariLoginWatchState,
  { endsOnStaleLogin }: MercariLoginWatchRound,
  verdict: LoginWindowCheckVerdict,
  now: Date,
): StepAfterVerdict {
  const isContradicted =
    verdict === LoginWindowCheckVerdict.LOGGED_OUT && state.isSignedInThroughout === true;
  const loggedOutVerdictCount = state.loggedOutVerdictCount + (isContradicted ? 1 : 0);
  const isStaleLoginFound = isContradicted && loggedOutVerdictCount === 2;
  const ending = endingOf();
  const reloadsPage =
    ending === null &&
    !state.isPageReloaded &&
    millisecondsSince(state.signedInSince, now) > RELOAD_AFTER_MILLISECONDS;
  return {
    state: {
      ...state,
      loggedOutVerdictCount,
      isPageReloaded: state.isPageReloaded || reloadsPage,
    },
    ending,
    isStaleLoginFound,
    reloadsPage,
  };

  function endingOf(): MercariLoginWatchEnding | null {
    if (verdict === LoginWindowCheckVerdict.CONFIRMED) return MercariLoginWatchEnding.SIGNED_IN;
    if (isStaleLoginFound && endsOnStaleLogin) return MercariLoginWatchEnding.STALE_LOGIN_LEFT;
    return millisecondsSince(state.firstAskedAt, now) >= ASKING_LIMIT_MILLISECONDS
      ? MercariLoginWatchEnding.CHECK_ASKING_TIMED_OUT
      : null;
  }
}

export function isVisibleChromeRunningIn(
  answer:
    | { readonly ok: boolean; readonly running?: boolean; readonly headless?: boolean }
    | null
    | undefined,
): boolean {
  return answer?.ok === true && answer.running === true && answer.headless === false;
}

function millisecondsSince(time: Date | null, now: Date): number {
  return time ? now.getTime() - time.getTime() : 0;
}
