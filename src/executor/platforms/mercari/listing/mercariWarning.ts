import type { ReceivedWarning } from '#executor/jobs/shared/listingTaskRecords.ts';
import type { PlatformExchange } from '#executor/platformSessions/requests/platformRequest.ts';
import {
  PlatformResponseMeaning,
  type PlatformTriage,
} from '#executor/platformSessions/triage/platformTriage.ts';
import {
  fieldOf,
  parseMercariResponseBody,
} from '#executor/platforms/mercari/requests/mercariResponseBody.ts';
import { parsedJsonOf } from '#shared/parsedJson.ts';

const WARNING_KIND_NAME_BY_CODE: Readonly<Record<string, string>> = {
  '911': '食品表示',
  '892': '化粧品・医薬部外品の表示',
};

type MercariWarning = {
  readonly content: { readonly errors: unknown };
  readonly isDuplicateListingWarning: false;
  readonly consentableWarningKindCode: string | null;
};

/** From the parsed body of a creation or an edit that Mercari answered with a warning. */
export function mercariWarningOf(body: unknown): MercariWarning {
  const content = { errors: fieldOf(body, ['errors']) ?? [] };
  return {
    content,
    isDuplicateListingWarning: false,
    consentableWarningKindCode: consentableMercariWarningKindCodeOf(content),
  };
}

/** The kind of warning, when it is one that the seller may consent to in advance. */
export function consentableMercariWarningKindCodeOf(content: unknown): string | null {
  const errors = fieldOf(content, ['errors']);
  if (!Array.isArray(errors)) return null;
  const code = errors.map(guideArticleNumberOf).find((one) => one !== null);
  return code && mercariWarningKindNameOf(code) !== null ? code : null;
}

export function mercariWarningKindNameOf(code: string): string | null {
  return Object.hasOwn(WARNING_KIND_NAME_BY_CODE, code)
    ? (WARNING_KIND_NAME_BY_CODE[code] ?? null)
    : null;
}

/** A warning names its kind only by the guide article that it links to. */
function guideArticleNumberOf(error: unknown): string | null {
  const guideLinks = fieldOf(parsedJsonOf(fieldOf(error, ['message'])), ['guide_links']);
  const link = Array.isArray(guideLinks) ? fieldOf(guideLinks[0], ['link']) : null;
  const path = typeof link === 'string' ? (link.split(/[?#]/, 1)[0] ?? '') : '';
  return /\/guide\/articles\/(\d+)\/?$/.exec(path)?.[1] ?? null;
}

/** Null when the failure was no warning. */
export function receivedMercariWarningOf(
  exchange: PlatformExchange,
  { meaning }: PlatformTriage,
): ReceivedWarning | null {
  return exchange.isReceived && meaning === PlatformResponseMeaning.WARNING
    ? mercariWarningOf(parseMercariResponseBody(exchange.response.bodyText))
    : null;
}
