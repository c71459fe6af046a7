import { expect, test } from 'vitest';
import { openSendingOf } from '../ownListingSearch/ownListingSearchPolicy.ts';
import {
  type FirstCreationRequestTime,
  readFirstCreationRequestTimes,
  sendingHistoryOf,
  timesWithFirstSending,
} from './firstCreationRequestTimesPolicy.ts';

test('what was sent before and after the seller renamed it is looked for under both titles', () => {
  let sendings: readonly FirstCreationRequestTime[] = [];
  for (const sentTitle of ['コート', 'コート 美品', 'コート 美品']) {
    const sentAt = new Date('2026-04-01T09:00:00Z');
    const sending = { listingTaskId: '7', sentAt, sentTitle, claimedAt: null };
    ({ sendings } = timesWithFirstSending(sendings, { ...sending, sentImageReferences: [] }));
  }
  const stored = readFirstCreationRequestTimes(JSON.parse(JSON.stringify(sendings)));
  const openSending = openSendingOf(sendingHistoryOf(stored, '7'), null, null);
  expect(openSending?.sentTitles).toEqual(['コート', 'コート 美品']);
});
