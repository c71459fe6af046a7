import type { Cookie, CookiesSetDetails } from 'electron';
import { type MarketplaceOrigins, originOf } from '#shared/marketplaceOrigins.ts';

/** Mercari Shops shares a host with Mercari, so its login is kept apart from all others. */
export function cookieSessionNameOf(platformKey: string): string {
  return platformKey === 'MERCARI_SHOPS' ? 'persist:mercari-shops' : 'persist:marketplaces';
}

/** Yahoo! Flea Market and Yahoo! Auctions share a login: what ends one ends the other. */
export function platformKeysOfSameLogin(platformKey: string): readonly string[] {
  return YAHOO_PLATFORM_KEYS.includes(platformKey) ? YAHOO_PLATFORM_KEYS : [platformKey];
}

const YAHOO_PLATFORM_KEYS: readonly string[] = ['YAHOO', 'YAHOO_AUCTION'];

const COOKIE_REQUEST_TIME_LIMIT_MILLISECONDS = 20_000;

/**
 * Never more than the request asked for: the executor gives up soon after, and sends its next one. Photos take
 * long on a slow line, so a request that carries files gets all of that time.
 */
export function decideCookieRequestTimeLimit(request: {
  readonly hasFiles: boolean;
  readonly timeoutMs: number;
}): number {
  return request.hasFiles
    ? request.timeoutMs
    : Math.min(request.timeoutMs, COOKIE_REQUEST_TIME_LIMIT_MILLISECONDS);
}

const MAX_FOLLOWED_REDIRECTS = 5;
const REDIRECT_STATUSES: readonly number[] = [301, 302, 303, 307, 308];

export type SentRequest = {
  readonly method: string;
  readonly url: string;
  readonly headers: Readonly<Record<string, string>>;
  readonly body: Uint8Array | null;
};

/** The request that follows this answer, or null when the answer is the last one. */
export function decideRedirectStep(step: {
  readonly request: SentRequest;
  readonly httpStatus: number;
  readonly location: string | undefined;
  readonly shouldFollowRedirects: boolean;
  readonly followedRedirects: number;
}): SentRequest | null {
  const { request, location } = step;
  if (!step.shouldFollowRedirects || step.followedRedirects >= MAX_FOLLOWED_REDIRECTS) return null;
  if (!REDIRECT_STATUSES.includes(step.httpStatus) || !location) return null;
  const target = URL.parse(location, request.url);
  if (!target || !isWebAddress(target.href)) return null;
  const isSameOrigin = target.origin === new URL(request.url).origin;
  return {
    method: 'GET',
    url: target.href,
    headers: Object.fromEntries(
      Object.entries(request.headers).filter(([name]) => {
        const lowerCaseName = name.toLowerCase();
        return (
          !lowerCaseName.startsWith('content-') &&
          (isSameOrigin || !HEADERS_FOR_ONE_ORIGIN.includes(lowerCaseName))
        );
      }),
    ),
    body: null,
  };
}

const HEADERS_FOR_ONE_ORIGIN: readonly string[] = ['authorization', 'cookie', 'x-csrf-token'];

export function isWebAddress(address: string): boolean {
  return originOf(address) !== null;
}

/** The HTTP client frames the message itself; these would let a value change where it ends. */
const FRAMING_HEADERS: readonly string[] = [
  'connection',
  'content-length',
  'host',
  'keep-alive',
  'te',
  'trailer',
  'transfer-encoding',
  'upgrade',
];

export function isSendableHeader(name: string, value: unknown): value is string {
  return (
    /^[\w!#$%&'*+.^`|~-]+$/.test(name) &&
    !FRAMING_HEADERS.includes(name.toLowerCase()) &&
    typeof value === 'string' &&
    // Texts beyond ISO 8859-1 have no form in a header, line ends would begin another one.
    /^[\t\x20-\x7e\x80-\xff]*$/.test(value)
  );
}

type StoredCookie = {
  readonly name: string;
  readonly domain?: string | undefined;
  readonly path?: string | undefined;
  readonly secure?: boolean | undefined;
};

/** The cookies of the domains and of hosts below them; without any domain, all. */
export function cookiesToRemoveOf<Cookie extends StoredCookie>(
  cookies: readonly Cookie[],
  cookieDomains: readonly string[],
): readonly Cookie[] {
  if (cookieDomains.length === 0) return cookies;
  return cookies.filter(({ domain = '' }) => isOfDomains(domain, cookieDomains));
}

export function cookiesForAddressOf<Cookie extends StoredCookie>(
  cookies: readonly Cookie[],
  address: string,
): readonly Cookie[] {
  const { hostname } = new URL(address);
  return cookies.filter(({ domain = '' }) => isOfDomains(hostname, [domain]));
}

/** The marketplaces' sites whose pages lose what they stored; null stands for every site. */
export function originsToClearOf(
  marketplaceOrigins: MarketplaceOrigins,
  cookieDomains: readonly string[],
): readonly (string | null)[] {
  if (cookieDomains.length === 0) return [null];
  return Object.values(marketplaceOrigins).filter((origin) =>
    isOfDomains(new URL(origin).hostname, cookieDomains),
  );
}

function isOfDomains(host: string, domains: readonly string[]): boolean {
  return domains.some((domain) =>
    `.${withoutLeadingDot(host)}`.endsWith(`.${withoutLeadingDot(domain)}`),
  );
}

/** The address under which the cookie store finds the cookie. */
export function cookieAddressOf(cookie: StoredCookie): string {
  const host = withoutLeadingDot(cookie.domain ?? '');
  return `${cookie.secure ? 'https' : 'http'}://${host}${cookie.path ?? '/'}`;
}

/** What has the cookie store keep the same cookie again. */
export function cookieToSetOf({
  domain = '',
  hostOnly,
  ...cookie
}: Pick<Cookie, 'name'> & Partial<Cookie>): CookiesSetDetails {
  return {
    ...cookie,
    url: cookieAddressOf({ ...cookie, domain }),
    // With a domain, the cookie would go to the hosts below as well.
    ...(!hostOnly && { domain }),
  };
}

function withoutLeadingDot(domain: string): string {
  return domain.replace(/^\./, '').toLowerCase();
}
