import {
  type PlatformRequest,
  PlatformRequestBodyKind,
  PlatformRequestMethod,
  SendingContext,
} from '#executor/platformSessions/requests/platformRequest.ts';

/** Asks a marketplace for something in the seller's name. Tests change what matters to them. */
export const SAMPLE_REQUEST: PlatformRequest = {
  platformCode: 'RAKUMA',
  endpoint: 'sample',
  method: PlatformRequestMethod.GET,
  url: 'https://fril.jp/x',
  headers: {},
  body: { kind: PlatformRequestBodyKind.NONE },
  sendingContext: SendingContext.SESSION_COOKIES,
  shouldFollowRedirects: false,
  timeoutMilliseconds: 30_000,
};
