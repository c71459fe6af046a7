import type { ExecutorRequestRelayResult } from './executorRequestRelayPolicy.ts';
import type {
  DesktopNotice,
  ExecutorWindowLoginBindingAnswer,
  HostAnswer,
  MercariChromeEvent,
  MercariChromeHeadlessAnswer,
  MercariChromeProfileAnswer,
  MercariPageUse,
  PlatformCookieAnswer,
  PlatformCookieRequest,
  PlatformPageAnswer,
  PlatformPageScript,
  PlatformSessionClearAnswer,
  SelvioCredentials,
  SelvioLoginAnswer,
  UpdaterState,
} from './windowBridge.ts';

export type WindowRole = 'main' | 'executor';

/**
 * What a window asks of the host process. The types say what our own pages pass; the host process
 * reads every argument as unknown.
 */
export type WindowRequestChannels = {
  'executor-stop:stopped': (requestId: number) => void;
  'executor-window:receivers-placed': () => void;
  'executor-request:answer': (requestId: number, answer: unknown) => void;
  'executor-request:send': (request: unknown) => ExecutorRequestRelayResult;
  'executor-window:close-for-logout': () => ExecutorWindowLoginBindingAnswer;
  'executor-window:open-after-login': () => ExecutorWindowLoginBindingAnswer;
  'bulk-operation-progress:read': () => boolean;
  'device-settings:read-keeps-pc-awake': () => boolean;
  'device-settings:change-keeps-pc-awake': (keepsPcAwake: boolean) => boolean;
  'app-update:get-state': () => UpdaterState;
  'app-update:restart': () => boolean;
  'app-update:require': () => UpdaterState;
  'external:open': (address: string) => HostAnswer;
  'image:fetch': (address: string) => { readonly data: string; readonly contentType: string };
  'selvio-login:log-in': (credentials: SelvioCredentials) => SelvioLoginAnswer;
  'selvio-login:refresh': (request: { readonly refreshToken: string }) => SelvioLoginAnswer;
  'login-credentials:read': () => SelvioCredentials | null;
  'platform-session:open-login': (request: {
    readonly platformKey: string;
    readonly loginUrl: string;
  }) => HostAnswer;
  'platform-session:close-login': (request: { readonly platformKey: string }) => HostAnswer;
  'platform-session:clear': (request: {
    readonly platformKey: string;
    readonly cookieDomains: readonly string[];
  }) => PlatformSessionClearAnswer;
  'platform-session:flush-cookies': (request: { readonly platformKey: string }) => HostAnswer;
  'platform-session:send-request': (request: PlatformCookieRequest) => PlatformCookieAnswer;
  'platform-session:execute-page': (script: PlatformPageScript) => PlatformPageAnswer;
  'mercari-chrome:launch': (request: {
    readonly url?: string;
    readonly headless: boolean;
  }) => HostAnswer;
  'mercari-chrome:goto': (address: string) => HostAnswer;
  'mercari-chrome:eval': (expression: string) => unknown;
  'mercari-chrome:is-headless': () => {
    readonly ok: true;
    readonly headless: boolean;
    readonly running: boolean;
  };
  'mercari-chrome:ensure-headless': (request?: {
    readonly url?: string;
  }) => MercariChromeHeadlessAnswer;
  'mercari-chrome:delete-profile': () => MercariChromeProfileAnswer;
  'mercari-chrome:prepare-page': () => MercariPageUse;
  'mercari-chrome:restart': () => HostAnswer;
};

/** What a window tells the host process without waiting for an answer. */
export type WindowReportChannels = {
  'screen-reread-trigger:send': [triggerKind: string];
  'login-report:send': [report: unknown];
  'persistent-job-failure:send': [failure: { readonly errorNumber: string } | null];
  'bulk-operation-progress:send': [isInProgress: boolean];
  'maintenance-announcement:send': [isAnnounced: boolean];
  'photo-posting-progress:send': [isInProgress: boolean];
  'desktop-notice:show': [notice: DesktopNotice];
};

/** What the host process tells a window. */
export type HostNoticeChannels = {
  'executor-stop:request': [requestId: number];
  'executor-request:relay': [requestId: number, request: unknown];
  'screen-reread-trigger:relay': [triggerKind: string];
  'login-report:relay': [report: unknown];
  'persistent-job-failure:relay': [failure: { readonly errorNumber: string } | null];
  'bulk-operation-progress:relay': [isInProgress: boolean];
  'maintenance-announcement:relay': [isAnnounced: boolean];
  'desktop-notice:opened': [destination: unknown];
  'app-update:state': [state: UpdaterState];
  'app:navigate': [screenPath: string];
  'platform-session:login-closed': [closed: { readonly platformKey: string }];
  'mercari-chrome:event': [event: MercariChromeEvent];
};

const MAIN: readonly WindowRole[] = ['main'];
const EXECUTOR: readonly WindowRole[] = ['executor'];
const BOTH: readonly WindowRole[] = ['main', 'executor'];

/** The host process takes a call only from these windows. */
export const ALLOWED_WINDOWS_BY_CHANNEL: Readonly<
  Record<keyof WindowRequestChannels | keyof WindowReportChannels, readonly WindowRole[]>
> = {
  'executor-stop:stopped': EXECUTOR,
  'executor-window:receivers-placed': EXECUTOR,
  'executor-request:answer': EXECUTOR,
  'screen-reread-trigger:send': EXECUTOR,
  'login-report:send': EXECUTOR,
  'persistent-job-failure:send': EXECUTOR,
  'bulk-operation-progress:send': EXECUTOR,
  'platform-session:flush-cookies': EXECUTOR,
  'platform-session:send-request': EXECUTOR,
  'platform-session:execute-page': EXECUTOR,

  'executor-request:send': MAIN,
  'executor-window:close-for-logout': MAIN,
  'executor-window:open-after-login': MAIN,
  'bulk-operation-progress:read': MAIN,
  'maintenance-announcement:send': MAIN,
  'photo-posting-progress:send': MAIN,
  'desktop-notice:show': MAIN,
  'device-settings:read-keeps-pc-awake': MAIN,
  'device-settings:change-keeps-pc-awake': MAIN,
  'app-update:get-state': MAIN,
  'app-update:restart': MAIN,
  'app-update:require': MAIN,
  'external:open': MAIN,
  'selvio-login:log-in': MAIN,
  'login-credentials:read': MAIN,
  'platform-session:open-login': MAIN,
  'platform-session:close-login': MAIN,
  'platform-session:clear': MAIN,

  'image:fetch': BOTH,
  'selvio-login:refresh': BOTH,
  'mercari-chrome:launch': BOTH,
  'mercari-chrome:goto': BOTH,
  'mercari-chrome:eval': BOTH,
  'mercari-chrome:is-headless': BOTH,
  'mercari-chrome:ensure-headless': BOTH,
  'mercari-chrome:delete-profile': BOTH,
  'mercari-chrome:prepare-page': BOTH,
  'mercari-chrome:restart': BOTH,
};
