import { EventEmitter } from 'node:events';
import { Readable } from 'node:stream';
import type { ClientRequestConstructorOptions } from 'electron';
import { cookieHeaderOf, receivedCookieOf } from './cookieRules.ts';
import { type LocalSession, localSession } from './localSessions.ts';

/** Chromium sets these itself. */
const RESERVED_HEADERS =
  /^(content-length|host|trailer|te|upgrade|cookie2|keep-alive|transfer-encoding)$/i;

const MAX_REDIRECTS = 20;

export const localNet = {
  request: (options: string | ClientRequestConstructorOptions): LocalClientRequest =>
    new LocalClientRequest(typeof options === 'string' ? { url: options } : options),
};

class LocalClientRequest extends EventEmitter {
  chunkedEncoding = false;
  readonly #options: ClientRequestConstructorOptions;
  readonly #session: LocalSession;
  readonly #headers = new Headers();
  readonly #chunks: Buffer[] = [];
  readonly #cancellation = new AbortController();
  #isRedirectFollowed = false;
  #isEnded = false;

  constructor(options: ClientRequestConstructorOptions) {
    super();
    if (!/^https?:$/.test(URL.parse(options.url ?? '')?.protocol ?? '')) {
      throw new Error('ClientRequest only supports http: and https: protocols');
    }
    const { session, partition } = options;
    this.#options = options;
    this.#session = partition
      ? localSession.fromPartition(partition)
      : ((session as LocalSession | undefined) ?? localSession.defaultSession); // every session is made there
    for (const [name, value] of Object.entries(options.headers ?? {})) {
      this.setHeader(name, String(value));
    }
  }

  setHeader(name: string, value: string): void {
    this.#headers.set(name, value);
  }

  write(chunk: string | Buffer, encoding?: BufferEncoding): void {
    if (this.#isEnded) throw new Error('write after end');
    this.#chunks.push(typeof chunk === 'string' ? Buffer.from(chunk, encoding) : chunk);
  }

  end(chunk?: string | Buffer): this {
    if (chunk !== undefined) this.write(chunk);
    this.#isEnded = true;
    this.#send().catch((failure) => {
      if (!this.#cancellation.signal.aborted) this.emit('error', networkErrorOf(failure));
      this.emit('close');
    });
    return this;
  }

  abort(): void {
    if (this.#cancellation.signal.aborted) return;
    this.#cancellation.abort();
    this.emit('abort');
  }

  /** Counts only while the event "redirect" is told. */
  followRedirect(): void {
    this.#isRedirectFollowed = true;
  }

  async #send(): Promise<void> {
    const { url = '', redirect = 'follow', method = 'GET', referrerPolicy } = this.#options;
    if ([...this.#headers.keys()].some((name) => RESERVED_HEADERS.test(name))) {
      throw new Error('net::ERR_INVALID_ARGUMENT');
    }
    const referrer = URL.parse(this.#headers.get('referer') ?? '');
    if (referrer && referrerPolicy !== 'unsafe-url' && !isReferrerAllowed(referrer, new URL(url))) {
      throw new Error('net::ERR_BLOCKED_BY_CLIENT');
    }
    let request = { url, method, hasBody: this.#chunks.length > 0 };
    for (let redirects = 0; redirects <= MAX_REDIRECTS; redirects += 1) {
      const response = await this.#exchange(request);
      const next = redirectOf(request, response);
      if (!next) return this.#receive(response);
      await response.body?.cancel();
      if (redirect === 'error') {
        throw new Error("Attempted to redirect, but redirect policy was 'error'");
      }
      this.#isRedirectFollowed = redirect === 'follow';
      const headers = Object.fromEntries(
        Object.entries(headersOf(response)).map(([name, value]) => [name, [value].flat()]),
      );
      this.emit('redirect', response.status, next.method, next.url, headers);
      if (this.#cancellation.signal.aborted) throw new Error('aborted');
      if (!this.#isRedirectFollowed) throw new Error('Redirect was cancelled');
      request = next;
    }
    throw new Error('net::ERR_TOO_MANY_REDIRECTS');
  }

  async #exchange(request: SentRequest): Promise<Response> {
    const { credentials, useSessionCookies } = this.#options;
    const hasCookies = credentials === 'include' || useSessionCookies === true;
    const address = new URL(request.url);
    const headers = new Headers(this.#headers);
    const { cookies } = this.#session;
    if (hasCookies) {
      const cookieHeader = cookieHeaderOf(await cookies.all(), address);
      if (cookieHeader) headers.set('cookie', cookieHeader);
    }
    const send = () => {
      const body = request.hasBody ? new Blob(this.#chunks as BlobPart[]) : null; // none is of shared memory
      const sending = {
        method: request.method,
        headers,
        body: this.chunkedEncoding && body ? body.stream() : body,
        duplex: 'half',
        redirect: 'manual',
        signal: this.#cancellation.signal,
      } as const;
      return fetch(address, sending);
    };
    // Sent once more when the connection drops, as Chromium does it, unless the body can't be read again.
    const response = await send().catch((failure) => {
      if (this.chunkedEncoding || !isDroppedConnection(failure)) throw failure;
      return send();
    });
    if (hasCookies) {
      const received = response.headers
        .getSetCookie()
        .map((header) => receivedCookieOf(header, address))
        .filter((cookie) => cookie !== null);
      // One by one: a cookie that Chromium refuses must not take the others along.
      await Promise.allSettled(received.map((cookie) => cookies.put([cookie])));
    }
    return response;
  }

  #receive(response: Response): void {
    const body = response.body ? Readable.fromWeb(response.body as never) : Readable.from([]); // the same streams, typed twice
    const message = Object.assign(body, {
      statusCode: response.status,
      statusMessage: response.statusText,
      headers: headersOf(response),
    });
    this.#cancellation.signal.addEventListener('abort', () => message.emit('aborted'));
    message.on('close', () => this.emit('close'));
    this.emit('response', message);
  }
}

/** By "strict-origin-when-cross-origin", the policy of a request that names none. */
function isReferrerAllowed(referrer: URL, address: URL): boolean {
  if (referrer.protocol === 'https:' && address.protocol === 'http:') return false;
  return referrer.origin === address.origin || referrer.href === `${referrer.origin}/`;
}

type SentRequest = { readonly url: string; readonly method: string; readonly hasBody: boolean };

/** Null when the answer leads nowhere else. */
function redirectOf(request: SentRequest, { status, headers }: Response): SentRequest | null {
  const url = URL.parse(headers.get('location') ?? '', request.url)?.href;
  if (![301, 302, 303, 307, 308].includes(status) || !headers.has('location') || !url) return null;
  const becomesGet = status === 303 || (status < 303 && request.method === 'POST');
  return becomesGet ? { url, method: 'GET', hasBody: false } : { ...request, url };
}

function headersOf({ headers }: Response): Record<string, string | string[]> {
  const setCookies = headers.getSetCookie();
  return {
    ...Object.fromEntries(headers),
    ...(setCookies.length > 0 ? { 'set-cookie': setCookies } : {}),
  };
}

function isDroppedConnection(failure: unknown): boolean {
  const { code }: { code?: unknown } = Object(networkErrorOf(failure));
  return code === 'UND_ERR_SOCKET' || code === 'ECONNRESET';
}

/** `fetch` keeps the reason one level deeper. */
function networkErrorOf(failure: unknown): Error {
  const reason = failure instanceof Error ? (failure.cause ?? failure) : failure;
  return reason instanceof Error ? reason : new Error(String(reason));
}
