import { createServer, type IncomingMessage, type ServerResponse } from 'node:http';
import { buffer } from 'node:stream/consumers';
import { findRoute } from '#local/findRoute.ts';
import { closeServer, listen } from '#local/listeningServer.ts';
import { sessionRoutes } from './routes/sessionRoutes.ts';
import { notAccepted, type RouteAnswer, type RouteTable } from './routeTable.ts';
import { newSellerState, type SellerState } from './sellerState.ts';
import { isTokenValid } from './sellerTokens.ts';
import { newServerSwitches, type ServerSwitches } from './serverSwitches.ts';

const ROUTES: RouteTable = { ...sessionRoutes };

const PATHS_WITHOUT_LOGIN = ['api/server-contract/', 'api/token/', 'api/token/refresh/'];

export type SelvioServer = {
  /** Without a "/" at its end. */
  readonly address: string;
  readonly state: SellerState;
  readonly switches: ServerSwitches;
  /** "METHOD path/" of every request so far. */
  readonly receivedRequests: readonly string[];
  readonly close: () => Promise<void>;
};

/** A Selvio server for one seller, which keeps everything in memory. */
export async function startSelvioServer({
  host = '127.0.0.1',
  port = 0,
}: {
  readonly host?: string;
  readonly port?: number;
} = {}): Promise<SelvioServer> {
  const state = newSellerState();
  const switches = newServerSwitches();
  const receivedRequests: string[] = [];

  const server = createServer((request, response) => {
    if (request.method === 'OPTIONS') {
      sendAnswer(response, { httpStatus: 204, body: null });
      return;
    }
    const url = URL.parse(request.url ?? '', 'http://local') ?? new URL('http://local');
    const name = `${request.method} ${url.pathname.slice(1)}`;
    receivedRequests.push(name);
    answerOf(request, url, state, switches)
      .then(async (answer) => {
        await switches.beforeAnswer(name);
        sendAnswer(response, answer);
      })
      .catch((failure: unknown) => {
        // Whoever hung up hears nothing any more.
        if (response.destroyed) return;
        console.error(`[selvioServer] ${name}`, failure);
        sendAnswer(response, notAccepted(500, 'E-SERVER-500'));
      });
  });
  const openedPort = await listen(server, host, port);

  return {
    address: `http://${host}:${openedPort}`,
    state,
    switches,
    receivedRequests,
    close: () => closeServer(server),
  };
}

async function answerOf(
  request: IncomingMessage,
  url: URL,
  state: SellerState,
  switches: ServerSwitches,
): Promise<RouteAnswer> {
  const { headers, method = 'GET' } = request;
  const content = await buffer(request);
  if (switches.answersNonsense) {
    return { httpStatus: 200, body: '<p>Welcome</p>', headers: { 'content-type': 'text/html' } };
  }
  if (switches.isUnderMaintenance) return { httpStatus: 503, body: { code: 'maintenance' } };
  if (switches.updateRequired) return { httpStatus: 426, body: switches.updateRequired };

  const path = url.pathname.slice(1);
  const route = findRoute(ROUTES, method, path);
  if (!route) return notAccepted(404, 'E-SERVER-404');
  const accessToken = /^Bearer (.+)$/.exec(headers.authorization ?? '')?.[1] ?? '';
  if (!PATHS_WITHOUT_LOGIN.includes(path) && !isTokenValid('access', accessToken)) {
    return notAccepted(401, 'E-AUTH-003');
  }
  const sent = await sentContentOf(headers['content-type'] ?? '', content);
  if (!sent) return notAccepted(400, 'E-SERVER-400');
  const { slots } = route;
  return route.answer({ slots, query: url.searchParams, headers, ...sent, state, switches });
}

/** Null when the content is not what its type says. */
async function sentContentOf(
  contentType: string,
  content: Buffer<ArrayBuffer>,
): Promise<{ readonly body: Readonly<Record<string, unknown>>; readonly form: FormData } | null> {
  const sent = new Response(content, { headers: { 'content-type': contentType } });
  try {
    if (contentType.startsWith('multipart/')) return { body: {}, form: await sent.formData() };
    const body: unknown = content.length > 0 ? await sent.json() : {};
    const isObject = typeof body === 'object' && body !== null && !Array.isArray(body);
    return isObject ? { body: { ...body }, form: new FormData() } : null;
  } catch {
    return null;
  }
}

/** The windows' page has an origin of its own, so it is a stranger to every server. */
const ANY_ORIGIN_HEADERS = {
  'access-control-allow-origin': '*',
  'access-control-allow-methods': 'GET, POST',
  'access-control-allow-headers': 'authorization, content-type, if-none-match, x-selvio-version',
  'access-control-expose-headers': 'etag',
  'access-control-max-age': '600',
};

function sendAnswer(response: ServerResponse, { body, headers, httpStatus }: RouteAnswer): void {
  const bodyText = typeof body === 'string' ? body : JSON.stringify(body);
  response
    .writeHead(httpStatus, {
      ...ANY_ORIGIN_HEADERS,
      'content-type': 'application/json',
      ...headers,
    })
    .end([204, 304].includes(httpStatus) ? undefined : bodyText);
}
