import type { IncomingMessage, Server, ServerResponse } from 'node:http';
import type { Http2ServerRequest } from 'node:http2';
import { buffer } from 'node:stream/consumers';
import { setTimeout as wait } from 'node:timers/promises';
import { findRoute } from '#local/findRoute.ts';
import type { MarketplaceOrigins } from '#shared/marketplaceOrigins.ts';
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
  // A browser asks for it by itself, whenever it likes.
  if (address.pathname === '/favicon.ico') return send(response, { httpStatus: 404 });
  const route = findRoute(site.routes, method, address.pathname);
  state.receivedRequests.push(`${host} ${method} ${address.pathname}`);
  // A browser loads a page with as many requests as it likes; a program has to wait for each answer.
  const isOfProgram = (headers['sec-fetch-dest'] ?? 'empty') === 'empty';
  const isCounted = isOfProgram && !PHOTO_ROUTE.test(route?.key ?? '');
  if (isCounted && !state.beginAnswer(host, response)) {
    return send(response, tooManyRequests('an earlier one still waits for its answer'));
  }

  const trouble = state.troubleOf(host, route?.key ?? '');
  if (trouble?.kind === 'SILENT') return;
  if (trouble?.kind === 'ENDLESS') return void response.writeHead(200).write('...');
  if (trouble?.kind === 'RATE_LIMITED') return send(response, tooManyRequests('as a test asked'));
  if (trouble?.kind === 'REFUSED') return send(response, trouble.answer);
  await wait(trouble?.kind === 'SLOW' ? trouble.milliseconds : USUAL_ANSWER_MILLISECONDS);

  const lagMilliseconds = trouble?.kind === 'LIST_LAGS' ? trouble.milliseconds : 0;
  const request: MarketplaceRequest = {
    ...(await requestOf(received, address, route?.slots ?? {})),
    listsShowUntil: new Date(state.now().getTime() - lagMilliseconds),
  };
  if (trouble?.kind === 'MEANWHILE') trouble.deed();
  const refusal = await site.refuse?.(request);
  const answer = refusal ?? (await route?.answer(request)) ?? { httpStatus: 404 };
  if (trouble?.kind === 'ANSWER_LOST') return hangUp(received);
  send(response, trouble?.kind === 'CHANGED' ? trouble.change(answer) : answer);
}

/** Real marketplaces have their photos on hosts that know no seller, and give them to anybody. */
const PHOTO_ROUTE = /^GET \/(assets|images|img|photos|thumb)\//;

const PREFLIGHT_ANSWER: MarketplaceAnswer = {
  httpStatus: 204,
  headers: {
    'access-control-allow-methods': 'GET, POST, PUT, DELETE',
    'access-control-allow-headers': 'accept, authorization, content-type, dpop, x-platform',
  },
};

/** Long enough for requests that don't wait for each other to meet. */
const USUAL_ANSWER_MILLISECONDS = 5;

function tooManyRequests(reason: string): MarketplaceAnswer {
  return {
    httpStatus: 429,
    headers: { 'content-type': 'text/plain' },
    body: `Too Many Requests: ${reason}`,
  };
}

async function requestOf(
  received: IncomingMessage,
  address: URL,
  slots: Readonly<Record<string, string>>,
): Promise<Omit<MarketplaceRequest, 'listsShowUntil'>> {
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
    readJson: async () => {
      const contentType = headers['content-type'] ?? '';
      if (!/^application\/json\b/.test(contentType)) throw new Error(`"${contentType}" is no JSON`);
      return readable().json();
    },
    readForm: () => readable().formData(),
  };
}

/** An HTTP/2 request calls something else its socket: its own part of the connection. */
function hangUp(received: IncomingMessage | Http2ServerRequest): void {
  if ('stream' in received) received.stream.session?.destroy();
  else received.socket.destroy();
}

function send(response: ServerResponse, { httpStatus, headers, body }: MarketplaceAnswer): void {
  for (const [name, value] of Object.entries(headers ?? {})) response.setHeader(name, value);
  response.writeHead(httpStatus).end(body);
}
