import { z } from 'zod';
import { refused } from '../routeAnswer.ts';
import { type SellerState, sellerPart } from '../sellerState.ts';

const PRODUCT_NAME_PLACE = '{商品名}';
const GREETING = 'ご覧いただきありがとうございます。';

const contentTemplateRecord = z.object({
  contentTemplateId: z.int(),
  name: z.string(),
  /** Holds the place of the product's name once. */
  titleFormat: z.string().nullable(),
  descriptionPrefix: z.string(),
  descriptionSuffix: z.string(),
  isDefault: z.boolean(),
});

export type ContentTemplate = z.infer<typeof contentTemplateRecord>;

export const contentTemplatesOf = sellerPart(
  'contentTemplates',
  z.object({ templates: z.array(contentTemplateRecord).default([]) }),
);

export function contentTemplateOf(seller: SellerState, id: number): ContentTemplate {
  const { templates } = contentTemplatesOf(seller);
  const template = templates.find(({ contentTemplateId }) => contentTemplateId === id);
  if (!template) throw refused('CONTENT_TEMPLATE_ABSENT', 'E-SELLER-714');
  return template;
}

type Texts = { readonly name: string; readonly description: string };

/** What a new product says when it is made with the template. */
export function textsWithTemplate(
  { descriptionPrefix, descriptionSuffix, titleFormat }: ContentTemplate,
  { description, name }: Texts,
): Texts {
  const [prefix, suffix] = [descriptionPrefix.trim(), descriptionSuffix.trim()];
  const beginning = prefix || (suffix ? '' : GREETING);
  return {
    name: titleFormat?.replace(PRODUCT_NAME_PLACE, () => name) ?? name,
    description: [beginning, description, suffix].filter((part) => part !== '').join('\n\n'),
  };
}

export function hasOneProductName(titleFormat: string): boolean {
  return titleFormat.split(PRODUCT_NAME_PLACE).length === 2;
}
