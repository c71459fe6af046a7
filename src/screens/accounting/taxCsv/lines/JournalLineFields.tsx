import type {
  InsertableField,
  JournalLineSetting,
} from '#screens/catalogue/accounting/taxCsvSettings.ts';
import {
  TaxCsvNameKind,
  TaxCsvSettingField,
} from '#screens/catalogue/accounting/taxCsvVocabulary.ts';
import type { TaxCsvLinePageContext } from '../taxCsvLinePageContext.ts';
import { fieldRefusalTextOf } from '../taxCsvRefusals.ts';
import { draftWithLineChanged, draftWithNameChoice } from '../taxCsvSettingDraftPolicy.ts';
import { DescriptionTemplateField } from './DescriptionTemplateField.tsx';
import { LedgerAccountField } from './LedgerAccountField.tsx';
import { NameChoiceLines } from './NameChoiceLines.tsx';
import { SubAccountField } from './SubAccountField.tsx';

/** What every line with a description is made of. */
export function JournalLineFields({
  context: { settings, fieldRefusal, isSending, changeDraft, registerName },
  line,
  subAccountNote,
  descriptionFields,
  hasOmittedField,
}: {
  readonly context: TaxCsvLinePageContext;
  readonly line: JournalLineSetting;
  readonly subAccountNote?: string;
  readonly descriptionFields: readonly InsertableField[];
  readonly hasOmittedField: boolean;
}) {
  const { journalLineRole } = line;
  const change = (changes: Partial<JournalLineSetting>) =>
    changeDraft((draft) => draftWithLineChanged(draft, journalLineRole, changes));
  const refusalTextAt = (field: TaxCsvSettingField) =>
    fieldRefusalTextOf(fieldRefusal, journalLineRole, field);
  return (
    <>
      <LedgerAccountField
        settings={settings}
        journalLineRole={journalLineRole}
        ledgerAccountName={line.ledgerAccountName}
        refusalText={refusalTextAt(TaxCsvSettingField.LEDGER_ACCOUNT_NAME)}
        isDisabled={isSending}
        onChange={(ledgerAccountName) => change({ ledgerAccountName })}
      />
      {settings.nameKinds.includes(TaxCsvNameKind.SUB_ACCOUNT) && (
        <SubAccountField
          settings={settings}
          journalLineRole={journalLineRole}
          subAccountTemplate={line.subAccountTemplate}
          refusalText={refusalTextAt(TaxCsvSettingField.SUB_ACCOUNT_TEMPLATE)}
          note={subAccountNote}
          isDisabled={isSending}
          onChange={(subAccountTemplate) => change({ subAccountTemplate })}
          onRegister={registerName}
        />
      )}
      <NameChoiceLines
        settings={settings}
        line={line}
        refusalText={refusalTextAt(TaxCsvSettingField.NAME_CHOICE)}
        isDisabled={isSending}
        onChoose={(kind, name) =>
          changeDraft((draft) => draftWithNameChoice(draft, journalLineRole, kind, name))
        }
        onRegister={registerName}
      />
      <DescriptionTemplateField
        settings={settings}
        line={line}
        descriptionFields={descriptionFields}
        hasOmittedField={hasOmittedField}
        refusalText={refusalTextAt(TaxCsvSettingField.DESCRIPTION_TEMPLATE)}
        isDisabled={isSending}
        onChange={(descriptionTemplate) => change({ descriptionTemplate })}
      />
    </>
  );
}
