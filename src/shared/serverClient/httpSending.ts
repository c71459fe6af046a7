export type FormPart =
  | { readonly fieldName: string; readonly text: string }
  | { readonly fieldName: string; readonly file: Blob; readonly fileName: string };

export type HttpRequest = {
  readonly method: string;
  readonly url: string;
  readonly headers: Readonly<Record<string, string>>;
  readonly body: string | readonly FormPart[] | null;
  readonly cancellation?: AbortSignal | undefined;
};

export type HttpReply =
  | { readonly isReached: true; readonly httpStatus: number; readonly bodyText: string }
  | { readonly isReached: false };

export type HttpSending = {
  /** Never fails: without a whole answer it was not reached. */
  readonly sendHttpRequest: (request: HttpRequest) => Promise<HttpReply>;
};

export const HTTP_TIME_LIMITS = { milliseconds: 60_000, withFormMilliseconds: 300_000 };

export class FetchHttpSending implements HttpSending {
  readonly #timeLimits: typeof HTTP_TIME_LIMITS;

  constructor(timeLimits = HTTP_TIME_LIMITS) {
    this.#timeLimits = timeLimits;
  }

  async sendHttpRequest(request: HttpRequest): Promise<HttpReply> {
    const { cancellation, method, url } = request;
    try {
      const { body, headers } = await encodedRequestOf(request);
      const timeLimit = AbortSignal.timeout(
        body instanceof Uint8Array
          ? this.#timeLimits.withFormMilliseconds
          : this.#timeLimits.milliseconds,
      );
      const response = await fetch(url, {
        method,
        headers,
        ...(method === 'POST' && canBodyBeReadOnlyOnce()
          ? { body: new Blob([body ?? '']).stream(), duplex: 'half' }
          : { body }),
        // The access token goes to the Selvio server alone.
        redirect: 'error',
        cache: cacheUseOf(request),
        signal: cancellation ? AbortSignal.any([timeLimit, cancellation]) : timeLimit,
      });
      return { isReached: true, httpStatus: response.status, bodyText: await response.text() };
    } catch {
      return { isReached: false };
    }
  }
}

/**
 * The masters are large and the same for all sellers. No other answer may outlive a logout. Chromium
 * keeps answers to GET only. Told to keep nothing, it also forgets that the window may ask the server,
 * and each request would wait for two answers.
 */
function cacheUseOf({ method, url }: HttpRequest): RequestCache {
  return method === 'GET' && !url.includes('/api-auth/masters/') ? 'no-store' : 'default';
}

/** The form as bytes, with the content type that names its boundary. Other bodies stay as they are. */
export async function encodedRequestOf({ body, headers }: HttpRequest): Promise<{
  readonly headers: HttpRequest['headers'];
  readonly body: string | Uint8Array<ArrayBuffer> | null;
}> {
  if (body === null || typeof body === 'string') return { headers, body };
  const form = new Response(formDataOf(body));
  return {
    headers: { ...headers, 'Content-Type': form.headers.get('Content-Type') ?? '' },
    body: new Uint8Array(await form.arrayBuffer()),
  };
}

/**
 * When the connection drops before the answer, Chromium repeats a request by itself, and one more in
 * stock would become two more. It can't repeat a stream. Only HTTP/2 and later take one.
 */
function canBodyBeReadOnlyOnce(): boolean {
  const [page] = performance.getEntriesByType('navigation');
  const protocol = page && 'nextHopProtocol' in page ? String(page.nextHopProtocol) : '';
  return /^h[23]/.test(protocol) && 'duplex' in Request.prototype;
}

function formDataOf(parts: readonly FormPart[]): FormData {
  const formData = new FormData();
  for (const part of parts) {
    if ('file' in part) formData.append(part.fieldName, part.file, part.fileName);
    else formData.append(part.fieldName, part.text);
  }
  return formData;
}
