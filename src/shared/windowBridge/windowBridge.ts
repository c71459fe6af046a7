import type { ExecutorRequestRelayResult } from './executorRequestRelayPolicy.ts';

/** Ends a registration. */
export type Removal = () => void;

export type HostAnswer = { readonly ok: true } | { readonly ok: false; readonly error: string };

type UpdaterPhase =
  'idle' | 'checking' | 'downloading' | 'waiting-release' | 'error' | 'ready' | 'unsupported';

export type UpdaterState = {
  readonly ready: boolean;
  readonly version: string | null;
  readonly releaseNotes: string | readonly { readonly note: string | null }[] | null;
  readonly mandatory: boolean;
  readonly phase: UpdaterPhase;
  /** Whole percent. */
  readonly progress: number | null;
  /** For the seller; null when the screen has words of its own. */
  readonly error: string | null;
  /** Failures in a row. */
  readonly failures: number;
};

export enum ExecutorWindowLoginBindingAnswer {
  DONE = 'DONE',
  REFUSED_NOT_MAIN_WINDOW = 'REFUSED_NOT_MAIN_WINDOW',
}

export type DesktopNotice = {
  readonly title: string;
  readonly body: string;
  readonly destination: unknown;
};

export type SelvioLoginAnswer =
  | { readonly ok: true; readonly accessToken: string; readonly refreshToken: string }
  | {
      readonly ok: false;
      /** Null when the server did not answer. */
      readonly httpStatus: number | null;
      /** Parsed JSON, null when there was none. */
      readonly answerBody: unknown;
      readonly isNetworkFailure: boolean;
    };

export type SelvioCredentials = { readonly username: string; readonly password: string };

export type PlatformSessionClearAnswer =
  { readonly ok: true } | { readonly ok: false; readonly failed: number; readonly error: string };

export type PlatformCookieRequest = {
  readonly platformKey: string;
  readonly method: string;
  readonly url: string;
  readonly headers: Readonly<Record<string, string>>;
  /** Base64 text. */
  readonly body: string | null;
  readonly hasFiles: boolean;
  readonly withCookies: boolean;
  readonly shouldFollowRedirects: boolean;
  readonly timeoutMs: number;
};

export type PlatformCookieAnswer =
  | {
      readonly ok: true;
      readonly httpStatus: number;
      /** Names in lower case. */
      readonly headers: Readonly<Record<string, string>>;
      /** Base64 text. */
      readonly body: string;
      readonly finalUrl: string;
    }
  | { readonly ok: false; readonly reason: 'TIMED_OUT' | 'CONNECTION_FAILED' };

export type PlatformPageScript = {
  readonly platformKey: string;
  readonly url: string;
  readonly code: string;
  readonly timeoutMs: number;
  readonly webSecurity: boolean;
  readonly forceReload: boolean;
};

export type PlatformPageAnswer =
  | { readonly ok: true; readonly value: unknown; readonly httpStatus: number | null }
  | { readonly ok: false; readonly error: string; readonly httpStatus: number | null };

export type MercariChromeEvent = { readonly type: 'browser-closed' | 'profile-rotated' };

export type MercariChromeHeadlessAnswer =
  | { readonly ok: true; readonly restarted: boolean; readonly wasForceClosed: boolean }
  | { readonly ok: false; readonly error: string; readonly wasForceClosed: boolean };

export type MercariChromeProfileAnswer =
  | { readonly ok: true }
  | { readonly ok: false; readonly error: string; readonly userMessage?: string };

export type MercariPageUse =
  { readonly isUsable: true } | { readonly isUsable: false; readonly message: string };

/** What the host process gives the executor window alone. */
export type ExecutorWindowBridge = {
  readonly onStopRequest: (handler: (requestId: number) => void) => Removal;
  readonly reportStopped: (requestId: number) => Promise<void>;
  readonly reportReceiversPlaced: () => Promise<void>;
  readonly onExecutorRequest: (handler: (requestId: number, request: unknown) => void) => Removal;
  readonly answerExecutorRequest: (requestId: number, answer: unknown) => Promise<void>;
  readonly sendScreenRereadTrigger: (triggerKind: string) => void;
  readonly sendLoginReportForScreen: (report: unknown) => void;
  readonly sendPersistentJobFailure: (failure: { readonly errorNumber: string } | null) => void;
  readonly sendBulkOperationProgress: (isInProgress: boolean) => void;
  readonly onMaintenanceAnnounced: (handler: (isAnnounced: boolean) => void) => void;
};

/**
 * What a page of ours reaches of the host process. Any member may be missing: in the other window,
 * and where the page is served to a browser.
 */
