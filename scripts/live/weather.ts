import { subscribe, unsubscribe } from 'node:diagnostics_channel';
import type { IncomingMessage, ServerResponse } from 'node:http';
import type { SeededRandom } from '#local/executorSimulation/seededRandom.ts';
import type { MarketplaceLogin } from '#local/marketplaces/marketplaceState.ts';
import type { Marketplaces } from '#local/marketplaces/marketplaces.ts';
import type { SelvioServer } from '#local/selvioServer/selvioServer.ts';

const REQUEST_BEGUN = 'http.server.request.start';
const CLOSED = {
  httpStatus: 503,
  headers: { 'content-type': 'text/html' },
  body: '<p>メンテナンス中です</p>',
};

/** What keeps requests from being answered as they should. */
export class Weather implements Disposable {
  isLineDown = false;
  /** The share of requests that go wrong in some way. */
  flakiness = 0;
  readonly limited = new Set<MarketplaceLogin>();
  readonly closed = new Set<MarketplaceLogin>();
  readonly #server: SelvioServer;

  constructor(marketplaces: Marketplaces, server: SelvioServer, random: SeededRandom) {
    this.#server = server;
    this.#troubleMarketplaces(marketplaces, random);
    server.switches.isAnswerLost = () => random.happens(this.flakiness / 2);
    subscribe(REQUEST_BEGUN, this.#dropRequestToServer);
  }

  get isFair(): boolean {
    return (
      !this.isLineDown &&
      this.flakiness === 0 &&
      !this.#server.switches.isUnderMaintenance &&
      this.limited.size + this.closed.size === 0
    );
  }

  clearUp(): void {
    this.isLineDown = false;
    this.flakiness = 0;
    this.#server.switches.isUnderMaintenance = false;
    this.limited.clear();
    this.closed.clear();
  }

  [Symbol.dispose](): void {
    unsubscribe(REQUEST_BEGUN, this.#dropRequestToServer);
  }

  #troubleMarketplaces({ state }: Marketplaces, random: SeededRandom): void {
    const usualTroubleOf = state.troubleOf.bind(state);
    state.troubleOf = (host, routeKey) => {
      const login = loginOfHost(host);
      if (this.closed.has(login)) return { kind: 'REFUSED', answer: CLOSED };
      if (this.limited.has(login)) return { kind: 'RATE_LIMITED' };
      if (!random.happens(this.flakiness)) return usualTroubleOf(host, routeKey);
      return random.pick([
        { kind: 'ANSWER_LOST' },
        { kind: 'ANSWER_LOST' },
        { kind: 'SLOW', milliseconds: 400 },
        { kind: 'REFUSED', answer: { httpStatus: 500, body: 'Internal Server Error' } },
      ] as const);
    };
    const beginAnswer = state.beginAnswer.bind(state);
    state.beginAnswer = (host, response) => {
      if (!this.isLineDown) return beginAnswer(host, response);
      hangUp(response);
      return true;
    };
  }

  readonly #dropRequestToServer = (message: unknown): void => {
    const { request, server } = message as BegunRequest; // Node.js says so
    const port = String(server.address()?.port);
    if (this.isLineDown && new URL(this.#server.address).port === port) request.socket.destroy();
  };
}

type BegunRequest = {
  readonly request: IncomingMessage;
  readonly server: { readonly address: () => { readonly port: number } | null };
};

function loginOfHost(host: string): MarketplaceLogin {
  const logins: readonly MarketplaceLogin[] = ['mercariShops', 'mercari', 'rakuma'];
  return logins.find((login) => host.startsWith(login)) ?? 'yahoo';
}

function hangUp(response: ServerResponse): void {
  // Only an answer over HTTP/2 has a stream, which Node.js's own type leaves out.
  const { stream } = response as unknown as { stream?: { session?: { destroy: () => void } } };
  if (stream?.session) stream.session.destroy();
  else response.socket?.destroy();
}
