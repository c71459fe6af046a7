import type { IncomingHttpHeaders } from 'node:http';

/** Keys are "METHOD /path/{slot}"; a slot stands for one segment. */
export type MarketplaceRoutes = Readonly<Record<string, MarketplaceAnswering>>;

export type MarketplaceAnswering = (
  request: MarketplaceRequest,
) => MarketplaceAnswer | Promise<MarketplaceAnswer>;

export type MarketplaceRequest = {
  readonly method: string;
  readonly address: URL;
  readonly headers: IncomingHttpHeaders;
  readonly cookies: Readonly<Record<string, string>>;
  readonly slots: Readonly<Record<string, string>>;
  readonly content: Buffer<ArrayBuffer>;
  readonly readJson: () => Promise<unknown>;
  /** Of a form with or without files. */
  readonly readForm: () => Promise<FormData>;
};

export type MarketplaceAnswer = {
  readonly httpStatus: number;
  readonly headers?: Readonly<Record<string, string | readonly string[]>>;
  readonly body?: string | Uint8Array;
};

/** What one host of a marketplace answers. */
export type MarketplaceSite = {
  readonly routes: MarketplaceRoutes;
  /** Asked before each route; an answer stands in its place. */
  readonly refuse?: (
    request: MarketplaceRequest,
  ) => MarketplaceAnswer | null | Promise<MarketplaceAnswer | null>;
  /** Whose pages may call this host and read its answers. */
  readonly callingOrigin?: string;
};

export function json(value: unknown, httpStatus = 200): MarketplaceAnswer {
  return {
    httpStatus,
    headers: { 'content-type': 'application/json; charset=utf-8' },
    body: JSON.stringify(value),
  };
}

export function page(title: string, content: string, httpStatus = 200): MarketplaceAnswer {
  return {
    httpStatus,
    headers: { 'content-type': 'text/html; charset=utf-8' },
    body: `<!doctype html><html lang="ja"><title>${title}</title>${content}</html>`,
  };
}

export function redirect(location: string, cookies: readonly string[] = []): MarketplaceAnswer {
  return { httpStatus: 302, headers: { location, 'set-cookie': cookies } };
}

/** The key of the route that is meant, with its slots. A route without slots goes first. */
export function findRoute(
  routes: MarketplaceRoutes,
  method: string,
  path: string,
): { readonly key: string; readonly slots: Readonly<Record<string, string>> } | null {
  const found = Object.keys(routes).flatMap((key) => {
    const match = patternOf(key).exec(`${method} ${path}`);
    return match ? [{ key, slots: { ...match.groups } }] : [];
  });
  return found.find(({ slots }) => Object.keys(slots).length === 0) ?? found[0] ?? null;
}

function patternOf(key: string): RegExp {
  const escaped = key.replace(/[.*+?^$()|[\]\\]/g, '\\$&');
  return new RegExp(`^${escaped.replace(/\{(\w+)\}/g, '(?<$1>[^/]+)')}$`);
}