export type WindowBridge = Partial<{
  readonly deviceId: string | null;
  readonly clientVersion: { readonly header: string; readonly value: string } | null;
  readonly serverBaseUrl: string | null;
  /** JSON text, see `marketplaceOriginsOf`. */
  readonly marketplaceOrigins: string | null;
  readonly operatingSystem: {
    readonly operatingSystemName: string;
    readonly operatingSystemVersion: string;
  };

  readonly executorWindow: ExecutorWindowBridge;

  readonly screenRereadTriggers: {
    readonly onScreenRereadTrigger: (listener: (triggerKind: unknown) => void) => Removal;
  };
  readonly loginReportsForScreen: {
    readonly onLoginReportForScreen: (listener: (report: unknown) => void) => Removal;
  };
  readonly persistentJobFailures: {
    readonly onPersistentJobFailure: (listener: (failure: unknown) => void) => Removal;
  };
  readonly bulkOperationProgressForScreen: {
    readonly onBulkOperationProgress: (listener: (isInProgress: boolean) => void) => Removal;
    readonly readBulkOperationProgress: () => Promise<boolean>;
  };
  readonly maintenanceAnnouncementSending: {
    readonly sendMaintenanceAnnounced: (isAnnounced: boolean) => void;
  };
  readonly executorRequests: {
    readonly sendExecutorRequest: (request: unknown) => Promise<ExecutorRequestRelayResult>;
  };
  readonly executorWindowForSelvioLogin: {
    readonly closeExecutorWindowForLogout: () => Promise<ExecutorWindowLoginBindingAnswer>;
    readonly openExecutorWindowAfterLogin: () => Promise<ExecutorWindowLoginBindingAnswer>;
  };
  readonly photoPosting: { readonly sendPhotoPostingProgress: (isInProgress: boolean) => void };
  readonly desktopNotices: {
    readonly showDesktopNotice: (notice: DesktopNotice) => void;
    readonly onDesktopNoticeOpened: (listener: (destination: unknown) => void) => Removal;
  };
  readonly deviceSettings: {
    readonly readKeepsPcAwake: () => Promise<boolean>;
    readonly changeKeepsPcAwake: (keepsPcAwake: boolean) => Promise<boolean>;
  };
  readonly appUpdate: {
    readonly getState: () => Promise<UpdaterState>;
    readonly onState: (listener: (state: UpdaterState) => void) => Removal;
    readonly restart: () => Promise<boolean>;
    readonly require: () => Promise<UpdaterState>;
  };
  readonly onAppNavigate: (listener: (screenPath: string) => void) => Removal;
  readonly openExternal: (address: string) => Promise<HostAnswer>;
  readonly fetchImageBuffer: (
    address: string,
  ) => Promise<{ readonly data: string; readonly contentType: string }>;

  readonly selvioLogin: (credentials: SelvioCredentials) => Promise<SelvioLoginAnswer>;
  readonly selvioTokenRefresh: (request: {
    readonly refreshToken: string;
  }) => Promise<SelvioLoginAnswer>;
  readonly storedLoginCredentials: () => Promise<SelvioCredentials | null>;

  readonly platformSessionOpenLogin: (request: {
    readonly platformKey: string;
    readonly loginUrl: string;
  }) => Promise<HostAnswer>;
  readonly platformSessionCloseLogin: (request: {
    readonly platformKey: string;
  }) => Promise<HostAnswer>;
  readonly onPlatformSessionLoginClosed: (
    listener: (closed: { readonly platformKey: string }) => void,
  ) => Removal;
  readonly platformSessionClear: (request: {
    readonly platformKey: string;
    readonly cookieDomains: readonly string[];
  }) => Promise<PlatformSessionClearAnswer>;
  readonly platformSessionFlushCookies: (request: {
    readonly platformKey: string;
  }) => Promise<HostAnswer>;
  readonly platformSessionSendRequest: (
    request: PlatformCookieRequest,
  ) => Promise<PlatformCookieAnswer>;
  readonly platformSessionExecutePage: (script: PlatformPageScript) => Promise<PlatformPageAnswer>;

  readonly mercariChromeLaunch: (request: {
    readonly url?: string;
    readonly headless: boolean;
  }) => Promise<HostAnswer>;
  readonly mercariChromeGoto: (address: string) => Promise<HostAnswer>;
  /** Rejected when there is no browser or no page that can run the expression. */
  readonly mercariChromeEval: (expression: string) => Promise<unknown>;
  readonly mercariChromeIsHeadless: () => Promise<{
    readonly ok: true;
    readonly headless: boolean;
    readonly running: boolean;
  }>;
  readonly mercariChromeEnsureHeadless: (request?: {
    readonly url?: string;
  }) => Promise<MercariChromeHeadlessAnswer>;
  readonly mercariChromeDeleteProfile: () => Promise<MercariChromeProfileAnswer>;
  readonly mercariChromePreparePage: () => Promise<MercariPageUse>;
  readonly mercariChromeRestart: () => Promise<HostAnswer>;
  readonly onMercariChromeEvent: (listener: (event: MercariChromeEvent) => void) => Removal;
}>;

/** The name under which the preload script places the bridge. */
export const WINDOW_BRIDGE_GLOBAL_NAME = 'selvioBridge';

export function windowBridge(): WindowBridge {
  const placed = (globalThis as { selvioBridge?: WindowBridge }).selvioBridge; // placed by the preload script
  return placed ?? {};
}
