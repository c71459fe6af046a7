import type {
  PlatformRequest,
  PlatformResponse,
  ResponseNotReceivedReason,
} from '#executor/platformSessions/requests/platformRequest.ts';
import { parsedJsonOf } from '#shared/parsedJson.ts';
import { redactPersonalValuesInText } from './personalValueRedaction.ts';

/** What the developers need to see of an exchange, without what it was about. */
export type ExchangeClue = {
  readonly endpoint: string;
  readonly httpStatus?: number;
  readonly notReceivedReason?: ResponseNotReceivedReason;
  readonly redirectPath?: string;
  readonly bodyLength?: number;
  readonly bodyShape?: string;
  readonly detailMessage?: string;
};

type RequestWithEndpoint = Pick<PlatformRequest, 'endpoint'>;

const DETAIL_MESSAGE_LIMIT = 200;
const SHOWN_FIELD_NAMES = 8;

export function exchangeClueOf(
  { endpoint }: RequestWithEndpoint,
  response: PlatformResponse,
  detailMessage: string | null = null,
): ExchangeClue {
  const redirectPath = redirectPathOf(response);
  return {
    endpoint,
    httpStatus: response.httpStatus,
    ...(redirectPath !== null && { redirectPath }),
    bodyLength: response.bodyText.length,
    bodyShape: bodyShapeOf(response.bodyText),
    ...(detailMessage && { detailMessage: shortenedDetailMessageOf(detailMessage) }),
  };
}

/** For a page that the host process opened in a hidden window. */
export function openedPageClueOf(url: string): ExchangeClue {
  const address = URL.parse(url);
  return {
    endpoint: `見えない窓 ${address ? `${address.host}${address.pathname}` : ''}`.trimEnd(),
  };
}

export function triageWithReceivedExchangeClue<Triage extends object>(
  triage: Triage,
  request: RequestWithEndpoint,
  response: PlatformResponse,
  detailMessage: string | null = null,
): Triage & { readonly exchangeClue: ExchangeClue } {
  return { ...triage, exchangeClue: exchangeClueOf(request, response, detailMessage) };
}

export function platformMessageWithExchangeClueOf(triage: {
  readonly platformMessage: string | null;
  readonly exchangeClue?: ExchangeClue;
}): string | null {
  const clueText =
    triage.exchangeClue && `〔手がかり〕${clueTextsOf(triage.exchangeClue).join('・')}`;
  return [triage.platformMessage, clueText].filter(Boolean).join(' ') || null;
}

function clueTextsOf(clue: ExchangeClue): string[] {
  return [
    clue.endpoint,
    clue.httpStatus !== undefined && `HTTP ${clue.httpStatus}`,
    clue.notReceivedReason,
    clue.redirectPath && `転送先 ${clue.redirectPath}`,
    clue.bodyLength !== undefined && `本文 ${clue.bodyLength} 文字`,
    clue.bodyShape,
    clue.detailMessage,
  ].filter((text) => typeof text === 'string');
}

function redirectPathOf({ headers, finalUrl }: PlatformResponse): string | null {
  const location = headers.location;
  return location ? (URL.parse(location, finalUrl || undefined)?.pathname ?? null) : null;
}

function bodyShapeOf(bodyText: string): string {
  if (bodyText === '') return '空';
  if (/^\s*<(?:!doctype|html)\b/i.test(bodyText)) return 'HTML';
  const body = parsedJsonOf(bodyText);
  if (body === undefined) return '文字';
  if (Array.isArray(body)) return `JSON の並び ${body.length} 件`;
  if (typeof body !== 'object' || body === null) return 'JSON の値';
  const fieldNames = Object.keys(body).slice(0, SHOWN_FIELD_NAMES).join(',');
  return redactPersonalValuesInText(`JSON {${fieldNames}}`);
}

function shortenedDetailMessageOf(detailMessage: string): string {
  // By characters, so that none is cut in half.
  return [...redactPersonalValuesInText(detailMessage)].slice(0, DETAIL_MESSAGE_LIMIT).join('');
}
