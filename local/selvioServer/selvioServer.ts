import { createServer, type IncomingMessage, type ServerResponse } from 'node:http';
import { buffer } from 'node:stream/consumers';
import { findRoute } from '#local/findRoute.ts';
import { closeServer, listen } from '#local/listeningServer.ts';
import { DevicesInUse } from './devicesInUse.ts';
import { PhotoFiles } from './photoFiles.ts';
import { receivedFieldsOf } from './receivedContent.ts';
import { notAccepted, Refusal, type RouteAnswer } from './routeAnswer.ts';
import { ROUTES } from './routes.ts';
import { type ServerState, serverStateRecord } from './sellerState.ts';
import { loginOfToken } from './sellerTokens.ts';
import { ServerMemory } from './serverMemory.ts';
import { newServerSwitches, type ServerSwitches } from './serverSwitches.ts';
import { webPageAnswerOf } from './webPages.ts';

export type SelvioServer = {
  /** Without a "/" at its end. */
  readonly address: string;
  /** As the last request has left it. To change it, see `change`. */
  readonly state: ServerState;
  /** Lets something happen that no request brings. */
  readonly change: <Result>(step: (state: ServerState) => Result) => Result;
  readonly switches: ServerSwitches;
  /** "METHOD path/" of every request so far. */
  readonly receivedRequests: readonly string[];
  readonly close: () => Promise<void>;
};

type SelvioServerSettings = {
  readonly host?: string;
  readonly port?: number;
  /** Keeps the state from one run to the next. Without one it is gone with the server. */
  readonly folder?: string | null;
  /** What the server knows at its first start. */
  readonly newState?: (photoFiles: PhotoFiles) => ServerState;
  /** The access tokens alone go by the machine's clock, as the windows do. */
  readonly now?: () => Date;
};

export async function startSelvioServer({
  host = '127.0.0.1',
  port = 0,
  folder = null,
  newState = () => serverStateRecord.parse({}),
  now = () => new Date(),
}: SelvioServerSettings = {}): Promise<SelvioServer> {
  const photoFiles = new PhotoFiles(folder);
  const memory = new ServerMemory(() => newState(photoFiles), folder);
  const switches = newServerSwitches();
  const devicesInUse = new DevicesInUse();
  const receivedRequests: string[] = [];

  const server = createServer((request, response) => {
    if (request.method === 'OPTIONS') {
      sendAnswer(response, { httpStatus: 204, body: null });
      return;
    }
    const url = URL.parse(request.url ?? '', 'http://local') ?? new URL('http://local');
    const name = `${request.method} ${url.pathname.slice(1)}`;
    receivedRequests.push(name);
    answerOf(request, url)
      .then(async (answer) => {
        await switches.beforeAnswer(name);
        if (switches.isAnswerLost(name)) response.destroy();
        else sendAnswer(response, answer);
      })
      .catch((failure: unknown) => {
        // Whoever hung up hears nothing any more.
        if (response.destroyed) return;
        console.error(`[selvioServer] ${name}`, failure);
        sendAnswer(response, notAccepted(500, 'E-SERVER-500').answer);
      });
  });
  const openedPort = await listen(server, host, port);
  const address = `http://${host}:${openedPort}`;

  async function answerOf(request: IncomingMessage, url: URL): Promise<RouteAnswer> {
    const { headers, method = 'GET' } = request;
    const content = await buffer(request);
    if (switches.answersNonsense) {
      return { httpStatus: 200, body: '<p>Welcome</p>', headers: { 'content-type': 'text/html' } };
    }
    const webPage = method === 'GET' ? webPageAnswerOf(url.pathname) : null;
    if (webPage) return webPage;
    // Plain files are answered also during a maintenance, which they are meant for.
    const isPlainFile = url.pathname.startsWith('/static/');
    if (switches.isUnderMaintenance && !isPlainFile) {
      return { httpStatus: 503, body: { code: 'maintenance' } };
    }
    if (switches.updateRequired) return { httpStatus: 426, body: switches.updateRequired };

    const found = findRoute(ROUTES, method, url.pathname.slice(1));
    if (!found) return notAccepted(404, 'E-SERVER-404').answer;
    const body = await receivedFieldsOf(headers['content-type'] ?? '', content);
    if (!body) return notAccepted(400, 'E-SERVER-400').answer;
    const accessToken = /^Bearer (.+)$/.exec(headers.authorization ?? '')?.[1] ?? '';
    const login = loginOfToken('access', accessToken);
    const at = now();
    const step = (state: ServerState) =>
      found.answer.answer({
        slots: found.slots,
        query: queryOf(url.searchParams),
        body,
        headers,
        state,
        seller: state.sellers.find(({ userId }) => userId === login?.userId) ?? null,
        photoFiles,
        now: at,
        switches,
        serverAddress: address,
        isOtherDeviceInUse: login !== null && devicesInUse.isOtherInUse(login, at),
      });
    const before = memory.state;
    try {
      const answer = method === 'GET' ? step(before) : memory.change(step);
      const hasChanged = memory.state !== before;
      if (login) devicesInUse.takeRequest(login, { ...found, hasChanged, at });
      return answer;
    } catch (failure) {
      if (!(failure instanceof Refusal)) throw failure;
      if (failure.answer.httpStatus === 400) console.error(`[selvioServer] ${failure.message}`);
      return failure.answer;
    }
  }

  return {
    address,
    get state() {
      return memory.state;
    },
    change: (step) => memory.change(step),
    switches,
    receivedRequests,
    close: () => closeServer(server),
  };
}

function queryOf(parameters: URLSearchParams): Record<string, string | string[]> {
  return Object.fromEntries(
    [...new Set(parameters.keys())].map((name) => {
      const values = parameters.getAll(name);
      return [name, values.length > 1 ? values : (values[0] ?? '')];
    }),
  );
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
  const isReady = typeof body === 'string' || body instanceof Uint8Array;
  // Before the first byte: an answer that is too long for a text still becomes a failure.
  const content = isReady ? body : JSON.stringify(body);
  response
    .writeHead(httpStatus, {
      ...ANY_ORIGIN_HEADERS,
      'content-type': 'application/json',
      ...headers,
    })
    .end([204, 304].includes(httpStatus) ? undefined : content);
}
