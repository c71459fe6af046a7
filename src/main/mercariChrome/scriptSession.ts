import type { CDPSession, Page, Protocol } from 'puppeteer-core';
import { receivePageRequestEnd } from '#main/platformSessions/pageRequestEnds.ts';
import type { PageRequestEnd } from '#shared/windowBridge/bridgeRecords.ts';

const sessionByPage = new WeakMap<Page, CDPSession>();

/**
 * Runs a script, and has told how its requests ended by the time that it answers. Only events of the same session
 * are sure to come before the answer: the library's own tell some redirects later, or not at all.
 */
export async function runScript(page: Page, expression: string): Promise<unknown> {
  const session = await sessionOf(page);
  const { exceptionDetails, result } = await session.send('Runtime.evaluate', {
    expression,
    awaitPromise: true,
    returnByValue: true,
    userGesture: true,
  });
  if (!exceptionDetails) return result.value;
  throw new Error(exceptionDetails.exception?.description ?? exceptionDetails.text);
}

async function sessionOf(page: Page): Promise<CDPSession> {
  const earlier = sessionByPage.get(page);
  if (earlier && !earlier.detached) return earlier;
  const session = await page.createCDPSession();
  tellRequestEnds(session);
  await session.send('Network.enable', { maxTotalBufferSize: 0 });
  sessionByPage.set(page, session);
  return session;
}

function tellRequestEnds(session: CDPSession): void {
  const requestById = new Map<string, Protocol.Network.Request>();
  const tellEnd = (requestId: string, end: PageRequestEnd) => {
    const request = requestById.get(requestId);
    if (request) receivePageRequestEnd(request, end);
  };
  session.on('Network.requestWillBeSent', ({ redirectResponse, request, requestId }) => {
    if (redirectResponse) tellEnd(requestId, { kind: 'REDIRECTED', address: request.url });
    requestById.set(requestId, request);
  });
  session.on('Network.loadingFailed', ({ errorText, requestId }) => {
    tellEnd(requestId, { kind: 'FAILED', reason: errorText });
    requestById.delete(requestId);
  });
  session.on('Network.loadingFinished', ({ requestId }) => requestById.delete(requestId));
}
