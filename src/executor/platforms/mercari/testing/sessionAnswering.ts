import {
  type PlatformRequest,
  PlatformRequestBodyKind,
} from '#executor/platformSessions/requests/platformRequest.ts';
import type { PlatformSession } from '#executor/platformSessions/sessions/platformSession.ts';

type Answer = { readonly httpStatus?: number; readonly body: unknown };

/** Answers by endpoint, and fails for one that a test doesn't foresee. */
export function sessionAnswering(answerByEndpoint: Readonly<Record<string, Answer>>): {
  readonly session: PlatformSession;
  readonly requests: readonly PlatformRequest[];
  readonly endpointsAsked: () => readonly string[];
} {
  const requests: PlatformRequest[] = [];
  const session: PlatformSession = {
    sendRequest: async (request) => {
      requests.push(request);
      const answer = answerByEndpoint[request.endpoint];
      if (!answer) throw new Error(`unforeseen: ${request.endpoint}`);
      const { body, httpStatus = 200 } = answer;
      const response = { httpStatus, headers: {}, bodyText: JSON.stringify(body), finalUrl: '' };
      return { isReceived: true, response };
    },
  };
  return { session, requests, endpointsAsked: () => requests.map(({ endpoint }) => endpoint) };
}

export function formFieldsOfRequest(
  request: PlatformRequest | undefined,
): Readonly<Record<string, string>> {
  if (request?.body.kind !== PlatformRequestBodyKind.MULTIPART) return {};
  return Object.fromEntries(
    request.body.formFields.map(({ fieldName, fieldText }) => [fieldName, fieldText]),
  );
}
