import { expect, onTestFinished, test, vi } from 'vitest';
import { browserBridgeOf } from './browserBridge.ts';

test('a renewal that brings no new refresh token leaves the one so far', async () => {
  vi.spyOn(globalThis, 'fetch').mockResolvedValue(Response.json({ access: 'renewed' }));
  const bridge = browserBridgeOf('https://selvio.example', '1.0.0');
  expect(await bridge.selvioTokenRefresh?.({ refreshToken: 'so far' })).toEqual({
    ok: true,
    accessToken: 'renewed',
    refreshToken: 'so far',
  });
});

test.each([
  ['{"code":"token_not_valid"}', { httpStatus: 401, isNetworkFailure: false }],
  ['', { httpStatus: 401, isNetworkFailure: false }],
  ['<h1>401 Authorization Required</h1>', { httpStatus: null, isNetworkFailure: true }],
])('a renewal refused with "%s" is told as %o', async (bodyText, answer) => {
  vi.spyOn(globalThis, 'fetch').mockResolvedValue(new Response(bodyText, { status: 401 }));
  const bridge = browserBridgeOf('https://selvio.example', '1.0.0');
  expect(await bridge.selvioTokenRefresh?.({ refreshToken: 'so far' })).toMatchObject(answer);
});

test('a renewal whose answer never comes is over with its time', async () => {
  vi.spyOn(AbortSignal, 'timeout').mockReturnValue(AbortSignal.abort());
  vi.spyOn(globalThis, 'fetch').mockImplementation(
    (_address, request) =>
      new Promise((_answer, fail) => request?.signal?.aborted && fail(request.signal.reason)),
  );
  const bridge = browserBridgeOf('https://selvio.example', '1.0.0');
  expect(await bridge.selvioTokenRefresh?.({ refreshToken: 'so far' })).toMatchObject({
    isNetworkFailure: true,
  });
});

test('only pages of the web are opened', async () => {
  const open = vi.fn();
  vi.stubGlobal('open', open);
  onTestFinished(() => void vi.unstubAllGlobals());
  const { openExternal } = browserBridgeOf('https://selvio.example', '1.0.0');
  expect(await openExternal?.('javascript:alert(1)')).toEqual({
    ok: false,
    error: 'URL_NOT_OPENABLE',
  });
  expect(open).not.toHaveBeenCalled();
  expect(await openExternal?.('http://shop.example/items/1')).toEqual({ ok: true });
  expect(open).toHaveBeenCalledOnce();
});
