import { expect, test } from 'vitest';
import { noticeTextPiecesOf } from './noticeTextPolicy.ts';

const screenPath = '/screens/settings';

/** Writes a link as <label> and an error number as #number#. */
function marked(text: string, label?: string): string[] {
  const notice = {
    text,
    errorNumber: 'E-1',
    ...(label !== undefined && { screenLink: { label, screenPath } }),
  };
  return noticeTextPiecesOf(notice).map((piece) => {
    if (piece.screenPath !== null) return `<${piece.text}>`;
    return piece.isErrorNumber ? `#${piece.text}#` : piece.text;
  });
}

test.each([
  ['番号なし', undefined, ['番号なし']],
  ['E-1 と E-1', undefined, ['#E-1#', ' と ', '#E-1#']],
  ['設定を開く（E-1）', '設定', ['<設定>', 'を開く（', '#E-1#', '）']],
  ['設定と設定', '設定', ['<設定>', 'と設定']],
  ['番号 E-1 の設定', 'E-1 の設定', ['番号 ', '<E-1 の設定>']],
  ['設定を開く', '会計', ['設定を開く']],
  ['設定を開く', '', ['設定を開く']],
])('cuts %s with the link %s', (text, label, pieces) => {
  expect(marked(text, label)).toEqual(pieces);
});
