import type { HttpReply } from '#shared/serverClient/httpSending.ts';
import type {
  DesktopNotice,
  ExecutorWindowLoginBindingAnswer,
  FetchedImage,
  HostAnswer,
  MercariChromeEvent,
  MercariChromeHeadlessAnswer,
  MercariChromeProfileAnswer,
  MercariPageUse,
  PageRequestEnd,
  PlatformCookieAnswer,
  PlatformCookiePresenceRequest,
  PlatformCookieRequest,
  PlatformKeyRequest,
  PlatformLoginRequest,
  PlatformPageAnswer,
  PlatformPageScript,
  PlatformSessionClearAnswer,
  PlatformSessionClearRequest,
  Removal,
  SelvioCredentials,
  SelvioLoginAnswer,
  SelvioServerPost,
  UpdaterState,
} from './bridgeRecords.ts';
import type { ExecutorRequestRelayResult } from './executorRequestRelayPolicy.ts';

export type WindowRole = 'main' | 'executor';

type Call = (...values: never[]) => unknown;

/** A window asks, the host process answers. */
export type AskingMember<Asked extends Call = Call> = Member<'ASKS'> & { readonly call?: Asked };
/** A window tells the host process, and waits for nothing. */
export type TellingMember<Values extends readonly unknown[] = readonly unknown[]> =
  Member<'TELLS'> & { readonly values?: Values };
/** The host process tells a window. */
export type HearingMember<Values extends readonly unknown[] = readonly unknown[]> = Member<
  'HEARS' | 'HEARS_ALSO_EARLIER'
> & { readonly values?: Values };

type Member<Way extends string> = {
  readonly way: Way;
  readonly channel: string;
  /** The only windows that have the member, and from which the host process takes its calls. */
  readonly windows: readonly WindowRole[];
};

/**
 * All that the windows and the host process say to each other. A new channel is one line here: the
 * windows' bridge, the preload script and the types of the handlers follow from it. The types say
 * what our own pages pass; the host process reads every argument as unknown.
 */
