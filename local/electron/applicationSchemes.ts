import { createServer, type IncomingMessage, type ServerResponse } from 'node:http';
import { buffer } from 'node:stream/consumers';
import type { CustomScheme } from 'electron';
import { listen } from '#local/listeningServer.ts';
import { chromiumSwitchesOfThisMachine } from '#local/onlyThisMachine.ts';

type Handler = (request: Request) => Response | Promise<Response>;

/**
 * Chromium learns no schemes at run time. So "selvio://application/…" is opened as
 * "http://application.selvio.localhost/…", a secure origin whose requests come to a server of ours.
 */
class LocalProtocol {
  #schemes: ReadonlySet<string> = new Set();
  #mayRegister = true;
  readonly #handlerByScheme = new Map<string, Handler>();

  /** Once only, since Electron keeps nothing but what its last call names. */
  registerSchemesAsPrivileged(schemes: readonly CustomScheme[]): void {
    if (!this.#mayRegister) {
      throw new Error('registerSchemesAsPrivileged is called once, before the app is ready');
    }
    this.#mayRegister = false;
    this.#schemes = new Set(schemes.map(({ scheme }) => scheme));
  }

  handle(scheme: string, handler: Handler): void {
    if (this.#handlerByScheme.has(scheme)) {
      throw new Error(`Failed to register protocol: ${scheme}`);
    }
    this.#handlerByScheme.set(scheme, handler);
  }

  /** Turns an address of the host, such as "selvio://application/…", into the one that Chromium opens. */
  addressForChromium(address: string): string {
    const scheme = address.split(':', 1)[0] ?? '';
    if (!this.#schemes.has(scheme)) return address;
    return address.replace(/^[^:]+:\/\/([^/?#]*)/, `http://$1.${scheme}.localhost`);
  }

  addressForHost(address: string): string {
    const [start, host, scheme] = /^http:\/\/([^/?#]*)\.([^./?#]+)\.localhost/.exec(address) ?? [];
    return start && scheme && this.#schemes.has(scheme)
      ? `${scheme}://${host}${address.slice(start.length)}`
      : address;
  }

  /** Gives the switches that lead Chromium to the server, and to nothing beyond this machine. */
  async serve(): Promise<readonly string[]> {
    this.#mayRegister = false;
    const server = createServer((request, response) => {
      this.#answer(request, response).catch((failure) => {
        console.error('[local-electron] A protocol handler failed.', failure);
        response.destroy();
      });
    });
    const port = await listen(server);
    server.unref();
    const rules = [...this.#schemes].map((scheme) => `MAP *.${scheme}.localhost 127.0.0.1:${port}`);
    return chromiumSwitchesOfThisMachine(rules);
  }

  async #answer(request: IncomingMessage, response: ServerResponse): Promise<void> {
    const { method = 'GET', headers } = request;
    const address = this.addressForHost(`http://${headers.host}${request.url}`);
    const handler = this.#handlerByScheme.get(address.split(':', 1)[0] ?? '');
    // Electron asks for no icon of the page, Chromium does.
    if (request.url === '/favicon.ico') return void response.writeHead(204).end();
    if (!handler) return void response.writeHead(404).end();
    const hasBody = method !== 'GET' && method !== 'HEAD';
    const answer = await handler(
      new Request(address, {
        method,
        headers: new Headers(Object.entries(headers).map(([name, text]) => [name, String(text)])),
        body: hasBody ? new Uint8Array(await buffer(request)) : null,
      }),
    );
    response.writeHead(answer.status, [...answer.headers].flat());
    response.end(new Uint8Array(await answer.arrayBuffer()));
  }
}

export const localProtocol = new LocalProtocol();
