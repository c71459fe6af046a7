import { expect, test } from 'vitest';
import { ContentItem } from '#executor/jobs/shared/pageSyncRecords.ts';
import { confirmationDialogContentOf } from './confirmationDialogContent.ts';
import { EndingPageHandling, RequestedConfirmationKind } from './requestedConfirmation.ts';

const platformNames = [
  { platformCode: 'RAKUMA', displayName: 'ラクマ' },
  { platformCode: 'MERCARI', displayName: 'メルカリ' },
];

const pageOn = (platformCode: string, handling = EndingPageHandling.END, listingSwitchId = 1) => ({
  listingPageId: 1,
  listingSwitchId,
  platformCode,
  handling,
});

test("lists ending pages by what happens to them, in the seller's order", () => {
  const { sections } = confirmationDialogContentOf(
    {
      kind: RequestedConfirmationKind.PAGE_ENDING,
      endingPages: [
        pageOn('UNKNOWN'),
        pageOn('MERCARI'),
        pageOn('RAKUMA', EndingPageHandling.SOLD_OUT),
        pageOn('MERCARI'),
        pageOn('RAKUMA'),
      ],
    },
    platformNames,
  );
  expect(sections).toEqual([
    { heading: '出品を終えます', lines: ['ラクマ', 'メルカリ（2 件）', 'フリマ'] },
    { heading: '売り切れにします（ページは残ります）', lines: ['ラクマ'] },
  ]);
});

test.each([
  [EndingPageHandling.END, true, ['出品を終えます', '入札が付いているオークション']],
  [EndingPageHandling.END, false, ['出品を終えます']],
  [EndingPageHandling.SOLD_OUT, true, ['売り切れにします（ページは残ります）']],
])(
  'whoever ends an auction for bids reads what they cost: %s, %s',
  (handling, isLeftToBids, headings) => {
    const endingPages = [pageOn('MERCARI', handling), pageOn('YAHOO_AUCTION', handling)];
    const { sections } = confirmationDialogContentOf(
      { kind: RequestedConfirmationKind.PAGE_ENDING, endingPages },
      [{ platformCode: 'YAHOO_AUCTION', displayName: 'Yahoo!オークション', isLeftToBids }],
    );
    expect(sections.map(({ heading }) => heading)).toEqual(headings);
  },
);

test('one variation that ends is not taken for the whole product', () => {
  const variationNames = new Map([
    [1, 'M'],
    [2, 'L'],
  ]);
  const { sections } = confirmationDialogContentOf(
    {
      kind: RequestedConfirmationKind.PAGE_ENDING,
      endingPages: [
        pageOn('RAKUMA', EndingPageHandling.END, 1),
        pageOn('MERCARI', EndingPageHandling.END, 1),
        pageOn('MERCARI', EndingPageHandling.END, 2),
      ],
    },
    platformNames.map((one) => ({ ...one, variationNames })),
  );
  expect(sections).toEqual([
    { heading: '出品を終えます', lines: ['ラクマ（M）', 'メルカリ（M・L）'] },
  ]);
});

test('a listing that ends as the second one of a product is told from the first', () => {
  const { sections } = confirmationDialogContentOf(
    {
      kind: RequestedConfirmationKind.PAGE_ENDING,
      endingPages: [pageOn('RAKUMA'), { ...pageOn('MERCARI'), listingPageId: 2 }],
    },
    platformNames.map((one) => ({ ...one, pageNames: new Map([[2, '今から紐付け直す出品']]) })),
  );
  expect(sections).toEqual([
    { heading: '出品を終えます', lines: ['ラクマ', 'メルカリ（今から紐付け直す出品）'] },
  ]);
});

test('names every code that would be cleared, and leaves out an empty section', () => {
  const pageWithCode = (platformCode: string, clearedCode: string) => ({
    listingPageId: 1,
    listingSwitchId: 1,
    platformCode,
    variationId: 1,
    contentItem: ContentItem.JAN_CODE as const,
    clearedCode,
  });
  const { sections } = confirmationDialogContentOf(
    {
      kind: RequestedConfirmationKind.CODE_CLEARING,
      codeClearingPages: [pageWithCode('MERCARI', '49'), pageWithCode('RAKUMA', '45')],
    },
    platformNames,
  );
  expect(sections).toEqual([{ heading: 'JAN が消えます', lines: ['ラクマ: 45', 'メルカリ: 49'] }]);
});
