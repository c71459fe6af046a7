import { type LoadFailure, loadFailureOf } from './loadFailure.ts';

/** Whether a page loads, and which of its documents are there. */
export class PageLoading {
  /** Chromium's own view of the page. */
  #isLoading = false;
  /** How many addresses the host opens just now. */
  #hostLoadCount = 0;
  #stop = Promise.withResolvers<void>();
  readonly #loadByDocument = new Map<string, PromiseWithResolvers<void>>();

  get isLoading(): boolean {
    return this.#isLoading || this.#hostLoadCount > 0;
  }

  get isOpenedByHost(): boolean {
    return this.#hostLoadCount > 0;
  }

  async untilStopped(): Promise<void> {
    while (this.isLoading) await this.#stop.promise;
  }

  /** Settles when the document that `navigate` begins has loaded; fails with a `LoadFailure`. */
  async load(
    url: string,
    navigate: () => Promise<{ readonly errorText?: string; readonly loaderId?: string }>,
  ): Promise<void> {
    this.#hostLoadCount += 1;
    try {
      const { errorText, loaderId } = await navigate();
      if (errorText) throw loadFailureOf(errorText, url);
      // Without a document of its own the address was another place on the same page.
      if (loaderId) await this.#loadOf(loaderId).promise;
    } catch (failure) {
      throw isLoadFailure(failure) ? failure : loadFailureOf('ERR_FAILED', url);
    } finally {
      this.#hostLoadCount -= 1;
      this.#tellStop();
    }
  }

  receiveStart(): void {
    this.#isLoading = true;
  }

  receiveStop(): void {
    this.#isLoading = false;
    this.#tellStop();
  }

  /** A new document ends the loading of those before it. */
  receiveDocument(loaderId: string, address: string): void {
    const overtaken = loadFailureOf('ERR_ABORTED', address);
    for (const [earlierId, load] of this.#loadByDocument) {
      if (earlierId !== loaderId) load.reject(overtaken);
    }
    if (this.#hostLoadCount === 0) this.#loadByDocument.clear();
  }

  receiveLoaded(loaderId: string): void {
    this.#loadOf(loaderId).resolve();
  }

  /** The page is gone. */
  end(address: string): void {
    const failure = loadFailureOf('ERR_FAILED', address);
    for (const load of this.#loadByDocument.values()) load.reject(failure);
    this.receiveStop();
  }

  /** Chromium may tell of a document's end before it answers that the document began. */
  #loadOf(loaderId: string): PromiseWithResolvers<void> {
    const load = this.#loadByDocument.get(loaderId) ?? Promise.withResolvers<void>();
    load.promise.catch(() => {}); // nobody may be waiting
    this.#loadByDocument.set(loaderId, load);
    return load;
  }

  #tellStop(): void {
    if (this.isLoading) return;
    this.#stop.resolve();
    this.#stop = Promise.withResolvers();
  }
}

function isLoadFailure(failure: unknown): failure is LoadFailure {
  return failure instanceof Error && 'errno' in failure;
}
