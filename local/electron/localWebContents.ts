import { EventEmitter } from 'node:events';
import type { LoadURLOptions, WebPreferences, WindowOpenHandlerResponse } from 'electron';
import type { CDPSession, Protocol } from 'puppeteer-core';
import { localProtocol } from './applicationSchemes.ts';
import { localChromium } from './chromium.ts';
import { clonedTextOf } from './clonedText.ts';
import { type LoadFailure, loadFailureOf } from './loadFailure.ts';
import { receivePageMessage } from './localChannels.ts';
import type { HostMessage } from './localPreload.ts';
import { type LocalSession, localSession } from './localSessions.ts';
import { PageLoading } from './pageLoading.ts';
import { PRELOAD_WORLD } from './pagePreload.ts';
import { ownerByTargetId } from './pageTargets.ts';
import { preparePage } from './preparePage.ts';
import { preventableEvent } from './preventableEvent.ts';

type WindowOpenHandler = (details: {
  url: string;
  frameName: string;
  features: string;
  disposition: 'new-window';
  referrer: { url: string; policy: 'default' };
}) => WindowOpenHandlerResponse;

type PageOpening = {
  readonly preferences: WebPreferences;
  readonly windowSize: Pick<
    Protocol.Target.CreateTargetRequest,
    'width' | 'height' | 'left' | 'top' | 'windowState' | 'background'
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
  readonly #loading = new PageLoading();
  readonly #listening = Promise.withResolvers<void>();
  #page: Promise<CDPSession>;
  #targetId: string | null = null;
  #isDestroyed = false;
  /** Empty until there is a page. */
  #address = '';
  /** The latest answer to a document's request; another one may overtake it. */
  #answer: { readonly chromiumAddress: string; readonly httpStatus: number } | null = null;
  #isFailurePage = false;
  #preloadContextId: string | null = null;
  /** An address of the host's whose request is still to come; no event can prevent it. */
  #addressOpenedByHost: string | null = null;
  /** Whether the page's latest window has no address yet. Electron asks about it before it has one. */
  #isNewWindowEmpty = false;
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

  /** The page's session of Chromium's protocol, for what has no part in Electron's interface. */
  get page(): Promise<CDPSession> {
    return this.#page;
  }

  /**
   * Settles when no event of the page is missed any more. A new window's page answers only once it
   * may load, which is later.
   */
  get listening(): Promise<void> {
    return this.#listening.promise;
  }

  isDestroyed(): boolean {
    return this.#isDestroyed;
  }

  getURL(): string {
    return this.#address;
  }

  isLoading(): boolean {
    return this.#loading.isLoading;
  }

  /** Chromium can't be told from outside. */
  setAudioMuted(): void {}

  setWindowOpenHandler(handler: WindowOpenHandler): void {
    this.#decideWindowOpening = handler;
  }

  /** Settles when the page has loaded. */
  async loadURL(url: string, { httpReferrer }: LoadURLOptions = {}): Promise<void> {
    this.#living();
    const referrer = typeof httpReferrer === 'string' ? httpReferrer : httpReferrer?.url;
    try {
      await this.#loading.load(url, async () => {
        const page = await this.#page;
        const address = this.#expectRequestTo(url);
        return page.send('Page.navigate', { url: address, ...(referrer ? { referrer } : {}) });
      });
    } catch (failure) {
      this.#tellFailure(failure as LoadFailure, url); // nothing else is thrown there
      throw failure;
    }
  }

  reload(): void {
    this.#living();
    this.#page
      .then((page) => {
        this.#expectRequestTo(this.#address);
        return page.send('Page.reload');
      })
      .catch(() => {}); // the page may be gone meanwhile
  }

  async executeJavaScript(code: string, userGesture?: boolean): Promise<unknown> {
    this.#living();
    await this.#loading.untilStopped();
    return this.mainFrame.executeJavaScript(code, userGesture);
  }

  readonly mainFrame = {
    /**
     * Also while the page is loading. As in Electron, a script that throws at once loses its message, one
     * that rejects keeps it.
     */
    executeJavaScript: async (code: string, userGesture = false): Promise<unknown> => {
      const page = await this.#page;
      const { result, exceptionDetails } = await page.send('Runtime.evaluate', {
        expression: code,
        awaitPromise: true,
        returnByValue: true,
        userGesture,
      });
      if (exceptionDetails) throw scriptFailureOf(exceptionDetails);
      return result.value;
    },
  };

  send(channel: string, ...values: unknown[]): void {
    this.#living();
    this.#tellPreload({ kind: 'notice', channel, values });
  }

  destroy(): void {
    if (this.#isDestroyed) return;
    this.#isDestroyed = true;
    if (this.#targetId) ownerByTargetId.delete(this.#targetId);
    this.#page
      .then(async () => {
        const browser = await localChromium.session;
        await browser.send('Target.closeTarget', { targetId: this.#targetId ?? '' });
      })
      .catch(() => {}); // it may have closed by itself
    this.#loading.end(this.#address);
    this.emit('destroyed');
  }

  /** Gives the page a new target after Chromium's window was closed and the host keeps its own. */
  openAgain(): void {
    this.#page = this.#open();
    if (this.#address) this.loadURL(this.#address).catch(() => {});
  }

  async #open(existingTargetId?: string): Promise<CDPSession> {
    const browserContextId = await this.session.readyContextId();
    const browser = await localChromium.session;
    const targetId =
      existingTargetId ??
      (
        await browser.send('Target.createTarget', {
          url: 'about:blank',
          newWindow: true,
          browserContextId,
          ...this.#opening.windowSize,
        })
      ).targetId;
    this.#targetId = targetId;
    if (!this.#isDestroyed) this.#own(targetId);
    const page = await localChromium.attach(targetId);
    this.#listen(page, targetId);
    if (existingTargetId) {
      // Its first document comes before the page tells of any.
      page.send('Page.getFrameTree').then(
        ({ frameTree }) => this.#receiveDocument(frameTree.frame),
        () => {}, // the page may be gone meanwhile
      );
    }
    const preparation = Promise.all([
      preparePage(page, this.#opening.preferences),
      this.session.webRequest.watch(page),
    ]);
    this.#listening.resolve();
    await preparation;
    return page;
  }

  #own(targetId: string): void {
    ownerByTargetId.set(targetId, {
      mayRequestDocument: (address, isRedirect) => this.#mayRequestDocument(address, isRedirect),
      receiveDocumentAnswer: (chromiumAddress, httpStatus) => {
        this.#answer = { chromiumAddress, httpStatus };
      },
      receiveDocumentFailure: (chromiumAddress, reason) => {
        if (this.#loading.isOpenedByHost) return;
        const url = localProtocol.addressForHost(chromiumAddress);
        this.#tellFailure(loadFailureOf(reason, url), url);
      },
      mayOpenWindow: async (address, newTargetId) => {
        const response = this.#decideWindowOpening({
          url: this.#isNewWindowEmpty ? 'about:blank' : localProtocol.addressForHost(address),
          frameName: '',
          features: '',
          disposition: 'new-window',
          referrer: { url: this.#address, policy: 'default' },
        });
        if (response.action === 'deny') return false;
        await this.#opening.adoptWindow(newTargetId, response);
        return true;
      },
      receiveDownload: (downloadId) => {
        const event = preventableEvent({});
        this.session.emit('will-download', event, {}, this);
        if (event.defaultPrevented) this.session.cancelDownload(downloadId);
      },
      receiveCrash: (reason, exitCode) => {
        this.#loading.end(this.#address);
        this.emit('render-process-gone', {}, { reason, exitCode });
      },
      receiveTargetClosed: () => {
        ownerByTargetId.delete(targetId);
        this.#opening.onTargetClosed();
      },
    });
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
      this.#loading.receiveLoaded(loaderId);
      if (this.#address && !this.#isFailurePage) this.emit('did-finish-load', {});
    });
    page.on('Page.frameStartedLoading', ({ frameId }) => {
      if (frameId === mainFrameId) this.#loading.receiveStart();
    });
    page.on('Page.frameStoppedLoading', ({ frameId }) => {
      if (frameId !== mainFrameId) return;
      this.#loading.receiveStop();
      this.emit('did-stop-loading', {});
    });
    page.on('Page.frameResized', () => this.emit('-frame-resized'));
    page.on('Page.windowOpen', ({ url }) => {
      this.#isNewWindowEmpty = url === '' || url === 'about:blank';
    });
    page.on('Page.javascriptDialogOpening', ({ type }) => {
      const isLeaving = type === 'beforeunload';
      if (!isLeaving && !this.#opening.preferences.disableDialogs) return;
      page
        .send('Page.handleJavaScriptDialog', { accept: isLeaving && this.#mayLeaveAllTheSame() })
        .catch(() => {}); // the page may be gone meanwhile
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

  #mayLeaveAllTheSame(): boolean {
    const event = preventableEvent({});
    this.emit('will-prevent-unload', event);
    return event.defaultPrevented;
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

  #receiveDocument({ loaderId, unreachableUrl, url, urlFragment = '' }: Protocol.Page.Frame): void {
    this.#address = localProtocol.addressForHost(unreachableUrl ?? url + urlFragment);
    this.#isFailurePage = unreachableUrl !== undefined;
    this.#loading.receiveDocument(loaderId, this.#address);
    if (this.#isFailurePage) return;
    const isAnswered = this.#answer?.chromiumAddress === url;
    const httpStatus = (isAnswered && this.#answer?.httpStatus) || -1;
    this.emit('did-navigate', {}, this.#address, httpStatus, '');
  }

  /** Gives the address that Chromium knows it by. */
  #expectRequestTo(url: string): string {
    const address = localProtocol.addressForChromium(url);
    this.#addressOpenedByHost = withoutFragment(address);
    return address;
  }

  #tellFailure({ code, errno }: LoadFailure, url: string): void {
    if (!this.#isDestroyed) this.emit('did-fail-load', {}, errno, code, url, true);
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

function scriptFailureOf({ exception, text }: Protocol.Runtime.ExceptionDetails): Error {
  if (!text.includes('in promise')) {
    return new Error(
      'Script failed to execute, this normally means an error was thrown. Check the renderer console for the error.',
    );
  }
  const description = exception?.description?.replace(/^\w*Error: |\n {4}at .*/gs, '');
  return new Error(description ?? String(exception?.value));
}
