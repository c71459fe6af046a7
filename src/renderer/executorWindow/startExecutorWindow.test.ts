import { expect, test, vi } from 'vitest';
import { startExecutorWindow } from './startExecutorWindow.ts';

test.each([
  ['whoever is logged in', 'refresh', true],
  ['nobody after a logout that was cut off', null, false],
])('works for %s', async (_, refreshToken, isServerAsked) => {
  const stored = new Map([
    ['access_token', 'still valid'],
    ['refresh_token', refreshToken],
  ]);
  vi.stubGlobal('localStorage', { getItem: (name: string) => stored.get(name) ?? null });
  vi.stubGlobal('addEventListener', () => {});
  const sendRequest = vi.fn(() => Promise.reject(new Error('The line is down.')));
  vi.stubGlobal('fetch', sendRequest);
  let stop = (_requestId: number) => {};
  vi.stubGlobal('selvioBridge', {
    deviceId: 'this PC',
    serverBaseUrl: 'https://selvio.example',
    executorWindow: {
      onStopRequest: (handler: typeof stop) => {
        stop = handler;
      },
      onExecutorRequest: () => {},
      reportReceiversPlaced: async () => {},
      reportStopped: async () => {},
    },
  });
  const warn = vi.spyOn(console, 'warn').mockClear().mockReturnValue();
  const started = startExecutorWindow();
  await expect.poll(() => warn).toHaveBeenCalledWith(expect.stringContaining('30 秒後に組み直す'));
  expect(sendRequest.mock.calls.length > 0).toBe(isServerAsked);
  stop(1);
  await started;
});
