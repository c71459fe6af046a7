import { expect, test } from 'vitest';
import { CallerMistakeError, ErrorCategory, fillErrorText, SelvioError } from './numberedError.ts';

test.each([
  ['{count} 件', { count: 3 }, '3 件'],
  ['{フリマの名前} と {unknown}', { フリマの名前: '$& メルカリ' }, '$& メルカリ と {unknown}'],
  ['{toString} {a b}', {}, '{toString} {a b}'],
  ['{broken}', { broken: Object.create(null) }, '[object Object]'],
])('fills %s', (text, values, filled) => {
  expect(fillErrorText(text, values)).toBe(filled);
});

test('an error tells its number, what happened and how to mend it', () => {
  const error = new CallerMistakeError(
    {
      number: 'E-SAMPLE-001',
      category: ErrorCategory.CALLER_MISTAKE,
      whatHappened: '{name} がない',
      howToFix: '{name} を渡す',
      customerGuide: '',
    },
    { name: '値' },
  );
  expect(error).toBeInstanceOf(SelvioError);
  expect(String(error)).toBe('CallerMistakeError: E-SAMPLE-001 値 がない。値 を渡す');
  expect(error.messageValues).toEqual({ name: '値' });
});
