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
    const { body, cancellation, headers, method, url } = request;
    const isForm = body !== null && typeof body !== 'string';
    const timeLimit = AbortSignal.timeout(
      isForm ? this.#timeLimits.withFormMilliseconds : this.#timeLimits.milliseconds,
    );
    try {
      const response = await fetch(url, {
        method,
        headers,
        ...(isForm || method !== 'POST' || !canBodyBeReadOnlyOnce()
          ? { body: isForm ? formDataOf(body) : body }
          : { body: new Blob([body ?? '']).stream(), duplex: 'half' }),
        // The access token goes to the Selvio server alone.
        redirect: 'error',
        signal: cancellation ? AbortSignal.any([timeLimit, cancellation]) : timeLimit,
      });
      return { isReached: true, httpStatus: response.status, bodyText: await response.text() };
    } catch {
      return { isReached: false };
    }
  }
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
