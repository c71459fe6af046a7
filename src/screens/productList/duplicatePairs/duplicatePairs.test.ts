import { expect, test } from 'vitest';
import type {
  DuplicateProductPair,
  MergeDirection,
} from '#screens/catalogue/productList/duplicateProductPair.ts';
import {
  type ServerAnswer,
  ServerAnswerKind,
} from '#screens/catalogue/serverAnswers/serverAnswer.ts';
import {
  DuplicateProductPairsReadingKind,
  duplicateProductPairsEntranceOf,
  readEveryDuplicateProductPair,
} from './duplicatePairsEntrance.ts';
import { mergeChoiceOffersOf, mergeConfirmationOf } from './mergeChoices.ts';
import { mergeDuplicateProducts } from './mergingSteps.ts';
import { sampleDuplicatePair } from './sampleDuplicatePair.ts';

const PLATFORMS = [{ platformCode: 'RAKUMA', platformName: 'ラクマ' }];
const DONE = { kind: ServerAnswerKind.DONE, doneBody: null } as const;
const NOT_REACHED = { kind: ServerAnswerKind.NOT_REACHED } as const;

function refused(refusalReason: string, details: object = {}) {
  return {
    kind: ServerAnswerKind.REFUSED,
    refusalReason,
    errorNumber: 'E-API-9',
    ...details,
  } as const;
}

test('pairs of all pages are read, or none', async () => {
  const cursors: (number | null)[] = [];
  const portAnswering = (isSecondPageRead: boolean) => ({
    readDuplicateProductPairs: async (afterProductId: number | null) => {
      cursors.push(afterProductId);
      if (afterProductId !== null && !isSecondPageRead) return NOT_REACHED;
      return {
        kind: ServerAnswerKind.DONE as const,
        doneBody: {
          pairs: [sampleDuplicatePair(afterProductId ?? 1, 99)],
          nextAfterProductId: afterProductId === null ? 40 : null,
        },
      };
    },
  });
  expect(await readEveryDuplicateProductPair(portAnswering(true))).toMatchObject({
    kind: 'READ',
    pairs: [{ products: [{ productId: 1 }, {}] }, { products: [{ productId: 40 }, {}] }],
  });
  expect(cursors).toEqual([null, 40]);
  expect(await readEveryDuplicateProductPair(portAnswering(false))).toEqual({ kind: 'FAILED' });
});

test.each<[readonly string[], string | undefined]>([
  [[], '同じ品物かもしれない商品が 2 組あります'],
  [['2-9', '7-8'], '同じ品物かもしれない商品が 1 組あります'],
  [['2-9', '3-120'], '出さない組が 2 組あります'],
])('with %j hidden the seller reads "%s"', (hidden, text) => {
  const pairs = [sampleDuplicatePair(9, 2), sampleDuplicatePair(3, 120)];
  const reading = { kind: DuplicateProductPairsReadingKind.READ, pairs } as const;
  expect(duplicateProductPairsEntranceOf(reading, new Set(hidden))?.text).toBe(text);
});

test('two products of one name are told apart, and a reason closes its way', () => {
  const { mergeDirections, products } = sampleDuplicatePair(1, 2);
  const pair: DuplicateProductPair = {
    ...sampleDuplicatePair(1, 2),
    products: [
      { ...products[0], name: 'コート' },
      { ...products[1], name: 'コート' },
    ],
    mergeDirections: [
      mergeDirections[0],
      { ...mergeDirections[1], mergeBlockers: ['STOCKS_DIFFER', 'BUNDLE_PRODUCT'] },
    ],
  };
  expect(mergeChoiceOffersOf(pair, PLATFORMS)).toMatchObject([
    { label: '「コート（出品なし）」に 1 つにする' },
    {
      label: '「コート（ラクマに出品中）」に 1 つにする',
      unavailableErrorNumber: 'E-SCREEN-932',
    },
    { label: '別の品物です' },
  ]);
});

test('the confirmation tells what stays different on the marketplace', () => {
  const pair = sampleDuplicatePair(1, 2);
  const sectionsWith = (changes: Partial<MergeDirection['listingPagesToMove'][number]>) => {
    const [page] = pair.mergeDirections[0].listingPagesToMove;
    const listingPagesToMove = page ? [{ ...page, ...changes }] : [];
    const direction = { ...pair.mergeDirections[0], listingPagesToMove };
    return mergeConfirmationOf(direction, pair, PLATFORMS).sections[0]?.lines.slice(1);
  };
  expect(sectionsWith({ titleAfterMerge: null, priceAfterMerge: 12_000 })).toEqual([
    'ラクマに出ている価格は変わりません（12,000 円）。',
    'Selvio では、ラクマ用の価格として残ります。',
  ]);
  expect(sectionsWith({ titleAfterMerge: '商品 1', priceAfterMerge: 4800 })).toEqual([
    'ラクマに出ている商品名と価格は変わりません（商品 1・4,800 円）。',
  ]);
});

test.each<[string, readonly ServerAnswer<never>[] | readonly object[], object]>([
  [
    'moves the item, then trashes the product',
    [DONE, DONE],
    { kind: 'DONE', wasAlreadyMerged: false },
  ],
  [
    'finds the product in the trash already',
    [DONE, refused('PRODUCT_ALREADY_TRASHED')],
    { kind: 'DONE', wasAlreadyMerged: true },
  ],
  [
    'stops before the trash when the item can’t move, with the gravest reason',
    [
      refused('DUPLICATE_PRODUCT_MERGE_BLOCKED', {
        mergeBlockers: ['CONDITIONS_DIFFER', 'STOCKS_DIFFER'],
      }),
    ],
    { kind: 'STOPPED', notice: { text: expect.stringMatching(/^1 つにする前に在庫が変わった/) } },
  ],
  [
    'stops when the trash refuses',
    [DONE, refused('LISTING_IN_PROGRESS')],
    { kind: 'STOPPED', notice: { text: expect.stringMatching(/出品の処理中/) } },
  ],
  [
    'has a general text for other refusals',
    [refused('LISTING_IN_PROGRESS')],
    { kind: 'STOPPED', notice: { text: expect.stringMatching(/エラー番号（E-API-9）/) } },
  ],
])('a merge %s', async (_, answers, outcome) => {
  const sent: unknown[] = [];
  const answerNext = async (...request: unknown[]) => {
    sent.push(request);
    return answers[sent.length - 1] as never; // whatever a server might answer
  };
  const [direction] = sampleDuplicatePair(1, 2).mergeDirections;
  const ports = { relinkListingPage: answerNext, trashProduct: answerNext };
  expect(await mergeDuplicateProducts(direction, ports, 'pc-1')).toMatchObject(outcome);
  expect(sent).toEqual(
    [
      [5, expect.objectContaining({ linkTargetProductId: 1, deviceId: 'pc-1' })],
      [2, false, 1],
    ].slice(0, answers.length),
  );
});

test('a merge that the server rules out sends nothing, even for an unknown reason', async () => {
  const [direction] = sampleDuplicatePair(1, 2).mergeDirections;
  const send = () => Promise.reject(new Error('This must not be sent.'));
  const outcome = await mergeDuplicateProducts(
    { ...direction, mergeBlockers: ['A_NEW_REASON'] },
    { relinkListingPage: send, trashProduct: send },
    null,
  );
  expect(outcome).toMatchObject({ kind: 'STOPPED', notice: { errorNumber: 'E-SCREEN-939' } });
});
