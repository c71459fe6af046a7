import {
  type ContentTemplateForm,
  PRODUCT_NAME_PLACEHOLDER,
  titleFormatOf,
} from '#screens/catalogue/settings/contentTemplateForm.ts';

export enum PreviewDescriptionPartKind {
  TEMPLATE_TEXT = 'TEMPLATE_TEXT',
  /** Where each product's own description goes. */
  PRODUCT_DESCRIPTION_PLACE = 'PRODUCT_DESCRIPTION_PLACE',
}

export type ContentTemplatePreview = {
  /** Null while the title format has no single place for the product's name. */
  readonly title: {
    readonly textBeforeProductName: string;
    readonly productName: string;
    readonly textAfterProductName: string;
  } | null;
  readonly descriptionParts: readonly {
    readonly kind: PreviewDescriptionPartKind;
    readonly text: string;
  }[];
};

export const PREVIEW_PRODUCT_NAME = 'ポケットモンスター スカーレット';
export const PRODUCT_DESCRIPTION_PLACE_TEXT = '（ここに、商品ごとの説明が入ります）';
/** Begins the description of a product whose template says nothing. */
export const GREETING_LINE = 'ご覧いただきありがとうございます。';
export const TITLE_FORMAT_NOT_PREVIEWABLE_TEXT = `タイトルの形に ${PRODUCT_NAME_PLACEHOLDER} を 1 つ入れると、ここに例が出ます。`;

/** What a product made with the template will look like. */
export function contentTemplatePreviewOf(form: ContentTemplateForm): ContentTemplatePreview {
  const { descriptionPrefix, descriptionSuffix } = form;
  const suffix = shownTextOf(descriptionSuffix);
  const prefix = shownTextOf(descriptionPrefix) || (suffix === '' ? GREETING_LINE : '');
  const templateTextPartsOf = (text: string) =>
    text === '' ? [] : [{ kind: PreviewDescriptionPartKind.TEMPLATE_TEXT, text }];
  return {
    title: titleOf(titleFormatOf(form) ?? PRODUCT_NAME_PLACEHOLDER),
    descriptionParts: [
      ...templateTextPartsOf(prefix),
      {
        kind: PreviewDescriptionPartKind.PRODUCT_DESCRIPTION_PLACE,
        text: PRODUCT_DESCRIPTION_PLACE_TEXT,
      },
      ...templateTextPartsOf(suffix),
    ],
  };
}

function titleOf(titleFormat: string): ContentTemplatePreview['title'] {
  const [textBeforeProductName, textAfterProductName, ...others] =
    titleFormat.split(PRODUCT_NAME_PLACEHOLDER);
  return textBeforeProductName === undefined ||
    textAfterProductName === undefined ||
    others.length > 0
    ? null
    : { textBeforeProductName, productName: PREVIEW_PRODUCT_NAME, textAfterProductName };
}

function shownTextOf(text: string): string {
  return text.replace(/\r\n?/g, '\n').trim();
}
