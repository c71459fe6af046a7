import { isIP } from 'node:net';
import type { Cookie, CookiesSetDetails } from 'electron';
import type { Protocol } from 'puppeteer-core';

const SAME_SITE_BY_CHROMIUM_NAME = {
  None: 'no_restriction',
  Lax: 'lax',
  Strict: 'strict',
} as const;

export function cookieOf(cookie: Protocol.Network.Cookie): Cookie {
  const { name, value, domain, path, secure, httpOnly, session, expires, sameSite } = cookie;
  return {
    name,
    value,
    domain,
    hostOnly: !domain.startsWith('.'),
    path,
    secure,
    httpOnly,
    session,
    ...(session ? {} : { expirationDate: expires }),
    sameSite: sameSite ? SAME_SITE_BY_CHROMIUM_NAME[sameSite] : 'unspecified',
  };
}

export function cookieParametersOf(details: CookiesSetDetails): Protocol.Network.CookieParam {
  const { url, name = '', value = '', domain, path, secure, httpOnly, expirationDate } = details;
  const sameSite = (['None', 'Lax', 'Strict'] as const).find(
    (one) => SAME_SITE_BY_CHROMIUM_NAME[one] === details.sameSite,
  );
  return { url, name, value, domain, path, secure, httpOnly, sameSite, expires: expirationDate };
}

/** Whether a request to the address carries the cookie. */
export function isCookieFor(
  { domain, path, secure }: Protocol.Network.Cookie,
  { protocol, hostname, pathname }: URL,
): boolean {
  const isHost = domain.startsWith('.') ? `.${hostname}`.endsWith(domain) : hostname === domain;
  const isBelowPath = `${pathname}/`.startsWith(path.endsWith('/') ? path : `${path}/`);
  return isHost && isBelowPath && (!secure || protocol === 'https:' || isLoopback(hostname));
}

export function cookieHeaderOf(cookies: readonly Protocol.Network.Cookie[], address: URL): string {
  return cookies
    .filter((cookie) => isCookieFor(cookie, address))
    .sort((one, other) => other.path.length - one.path.length)
    .map(({ name, value }) => `${name}=${value}`)
    .join('; ');
}

/** Reads one "Set-Cookie" header. Null for a cookie that the address may not set. */
export function receivedCookieOf(
  header: string,
  address: URL,
): Protocol.Network.CookieParam | null {
  const [content = '', ...attributeTexts] = header.split(';');
  const attributes = new Map(
    attributeTexts.map((text) => {
      const [name = '', value = ''] = splitOnce(text);
      return [name.toLowerCase(), value];
    }),
  );
  const [name = '', value = ''] = content.includes('=') ? splitOnce(content) : ['', content.trim()];
  const domain = attributes.get('domain')?.replace(/^\./, '').toLowerCase();
  if (domain && !`.${address.hostname}`.endsWith(`.${domain}`)) return null;
  const path = attributes.get('path') ?? '';
  const sameSite = attributes.get('samesite')?.toLowerCase();
  return {
    url: address.href,
    name,
    value,
    ...(domain && !isIP(domain) ? { domain: `.${domain}` } : {}),
    path: path.startsWith('/') ? path : address.pathname.replace(/\/[^/]*$/, '') || '/',
    secure: attributes.has('secure'),
    httpOnly: attributes.has('httponly'),
    sameSite: (['None', 'Lax', 'Strict'] as const).find((one) => one.toLowerCase() === sameSite),
    expires: endOf(attributes),
  };
}

/** In seconds; nothing for a cookie that ends with the run. */
function endOf(attributes: ReadonlyMap<string, string>): number | undefined {
  const maximumAge = attributes.get('max-age');
  if (maximumAge && /^-?\d+$/.test(maximumAge)) {
    return Math.max(1, Date.now() / 1000 + Number(maximumAge));
  }
  const end = Date.parse(attributes.get('expires') ?? '');
  return Number.isNaN(end) ? undefined : Math.max(1, end / 1000);
}

function splitOnce(text: string): string[] {
  const [name = '', ...rest] = text.split('=');
  return [name.trim(), rest.join('=').trim()];
}

function isLoopback(hostname: string): boolean {
  return hostname === 'localhost' || hostname.endsWith('.localhost') || hostname.startsWith('127.');
}
