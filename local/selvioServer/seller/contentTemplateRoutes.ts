import { z } from 'zod';
import { type Route, route } from '../route.ts';
import { refused } from '../routeAnswer.ts';
import { newId, type SellerState } from '../sellerState.ts';
import { contentTemplateOf, contentTemplatesOf, hasOneProductName } from './contentTemplates.ts';

const MAX_DESCRIPTION_CHARACTERS = 600;

const content = {
  name: z.string(),
  title_format: z.string().nullable(),
  description_prefix: z.string(),
  description_suffix: z.string(),
};
const id = { content_template_id: z.int() };

export const contentTemplateRoutes: readonly Route[] = [
  route(
    'GET api/content-templates/',
    {
      answer: {
        content_templates: z.array(z.strictObject({ ...id, ...content, is_default: z.boolean() })),
      },
    },
    ({ seller }) => ({
      content_templates: contentTemplatesOf(seller).templates.map((one) => ({
        content_template_id: one.contentTemplateId,
        name: one.name,
        title_format: one.titleFormat,
        description_prefix: one.descriptionPrefix,
        description_suffix: one.descriptionSuffix,
        is_default: one.isDefault,
      })),
    }),
  ),

  route(
    'POST api/content-templates/add/',
    { body: { ...content, is_default: z.boolean() }, answer: id },
    ({ body, seller, state }) => {
      const contentTemplateId = newId(state);
      const added = { ...contentOf(body), contentTemplateId, isDefault: false };
      contentTemplatesOf(seller).templates.push(added);
      if (body.is_default) makeDefault(seller, contentTemplateId);
      return { content_template_id: contentTemplateId };
    },
  ),

  route('POST api/content-templates/edit/', { body: { ...id, ...content } }, ({ body, seller }) => {
    Object.assign(contentTemplateOf(seller, body.content_template_id), contentOf(body));
    return {};
  }),

  route('POST api/content-templates/remove/', { body: id }, ({ body, seller }) => {
    const removed = contentTemplateOf(seller, body.content_template_id);
    const kept = contentTemplatesOf(seller);
    kept.templates = kept.templates.filter(
      ({ contentTemplateId }) => contentTemplateId !== removed.contentTemplateId,
    );
    return {};
  }),

  route('POST api/content-templates/set-default/', { body: id }, ({ body, seller }) => {
    makeDefault(seller, contentTemplateOf(seller, body.content_template_id).contentTemplateId);
    return {};
  }),
];

/** Takes the mark from the template that had it. */
function makeDefault(seller: SellerState, templateId: number): void {
  for (const one of contentTemplatesOf(seller).templates) {
    one.isDefault = one.contentTemplateId === templateId;
  }
}

function contentOf(body: z.infer<z.ZodObject<typeof content>>) {
  const { description_prefix, description_suffix, name, title_format } = body;
  if (name.trim() === '') throw refused('NAME_BLANK', 'E-SELLER-710');
  if (title_format !== null && !hasOneProductName(title_format)) {
    throw refused('TITLE_FORMAT_WITHOUT_ONE_PRODUCT_NAME', 'E-SELLER-711');
  }
  if ([...description_prefix, ...description_suffix].length > MAX_DESCRIPTION_CHARACTERS) {
    throw refused('DESCRIPTION_LONGER_THAN_LIMIT', 'E-SELLER-712');
  }
  return {
    name,
    titleFormat: title_format,
    descriptionPrefix: description_prefix,
    descriptionSuffix: description_suffix,
  };
}
