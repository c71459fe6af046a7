import { EventEmitter, once } from 'node:events';
import type { LoadURLOptions, WebPreferences, WindowOpenHandlerResponse } from 'electron';
import type { CDPSession, Protocol } from 'puppeteer-core';
import { localProtocol } from './applicationSchemes.ts';
import { localChromium } from './chromium.ts';
import { clonedTextOf } from './clonedText.ts';
import { loadFailureOf } from './loadFailure.ts';
import { receivePageMessage } from './localChannels.ts';
import type { HostMessage } from './localPreload.ts';
import { type LocalSession, localSession } from './localSessions.ts';
import { openToOtherSites } from './openPage.ts';
import { PRELOAD_WORLD, readPagePreload } from './pagePreload.ts';
import { ownerByTargetId } from './pageTargets.ts';
import { preventableEvent } from './preventableEvent.ts';

type WindowOpenHandler = (details: {
  url: string;
  frameName: string;
  features: string;
  disposition: 'new-window';
  referrer: { url: string; policy: 'default' };
}) => WindowOpenHandlerResponse;

export type PageOpening = {
  readonly preferences: WebPreferences;
  readonly windowSize: Pick<
    Protocol.Target.CreateTargetRequest,
    'width' | 'height' | 'left' | 'top' | 'windowState'
  >;
  /** Of a window that another page opened. */
  readonly existingTargetId?: string | undefined;
  readonly adoptWindow: (targetId: string, response: WindowOpenHandlerResponse) => Promise<void>;
  readonly onTargetClosed: () => void;
};

let pageCount = 0;

/** A page of Chromium, as Electron's host process sees it. */
export class LocalWebContents extends EventEmitter {
  readonly id = ++pageCount;
  readonly session: LocalSession;
  readonly #opening: PageOpening;
  #page: Promise<CDPSession>;
  readonly #listening = Promise.withResolvers<void>();
  #targetId: string | null = null;
  #isDestroyed = false;
  #address = '';
  #httpStatus = -1;
  #isFailurePage = false;
  #preloadContextId: string | null = null;
  #isLoading = false;
  /** How many addresses the host itself opens just now. */
  #hostLoadCount = 0;
  /** The one of them whose request is still to come; no event can prevent it. */
  #addressOpenedByHost: string | null = null;
  readonly #loadByDocument = new Map<string, PromiseWithResolvers<void>>();
  #decideWindowOpening: WindowOpenHandler = () => ({ action: 'allow' });

  constructor(opening: PageOpening) {
    super();
    const { partition, session } = opening.preferences;
    this.#opening = opening;
    this.session = partition
      ? localSession.fromPartition(partition)
      : ((session as LocalSession | undefined) ?? localSession.defaultSession); // every session is made there
    this.#page = this.#open(opening.existingTargetId);
    this.#page.catch(() => {}); // closed before it was open; whoever waits hears of it
  }

  /**
   * Settles when no event of the page is missed any more. A new window's page answers only once it
   * may load.
   */
  get listening(): Promise<void> {
    return this.#listening.promise;
  }

  /** The page's own session of Chromium's protocol, for what has no part in Electron's interface. */
  get page(): Promise<CDPSession> {
    return this.#page;
  }

  isDestroyed(): boolean {
    return this.#isDestroyed;
  }

  getURL(): string {
    return this.#address;
  }

  isLoading(): boolean {
    return this.#isLoading || this.#hostLoadCount > 0;
  }

  setWindowOpenHandler(handler: WindowOpenHandler): void {
    this.#decideWindowOpening = handler;
  }

