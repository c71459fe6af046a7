import { net, type Session } from 'electron';
import { failureTextOf } from './failureText.ts';

type HostHttpRequest = {
  readonly method: string;
  readonly url: string;
  readonly headers?: Readonly<Record<string, string>>;
  readonly body?: string | Uint8Array | null;
  /** The cookies that go along and are kept. Without it the request carries none. */
  readonly session?: Session;
  /** Without it, Chromium repeats the request when the connection drops before the answer. */
  readonly isSentOnce?: boolean;
  readonly timeoutMilliseconds: number;
};

type HostHttpAnswer =
  | {
      readonly isAnswered: true;
      readonly httpStatus: number;
      /** Names in lower case; several values of one name are joined by ", ". */
      readonly headers: Readonly<Record<string, string>>;
      readonly body: Buffer;
    }
  | {
      readonly isAnswered: false;
      readonly reason: 'TIMED_OUT' | 'CONNECTION_FAILED';
      readonly failureText: string;
    };

/** Never fails. A redirect is not followed: it comes back as the answer. */
export function sendHostHttpRequest(request: HostHttpRequest): Promise<HostHttpAnswer> {
  const { promise, resolve } = Promise.withResolvers<HostHttpAnswer>();
  const fail = (failure: unknown) =>
    resolve({
      isAnswered: false,
      reason: 'CONNECTION_FAILED',
      failureText: failureTextOf(failure),
    });
  try {
    const sending = net.request({
      method: request.method,
      url: request.url,
      redirect: 'manual',
      // What a marketplace says now, not what was kept of an earlier answer.
      cache: 'no-store',
      // By default, a request whose "referer" names a page of another host is not sent at all.
      referrerPolicy: 'unsafe-url',
      ...(request.session
        ? { session: request.session, credentials: 'include' }
        : { credentials: 'omit' }),
    });
    const timer = setTimeout(() => {
      resolve({ isAnswered: false, reason: 'TIMED_OUT', failureText: 'timeout' });
      sending.abort();
    }, request.timeoutMilliseconds);
    promise.finally(() => clearTimeout(timer));

    sending.on('redirect', (httpStatus, _method, _redirectUrl, headers) =>
      resolve({
        isAnswered: true,
        httpStatus,
        headers: headersOf(headers),
        body: Buffer.alloc(0),
      }),
    );
    sending.on('response', (response) => {
      const chunks: Buffer[] = [];
      response.on('data', (chunk) => chunks.push(chunk));
      response.on('end', () =>
        resolve({
          isAnswered: true,
          httpStatus: response.statusCode,
          headers: headersOf(response.headers),
          body: Buffer.concat(chunks),
        }),
      );
      response.on('aborted', () => fail('aborted'));
      response.on('error', fail);
    });
    sending.on('error', fail);

    for (const [name, value] of Object.entries(request.headers ?? {})) {
      sending.setHeader(name, value);
    }
    // Chromium can't repeat a body that comes in pieces. There has to be one, even if it is empty.
    if (request.isSentOnce) sending.chunkedEncoding = true;
    const body = request.body || (request.isSentOnce ? '' : null);
    if (body !== null) sending.write(typeof body === 'string' ? body : Buffer.from(body));
    sending.end();
  } catch (failure) {
    fail(failure);
  }
  return promise;
}

function headersOf(headers: Record<string, string | string[]>): Record<string, string> {
  return Object.fromEntries(
    Object.entries(headers).map(([name, value]) => [
      name.toLowerCase(),
      Array.isArray(value) ? value.join(', ') : value,
    ]),
  );
}
