import type { CDPSession, Protocol } from 'puppeteer-core';
import { localChromium } from './chromium.ts';

/** What a page decides and hears about its own target. */
type TargetOwner = {
  readonly mayRequestDocument: (address: string, isRedirect: boolean) => boolean;
  readonly receiveDocumentAnswer: (address: string, httpStatus: number) => void;
  readonly receiveDocumentFailure: (address: string, reason: string) => void;
  /** Settles when the new target may load its page, or must go. */
  readonly mayOpenWindow: (address: string, targetId: string) => Promise<boolean>;
  readonly receiveDownload: (downloadId: string) => void;
  readonly receiveCrash: (reason: string, exitCode: number) => void;
  /** The seller closed Chromium's window, or the page closed itself. */
  readonly receiveTargetClosed: () => void;
};

export const ownerByTargetId = new Map<string, TargetOwner>();

void localChromium.session.then(watchTargets);

/**
 * Documents are held at the browser itself: only there also the first one of a new window waits, so
 * that a denied window sends nothing.
 */
async function watchTargets(browser: CDPSession): Promise<void> {
  browser.on('Fetch.requestPaused', (paused) => void passDocument(browser, paused));
  browser.on('Browser.downloadWillBegin', ({ frameId, guid }) =>
    ownerByTargetId.get(frameId)?.receiveDownload(guid),
  );
  browser.on('Target.targetCrashed', ({ targetId, status, errorCode }) =>
    ownerByTargetId.get(targetId)?.receiveCrash(status, errorCode),
  );
  browser.on('Target.targetDestroyed', ({ targetId }) =>
    ownerByTargetId.get(targetId)?.receiveTargetClosed(),
  );
  await Promise.all([
    browser.send('Target.setDiscoverTargets', { discover: true }),
    browser.send('Fetch.enable', {
      patterns: [
        { resourceType: 'Document', requestStage: 'Request' },
        { resourceType: 'Document', requestStage: 'Response' },
      ],
    }),
  ]);
}

async function passDocument(
  browser: CDPSession,
  paused: Protocol.Fetch.RequestPausedEvent,
): Promise<void> {
  const { requestId } = paused;
  const isAllowed = await mayGoOn(browser, paused);
  await (isAllowed
    ? browser.send('Fetch.continueRequest', { requestId })
    : browser.send('Fetch.failRequest', { requestId, errorReason: 'Aborted' })
  ).catch(() => {}); // the page may be gone meanwhile
}

async function mayGoOn(
  browser: CDPSession,
  { frameId, request, ...paused }: Protocol.Fetch.RequestPausedEvent,
): Promise<boolean> {
  const { responseStatusCode, responseErrorReason, redirectedRequestId } = paused;
  const owner = ownerByTargetId.get(frameId);
  if (responseErrorReason !== undefined) {
    owner?.receiveDocumentFailure(request.url, responseErrorReason);
    return true;
  }
  if (responseStatusCode !== undefined) {
    owner?.receiveDocumentAnswer(request.url, responseStatusCode);
    return true;
  }
  if (owner) return owner.mayRequestDocument(request.url, redirectedRequestId !== undefined);

  // A frame within a page has no target, or one that nobody opened.
  const { targetInfo } = await browser
    .send('Target.getTargetInfo', { targetId: frameId })
    .catch(() => ({ targetInfo: null }));
  const opener = ownerByTargetId.get(targetInfo?.openerId ?? '');
  if (targetInfo?.type !== 'page' || !opener) return true;
  const isAllowed = await opener.mayOpenWindow(request.url, frameId);
  if (!isAllowed) await browser.send('Target.closeTarget', { targetId: frameId }).catch(() => {});
  return isAllowed;
}
