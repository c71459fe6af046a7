import { expect, test } from 'vitest';
import { contentTemplateFormOf } from '#screens/catalogue/settings/contentTemplateForm.ts';
import {
  contentTemplatePreviewOf,
  GREETING_LINE,
  PREVIEW_PRODUCT_NAME,
  PRODUCT_DESCRIPTION_PLACE_TEXT,
} from './contentTemplatePreview.ts';

const form = contentTemplateFormOf(null);

test.each([
  ['　', `${PREVIEW_PRODUCT_NAME}`],
  ['【ゲーム】{商品名} 動作確認済', `【ゲーム】${PREVIEW_PRODUCT_NAME} 動作確認済`],
  ['｛商品名｝ 動作確認済', `${PREVIEW_PRODUCT_NAME} 動作確認済`],
  ['動作確認済', undefined],
  ['{商品名}{商品名}', undefined],
])('the title format "%s" gives %s', (titleFormat, title) => {
  const preview = contentTemplatePreviewOf({ ...form, titleFormat }).title;
  expect(preview ? Object.values(preview).join('') : undefined).toBe(title);
});

test.each([
  ['', '\n', [GREETING_LINE, PRODUCT_DESCRIPTION_PLACE_TEXT]],
  ['', '\r\nまたね\r', [PRODUCT_DESCRIPTION_PLACE_TEXT, 'またね']],
  ['こんにちは\r\n店主', '', ['こんにちは\n店主', PRODUCT_DESCRIPTION_PLACE_TEXT]],
])('a greeting stands only where the template says nothing, case %#', (prefix, suffix, texts) => {
  const { descriptionParts } = contentTemplatePreviewOf({
    ...form,
    descriptionPrefix: prefix,
    descriptionSuffix: suffix,
  });
  expect(descriptionParts.map(({ text }) => text)).toStrictEqual(texts);
});
