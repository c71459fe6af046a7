import type { WindowRole } from '#shared/windowBridge/bridgeMembers.ts';

export const APPLICATION_PAGE_SCHEME = 'selvio';

const APPLICATION_PAGE_ADDRESS = `${APPLICATION_PAGE_SCHEME}://application/index.html`;

/** Both windows load the same page; the query tells the executor's. */
export function applicationPageAddressOf(role: WindowRole): string {
  return role === 'executor'
    ? `${APPLICATION_PAGE_ADDRESS}?window=executor`
    : APPLICATION_PAGE_ADDRESS;
}

export function isApplicationPageAddress(address: string): boolean {
  return address.split(/[?#]/, 1)[0] === APPLICATION_PAGE_ADDRESS;
}

/** A page may load itself again, and goes nowhere else. */
export function isReloadOfApplicationPage(role: WindowRole, address: string): boolean {
  return address.split('#', 1)[0] === applicationPageAddressOf(role);
}

type PageFile = {
  /** Below the folder of the page, with "/" between its parts. */
  readonly relativePath: string;
  readonly contentType: string;
};

/** The file that an address of the page's scheme stands for; null for one outside the page's folder. */
export function decidePageFile(address: string): PageFile | null {
  const { host, pathname } = URL.parse(address) ?? {};
  if (host !== 'application' || !pathname) return null;
  const parts = decodedPathOf(pathname)?.split('/').slice(1) ?? [];
  const extension = parts.at(-1)?.split('.').at(-1) ?? '';
  const contentType = Object.hasOwn(CONTENT_TYPE_BY_EXTENSION, extension)
    ? CONTENT_TYPE_BY_EXTENSION[extension]
    : undefined;
  const isInside = parts.every((part) => /^[\w@-][\w@.-]*$/.test(part));
  return contentType && isInside ? { relativePath: parts.join('/'), contentType } : null;
}

/** Browsers take this policy from a header only, not from the page. */
export const UNFRAMED_POLICY = "frame-ancestors 'none'";

export function contentPolicyOf(addresses: PolicyAddresses): string {
  return `${pageContentPolicyOf(addresses)}; ${UNFRAMED_POLICY}`;
}

type PolicyAddresses = {
  readonly apiBaseUrl: string | null;
  readonly configuredOrigins: readonly string[];
};

/**
 * What the page may load and reach. Scripts come from its own files only, among them the WebAssembly that
 * decodes HEIC photos; style attributes are set by the component libraries.
 */
export function pageContentPolicyOf(addresses: PolicyAddresses): string {
  const server = addresses.apiBaseUrl ? [new URL(addresses.apiBaseUrl).origin] : [];
  return Object.entries({
    'default-src': ["'none'"],
    'script-src': ["'self'", "'wasm-unsafe-eval'"],
    'style-src': ["'self'", "'unsafe-inline'"],
    'font-src': ["'self'"],
    'img-src': ["'self'", 'https:', 'data:', 'blob:', ...addresses.configuredOrigins],
    'connect-src': ["'self'", 'blob:', ...server],
    'worker-src': ["'self'"],
    'base-uri': ["'none'"],
    'form-action': ["'none'"],
  })
    .map(([name, sources]) => `${name} ${sources.join(' ')}`)
    .join('; ');
}

const CONTENT_TYPE_BY_EXTENSION: Readonly<Record<string, string>> = {
  html: 'text/html; charset=utf-8',
  js: 'text/javascript; charset=utf-8',
  css: 'text/css; charset=utf-8',
  json: 'application/json',
  svg: 'image/svg+xml',
  png: 'image/png',
  jpg: 'image/jpeg',
  webp: 'image/webp',
  ico: 'image/x-icon',
  woff: 'font/woff',
  woff2: 'font/woff2',
};

function decodedPathOf(pathname: string): string | null {
  try {
    return decodeURIComponent(pathname);
  } catch {
    return null;
  }
}
