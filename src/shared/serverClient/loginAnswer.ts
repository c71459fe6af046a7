import type { SelvioLoginAnswer } from '#shared/windowBridge/bridgeRecords.ts';

/** Reads the server's answer to a login or a renewal. */
export function selvioLoginAnswerOf(
  { bodyText, httpStatus }: { readonly httpStatus: number; readonly bodyText: string },
  /** Goes on when the server gives no new one. */
  refreshTokenSoFar: string | null,
): SelvioLoginAnswer {
  const answerBody = jsonOf(bodyText);
  const { access, refresh = refreshTokenSoFar }: Readonly<Record<string, unknown>> =
    Object(answerBody);
  const isSuccess = httpStatus >= 200 && httpStatus < 300;
  return isSuccess && typeof access === 'string' && typeof refresh === 'string'
    ? { ok: true, accessToken: access, refreshToken: refresh }
    : { ok: false, httpStatus, answerBody, isNetworkFailure: false };
}

function jsonOf(text: string): unknown {
  try {
    return JSON.parse(text);
  } catch {
    return null;
  }
}
