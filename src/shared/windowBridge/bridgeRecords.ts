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
  /** The executor works on, and the seller is still logged in. */
  CREDENTIALS_NOT_DELETED = 'CREDENTIALS_NOT_DELETED',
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

/** A change for the Selvio server. */
export type SelvioServerPost = {
  readonly url: string;
  readonly headers: Readonly<Record<string, string>>;
  /** Bytes for a form with files. */
  readonly body: string | Uint8Array | null;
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
  /** The part of `timeoutMs` that the script itself may take, once its page is open. */
  readonly scriptTimeoutMs?: number;
  readonly forceReload: boolean;
};

export type PlatformPageAnswer =
  | { readonly ok: true; readonly value: unknown; readonly httpStatus: number | null }
  | { readonly ok: false; readonly error: string; readonly httpStatus: number | null };

/** What a marketplace's page isn't told of a request that it sent. */
export type PageRequestEnd =
  | { readonly kind: 'REDIRECTED'; readonly address: string }
  /** With Chromium's own name of the reason. */
  | { readonly kind: 'FAILED'; readonly reason: string };

export type MercariChromeEvent = {
  /** Rate-limited: Mercari answered its own page, or a script of it, with 429. */
  readonly type: 'browser-closed' | 'profile-rotated' | 'rate-limited';
};

export type MercariChromeHeadlessAnswer =
  | { readonly ok: true; readonly restarted: boolean; readonly wasForceClosed: boolean }
  | { readonly ok: false; readonly error: string; readonly wasForceClosed: boolean };

export type MercariChromeProfileAnswer =
  | { readonly ok: true }
  | { readonly ok: false; readonly error: string; readonly userMessage?: string };

export type MercariPageUse =
  { readonly isUsable: true } | { readonly isUsable: false; readonly message: string };

export type FetchedImage = { readonly data: string; readonly contentType: string };

type PlatformKey = { readonly platformKey: string };
export type PlatformLoginRequest = PlatformKey & { readonly loginUrl: string };
export type PlatformSessionClearRequest = PlatformKey & {
  readonly cookieDomains: readonly string[];
};
export type PlatformKeyRequest = PlatformKey;
export type PlatformCookiePresenceRequest = PlatformKey & { readonly address: string };
