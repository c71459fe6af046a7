import { runInThisContext } from 'node:vm';
import { afterEach, expect, test, vi } from 'vitest';
import {
  type PlatformExchange,
  type PlatformRequest,
  PlatformRequestBodyKind,
  PlatformRequestMethod,
} from '#executor/platformSessions/requests/platformRequest.ts';
import { encodedRequestBodyOf } from '#executor/platformSessions/requests/requestBodyEncoding.ts';
import { SAMPLE_REQUEST } from '#executor/platformSessions/testing/sampleRequest.ts';
import { exchangeOfPageFetch, pageFetchScriptOf } from './pageFetchScript.ts';

afterEach(() => {
  vi.unstubAllGlobals();
});

const HOSTILE_TEXT = `"'\`\${alert(1)}</script>\\\u2028\u2029`;

const REQUEST: PlatformRequest = {
  ...SAMPLE_REQUEST,
  method: PlatformRequestMethod.POST,
  headers: { Referer: 'https://fril.jp/', 'x-title': HOSTILE_TEXT, ['__proto__']: 'kept' },
  body: {
    kind: PlatformRequestBodyKind.TEXT,
    contentType: 'text/plain',
    bodyText: `売${HOSTILE_TEXT}`,
  },
};

test('a page sends the request as it is, whatever its texts hold', async () => {
  const fetch = vi.fn(async (_url: string, _init: RequestInit) => {
    return new Response('{"名":1}', { status: 201, headers: { 'X-Csrf-Token': 'crumb' } });
  });
  vi.stubGlobal('fetch', fetch);
  expect(await exchangeFromPage(REQUEST, Date.now() + 60_000)).toEqual({
    isReceived: true,
    response: {
      httpStatus: 201,
      headers: { 'content-type': 'text/plain;charset=UTF-8', 'x-csrf-token': 'crumb' },
      bodyText: '{"名":1}',
      finalUrl: '',
    },
  });
  const [url, init] = fetch.mock.calls[0] ?? [];
  expect(url).toBe(REQUEST.url);
  expect(init).toMatchObject({
    method: 'POST',
    headers: [
      ['x-title', HOSTILE_TEXT],
      ['__proto__', 'kept'],
      ['content-type', 'text/plain'],
    ],
    referrer: 'https://fril.jp/',
    redirect: 'manual',
    credentials: 'include',
  });
  expect(await new Response(init?.body ?? null).text()).toBe(`売${HOSTILE_TEXT}`);
});

test('a page that gets to the request too late does not send it', async () => {
  const fetch = vi.fn();
  vi.stubGlobal('fetch', fetch);
  expect(await exchangeFromPage(REQUEST, Date.now() - 1)).toEqual({
    isReceived: false,
    notReceivedReason: 'CONNECTION_FAILED',
  });
  expect(fetch).not.toHaveBeenCalled();
});

test.each([
  [new DOMException('signal timed out', 'TimeoutError'), 'TIMED_OUT'],
  [new TypeError('Failed to fetch'), 'CONNECTION_FAILED'],
])('a fetch that fails with %s is %s', async (failure, notReceivedReason) => {
  vi.stubGlobal('fetch', () => Promise.reject(failure));
  expect(await exchangeFromPage(REQUEST, Date.now() + 60_000)).toEqual({
    isReceived: false,
    notReceivedReason,
  });
});

async function exchangeFromPage(
  request: PlatformRequest,
  endsAt: number,
): Promise<PlatformExchange> {
  const script = pageFetchScriptOf({
    request,
    encoded: encodedRequestBodyOf(request, () => ''),
    credentials: 'include',
    mayBeRepeated: false,
    endsAt: new Date(endsAt),
  });
  expect(script).not.toMatch(/<\/script|\u2028|\u2029/);
  const value: unknown = await runInThisContext(script);
  return exchangeOfPageFetch(request, structuredClone(value));
}
