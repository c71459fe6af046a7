import { afterEach, beforeEach, expect, test, vi } from 'vitest';

beforeEach(() => {
  vi.resetModules();
  vi.useFakeTimers();
  vi.spyOn(console, 'warn').mockReturnValue();
});
afterEach(() => {
  vi.useRealTimers();
  vi.restoreAllMocks();
});

const DEAD = new Error('browser is not running');

test('all who see the same dead browser share its restart', async () => {
  const { runWithBrowserRecovery } = await import('./browserRecovery.ts');
  const restart = vi.fn(async () => undefined);
  const run = () =>
    runWithBrowserRecovery(vi.fn(async () => 'done').mockRejectedValueOnce(DEAD), restart);
  const both = Promise.all([run(), run()]);
  await vi.advanceTimersByTimeAsync(3500);
  expect(await both).toEqual(['done', 'done']);
  await vi.advanceTimersByTimeAsync(5000);
  expect(await run()).toBe('done');
  expect(restart).toHaveBeenCalledOnce();
});

test('a browser that stays dead is restarted twice, then given up', async () => {
  const { runWithBrowserRecovery } = await import('./browserRecovery.ts');
  const operation = vi.fn().mockRejectedValue(DEAD);
  const restart = vi.fn(async () => undefined);
  const run = expect(runWithBrowserRecovery(operation, restart)).rejects.toThrow(
    /^ブラウザ \(Chrome\) を再起動しても復旧できませんでした/,
  );
  await vi.runAllTimersAsync();
  await run;
  expect([operation.mock.calls.length, restart.mock.calls.length]).toEqual([11, 2]);
});

test('a failure of the operation itself restarts nothing', async () => {
  const { runWithBrowserRecovery } = await import('./browserRecovery.ts');
  const restart = vi.fn();
  const operation = () => Promise.reject(new Error('sold out'));
  await expect(runWithBrowserRecovery(operation, restart)).rejects.toThrow('sold out');
  expect(restart).not.toHaveBeenCalled();
});

test.each([
  ["Error invoking remote method 'mercari-chrome:eval': Error: page is not available", true],
  ['Protocol error (Runtime.callFunctionOn): Target closed', true],
  ["Runtime.evaluate timed out. Increase the 'protocolTimeout'", true],
  ["mercari-chrome:eval: Failed to read the 'localStorage' property from 'Window'", true],
  ["Failed to read the 'localStorage' property from 'Window'", false],
  ['HTTP 500', false],
])('%s: dead browser %s', async (text, isDead) => {
  const { isBrowserDeadError } = await import('./browserRecovery.ts');
  expect(isBrowserDeadError(new Error(text))).toBe(isDead);
});
