import {
  PlatformErrorNumber,
  PlatformSessionErrorNumber,
} from '#executor/platformSessions/errors/platformErrorNumber.ts';
import {
  type PlatformExchange,
  type PlatformRequest,
  type PlatformResponse,
  ResponseNotReceivedReason,
} from '#executor/platformSessions/requests/platformRequest.ts';
import { CallerMistakeError } from '#shared/errors/numberedError.ts';
import { parsedJsonOf } from '#shared/parsedJson.ts';
import { triageWithReceivedExchangeClue } from './exchangeClue.ts';
import { redactPersonalValuesInText } from './personalValueRedaction.ts';
import { PlatformResponseMeaning, type PlatformTriage } from './platformTriage.ts';
import {
  type BodyPath,
  checkPlatformTriageTable,
  type EndedLogin,
  type KnownErrorResponse,
  type PlatformTriageTable,
  ResponseBodyConditionKind,
} from './platformTriageTable.ts';
import { isBodyConditionMet, type ReceivedBody, valuesAtBodyPath } from './responseBodyPaths.ts';

type TriagedRequest = Pick<PlatformRequest, 'platformCode' | 'endpoint'>;

export function triagePlatformExchange(
  request: TriagedRequest,
  exchange: PlatformExchange,
  table: PlatformTriageTable,
): PlatformTriage {
  const { platformCode, endpoint } = request;
  if (exchange.isReceived) {
    return triagePlatformResponse({ ...exchange.response, platformCode, endpoint }, table);
  }
  const { notReceivedReason } = exchange;
  return {
    ...triageResponseNotReceived(notReceivedReason),
    exchangeClue: { endpoint, notReceivedReason },
  };
}

/** A response together with the request that it answers. */
export function triagePlatformResponse(
  response: PlatformResponse & TriagedRequest,
  table: PlatformTriageTable,
): PlatformTriage {
  checkPlatformTriageTable(table);
  requireResponseOfTable(response, table);

  const { bodyText, httpStatus } = response;
  const body: ReceivedBody = { bodyText, parsedBody: parsedJsonOf(bodyText) };
  const [row, ...furtherRows] = table.knownErrorResponses.filter((one) =>
    isRowFitting(one, response, body),
  );
  if (row && furtherRows.length > 0) {
    const numbers = furtherRows.map(({ errorNumber }) => errorNumber).join('・');
    console.warn(
      `[executor] ${response.platformCode} の ${response.endpoint} の応答が、失敗の表の 2 つ以上の行に当たった（${row.errorNumber} とし、${numbers} は使わない）`,
    );
  }

  const texts = platformTextsOf(body, row, table);
  const triage = { platformErrorCode: texts.errorCode, platformMessage: texts.message };
  if (row) return { meaning: row.meaning, errorNumber: row.errorNumber, ...triage };
  const { endedLogin } = table;
  if (endedLogin && httpStatus !== 429 && isLoginEnded(endedLogin, response, body)) {
    const meaning = PlatformResponseMeaning.AUTHENTICATION;
    return { meaning, errorNumber: endedLogin.errorNumber, ...triage };
  }
  return triageWithReceivedExchangeClue(
    { ...triageOfStatus(httpStatus), ...triage },
    response,
    response,
    texts.detailMessage,
  );
}

/** What the status alone tells of an answer that was no success. */
export function triageOfStatus(httpStatus: number): PlatformTriage {
  return httpStatus === 429
    ? generalTriageOf(PlatformResponseMeaning.RATE_LIMITED, PlatformErrorNumber.RATE_LIMITED)
    : generalTriageOf(PlatformResponseMeaning.UNKNOWN, PlatformErrorNumber.RESPONSE_NOT_KNOWN);
}

