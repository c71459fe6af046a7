import type { ErrorNumberEntry } from '#shared/errors/numberedError.ts';
import { originOf } from '#shared/marketplaceOrigins.ts';
import { ServerPortErrorNumber } from './serverPortErrorNumber.ts';

/**
 * The Selvio server that a packaged application speaks to, unless it is started with another one.
 * The domain is a reserved one that reaches nobody; a release sets the server's own here.
 */
export const BUILT_IN_SELVIO_API_BASE_URL = 'https://api.selvio.example';

/** Selvio's web site, with the download page. */
export const SELVIO_SITE_ORIGIN = 'https://www.selvio.example';

/** Under the server's address: a plain file, which is there also while the server itself is not. */
export const ANNOUNCEMENT_FALLBACK_FILE_PATH = 'static/announcements/fallback.json';

export enum ServerBaseUrlUndecidedReason {
  NOT_SET = 'NOT_SET',
  MALFORMED = 'MALFORMED',
}

export type ServerBaseUrlDecision =
  | { readonly isDecided: true; readonly apiBaseUrl: string }
  | {
      readonly isDecided: false;
      readonly reason: ServerBaseUrlUndecidedReason;
      readonly errorNumber: string;
    };

/** The address that API paths are joined to with a "/". */
export function decideEndstateServerBaseUrl(
  addressText: string | null | undefined,
): ServerBaseUrlDecision {
  if (!addressText) return undecided(ServerBaseUrlUndecidedReason.NOT_SET);
  if (originOf(addressText) === null) return undecided(ServerBaseUrlUndecidedReason.MALFORMED);
  const { origin, pathname } = new URL(addressText);
  return { isDecided: true, apiBaseUrl: `${origin}${pathname}`.replace(/\/+$/, '') };
}

const ERROR_BY_REASON: Readonly<Record<ServerBaseUrlUndecidedReason, ErrorNumberEntry>> = {
  NOT_SET: ServerPortErrorNumber.SERVER_BASE_URL_NOT_SET,
  MALFORMED: ServerPortErrorNumber.SERVER_BASE_URL_MALFORMED,
};

function undecided(reason: ServerBaseUrlUndecidedReason): ServerBaseUrlDecision {
  return { isDecided: false, reason, errorNumber: ERROR_BY_REASON[reason].number };
}