  /** Settles when the page has loaded. */
  async loadURL(url: string, { httpReferrer }: LoadURLOptions = {}): Promise<void> {
    const referrer = typeof httpReferrer === 'string' ? httpReferrer : httpReferrer?.url;
    const address = localProtocol.addressForChromium(url);
    await this.#load(url, async (page) => {
      this.#addressOpenedByHost = withoutFragment(address);
      return page.send('Page.navigate', { url: address, ...(referrer ? { referrer } : {}) });
    });
  }

  reload(): void {
    this.#living();
    void this.#page.then(async (page) => {
      this.#addressOpenedByHost = withoutFragment(localProtocol.addressForChromium(this.#address));
      await page.send('Page.reload');
    });
  }

  /** As in Electron, a script that throws at once loses its message, one that rejects keeps it. */
  async executeJavaScript(code: string, userGesture = false): Promise<unknown> {
    this.#living();
    while (this.isLoading()) await once(this, 'did-stop-loading');
    const { result, exceptionDetails } = await (await this.#page).send('Runtime.evaluate', {
      expression: code,
      awaitPromise: true,
      returnByValue: true,
      userGesture,
    });
    if (!exceptionDetails) return result.value;
    const { exception, text } = exceptionDetails;
    throw new Error(
      text.includes('in promise')
        ? (exception?.description?.replace(/^\w*Error: |\n {4}at .*/gs, '') ??
            String(exception?.value))
        : 'Script failed to execute, this normally means an error was thrown. Check the renderer console for the error.',
    );
  }

  send(channel: string, ...values: unknown[]): void {
    this.#living();
    this.#tellPreload({ kind: 'notice', channel, values });
  }

  destroy(): void {
    if (this.#isDestroyed) return;
    this.#isDestroyed = true;
    if (this.#targetId) ownerByTargetId.delete(this.#targetId);
    void this.#page.then(async () => {
      const browser = await localChromium.session;
      const targetId = this.#targetId;
      if (targetId) await browser.send('Target.closeTarget', { targetId }).catch(() => {});
    });
    this.#endLoading();
    this.emit('destroyed');
  }

  /** Gives the page a new target after Chromium's window was closed and the host keeps its own. */
  openAgain(): void {
    this.#page = this.#open();
    if (this.#address) this.loadURL(this.#address).catch(() => {});
  }

  async #open(existingTargetId?: string): Promise<CDPSession> {
    const { preferences, windowSize } = this.#opening;
    const browserContextId = await this.session.readyContextId();
    const browser = await localChromium.session;
    const targetId =
      existingTargetId ??
      (
        await browser.send('Target.createTarget', {
          url: 'about:blank',
          newWindow: true,
          browserContextId,
          ...windowSize,
        })
      ).targetId;
    this.#targetId = targetId;
    if (!this.#isDestroyed) this.#own(targetId);
    const page = await localChromium.attach(targetId);
    this.#listen(page, targetId);
    const preload = preferences.preload
      ? readPagePreload(preferences.preload, preferences.additionalArguments ?? [])
      : null;
    const settings = Promise.all([
      page.send('Page.enable'),
      // A new window's first document has come before the page tells of any.
      existingTargetId &&
        page
          .send('Page.getFrameTree')
          .then(({ frameTree }) => this.#receiveDocument(frameTree.frame)),
      page.send('Page.setLifecycleEventsEnabled', { enabled: true }),
      page.send('Runtime.enable'),
      // Otherwise a hidden page counts as one in the background, with slow timers.
      preferences.backgroundThrottling === false &&
        page.send('Emulation.setFocusEmulationEnabled', { enabled: true }),
      preferences.webSecurity === false && openToOtherSites(page),
      preload &&
        page.send('Runtime.addBinding', { name: 'tellHost', executionContextName: PRELOAD_WORLD }),
      preload && page.send('Page.addScriptToEvaluateOnNewDocument', { source: preload.pageScript }),
      preload &&
        page.send('Page.addScriptToEvaluateOnNewDocument', {
          source: preload.preloadScript,
          worldName: PRELOAD_WORLD,
        }),
    ]);
    this.#listening.resolve();
    await settings;
    return page;
  }

  #own(targetId: string): void {
    ownerByTargetId.set(targetId, {
      mayRequestDocument: (address, isRedirect) => this.#mayRequestDocument(address, isRedirect),
      receiveDocumentAnswer: (httpStatus, failureReason) => {
        this.#httpStatus = httpStatus ?? -1;
        if (failureReason && this.#hostLoadCount === 0) {
          this.#receiveFailure(loadFailureOf(failureReason, this.#address));
        }
      },
      mayOpenWindow: async (address, newTargetId) => {
        const response = this.#decideWindowOpening({
          url: localProtocol.addressForHost(address),
          frameName: '',
          features: '',
          disposition: 'new-window',
          referrer: { url: this.#address, policy: 'default' },
        });
        if (response.action === 'deny') return false;
        await this.#opening.adoptWindow(newTargetId, response);
        return true;
      },
      receiveCrash: (reason, exitCode) => {
        this.#endLoading();
        this.emit('render-process-gone', {}, { reason, exitCode });
      },
      receiveTargetClosed: () => {
        ownerByTargetId.delete(targetId);
        this.#opening.onTargetClosed();
      },
    });
  }

  #mayRequestDocument(chromiumAddress: string, isRedirect: boolean): boolean {
    if (!isRedirect && this.#addressOpenedByHost === withoutFragment(chromiumAddress)) {
      this.#addressOpenedByHost = null;
      return true;
    }
    const url = localProtocol.addressForHost(chromiumAddress);
    const event = preventableEvent({ url, isMainFrame: true, isSameDocument: false, frame: null });
    for (const name of isRedirect ? ['will-redirect'] : ['will-navigate', 'will-frame-navigate']) {
      this.emit(name, event, url, false, true);
    }
    return !event.defaultPrevented;
  }

  #listen(page: CDPSession, mainFrameId: string): void {
    page.on('Page.frameNavigated', ({ frame }) => {
      if (!frame.parentId) this.#receiveDocument(frame);
    });
    page.on('Page.navigatedWithinDocument', ({ frameId, url }) => {
      if (frameId !== mainFrameId) return;
      this.#address = localProtocol.addressForHost(url);
      this.emit('did-navigate-in-page', {}, this.#address, true);
    });
    page.on('Page.lifecycleEvent', ({ frameId, loaderId, name }) => {
      if (frameId !== mainFrameId || name !== 'load') return;
      this.#loadOf(loaderId).resolve();
      // The first, empty document is none that Electron tells of.
      if (this.#address && !this.#isFailurePage) this.emit('did-finish-load', {});
    });
    page.on('Page.frameStartedLoading', ({ frameId }) => {
      if (frameId === mainFrameId) this.#isLoading = true;
    });
    page.on('Page.frameStoppedLoading', ({ frameId }) => {
      if (frameId !== mainFrameId) return;
      this.#isLoading = false;
      if (!this.isLoading()) this.emit('did-stop-loading', {});
    });
    page.on('Runtime.executionContextCreated', ({ context }) => {
      const isPreload = context.name === PRELOAD_WORLD && context.auxData.frameId === mainFrameId;
      if (isPreload) this.#preloadContextId = context.uniqueId;
    });
    page.on('Runtime.bindingCalled', ({ name, payload }) => {
      if (name !== 'tellHost' || this.#isDestroyed) return;
      void receivePageMessage(payload, {
        sender: this,
        addressForHost: (address) => localProtocol.addressForHost(address),
        reply: (message) => this.#tellPreload(message),
      });
    });
  }

  #receiveDocument(frame: Protocol.Page.Frame): void {
    const failedAddress = frame.unreachableUrl;
    this.#address = localProtocol.addressForHost(failedAddress ?? frame.url);
    this.#isFailurePage = failedAddress !== undefined;
    const overtaken = loadFailureOf('ERR_ABORTED', this.#address);
    for (const [loaderId, load] of this.#loadByDocument) {
      if (loaderId !== frame.loaderId) load.reject(overtaken);
    }
    if (this.#hostLoadCount === 0) this.#loadByDocument.clear();
    if (!failedAddress) this.emit('did-navigate', {}, this.#address, this.#httpStatus, '');
  }

  async #load(
    url: string,
    navigate: (page: CDPSession) => Promise<Protocol.Page.NavigateResponse>,
  ): Promise<void> {
    this.#living();
    this.#hostLoadCount += 1;
    try {
      const { errorText, loaderId } = await navigate(await this.#page);
      if (errorText) throw loadFailureOf(errorText, url);
      if (loaderId) await this.#loadOf(loaderId).promise;
    } catch (failure) {
      const loadFailure =
        failure instanceof Error && 'errno' in failure ? failure : loadFailureOf('ERR_FAILED', url);
      this.#receiveFailure(loadFailure as ReturnType<typeof loadFailureOf>); // has its number
      throw loadFailure;
    } finally {
      this.#hostLoadCount -= 1;
      if (!this.isLoading()) this.emit('did-stop-loading', {});
    }
  }

  /** Chromium may tell of a document's end before it answers that the document began. */
  #loadOf(loaderId: string): PromiseWithResolvers<void> {
    const load = this.#loadByDocument.get(loaderId) ?? Promise.withResolvers<void>();
    load.promise.catch(() => {}); // nobody may be waiting
    this.#loadByDocument.set(loaderId, load);
    return load;
  }

  #receiveFailure({ errno, code, message }: ReturnType<typeof loadFailureOf>): void {
    if (!this.#isDestroyed) this.emit('did-fail-load', {}, errno, code, message, true);
  }

  #endLoading(): void {
    this.#isLoading = false;
    const failure = loadFailureOf('ERR_FAILED', this.#address);
    for (const load of this.#loadByDocument.values()) load.reject(failure);
    this.emit('did-stop-loading', {});
  }

  #tellPreload(message: HostMessage): void {
    const text = clonedTextOf(message);
    const uniqueContextId = this.#preloadContextId;
    if (uniqueContextId === null) return;
    const expression = `receiveFromHost(${JSON.stringify(text)})`;
    this.#page
      .then((page) => page.send('Runtime.evaluate', { expression, uniqueContextId }))
      .catch(() => {}); // the page may be gone, or another one by now
  }

  #living(): void {
    if (this.#isDestroyed) throw new TypeError('Object has been destroyed');
  }
}

function withoutFragment(address: string): string {
  return (URL.parse(address)?.href ?? address).split('#', 1)[0] ?? '';
}
