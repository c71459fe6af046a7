import { expect, test } from 'vitest';
import {
  MercariAccessTokenPresenceReading,
  type UserLoginOperations,
} from './mercariAccessTokenPresenceReading.ts';

const TOKEN = '{"accessToken":"token"}';

test.each([
  ['a token', [TOKEN], {}, 'PRESENT'],
  ['a token that comes a moment later', [null, TOKEN], {}, 'PRESENT'],
  ['an item that is not JSON', ['{'], {}, 'UNREADABLE'],
  ['a page that cannot be asked', [new Error('page is not available')], {}, 'UNREADABLE'],
  [
    'none while the seller logs in',
    [null],
    { isCheckYieldingToLoginWindow: () => true },
    'UNREADABLE',
  ],
  ['none after the seller logged out', [null, '{}'], { isLoggedOutByUser: () => true }, 'ABSENT'],
  ['none beside an open login window', [null, null], { isLoginWindowOpen: () => true }, 'ABSENT'],
])('%s', async (_, items, operations, presence) => {
  const page = mercariPageOf(items);
  expect(await page.read(operations)).toBe(presence);
  expect(page.restartedAt).toEqual([]);
  expect(items).toEqual([]);
});

test('a missing token has Chrome start anew, but not again and again', async () => {
  const page = mercariPageOf([]);
  const presences: string[] = [];
  for (const minute of [0, 0.5, 1, 5, 30, 31, 32, 33]) {
    if (minute === 32) page.items.push(TOKEN);
    page.setMinute(minute);
    presences.push((await page.read()).charAt(0));
  }
  expect(presences.join('')).toBe('UAUAAUPU');
  expect(page.restartedAt).toEqual([0, 1, 31, 33]);
});

test('a visible Chrome is left to the seller, an unusable page is not read', async () => {
  const visible = mercariPageOf([], { isVisible: true });
  expect(await visible.read()).toBe('ABSENT');
  expect(visible.restartedAt).toEqual([]);
  expect(await mercariPageOf([TOKEN], { isUsable: false }).read()).toBe('UNREADABLE');
});

/** A page whose token item reads as one of the items after the other, then as missing. */
function mercariPageOf(
  items: (string | null | Error)[],
  { isVisible = false, isUsable = true } = {},
) {
  let minute = 0;
  const restartedAt: number[] = [];
  const reading = new MercariAccessTokenPresenceReading({
    browser: {
      mercariChromeEval: async () => {
        const item = items.shift() ?? null;
        if (item instanceof Error) throw item;
        return item;
      },
      mercariChromeIsHeadless: async () => ({ ok: true, running: true, headless: !isVisible }),
    },
    wait: { waitMilliseconds: async () => {} },
    pageReadiness: {
      preparePage: async () => (isUsable ? { isUsable } : { isUsable, message: '' }),
    },
    chromeRestarting: {
      mercariChromeRestart: async () => {
        restartedAt.push(minute);
        return { ok: true };
      },
    },
    clock: { now: () => new Date(minute * 60_000) },
  });
  return {
    items,
    restartedAt,
    setMinute: (next: number) => {
      minute = next;
    },
    read: (operations: Partial<UserLoginOperations> = {}) =>
      reading.readAccessTokenPresence({
        isLoggedOutByUser: () => false,
        isLoginWindowOpen: () => false,
        isCheckYieldingToLoginWindow: () => false,
        ...operations,
      }),
  };
}
