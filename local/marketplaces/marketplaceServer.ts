import type { IncomingMessage, Server, ServerResponse } from 'node:http';
import { buffer } from 'node:stream/consumers';
import { setTimeout as wait } from 'node:timers/promises';
import type { MarketplaceOrigins } from '#device/marketplaceOrigins.ts';
import { findRoute } from '#local/findRoute.ts';
import type {
  MarketplaceAnswer,
  MarketplaceRequest,
  MarketplaceSite,
} from './marketplaceRoutes.ts';
import type { MarketplaceState } from './marketplaceState.ts';

export function serveSite(
  server: Server,
  host: keyof MarketplaceOrigins,
  site: MarketplaceSite,
  state: MarketplaceState,
): void {
  server.on('request', (request, response) => {
    answerRequest(request, response, host, site, state).catch((failure: unknown) => {
      // Whoever hung up hears nothing any more.
      if (response.destroyed) return;
      console.error(`[marketplaces] ${host} ${request.method} ${request.url}`, failure);
      send(response, { httpStatus: 500 });
    });
  });
}

async function answerRequest(
  received: IncomingMessage,
  response: ServerResponse,
  host: keyof MarketplaceOrigins,
  site: MarketplaceSite,
  state: MarketplaceState,
): Promise<void> {
  const { method = 'GET', headers } = received;
  if (site.callingOrigin && headers.origin === site.callingOrigin) {
    response.setHeader('access-control-allow-origin', site.callingOrigin);
    response.setHeader('access-control-allow-credentials', 'true');
    response.setHeader('vary', 'origin');
    if (method === 'OPTIONS') return send(response, PREFLIGHT_ANSWER);
  }
  const address = new URL(received.url ?? '/', state.origins[host]);
  const route = findRoute(site.routes, method, address.pathname);
  state.receivedRequests.push(`${host} ${method} ${address.pathname}`);

  const trouble = state.troubleOf(host, route?.key ?? '');
  if (trouble?.kind === 'SILENT') return;
  if (trouble?.kind === 'ENDLESS') return void response.writeHead(200).write('...');
  if (trouble?.kind === 'RATE_LIMITED') return send(response, TOO_MANY_REQUESTS_ANSWER);
  if (trouble?.kind === 'REFUSED') return send(response, trouble.answer);
  if (trouble?.kind === 'SLOW') await wait(trouble.milliseconds);

  const request = await requestOf(received, address, route?.slots ?? {});
  const refusal = await site.refuse?.(request);
  send(response, refusal ?? (await route?.answer(request)) ?? { httpStatus: 404 });
}

const PREFLIGHT_ANSWER: MarketplaceAnswer = {
  httpStatus: 204,
  headers: {
    'access-control-allow-methods': 'GET, POST, PUT, DELETE',
    'access-control-allow-headers': 'accept, authorization, content-type, dpop, x-platform',
  },
};

const TOO_MANY_REQUESTS_ANSWER: MarketplaceAnswer = {
  httpStatus: 429,
  headers: { 'content-type': 'text/plain' },
  body: 'Too Many Requests',
};

async function requestOf(
  received: IncomingMessage,
  address: URL,
  slots: Readonly<Record<string, string>>,
): Promise<MarketplaceRequest> {
  const { method = 'GET', headers } = received;
  const content = await buffer(received);
  const readable = () =>
    new Response(content, { headers: { 'content-type': headers['content-type'] ?? '' } });
  return {
    method,
    address,
    headers,
    cookies: Object.fromEntries(
      (headers.cookie ?? '').split('; ').map((cookie) => {
        const [name = '', ...value] = cookie.split('=');
        return [name, value.join('=')];
      }),
    ),
    slots,
    content,
    readJson: () => readable().json(),
    readForm: () => readable().formData(),
  };
}

function send(response: ServerResponse, { httpStatus, headers, body }: MarketplaceAnswer): void {
  for (const [name, value] of Object.entries(headers ?? {})) response.setHeader(name, value);
  response.writeHead(httpStatus).end(body);
}
