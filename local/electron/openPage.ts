import type { CDPSession, Protocol } from 'puppeteer-core';

/** For `webSecurity: false`: the page's scripts may read what other sites answer. */
export async function openToOtherSites(page: CDPSession): Promise<void> {
  page.on('Fetch.requestPaused', (paused) => {
    // The page may be gone meanwhile.
    passOpened(page, paused).catch(() => {});
  });
  await page.send('Fetch.enable', {
    patterns: [
      { resourceType: 'XHR', requestStage: 'Request' },
      { resourceType: 'Fetch', requestStage: 'Request' },
      { resourceType: 'XHR', requestStage: 'Response' },
      { resourceType: 'Fetch', requestStage: 'Response' },
    ],
  });
}

async function passOpened(
  page: CDPSession,
  { requestId, request, ...answer }: Protocol.Fetch.RequestPausedEvent,
): Promise<void> {
  const headers = new Map(
    Object.entries(request.headers).map(([name, text]) => [name.toLowerCase(), text]),
  );
  const origin = headers.get('origin');
  const askedMethod = headers.get('access-control-request-method');
  if (origin && request.method === 'OPTIONS' && askedMethod) {
    const responseHeaders = openingHeadersOf(origin, {
      'access-control-allow-methods': askedMethod,
      'access-control-allow-headers': headers.get('access-control-request-headers') ?? '',
    });
    await page.send('Fetch.fulfillRequest', { requestId, responseCode: 204, responseHeaders });
    return;
  }
  const { responseStatusCode: responseCode, responseHeaders = [] } = answer;
  if (!origin || responseCode === undefined) {
    await page.send('Fetch.continueRequest', { requestId });
    return;
  }
  const exposed = responseHeaders.map(({ name }) => name).join(', ');
  await page.send('Fetch.continueResponse', {
    requestId,
    responseCode,
    responseHeaders: [
      ...responseHeaders.filter(({ name }) => !/^access-control-/i.test(name)),
      ...openingHeadersOf(origin, { 'access-control-expose-headers': exposed }),
    ],
  });
}

function openingHeadersOf(
  origin: string,
  headers: Readonly<Record<string, string>>,
): Protocol.Fetch.HeaderEntry[] {
  return Object.entries({
    'access-control-allow-origin': origin,
    'access-control-allow-credentials': 'true',
    ...headers,
  }).map(([name, value]) => ({ name, value }));
}
