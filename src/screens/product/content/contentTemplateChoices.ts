import type { ContentTemplate } from '#screens/catalogue/settings/contentTemplateForm.ts';

export type ChoosableContentTemplate = Pick<
  ContentTemplate,
  'contentTemplateId' | 'name' | 'isDefault'
>;

export const NO_CONTENT_TEMPLATE_CHOICE_LABEL = '商品テンプレートを使わない';

export function contentTemplateChoicesOf(
  templates: readonly ChoosableContentTemplate[],
): readonly { readonly optionValue: string; readonly label: string }[] {
  const defaultTemplate = defaultTemplateOf(templates);
  return [
    { optionValue: '', label: NO_CONTENT_TEMPLATE_CHOICE_LABEL },
    ...templates.map((template) => ({
      optionValue: String(template.contentTemplateId),
      label: template === defaultTemplate ? `${template.name}（既定）` : template.name,
    })),
  ];
}

export function contentTemplateIdOfChoice(optionValue: string): number | null {
  return optionValue === '' ? null : Number(optionValue);
}

/** What is chosen once the templates have been read. */
export function keptContentTemplateIdOf(
  chosenId: number | null,
  templates: readonly ChoosableContentTemplate[],
): number | null {
  const kept =
    templates.find(({ contentTemplateId }) => contentTemplateId === chosenId) ??
    defaultTemplateOf(templates);
  return kept?.contentTemplateId ?? null;
}

function defaultTemplateOf(
  templates: readonly ChoosableContentTemplate[],
): ChoosableContentTemplate | undefined {
  return templates.find(({ isDefault }) => isDefault);
}
