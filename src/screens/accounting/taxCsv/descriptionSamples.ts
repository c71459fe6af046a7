import type {
  DescriptionPreviews,
  PlatformDescriptionSample,
} from '#screens/catalogue/accounting/taxCsvSettings.ts';
import {
  descriptionFieldNameOf,
  nameBeforeParticleOf,
  taxSoftwareNameOf,
} from '#screens/catalogue/accounting/taxCsvVocabulary.ts';
import type { TaxSoftware } from '#screens/catalogue/accountingEnums.ts';
import { type NamedPlatform, platformNameOf } from '#screens/catalogue/platforms/platformNames.ts';
import {
  type ServerAnswer,
  ServerAnswerKind,
} from '#screens/catalogue/serverAnswers/serverAnswer.ts';
import { EMPTY_DESCRIPTION_TEXT } from './taxCsvSettingTexts.ts';

export type DescriptionSampleLine = {
  readonly platformCode: string;
  readonly platformName: string;
  readonly descriptionText: string;
  /** Null without a maximum. */
  readonly lengthText: string | null;
  readonly isOverMaxLength: boolean;
  readonly omittedFieldTexts: readonly string[];
  readonly noteTexts: readonly string[];
};

export type DescriptionLengthAdvice = {
  readonly lengthRuleText: string | null;
  readonly overflowWarningText: string | null;
};

export function descriptionSampleLinesOf(
  samples: readonly PlatformDescriptionSample[],
  maxLength: number | null,
  selectedPlatforms: readonly NamedPlatform[],
): readonly DescriptionSampleLine[] {
  return samples.map((sample) => ({
    platformCode: sample.platformCode,
    platformName: platformNameOf(sample.platformCode, selectedPlatforms),
    descriptionText: sample.description || EMPTY_DESCRIPTION_TEXT,
    lengthText: maxLength === null ? null : `${sample.descriptionLength} / ${maxLength} 字`,
    isOverMaxLength: maxLength !== null && sample.descriptionLength > maxLength,
    omittedFieldTexts: fieldTextsOf(sample.omittedFields, 'が入りきりません'),
    noteTexts: [
      ...fieldTextsOf(sample.shortenedFields, 'を短縮しました'),
      ...fieldTextsOf(sample.emptyFields, 'は空欄です'),
    ],
  }));
}

export function descriptionLengthAdviceOf(
  samples: readonly PlatformDescriptionSample[],
  maxLength: number | null,
  taxSoftware: TaxSoftware,
): DescriptionLengthAdvice {
  if (maxLength === null) return { lengthRuleText: null, overflowWarningText: null };
  const software = nameBeforeParticleOf(taxSoftwareNameOf(taxSoftware));
  return {
    lengthRuleText: `${software}の摘要は ${maxLength} 字までです。超える場合は、商品名・商品のメモ・商品のタグの順に短縮します。`,
    overflowWarningText: hasOmittedDescriptionField(samples)
      ? `この書式では、${software}の ${maxLength} 字に入りきらない項目があります。項目を減らすか、文を短くしてください。このままでも保存と出力はできます。`
      : null,
  };
}

export function hasOmittedDescriptionField(samples: readonly PlatformDescriptionSample[]): boolean {
  return samples.some((sample) => sample.omittedFields.length > 0);
}

/** Only the answer to the latest request counts. One that failed leaves what is shown. */
export function previewsAfterAnswer(
  current: DescriptionPreviews | null,
  {
    requestNumber,
    answer,
  }: { readonly requestNumber: number; readonly answer: ServerAnswer<DescriptionPreviews> },
  latestRequestNumber: number,
): DescriptionPreviews | null {
  return requestNumber === latestRequestNumber && answer.kind === ServerAnswerKind.DONE
    ? answer.doneBody
    : current;
}

function fieldTextsOf(fieldCodes: readonly string[], whatHappened: string): readonly string[] {
  return fieldCodes.flatMap((fieldCode) => {
    const fieldName = descriptionFieldNameOf(fieldCode);
    return fieldName === null ? [] : `${nameBeforeParticleOf(fieldName)}${whatHappened}`;
  });
}
