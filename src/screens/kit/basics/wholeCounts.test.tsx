import { expect, test } from 'vitest';
import { page } from 'vitest/browser';
import { draw } from '#renderer/testing/draw.tsx';
import { wholeCounts } from './wholeCounts.tsx';

test.each(['1 件', '1,284 件', '2 つ', '2〜3日', 'エラー番号 E-SCREEN-771', 'Yahoo!オークション'])(
  '"%s" stays on one line',
  (count) => {
    draw(<p style={{ width: 1 }}>{wholeCounts(`残りは ${count}ずつ送ります。`)}</p>);
    expect(page.getByText(count, { exact: true }).element().getClientRects()).toHaveLength(1);
  },
);