export const BRIDGE_MEMBERS = {
  executorWindow: {
    onStopRequest: hears<[requestId: number]>('executor-stop:request', 'executor'),
    reportStopped: asks<(requestId: number) => void>('executor-stop:stopped', 'executor'),
    reportReceiversPlaced: asks<() => void>('executor-window:receivers-placed', 'executor'),
    onExecutorRequest: hears<[requestId: number, request: unknown]>(
      'executor-request:relay',
      'executor',
    ),
    answerExecutorRequest: asks<(requestId: number, answer: unknown) => void>(
      'executor-request:answer',
      'executor',
    ),
    sendScreenRereadTrigger: tells<[triggerKind: string]>('screen-reread-trigger:send', 'executor'),
    sendLoginReportForScreen: tells<[report: unknown]>('login-report:send', 'executor'),
    sendPersistentJobFailure: tells<[failure: { readonly errorNumber: string } | null]>(
      'persistent-job-failure:send',
      'executor',
    ),
    sendBulkOperationProgress: tells<[isInProgress: boolean]>(
      'bulk-operation-progress:send',
      'executor',
    ),
    onMaintenanceAnnounced: hears<[isAnnounced: boolean]>(
      'maintenance-announcement:relay',
      'executor',
    ),
    /** On a full disk a window's storage takes everything, and has lost it after a restart. */
    hasDiskRoom: asks<() => boolean>('storage:has-disk-room', 'executor'),
  },

  screenRereadTriggers: {
    onScreenRereadTrigger: hears<[triggerKind: unknown]>('screen-reread-trigger:relay', 'main'),
  },
  loginReportsForScreen: {
    onLoginReportForScreen: hears<[report: unknown]>('login-report:relay', 'main'),
  },
  persistentJobFailures: {
    onPersistentJobFailure: hears<[failure: unknown]>('persistent-job-failure:relay', 'main'),
  },
  bulkOperationProgressForScreen: {
    onBulkOperationProgress: hears<[isInProgress: boolean]>(
      'bulk-operation-progress:relay',
      'main',
    ),
    readBulkOperationProgress: asks<() => boolean>('bulk-operation-progress:read', 'main'),
  },
  maintenanceAnnouncementSending: {
    sendMaintenanceAnnounced: tells<[isAnnounced: boolean]>(
      'maintenance-announcement:send',
      'main',
    ),
  },
  executorRequests: {
    sendExecutorRequest: asks<(request: unknown) => ExecutorRequestRelayResult>(
      'executor-request:send',
      'main',
    ),
  },
  executorWindowForSelvioLogin: {
    closeExecutorWindowForLogout: asks<
      (request?: { readonly shouldKeepCredentials?: boolean }) => ExecutorWindowLoginBindingAnswer
    >('executor-window:close-for-logout', 'main'),
    openExecutorWindowAfterLogin: asks<() => ExecutorWindowLoginBindingAnswer>(
      'executor-window:open-after-login',
      'main',
    ),
  },
  photoPosting: {
    sendPhotoPostingProgress: tells<[isInProgress: boolean]>('photo-posting-progress:send', 'main'),
  },
  /** What the seller has typed is saved when the window closes, and before Selvio ends. */
  typedValues: {
    onWindowClosedBySeller: hears<[]>('typed-values:window-closed', 'main'),
    onSavingRequest: hears<[requestId: number]>('typed-values:save', 'main'),
    /** Until this report the page shows nothing to type in. */
    reportReceiverPlaced: asks<() => void>('typed-values:receiver-placed', 'main'),
    reportSaved: asks<(requestId: number, isAllSaved: boolean) => void>(
      'typed-values:saved',
      'main',
    ),
  },
  desktopNotices: {
    showDesktopNotice: tells<[notice: DesktopNotice]>('desktop-notice:show', 'main'),
    onDesktopNoticeOpened: hearsAlsoEarlier<[destination: unknown]>('desktop-notice:opened'),
  },
  /** Settles when the file with the id could be read, which a virus scanner may put off for long. */
  readDeviceId: asks<() => string | null>('device-id:read', 'main'),
  deviceSettings: {
    readKeepsPcAwake: asks<() => boolean>('device-settings:read-keeps-pc-awake', 'main'),
    changeKeepsPcAwake: asks<(keepsPcAwake: boolean) => boolean>(
      'device-settings:change-keeps-pc-awake',
      'main',
    ),
  },
  appUpdate: {
    getState: asks<() => UpdaterState>('app-update:get-state', 'main'),
    onState: hears<[state: UpdaterState]>('app-update:state', 'main'),
    restart: asks<() => boolean>('app-update:restart', 'main'),
    require: asks<() => UpdaterState>('app-update:require', 'main'),
  },
  onAppNavigate: hearsAlsoEarlier<[screenPath: string]>('app:navigate'),
  /** Chromium by itself takes up to a minute, and a power cut would lose what windows stored. */
  writeStorageDown: tells<[]>('storage:write-down', 'main', 'executor'),
  openExternal: asks<(address: string) => HostAnswer>('external:open', 'main'),
  fetchImageBuffer: asks<(address: string) => FetchedImage>('image:fetch', 'main', 'executor'),

  selvioLogin: asks<(credentials: SelvioCredentials) => SelvioLoginAnswer>(
    'selvio-login:log-in',
    'main',
  ),
  selvioTokenRefresh: asks<(request: { readonly refreshToken: string }) => SelvioLoginAnswer>(
    'selvio-login:refresh',
    'main',
    'executor',
  ),
  /** Sent only once, while Chromium may repeat a page's own request. */
  selvioServerPost: asks<(post: SelvioServerPost) => HttpReply>('selvio-server:post', 'main'),
  storedLoginCredentials: asks<() => SelvioCredentials | null>('login-credentials:read', 'main'),

  platformSessionOpenLogin: asks<(request: PlatformLoginRequest) => HostAnswer>(
    'platform-session:open-login',
    'main',
  ),
  platformSessionCloseLogin: asks<(request: PlatformKeyRequest) => HostAnswer>(
    'platform-session:close-login',
    'main',
  ),
  onPlatformSessionLoginClosed: hears<[closed: PlatformKeyRequest]>(
    'platform-session:login-closed',
    'main',
  ),
  platformSessionClear: asks<(request: PlatformSessionClearRequest) => PlatformSessionClearAnswer>(
    'platform-session:clear',
    'main',
  ),
  platformSessionFlushCookies: asks<(request: PlatformKeyRequest) => HostAnswer>(
    'platform-session:flush-cookies',
    'executor',
  ),
  /** Whether a page at the address would get any cookies. */
  platformSessionHoldsCookies: asks<(request: PlatformCookiePresenceRequest) => boolean>(
    'platform-session:holds-cookies',
    'executor',
  ),
  platformSessionSendRequest: asks<(request: PlatformCookieRequest) => PlatformCookieAnswer>(
    'platform-session:send-request',
    'executor',
  ),
  platformSessionExecutePage: asks<(script: PlatformPageScript) => PlatformPageAnswer>(
    'platform-session:execute-page',
    'executor',
  ),
  /** How the last request ended, other than a GET, that a marketplace's page sent to the address. */
  platformSessionPageRequestEnd: asks<(address: string) => PageRequestEnd | null>(
    'platform-session:page-request-end',
    'executor',
  ),

  mercariChromeLaunch: asks<
    (request: { readonly url?: string; readonly headless: boolean }) => HostAnswer
  >('mercari-chrome:launch', 'main', 'executor'),
  mercariChromeGoto: asks<(address: string) => HostAnswer>(
    'mercari-chrome:goto',
    'main',
    'executor',
  ),
  /**
   * Rejected when there is no browser, or no page that can run the expression within the limit. A page
   * that hangs is given up then, so that it costs one request and not those behind it.
   */
  mercariChromeEval: asks<(expression: string, limitMilliseconds?: number) => unknown>(
    'mercari-chrome:eval',
    'main',
    'executor',
  ),
  mercariChromeIsHeadless: asks<
    () => { readonly ok: true; readonly headless: boolean; readonly running: boolean }
  >('mercari-chrome:is-headless', 'main', 'executor'),
  mercariChromeEnsureHeadless: asks<
    (request?: { readonly url?: string }) => MercariChromeHeadlessAnswer
  >('mercari-chrome:ensure-headless', 'main', 'executor'),
  mercariChromeDeleteProfile: asks<() => MercariChromeProfileAnswer>(
    'mercari-chrome:delete-profile',
    'main',
    'executor',
  ),
  mercariChromePreparePage: asks<
    (request?: { readonly shouldRenewLogin?: boolean }) => MercariPageUse
  >('mercari-chrome:prepare-page', 'main', 'executor'),
  mercariChromeRestart: asks<() => HostAnswer>('mercari-chrome:restart', 'main', 'executor'),
  onMercariChromeEvent: hears<[event: MercariChromeEvent]>(
    'mercari-chrome:event',
    'main',
    'executor',
  ),
} as const;

