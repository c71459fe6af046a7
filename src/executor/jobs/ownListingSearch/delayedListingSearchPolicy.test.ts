import { expect, test } from 'vitest';
import { decideStepInHand } from './delayedListingSearchPolicy.ts';

const MINUTE = 60_000;

test.each([
  ['is down for a quarter of an hour', 15, true, 'WAIT_IN_HAND'],
  ['is down for a day', 24 * 60, true, 'REPORT_UNCERTAIN'],
  ['answers with something odd, and its lists may lag', 9, false, 'WAIT_IN_HAND'],
  ['answers with something odd', 15, false, 'REPORT_UNCERTAIN'],
])('while a marketplace %s', (_name, minutes, isOutOfReach, step) => {
  const reading = { isRead: false, isListingDetailReadingRefused: false, isOutOfReach } as const;
  const now = new Date(minutes * MINUTE);
  expect(decideStepInHand({ lastSentAt: new Date(0), now, reading })).toEqual({ kind: step });
});
