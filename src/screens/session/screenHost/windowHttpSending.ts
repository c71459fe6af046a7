import {
  encodedRequestOf,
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
    const { cancellation, method, url } = request;
    const { selvioServerPost } = windowBridge();
    if (!selvioServerPost || method !== 'POST') return this.#fetchSending.sendHttpRequest(request);
    try {
      const encoded = await encodedRequestOf(request);
      return cancellation?.aborted
        ? { isReached: false }
        : await selvioServerPost({ url, ...encoded });
    } catch {
      return { isReached: false };
    }
  }
}
