import { expect, test } from 'vitest';
import {
  checkContentTemplateForm,
  contentTemplateFormOf,
  describeDescriptionLength,
} from './contentTemplateForm.ts';

const form = { ...contentTemplateFormOf(null), name: 'ゲーム' };

test('what is sent: the name without the blanks around it, the place of the product as it is read, all else as typed', () => {
  const typed = { ...form, name: '　ゲーム ', titleFormat: ' ｛商品名｝', descriptionPrefix: '\n' };
  expect(checkContentTemplateForm(typed)).toStrictEqual({
    isReady: true,
    content: { ...typed, name: 'ゲーム', titleFormat: ' {商品名}' },
  });
  expect(checkContentTemplateForm({ ...form, titleFormat: '　' })).toMatchObject({
    content: { titleFormat: null },
  });
});

const placeholderAnd = (length: number) => `{商品名}${'😀'.repeat(length - 5)}`;

test.each([
  [{ name: '　\n' }, ['NAME_BLANK']],
  [{ name: '😀'.repeat(40) }, null],
  [{ name: '😀'.repeat(41) }, ['NAME_TOO_LONG']],
  [{ titleFormat: '動作確認済' }, ['TITLE_FORMAT_WITHOUT_ONE_PRODUCT_NAME']],
  [{ titleFormat: '{商品名}{商品名}' }, ['TITLE_FORMAT_WITHOUT_ONE_PRODUCT_NAME']],
  [{ titleFormat: placeholderAnd(130) }, null],
  [{ titleFormat: placeholderAnd(131) }, ['TITLE_FORMAT_TOO_LONG']],
  [{ descriptionPrefix: 'あ'.repeat(300), descriptionSuffix: 'あ'.repeat(300) }, null],
  [
    { name: '', titleFormat: '靴', descriptionPrefix: 'あ'.repeat(601) },
    ['NAME_BLANK', 'TITLE_FORMAT_WITHOUT_ONE_PRODUCT_NAME', 'DESCRIPTION_LONGER_THAN_LIMIT'],
  ],
])('problems of a form, case %#', (typed, problems) => {
  const check = checkContentTemplateForm({ ...form, ...typed });
  expect(check.isReady ? null : check.problems).toStrictEqual(problems);
});

test('the length of the description is told while it is typed', () => {
  expect(describeDescriptionLength({ ...form, descriptionSuffix: '😀' })).toStrictEqual({
    text: '1 / 600 字',
    isOverLimit: false,
  });
});
