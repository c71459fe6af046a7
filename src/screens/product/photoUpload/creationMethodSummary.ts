/** Null when the seller has nothing to choose. */
export function creationMethodSummaryOf({
  isContentTemplateAvailable,
  chosenContentTemplateName,
  isAiGenerationAvailable,
  isAiGenerationChosen,
}: {
  readonly isContentTemplateAvailable: boolean;
  readonly chosenContentTemplateName: string | null;
  readonly isAiGenerationAvailable: boolean;
  readonly isAiGenerationChosen: boolean;
}): string | null {
  const templatePart =
    chosenContentTemplateName === null
      ? '商品テンプレートなし'
      : `商品テンプレート「${chosenContentTemplateName}」`;
  const parts = [
    ...(isContentTemplateAvailable ? [templatePart] : []),
    ...(isAiGenerationAvailable ? [isAiGenerationChosen ? 'AI で作る' : 'AI で作らない'] : []),
  ];
  return parts.join('・') || null;
}
