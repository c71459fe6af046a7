import { type MarketplaceOrigins, originOf } from '#shared/marketplaceOrigins.ts';

type ExternalOpeningRefusal = 'invalid_url' | 'protocol_not_allowed' | 'host_not_allowed';

type ExternalOpeningDecision =
  | { readonly isAllowed: true; readonly address: string }
  | { readonly isAllowed: false; readonly refusal: ExternalOpeningRefusal };

/** An allowed host stands for itself and for every host below it. */
export function decideExternalOpening(
  value: unknown,
  allowedHosts: readonly string[],
): ExternalOpeningDecision {
  const address = addressOf(value);
  if (!address) return { isAllowed: false, refusal: 'invalid_url' };
  if (address.protocol !== 'https:') return { isAllowed: false, refusal: 'protocol_not_allowed' };
  return allowedHosts.some(
    (host) => address.hostname === host || address.hostname.endsWith(`.${host}`),
  )
    ? { isAllowed: true, address: address.href }
    : { isAllowed: false, refusal: 'host_not_allowed' };
}

/**
 * The address that the system's browser opens for a link to a new window, or null. The system also
 * opens files and programs by address, so that nothing but https may reach it.
 */
export function decideNewWindowOpening(value: unknown): string | null {
  const address = addressOf(value);
  return address?.protocol === 'https:' ? address.href : null;
}

/**
 * The address that an image is fetched from, or null. An origin that Selvio is itself set up with is
 * taken without https too, so that it can run on one machine.
 */
export function decideImageFetching(
  value: unknown,
  configuredOrigins: readonly string[],
): string | null {
  const address = addressOf(value);
  if (!address) return null;
  return address.protocol === 'https:' || configuredOrigins.includes(address.origin)
    ? address.href
    : null;
}

/** Selvio's own addresses and the marketplaces', as origins. */
export function configuredOriginsOf(
  selvioAddresses: readonly string[],
  marketplaceOrigins: MarketplaceOrigins,
): string[] {
  const origins = selvioAddresses.flatMap((address) => originOf(address) ?? []);
  return [...new Set([...origins, ...Object.values(marketplaceOrigins)])];
}

/**
 * Origin and path: a query may hold a signature or a token. An address without a host may be the
 * content itself, as a photo's "data:" is.
 */
export function addressForLog(value: unknown): string {
  const address = addressOf(value);
  if (!address) return '?';
  const { protocol, host, pathname } = address;
  return host ? `${protocol}//${host}${pathname}` : protocol;
}

/** A text for the log, without the queries and the content of the addresses in it. */
export function textForLog(text: string): string {
  return text
    .replace(/\b(data:)[^\s"'<>]+/gi, '$1')
    .replace(/(:\/\/[^\s"'<>?#]*)(?:[?#][^\s"'<>]*)?/g, '$1');
}

function addressOf(value: unknown): URL | null {
  return typeof value === 'string' ? URL.parse(value) : null;
}
