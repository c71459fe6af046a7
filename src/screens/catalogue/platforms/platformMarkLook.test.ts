import { expect, test } from 'vitest';
import {
  PLATFORM_MARK_LEGEND_LINES,
  PlatformMarkState,
  platformMarkLookOf,
} from './platformMarkLook.ts';

test('the legend shows every look', () => {
  expect(
    PLATFORM_MARK_LEGEND_LINES.map(({ title, sampleFacts }) => {
      const { frame, corner, pictureTone } = platformMarkLookOf(sampleFacts);
      return `${title}: ${frame} ${corner} ${pictureTone}`;
    }),
  ).toEqual([
    '販売中: solid check colored',
    '未出品: dashed none gray',
    '出品待ち・在庫待ち: dashed clock gray',
    '公開停止: filled pause gray',
    '取り下げ済み・売り切れ: filled dash gray',
    '出品先にしていない: none none faint',
    '要対応: attention attention gray',
    'ログインが必要: solid login colored',
    'このフリマに出ています: strong-solid listed-elsewhere colored',
  ]);
});

const { ON_SALE, NOT_DESTINATION } = PlatformMarkState;

test.each([
  [{ state: NOT_DESTINATION, needsLogin: true }, 'none none faint'],
  [
    { state: NOT_DESTINATION, needsLogin: true, isListedElsewhere: true },
    'strong-solid listed-elsewhere colored',
  ],
  [
    { state: NOT_DESTINATION, needsAttention: true, isListedElsewhere: true },
    'attention attention colored',
  ],
  [{ state: ON_SALE, needsLogin: true, isListedElsewhere: true }, 'strong-solid login colored'],
  [{ state: ON_SALE, needsLogin: true, needsAttention: true }, 'attention attention colored'],
])('%j looks %s', (facts, words) => {
  const look = platformMarkLookOf({ needsAttention: false, needsLogin: false, ...facts });
  expect(`${look.frame} ${look.corner} ${look.pictureTone}`).toBe(words);
});