export function triageResponseNotReceived(reason: ResponseNotReceivedReason): PlatformTriage {
  switch (reason) {
    case ResponseNotReceivedReason.CONNECTION_FAILED:
      return generalTriageOf(
        PlatformResponseMeaning.NETWORK,
        PlatformErrorNumber.CONNECTION_FAILED,
      );
    case ResponseNotReceivedReason.TIMED_OUT:
      return generalTriageOf(PlatformResponseMeaning.NETWORK, PlatformErrorNumber.TIMED_OUT);
    case ResponseNotReceivedReason.HELD_FOR_RATE_LIMIT:
      return generalTriageOf(
        PlatformResponseMeaning.RATE_LIMITED,
        PlatformErrorNumber.HELD_FOR_RATE_LIMIT,
      );
    case ResponseNotReceivedReason.NO_LONGER_TO_SEND:
      return generalTriageOf(
        PlatformResponseMeaning.NETWORK,
        PlatformErrorNumber.NO_LONGER_TO_SEND,
      );
    case ResponseNotReceivedReason.CREDENTIALS_NOT_READ:
      return generalTriageOf(
        PlatformResponseMeaning.AUTHENTICATION,
        PlatformErrorNumber.CREDENTIALS_NOT_READ,
      );
  }
}

/** A triage that no triage table has a row for. */
export function generalTriageOf(
  meaning: PlatformResponseMeaning,
  { number }: { readonly number: string },
  platformMessage: string | null = null,
): PlatformTriage {
  return { meaning, errorNumber: number, platformErrorCode: null, platformMessage };
}

function requireResponseOfTable(
  { platformCode, endpoint }: TriagedRequest,
  table: PlatformTriageTable,
): void {
  if (platformCode === table.platformCode && table.endpoints.includes(endpoint)) return;
  throw new CallerMistakeError(PlatformSessionErrorNumber.RESPONSE_OUTSIDE_TRIAGE_TABLE, {
    tablePlatformCode: table.platformCode,
    platformCode,
    endpoint,
  });
}

function isRowFitting(
  row: KnownErrorResponse,
  { endpoint, httpStatus, headers }: PlatformResponse & TriagedRequest,
  body: ReceivedBody,
): boolean {
  return (
    row.endpoints.includes(endpoint) &&
    row.httpStatuses.includes(httpStatus) &&
    (row.redirectLocationIncludes === undefined ||
      (headers.location ?? '').includes(row.redirectLocationIncludes)) &&
    row.bodyConditions.every((condition) => isBodyConditionMet(condition, body))
  );
}

function isLoginEnded(
  { bodyConditions, isLoginPage }: EndedLogin,
  { finalUrl, headers }: PlatformResponse,
  body: ReceivedBody,
): boolean {
  if (bodyConditions.every((condition) => isBodyConditionMet(condition, body))) return true;
  const address = URL.parse(headers.location ?? finalUrl, finalUrl || undefined);
  return address !== null && isLoginPage?.(address) === true;
}

function platformTextsOf(
  body: ReceivedBody,
  row: KnownErrorResponse | undefined,
  table: PlatformTriageTable,
): {
  readonly errorCode: string | null;
  readonly message: string | null;
  readonly detailMessage: string | null;
} {
  const { reading, error } =
    table.bodyReadings
      .map((one) => ({
        reading: one,
        error: valuesAtBodyPath(body.parsedBody, one.errorListPath).find(isPresent),
      }))
      .find((one) => isPresent(one.error)) ?? {};
  const message =
    firstTextAt(error, reading?.platformMessagePaths) ??
    messageOfRow(row) ??
    table.platformMessageReadingOfPage?.(body.bodyText) ??
    null;
  return {
    errorCode: firstTextAt(error, reading?.errorCodePaths),
    message: message === null ? null : redactPersonalValuesInText(message),
    detailMessage: firstTextAt(error, reading?.detailMessagePaths),
  };
}

function firstTextAt(error: unknown, paths: readonly BodyPath[] = []): string | null {
  const value = paths
    .flatMap((path) => valuesAtBodyPath(error, path))
    .find((one) => typeof one === 'number' || (typeof one === 'string' && one !== ''));
  return value === undefined ? null : String(value);
}

function messageOfRow(row: KnownErrorResponse | undefined): string | null {
  for (const condition of row?.bodyConditions ?? []) {
    if (
      condition.kind === ResponseBodyConditionKind.BODY_TEXT_INCLUDES &&
      condition.isPlatformMessage
    ) {
      return condition.includedText;
    }
  }
  return null;
}

function isPresent(value: unknown): boolean {
  return value !== undefined && value !== null;
}
