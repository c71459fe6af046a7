import { expect, test } from 'vitest';
import { openSendingOf } from '../ownListingSearch/ownListingSearchPolicy.ts';
import {
  type FirstCreationRequestTime,
  sendingHistoryOf,
  timesWithFirstSending,
} from './firstCreationRequestTimesPolicy.ts';

test('what was sent several times is looked for from the first to the last, under each title', () => {
  let sendings: readonly FirstCreationRequestTime[] = [];
  for (const [minute, sentTitle] of ['コート', 'コート 美品', 'コート 美品'].entries()) {
    const sentAt = new Date(minute * 60_000);
    const sending = {
      listingTaskId: '7',
      platformAccountId: '3',
      sentAt,
      sentTitle,
      claimedAt: null,
    };
    sendings = timesWithFirstSending(sendings, { ...sending, sentImageReferences: [] });
  }
  const openSending = openSendingOf(sendingHistoryOf(sendings, '7'), null);
  expect(openSending).toMatchObject({
    firstSentAt: new Date(0),
    lastSentAt: new Date(2 * 60_000),
    sentTitles: ['コート', 'コート 美品'],
  });
});
