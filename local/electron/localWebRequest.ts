import type {
  HeadersReceivedResponse,
  OnBeforeRedirectListenerDetails,
  OnErrorOccurredListenerDetails,
  OnHeadersReceivedListenerDetails,
  WebRequestFilter,
} from 'electron';
import type { CDPSession, Protocol } from 'puppeteer-core';

type HeadersListener = (
  details: OnHeadersReceivedListenerDetails,
  answer: (response: HeadersReceivedResponse) => void,
) => void;

/**
 * What the scripts of a session's pages ask for. A page that was open before the first listener is
 * not heard.
 */
export class LocalWebRequest {
  #tellRedirect: ((details: OnBeforeRedirectListenerDetails) => void) | null = null;
  #tellFailure: ((details: OnErrorOccurredListenerDetails) => void) | null = null;
  #headers: { readonly filter: WebRequestFilter; readonly listener: HeadersListener } | null = null;

  onBeforeRedirect(listener: (details: OnBeforeRedirectListenerDetails) => void): void {
    this.#tellRedirect = listener;
  }

  onErrorOccurred(listener: (details: OnErrorOccurredListenerDetails) => void): void {
    this.#tellFailure = listener;
  }

  onHeadersReceived(filter: WebRequestFilter, listener: HeadersListener): void {
    this.#headers = { filter, listener };
  }

  async watch(page: CDPSession): Promise<void> {
    const watching: Promise<unknown>[] = [];
    if (this.#tellRedirect || this.#tellFailure) {
      this.#listen(page);
      watching.push(page.send('Network.enable', { maxTotalBufferSize: 0 }));
    }
    if (this.#headers) {
      page.on('Fetch.requestPaused', (paused) => {
        this.#passHeaders(page, paused).catch(() => {}); // the page may be gone meanwhile
      });
      const patterns = this.#headers.filter.urls.flatMap((urlPattern) =>
        (['XHR', 'Fetch'] as const).map((resourceType) => ({
          urlPattern,
          resourceType,
          requestStage: 'Response' as const,
        })),
      );
      watching.push(page.send('Fetch.enable', { patterns }));
    }
    await Promise.all(watching);
  }

  #listen(page: CDPSession): void {
    const requestById = new Map<string, Protocol.Network.Request>();
    page.on('Network.requestWillBeSent', ({ redirectResponse, request, requestId, type }) => {
      const earlier = requestById.get(requestId);
      if (earlier && redirectResponse) {
        this.#tellRedirect?.({
          ...detailsOf(earlier),
          ...statusOf(redirectResponse.status),
          redirectURL: request.url,
          fromCache: false,
        });
      }
      if (type === 'XHR' || type === 'Fetch') requestById.set(requestId, request);
    });
    page.on('Network.loadingFinished', ({ requestId }) => requestById.delete(requestId));
    page.on('Network.loadingFailed', ({ errorText, requestId }) => {
      const request = requestById.get(requestId);
      requestById.delete(requestId);
      if (request) {
        this.#tellFailure?.({ ...detailsOf(request), error: errorText, fromCache: false });
      }
    });
  }

  async #passHeaders(
    page: CDPSession,
    { request, requestId, ...received }: Protocol.Fetch.RequestPausedEvent,
  ): Promise<void> {
    const { responseHeaders = [], responseStatusCode } = received;
    if (!this.#headers || responseStatusCode === undefined) {
      await page.send('Fetch.continueRequest', { requestId });
      return;
    }
    const { promise, resolve } = Promise.withResolvers<HeadersReceivedResponse>();
    const textsByName = Map.groupBy(responseHeaders, ({ name }) => name);
    this.#headers.listener(
      {
        ...detailsOf(request),
        ...statusOf(responseStatusCode),
        responseHeaders: Object.fromEntries(
          [...textsByName].map(([name, headers]) => [name, headers.map(({ value }) => value)]),
        ),
      },
      resolve,
    );
    const { responseHeaders: changed, statusLine } = await promise;
    await page.send('Fetch.continueResponse', {
      requestId,
      responseCode: Number(statusLine?.split(' ')[1] ?? responseStatusCode),
      responseHeaders: changed
        ? Object.entries(changed).flatMap(([name, texts]) =>
            [texts].flat().map((value) => ({ name, value })),
          )
        : responseHeaders,
    });
  }
}

function detailsOf({ headers, method, url }: Protocol.Network.Request) {
  const referrer = headers.Referer ?? '';
  const initiatorOrigin = headers.Origin ?? URL.parse(referrer)?.origin;
  return {
    id: 0,
    url,
    method,
    resourceType: 'xhr',
    referrer,
    timestamp: Date.now(),
    ...(initiatorOrigin && { initiatorOrigin }),
  } as const;
}

function statusOf(statusCode: number) {
  return { statusCode, statusLine: `HTTP/1.1 ${statusCode}` };
}
