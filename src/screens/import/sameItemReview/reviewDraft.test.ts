import { expect, test } from 'vitest';
import {
  SAMPLE_PLATFORMS,
  SAMPLE_TRAITS,
  sampleListing,
  similarListing,
} from '../sampleImportScreen.ts';
import { DRAFT_KEPT_DAYS, reconcileReviewDraft, reviewDraftOfStoredText } from './reviewDraft.ts';

const SAVED_AT = '2026-01-31T09:15:00.000Z';
const answerOf = (platformAccountId: unknown, externalItemId: string) => ({
  listing: { platformAccountId, externalItemId },
  counterpartIdentityText: 'listing:3:item-2',
  answer: 'SAME_ITEM',
});
const storedTextOf = (answers: unknown) => JSON.stringify({ savedAt: SAVED_AT, answers });

test('of a stored draft only whole answers count', () => {
  const good = answerOf(1, 'item-1');
  const texts = [
    storedTextOf([good, answerOf('1', 'item-1'), null, { ...good, answer: 'MAYBE' }]),
    storedTextOf('none'),
    JSON.stringify({ savedAt: 'yesterday', answers: [good] }),
    'null',
    '{',
    null,
  ];
  expect(texts.map(reviewDraftOfStoredText)).toEqual([
    { savedAt: new Date(SAVED_AT), answers: [good] },
    null,
    null,
    null,
    null,
    null,
  ]);
});

test('a draft counts for a week, and without listings that were imported elsewhere', () => {
  const draft = reviewDraftOfStoredText(
    storedTextOf([answerOf(1, 'item-1'), answerOf(1, 'item-9')]),
  );
  const similarTo2 = { similarListingSnapshots: [similarListing(2)] };
  const reconciledWith = (isOtherImported: boolean, lateMilliseconds = 0) =>
    reconcileReviewDraft(
      draft,
      {
        listings: [
          sampleListing(1, 'MERCARI', similarTo2),
          sampleListing(2, 'RAKUMA', { isImported: isOtherImported }),
        ],
        platforms: SAMPLE_PLATFORMS,
        traits: SAMPLE_TRAITS,
      },
      new Date(Date.parse(SAVED_AT) + DRAFT_KEPT_DAYS * 86_400_000 + lateMilliseconds),
    );
  expect(reconciledWith(false)).toEqual({
    answers: [answerOf(1, 'item-1')],
    removedByOtherDeviceCount: 0,
  });
  expect(reconciledWith(true)).toEqual({ answers: [], removedByOtherDeviceCount: 1 });
  expect(reconciledWith(false, 1).answers).toEqual([]);
});
