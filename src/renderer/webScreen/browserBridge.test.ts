import { expect, test, vi } from 'vitest';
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