/** The functions that a window gets for a part of the table. */
export type BridgeFunctionsOf<Members> = {
  readonly [Name in keyof Members]: Members[Name] extends AskingMember<infer Asked>
    ? (...values: Parameters<Asked>) => Promise<ReturnType<Asked>>
    : Members[Name] extends TellingMember<infer Values>
      ? (...values: Values) => void
      : Members[Name] extends HearingMember<infer Values>
        ? (listener: (...values: Values) => void) => Removal
        : BridgeFunctionsOf<Members[Name]>;
};

function asks<Asked extends Call>(
  channel: string,
  ...windows: readonly WindowRole[]
): AskingMember<Asked> {
  return { way: 'ASKS', channel, windows };
}

function tells<Values extends readonly unknown[]>(
  channel: string,
  ...windows: readonly WindowRole[]
): TellingMember<Values> {
  return { way: 'TELLS', channel, windows };
}

function hears<Values extends readonly unknown[]>(
  channel: string,
  ...windows: readonly WindowRole[]
): HearingMember<Values> {
  return { way: 'HEARS', channel, windows };
}

/** For the main window: its first listener also gets the last notice that came before it. */
function hearsAlsoEarlier<Values extends readonly unknown[]>(
  channel: string,
): HearingMember<Values> {
  return { way: 'HEARS_ALSO_EARLIER', channel, windows: ['main'] };
}
