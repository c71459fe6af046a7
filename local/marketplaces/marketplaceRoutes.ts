import type { IncomingHttpHeaders } from 'node:http';
import type { MarketplaceOrigins } from '#shared/marketplaceOrigins.ts';

/** Keys are "METHOD /path/{slot}", see `findRoute`. */
export type MarketplaceRoutes = Readonly<Record<string, MarketplaceAnswering>>;

type MarketplaceAnswering = (
  request: MarketplaceRequest,
) => MarketplaceAnswer | Promise<MarketplaceAnswer>;

export type MarketplaceRequest = {
  readonly method: string;
  readonly address: URL;
  readonly headers: IncomingHttpHeaders;
  readonly cookies: Readonly<Record<string, string>>;
  readonly slots: Readonly<Record<string, string>>;
  readonly content: Buffer<ArrayBuffer>;
  /** What was listed later is in no list yet. */
  readonly listsShowUntil: Date;
  readonly readJson: () => Promise<unknown>;
  /** Reads a form with or without files. */
  readonly readForm: () => Promise<FormData>;
};

export type MarketplaceAnswer = {
  readonly httpStatus: number;
  readonly headers?: Readonly<Record<string, string | readonly string[]>>;
  readonly body?: string | Uint8Array;
};

/** What one host of a marketplace answers. A new endpoint is one more route. */
export type MarketplaceSite = {
  readonly routes: MarketplaceRoutes;
  /** What every request of the host needs; asked before the route, whose answer a refusal replaces. */
  readonly refuse?: (
    request: MarketplaceRequest,
  ) => MarketplaceAnswer | null | Promise<MarketplaceAnswer | null>;
  /** Whose pages may call this host and read its answers. */
  readonly callingOrigin?: string;
};

export type MarketplaceSites<Host extends keyof MarketplaceOrigins> = Readonly<
  Record<Host, MarketplaceSite>
>;

export function json(
  value: unknown,
  httpStatus = 200,
  headers: MarketplaceAnswer['headers'] = {},
): MarketplaceAnswer {
  return {
    httpStatus,
    headers: { 'content-type': 'application/json; charset=utf-8', ...headers },
    body: JSON.stringify(value),
  };
}

export function page(title: string, content: string, httpStatus = 200): MarketplaceAnswer {
  return {
    httpStatus,
    headers: { 'content-type': 'text/html; charset=utf-8' },
    body: `<!doctype html><html lang="ja"><title>${title}</title><style>${STYLE}</style>${content}</html>`,
  };
}

const STYLE = `
  body { max-width: 44rem; margin: 2rem auto; padding: 0 1rem; font: 1rem/1.7 system-ui, sans-serif; }
  button, input { padding: 0.4rem 0.8rem; font: inherit; }`;

export function redirect(location: string, cookies: readonly string[] = []): MarketplaceAnswer {
  return { httpStatus: 302, headers: { location, 'set-cookie': cookies } };
}

/** For text and attributes of a page. */
export function escaped(text: string): string {
  return text
    .replaceAll('&', '&amp;')
    .replaceAll('<', '&lt;')
    .replaceAll('>', '&gt;')
    .replaceAll('"', '&quot;');
}
