import {
  FetchHttpSending,
  type HttpReply,
  type HttpRequest,
  type HttpSending,
} from '#shared/serverClient/httpSending.ts';
import { windowBridge } from '#shared/windowBridge/windowBridge.ts';

/** Changes go through the host process, where there is one: they must not arrive twice. */
export class WindowHttpSending implements HttpSending {
  readonly #fetchSending = new FetchHttpSending();

  async sendHttpRequest(request: HttpRequest): Promise<HttpReply> {
    const { body, cancellation, headers, method, url } = request;
    const { selvioServerPost } = windowBridge();
    // A product from photos has an id of its own, under which the server makes it once.
    const isWithFiles = body !== null && typeof body !== 'string';
    if (!selvioServerPost || method !== 'POST' || isWithFiles) {
      return this.#fetchSending.sendHttpRequest(request);
    }
    if (cancellation?.aborted) return { isReached: false };
    return selvioServerPost({ url, headers, body }).catch(() => ({ isReached: false }));
  }
}
