import type { UpdaterState } from '#shared/windowBridge/bridgeRecords.ts';

export type UpdateEvent =
  | { readonly kind: 'REQUIRED' }
  | { readonly kind: 'CHECK_STARTED' }
  | ({ readonly kind: 'RELEASE_FOUND' } & Release)
  | { readonly kind: 'DOWNLOAD_PROGRESSED'; readonly percent: number }
  | { readonly kind: 'NO_NEWER_RELEASE' }
  | ({ readonly kind: 'DOWNLOADED' } & Release)
  | { readonly kind: 'FAILED'; readonly failure: unknown };

export type Release = Pick<UpdaterState, 'version' | 'releaseNotes'>;

export function updaterStateAtStart(canUpdate: boolean): UpdaterState {
  return {
    ready: false,
    version: null,
    releaseNotes: null,
    mandatory: false,
    phase: canUpdate ? 'idle' : 'unsupported',
    progress: null,
    error: null,
    failures: 0,
  };
}

export function updaterStateAfter(state: UpdaterState, event: UpdateEvent): UpdaterState {
  switch (event.kind) {
    case 'REQUIRED':
      return { ...state, mandatory: true };
    case 'CHECK_STARTED':
      return { ...state, phase: 'checking', progress: null, error: null };
    case 'RELEASE_FOUND':
      return { ...state, ...releaseOf(event), phase: 'downloading', progress: 0 };
    case 'DOWNLOAD_PROGRESSED':
      return { ...state, phase: 'downloading', progress: wholePercentOf(event.percent) };
    case 'NO_NEWER_RELEASE':
      return { ...state, phase: state.mandatory ? 'waiting-release' : 'idle', failures: 0 };
    case 'DOWNLOADED':
      return {
        ...state,
        ...releaseOf(event),
        ready: true,
        phase: 'ready',
        progress: 100,
        failures: 0,
      };
    case 'FAILED':
      return {
        ...state,
        ready: false,
        phase: 'error',
        progress: null,
        error: updateFailureTextOf(event.failure),
        failures: state.failures + 1,
      };
  }
}

const REGULAR_CHECK_MILLISECONDS = 1_800_000;
const MANDATORY_CHECK_MILLISECONDS = [60_000, 120_000, 300_000, 600_000] as const;

/** `fruitlessChecks` counts the checks in a row that brought no update since one is required. */
export function nextUpdateCheckDelayOf(update: {
  readonly isMandatory: boolean;
  readonly fruitlessChecks: number;
}): number {
  if (!update.isMandatory) return REGULAR_CHECK_MILLISECONDS;
  return MANDATORY_CHECK_MILLISECONDS[update.fruitlessChecks - 1] ?? 600_000;
}

/** Null where the screen has words of its own. */
export function updateFailureTextOf(failure: unknown): string | null {
  const { code, message }: Readonly<Record<string, unknown>> =
    failure instanceof Error
      ? { message: failure.message, code: 'code' in failure ? failure.code : null }
      : {};
  const isNetworkFailure = NETWORK_FAILURE.test(`${code} ${message}`);
  return isNetworkFailure ? 'インターネットに接続できませんでした。' : null;
}

const NETWORK_FAILURE =
  /ERR_(INTERNET_DISCONNECTED|NAME_NOT_RESOLVED|ADDRESS_UNREACHABLE|CONNECTION_|NETWORK_|TIMED_OUT|PROXY_)|\b(ENOTFOUND|EAI_AGAIN|ECONNREFUSED|ECONNRESET|ENETUNREACH|EHOSTUNREACH|ETIMEDOUT)\b/;

export type WorkBeforeInstall = {
  readonly isUpdateReady: boolean;
  readonly isBulkOperationInProgress: boolean;
  /** The executor sends its last withdrawals, which an install would cut off, or is about to. */
  readonly isQuitting: boolean;
};

export function decideUpdateRestart(work: WorkBeforeInstall): boolean {
  return work.isUpdateReady && !work.isBulkOperationInProgress && !work.isQuitting;
}

const HIDDEN_BEFORE_INSTALL_MILLISECONDS = 600_000;

/** Whether a ready update is installed without asking, because nobody looks at Selvio. */
export function decideHiddenWindowInstall(
  work: WorkBeforeInstall & {
    readonly platform: string;
    readonly isPhotoPostingInProgress: boolean;
    /** Null while the main window is shown. */
    readonly hiddenSince: number | null;
    readonly now: number;
  },
): boolean {
  return (
    work.platform === 'win32' &&
    decideUpdateRestart(work) &&
    !work.isPhotoPostingInProgress &&
    work.hiddenSince !== null &&
    work.now - work.hiddenSince >= HIDDEN_BEFORE_INSTALL_MILLISECONDS
  );
}

function releaseOf({ version, releaseNotes }: Release): Release {
  return { version, releaseNotes };
}

function wholePercentOf(percent: number): number {
  return Math.min(100, Math.max(0, Math.floor(percent)));
}
