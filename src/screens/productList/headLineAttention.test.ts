import { expect, test } from 'vitest';
import { DuplicateProductPairsEntranceKind as Entrance } from './duplicatePairs/duplicatePairsEntrance.ts';
import { attentionLookOf } from './headLineAttention.ts';

test.each([
  [1, 0, null, 'attention', '要対応 1 件'],
  [4, 2, null, 'attention', '要対応 6 件'],
  [1, 0, Entrance.NOT_READ, 'attention', '要対応 2 件'],
  [0, 0, Entrance.NOT_READ, 'danger', '要対応 1 件'],
  [0, 0, Entrance.PAIRS_TO_CHECK, 'attention', '要対応 1 件'],
  [0, 0, Entrance.ONLY_HIDDEN_PAIRS, 'plain', null],
])('%i lines, %i hidden ones and the pairs %s look %s', (count, hidden, kind, tone, text) => {
  expect(
    attentionLookOf({
      sellerAttentionLineCount: count,
      hiddenLineCount: hidden,
      duplicatePairsEntranceKind: kind,
    }),
  ).toEqual({ tone, shortenedText: text });
});
