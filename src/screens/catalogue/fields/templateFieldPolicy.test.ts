import { expect, test } from 'vitest';
import {
  caretAtTemplateOffset,
  insertFieldAt,
  pastedTextOf,
  removePartBefore,
  templateFieldCodesOf,
  templateOffsetOf,
  templatePartsOf,
} from './templateFieldPolicy.ts';

const CODES = ['shop', 'item_name'];

test.each([
  ['{{shop}}{{other}}', ['<shop>', '{{other}}']],
  ['売上 {{item_name}}{{shop}}。', ['売上 ', '<item_name>', '<shop>', '。']],
  ['{{{shop}}}', ['{', '<shop>', '}']],
  ['{{Shop}}{{shop1}}{{}}{{ shop }}', ['{{Shop}}{{shop1}}{{}}{{ shop }}']],
  ['', []],
])('%s reads as %j', (template, parts) => {
  expect(
    templatePartsOf(template, CODES).map((part) =>
      part.kind === 'TEXT' ? part.text : `<${part.fieldCode}>`,
    ),
  ).toEqual(parts);
});

test('without a list every code is a field, and each is named once', () => {
  expect(templateFieldCodesOf('{{b}}{{a}}{{b}}')).toEqual(['b', 'a']);
});

test('a caret never stands inside a field', () => {
  const parts = templatePartsOf('😀{{shop}}a', CODES);
  const carets = [0, 2, 3, 10, 11, 99].map((offset) => caretAtTemplateOffset(parts, offset));
  expect(carets.map(({ partIndex, offsetInPart }) => [partIndex, offsetInPart])).toEqual([
    [0, 0],
    [0, 2],
    [1, 1],
    [1, 1],
    [2, 1],
    [0, 0],
  ]);
  expect(carets.map((caret) => templateOffsetOf(parts, caret))).toEqual([0, 2, 10, 10, 11, 0]);
  expect(templateOffsetOf(parts, { partIndex: 9, offsetInPart: 0 })).toBe(11);
});

// The caret is written as a bar.
test.each([
  ['at the end without a caret', '売上', '売上{{shop}}|'],
  ['at the caret', '売|上', '売{{shop}}|上'],
  ['after another field, apart from it', '{{item_name}}|上', '{{item_name}} {{shop}}|上'],
  ['before another field', '|{{item_name}}', '{{shop}}|{{item_name}}'],
  ['only once', '売|上{{shop}}', '売|上{{shop}}'],
  ['only once, without a caret', '上{{shop}}', '上{{shop}}|'],
])('inserts a field %s', (_, before, after) => {
  const { template, caret } = withoutBar(before);
  expect(withBar(insertFieldAt(template, caret, 'shop', CODES))).toBe(after);
});

test.each([
  ['売上{{shop}}|。', '売上|。'],
  ['a😀|b', 'a|b'],
  ['{{other}}|', '{{other}|'],
  ['{{shop}}a|', '{{shop}}|'],
  ['|売上', '|売上'],
])('removing before the caret of %s leaves %s', (before, after) => {
  const { template, caret } = withoutBar(before);
  expect(
    withBar(removePartBefore(template, caret ?? { partIndex: 0, offsetInPart: 0 }, CODES)),
  ).toBe(after);
});

test('a pasted text is one line without fields and control characters', () => {
  expect(pastedTextOf('一\r\n二\r三\n四\t{{shop}}\u007f{五}')).toBe('一 二 三 四shop{五}');
});

function withoutBar(text: string) {
  const template = text.replace('|', '');
  const offset = text.indexOf('|');
  const parts = templatePartsOf(template, CODES);
  return { template, caret: offset < 0 ? null : caretAtTemplateOffset(parts, offset) };
}

function withBar({ template, caret }: ReturnType<typeof insertFieldAt>): string {
  const offset = templateOffsetOf(templatePartsOf(template, CODES), caret);
  return `${template.slice(0, offset)}|${template.slice(offset)}`;
}
