import { PlatformSessionErrorNumber } from '#executor/platformSessions/errors/platformErrorNumber.ts';
import { CallerMistakeError } from '#shared/errors/numberedError.ts';

export enum PlatformRequestMethod {
  GET = 'GET',
  POST = 'POST',
  PUT = 'PUT',
  DELETE = 'DELETE',
}

export enum PlatformRequestBodyKind {
  NONE = 'NONE',
  TEXT = 'TEXT',
  FORM_FIELDS = 'FORM_FIELDS',
  MULTIPART = 'MULTIPART',
}

export enum MultipartFilePlacement {
  BEFORE_FORM_FIELDS = 'BEFORE_FORM_FIELDS',
  AFTER_FORM_FIELDS = 'AFTER_FORM_FIELDS',
}

export enum SendingContext {
  /** From the host process, with the cookies of the seller's login. */
  SESSION_COOKIES = 'SESSION_COOKIES',
  /** From inside a page of the marketplace. */
  PLATFORM_PAGE = 'PLATFORM_PAGE',
  WITHOUT_CREDENTIALS = 'WITHOUT_CREDENTIALS',
}

export enum ResponseNotReceivedReason {
  CONNECTION_FAILED = 'CONNECTION_FAILED',
  TIMED_OUT = 'TIMED_OUT',
  /** Not sent at all: the marketplace asked for fewer requests. */
  HELD_FOR_RATE_LIMIT = 'HELD_FOR_RATE_LIMIT',
  /** Not sent at all: the page holds no login. */
  CREDENTIALS_NOT_READ = 'CREDENTIALS_NOT_READ',
  /** Not sent at all: `isStillToSend` gave no yes. */
  NO_LONGER_TO_SEND = 'NO_LONGER_TO_SEND',
}

export type FormField = { readonly fieldName: string; readonly fieldText: string };

type MultipartFile = {
  readonly fieldName: string;
  readonly fileName: string;
  readonly contentType: string;
  readonly fileBytes: Uint8Array;
};

export type PlatformRequestBody =
  | { readonly kind: PlatformRequestBodyKind.NONE }
  | {
      readonly kind: PlatformRequestBodyKind.TEXT;
      readonly contentType: string;
      readonly bodyText: string;
    }
  | {
      readonly kind: PlatformRequestBodyKind.FORM_FIELDS;
      readonly formFields: readonly FormField[];
    }
  | {
      readonly kind: PlatformRequestBodyKind.MULTIPART;
      readonly filePlacement: MultipartFilePlacement;
      readonly formFields: readonly FormField[];
      readonly files: readonly MultipartFile[];
    };

export type PlatformRequest = {
  readonly platformCode: string;
  /** A name from the marketplace's own list of endpoints; its triage table has the same names. */
  readonly endpoint: string;
  readonly method: PlatformRequestMethod;
  readonly url: string;
  readonly headers: Readonly<Record<string, string>>;
  readonly body: PlatformRequestBody;
  readonly sendingContext: SendingContext;
  readonly shouldFollowRedirects: boolean;
  readonly timeoutMilliseconds: number;
  readonly shouldReceiveBodyBytes?: boolean;
  /** Asked when the request's turn has come, which can be minutes after it was made. */
  readonly isStillToSend?: () => Promise<boolean>;
};

export type PlatformResponse = {
  /** 0 for a redirect that a page was told not to follow. */
  readonly httpStatus: number;
  /** Names in lower case. */
  readonly headers: Readonly<Record<string, string>>;
  readonly bodyText: string;
  readonly finalUrl: string;
  readonly bodyBytes?: Uint8Array;
};

export type PlatformExchange =
  | { readonly isReceived: true; readonly response: PlatformResponse }
  | { readonly isReceived: false; readonly notReceivedReason: ResponseNotReceivedReason };

/** Whoever sends a request keeps its time-out; this is how much longer the caller waits for word. */
export const ANSWER_GRACE_MILLISECONDS = 5000;

/** A page ends its request at the time-out itself. One still silent this much later hangs. */
export const PAGE_GRACE_MILLISECONDS = 1000;

export function notReceivedExchange(
  notReceivedReason: ResponseNotReceivedReason,
): PlatformExchange {
  return { isReceived: false, notReceivedReason };
}

/** The host process knows the marketplace's login under this key. */
export function platformKeyOf(platformCode: string): string {
  return platformCode === 'YAHOO_FURIMA' ? 'YAHOO' : platformCode;
}

export function responseBodyBytesOf(
  request: PlatformRequest,
  response: PlatformResponse,
): Uint8Array {
  const { endpoint } = request;
  if (!request.shouldReceiveBodyBytes) {
    throw new CallerMistakeError(PlatformSessionErrorNumber.BODY_BYTES_NOT_REQUESTED, { endpoint });
  }
  if (!response.bodyBytes) {
    throw new CallerMistakeError(PlatformSessionErrorNumber.BODY_BYTES_NOT_RECEIVED, { endpoint });
  }
  return response.bodyBytes;
}
