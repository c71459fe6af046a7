import * as z from 'zod/mini';
import { type RecordOf, record } from '#shared/serverClient/serverRecords.ts';
import { textLengthOf } from '../fields/textLength.ts';

const TEMPLATE_CONTENT = {
  name: z.string(),
  /** Holds the place of the product's name; null for the name alone. */
  titleFormat: z.nullable(z.string()),
  descriptionPrefix: z.string(),
  descriptionSuffix: z.string(),
};
const contentTemplateContent = record(TEMPLATE_CONTENT);
export type ContentTemplateContent = RecordOf<typeof contentTemplateContent>;

/** A pattern for the titles and descriptions of new products. */
export const contentTemplate = record({
  ...TEMPLATE_CONTENT,
  contentTemplateId: z.int(),
  isDefault: z.boolean(),
});
export type ContentTemplate = RecordOf<typeof contentTemplate>;

/** As typed. */
export type ContentTemplateForm = Readonly<Record<keyof ContentTemplateContent, string>>;

export enum ContentTemplateFormProblem {
  NAME_BLANK = 'NAME_BLANK',
  NAME_TOO_LONG = 'NAME_TOO_LONG',
  TITLE_FORMAT_WITHOUT_ONE_PRODUCT_NAME = 'TITLE_FORMAT_WITHOUT_ONE_PRODUCT_NAME',
  TITLE_FORMAT_TOO_LONG = 'TITLE_FORMAT_TOO_LONG',
  DESCRIPTION_LONGER_THAN_LIMIT = 'DESCRIPTION_LONGER_THAN_LIMIT',
}

export const CONTENT_TEMPLATE_NAME_MAX_LENGTH = 40;
export const TITLE_FORMAT_MAX_LENGTH = 130;
/** Prefix and suffix are counted together. */
export const DESCRIPTION_PREFIX_AND_SUFFIX_MAX_LENGTH = 600;

export const PRODUCT_NAME_PLACEHOLDER = '{商品名}';

export const PROBLEM_TEXT_BY_FORM_PROBLEM: Readonly<Record<ContentTemplateFormProblem, string>> = {
  [ContentTemplateFormProblem.NAME_BLANK]: '商品テンプレートの名前を入力してください。',
  [ContentTemplateFormProblem.NAME_TOO_LONG]: `商品テンプレートの名前は ${CONTENT_TEMPLATE_NAME_MAX_LENGTH} 字までです。`,
  [ContentTemplateFormProblem.TITLE_FORMAT_WITHOUT_ONE_PRODUCT_NAME]: `タイトルの形には ${PRODUCT_NAME_PLACEHOLDER} を 1 つだけ入力してください。`,
  [ContentTemplateFormProblem.TITLE_FORMAT_TOO_LONG]: `タイトルの形は ${TITLE_FORMAT_MAX_LENGTH} 字までです。`,
  [ContentTemplateFormProblem.DESCRIPTION_LONGER_THAN_LIMIT]: `説明の先頭と末尾は、合わせて ${DESCRIPTION_PREFIX_AND_SUFFIX_MAX_LENGTH} 字までです。`,
};

/** Without a template, the form of a new one. */
export function contentTemplateFormOf(template: ContentTemplate | null): ContentTemplateForm {
  return {
    name: template?.name ?? '',
    titleFormat: template?.titleFormat ?? '',
    descriptionPrefix: template?.descriptionPrefix ?? '',
    descriptionSuffix: template?.descriptionSuffix ?? '',
  };
}

export function checkContentTemplateForm(
  form: ContentTemplateForm,
):
  | { readonly isReady: true; readonly content: ContentTemplateContent }
  | { readonly isReady: false; readonly problems: readonly ContentTemplateFormProblem[] } {
  const content = {
    ...form,
    name: form.name.trim(),
    titleFormat: titleFormatOf(form),
  };
  const problems = [
    nameProblemOf(content.name),
    titleFormatProblemOf(content.titleFormat),
    describeDescriptionLength(form).isOverLimit
      ? ContentTemplateFormProblem.DESCRIPTION_LONGER_THAN_LIMIT
      : null,
  ].filter((problem) => problem !== null);
  return problems.length === 0 ? { isReady: true, content } : { isReady: false, problems };
}

/** Null for the product's name alone. Typed with an input method, the braces are in full width. */
export function titleFormatOf({
  titleFormat,
}: Pick<ContentTemplateForm, 'titleFormat'>): string | null {
  return titleFormat.trim() === ''
    ? null
    : titleFormat.replaceAll(/[{｛]商品名[}｝]/g, PRODUCT_NAME_PLACEHOLDER);
}

export function describeDescriptionLength({
  descriptionPrefix,
  descriptionSuffix,
}: ContentTemplateForm): { readonly text: string; readonly isOverLimit: boolean } {
  const length = textLengthOf(descriptionPrefix) + textLengthOf(descriptionSuffix);
  return {
    text: `${length} / ${DESCRIPTION_PREFIX_AND_SUFFIX_MAX_LENGTH} 字`,
    isOverLimit: length > DESCRIPTION_PREFIX_AND_SUFFIX_MAX_LENGTH,
  };
}

function nameProblemOf(name: string): ContentTemplateFormProblem | null {
  if (name === '') return ContentTemplateFormProblem.NAME_BLANK;
  return textLengthOf(name) > CONTENT_TEMPLATE_NAME_MAX_LENGTH
    ? ContentTemplateFormProblem.NAME_TOO_LONG
    : null;
}

function titleFormatProblemOf(titleFormat: string | null): ContentTemplateFormProblem | null {
  if (titleFormat === null) return null;
  if (titleFormat.split(PRODUCT_NAME_PLACEHOLDER).length !== 2) {
    return ContentTemplateFormProblem.TITLE_FORMAT_WITHOUT_ONE_PRODUCT_NAME;
  }
  return textLengthOf(titleFormat) > TITLE_FORMAT_MAX_LENGTH
    ? ContentTemplateFormProblem.TITLE_FORMAT_TOO_LONG
    : null;
}
