import { expect, test } from 'vitest';
import { decideStepInHand } from './delayedListingSearchPolicy.ts';

const MINUTE = 60_000;

test.each([
  ['for a quarter of an hour', 15, false, 'WAIT_IN_HAND'],
  ['for a day', 24 * 60, false, 'REPORT_UNCERTAIN'],
  ['because of one listing', 15, true, 'REPORT_UNCERTAIN'],
])('a marketplace that can not be read %s', (_name, minutes, isRefused, step) => {
  const reading = { isRead: false, isListingDetailReadingRefused: isRefused } as const;
  const now = new Date(minutes * MINUTE);
  expect(decideStepInHand({ lastSentAt: new Date(0), now, reading })).toEqual({ kind: step });
});
