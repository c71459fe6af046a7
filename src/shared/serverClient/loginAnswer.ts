import { parsedJsonOf } from '#shared/parsedJson.ts';
import type { SelvioLoginAnswer } from '#shared/windowBridge/bridgeRecords.ts';

/** Reads the server's answer to a login or a renewal. */
export function selvioLoginAnswerOf(
  { bodyText, httpStatus }: { readonly httpStatus: number; readonly bodyText: string },
  /** Stays in use when the server gives no new one. */
  refreshTokenSoFar: string | null,
): SelvioLoginAnswer {
  const answerBody = parsedJsonOf(bodyText) ?? null;
  const { access, refresh = refreshTokenSoFar }: Readonly<Record<string, unknown>> =
    Object(answerBody);
  const isSuccess = httpStatus >= 200 && httpStatus < 300;
  if (isSuccess && typeof access === 'string' && typeof refresh === 'string') {
    return { ok: true, accessToken: access, refreshToken: refresh };
  }
  // The page of a proxy or gateway that wants a login of its own says nothing about the seller's.
  const isFromServer = httpStatus !== 401 || answerBody !== null || bodyText === '';
  return isFromServer
    ? { ok: false, httpStatus, answerBody, isNetworkFailure: false }
    : { ok: false, httpStatus: null, answerBody: null, isNetworkFailure: true };
}
