import { selvioLoginAnswerOf } from '#shared/serverClient/loginAnswer.ts';
import { BRIDGE_MEMBERS } from '#shared/windowBridge/bridgeMembers.ts';
import type { SelvioLoginAnswer } from '#shared/windowBridge/bridgeRecords.ts';
import { sendHostHttpRequest } from '../httpRequest.ts';
import { answerWindowRequest } from '../windowChannels.ts';
import { type LoginCredentials, selvioCredentialsOf } from './loginCredentials.ts';

const LOGIN_TIMEOUT_MILLISECONDS = 30_000;

type SelvioLoginSettings = {
  /** Null when the address that Selvio was started with is none. */
  readonly apiBaseUrl: string | null;
  readonly appVersion: string;
};

/** The windows log in and refresh through the host process, which keeps no token. */
export function registerSelvioLoginProxy(
  settings: SelvioLoginSettings,
  loginCredentials: LoginCredentials,
): void {
  answerWindowRequest(BRIDGE_MEMBERS.selvioLogin, async (value) => {
    const credentials = selvioCredentialsOf(value);
    if (!credentials) return NOT_SENT;
    const answer = await postForTokens(settings, 'api/token/', credentials, null);
    // Remembered before the window gets its answer, so that no logout comes in between.
    if (answer.ok) await loginCredentials.remember(credentials);
    return answer;
  });

  answerWindowRequest(BRIDGE_MEMBERS.selvioTokenRefresh, async (value) => {
    const { refreshToken }: Readonly<Record<string, unknown>> = Object(value);
    if (typeof refreshToken !== 'string') return NOT_SENT;
    const body = { refresh: refreshToken };
    return postForTokens(settings, 'api/token/refresh/', body, refreshToken);
  });
}

const NOT_SENT = {
  ok: false,
  httpStatus: null,
  answerBody: null,
  isNetworkFailure: false,
} as const satisfies SelvioLoginAnswer;

async function postForTokens(
  { apiBaseUrl, appVersion }: SelvioLoginSettings,
  path: string,
  body: Readonly<Record<string, string>>,
  refreshTokenSoFar: string | null,
): Promise<SelvioLoginAnswer> {
  if (apiBaseUrl === null) return NOT_SENT;
  const answer = await sendHostHttpRequest({
    method: 'POST',
    url: `${apiBaseUrl}/${path}`,
    headers: { 'Content-Type': 'application/json', 'X-Selvio-Version': appVersion },
    body: JSON.stringify(body),
    timeoutMilliseconds: LOGIN_TIMEOUT_MILLISECONDS,
  });
  if (!answer.isAnswered) return { ...NOT_SENT, isNetworkFailure: true };

  const { body: answerBody, httpStatus } = answer;
  return selvioLoginAnswerOf(
    { httpStatus, bodyText: answerBody.toString('utf8') },
    refreshTokenSoFar,
  );
}
