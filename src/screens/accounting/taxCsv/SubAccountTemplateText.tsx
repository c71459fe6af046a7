import { descriptionFieldNameOf } from '#screens/catalogue/accounting/taxCsvVocabulary.ts';
import type { TemplatePart } from '#screens/catalogue/fields/templateFieldPolicy.ts';
import { templateFieldChipClassOf } from '#screens/kit/templateField/templateFieldChip.ts';

export function SubAccountTemplateText({ parts }: { readonly parts: readonly TemplatePart[] }) {
  return parts.map((part, index) =>
    part.kind === 'TEXT' ? (
      part.text
    ) : (
      // biome-ignore lint/suspicious/noArrayIndexKey: parts have no identity
      <span key={index} className={templateFieldChipClassOf(false)}>
        {descriptionFieldNameOf(part.fieldCode) ?? '項目'}
      </span>
    ),
  );
}
