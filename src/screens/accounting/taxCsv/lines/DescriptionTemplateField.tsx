import type {
  InsertableField,
  JournalLineSetting,
  TaxCsvSettings,
} from '#screens/catalogue/accounting/taxCsvSettings.ts';
import {
  descriptionWordOf,
  journalLineRoleNameOf,
  taxSoftwareNameOf,
} from '#screens/catalogue/accounting/taxCsvVocabulary.ts';
import { TaxSoftware } from '#screens/catalogue/accountingEnums.ts';
import { InfoHint } from '#screens/kit/overlays/InfoHint.tsx';
import {
  TemplateFieldInput,
  TemplateFieldInputTone,
} from '#screens/kit/templateField/TemplateFieldInput.tsx';
import { descriptionFieldChoicesOf } from '../descriptionFields.ts';

type DescriptionTemplateFieldInputs = {
  readonly settings: TaxCsvSettings;
  readonly line: JournalLineSetting;
  readonly descriptionFields: readonly InsertableField[];
  /** A sample of the line has no room for a field. */
  readonly hasOmittedField: boolean;
  readonly refusalText: string | null;
  readonly isDisabled: boolean;
  readonly onChange: (descriptionTemplate: string) => void;
};

export function DescriptionTemplateField({
  settings: { taxSoftware },
  line,
  descriptionFields,
  hasOmittedField,
  refusalText,
  isDisabled,
  onChange,
}: DescriptionTemplateFieldInputs) {
  const formatName = `${descriptionWordOf(taxSoftware)}の書式`;
  const toneOfSamples = hasOmittedField
    ? TemplateFieldInputTone.WARNING
    : TemplateFieldInputTone.PLAIN;
  return (
    <TemplateFieldInput
      label={
        <span className="flex items-center gap-1">
          {formatName}
          <InfoHint label={formatName}>
            文字と項目を自由に並べられます。「,」「&quot;」と改行は CSV
            に入れられないため、出力のときに取り除きます。
          </InfoHint>
          {taxSoftware === TaxSoftware.FREEE && (
            <span className="font-normal text-ink-faint">
              {taxSoftwareNameOf(taxSoftware)} の「備考」に入ります
            </span>
          )}
        </span>
      }
      accessibleName={`${journalLineRoleNameOf(line.journalLineRole)}の${formatName}`}
      template={line.descriptionTemplate}
      fieldChoices={descriptionFieldChoicesOf(descriptionFields)}
      onTemplateChange={onChange}
      showsFieldBank
      fieldBankLabel="差し込む項目（押すと、カーソルの位置に入ります）"
      sometimesEmptyLegend="点線の項目は、売上によっては空欄になります。"
      tone={refusalText === null ? toneOfSamples : TemplateFieldInputTone.REFUSED}
      note={
        refusalText && (
          <p role="alert" className="whitespace-pre-line text-danger">
            {refusalText}
          </p>
        )
      }
      isDisabled={isDisabled}
    />
  );
}
