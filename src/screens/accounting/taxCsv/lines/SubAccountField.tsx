import { useId, useState } from 'react';
import { subAccountCandidatesOf } from '#screens/catalogue/accounting/registeredNames.ts';
import type { TaxCsvSettings } from '#screens/catalogue/accounting/taxCsvSettings.ts';
import {
  type JournalLineRole,
  journalLineRoleNameOf,
  TaxCsvNameKind,
} from '#screens/catalogue/accounting/taxCsvVocabulary.ts';
import { templatePartsOf } from '#screens/catalogue/fields/templateFieldPolicy.ts';
import { CandidateButtons } from '#screens/kit/choiceFields/CandidateButtons.tsx';
import {
  TemplateFieldInput,
  TemplateFieldInputTone,
} from '#screens/kit/templateField/TemplateFieldInput.tsx';
import { descriptionFieldChoicesOf } from '../descriptionFields.ts';
import type { TaxCsvLinePageContext } from '../taxCsvLinePageContext.ts';
import { overLengthTextOf, templateTextLengthOf } from '../taxCsvSaveBlock.ts';
import { isBlank } from '../taxCsvSettingDraftPolicy.ts';

type SubAccountFieldInputs = {
  readonly settings: TaxCsvSettings;
  readonly journalLineRole: JournalLineRole;
  readonly subAccountTemplate: string;
  readonly refusalText: string | null;
  readonly note?: string;
  readonly isDisabled: boolean;
  readonly onChange: (subAccountTemplate: string) => void;
  readonly onRegister: TaxCsvLinePageContext['registerName'];
};

export function SubAccountField({
  settings,
  journalLineRole,
  subAccountTemplate,
  refusalText,
  note,
  isDisabled,
  onChange,
  onRegister,
}: SubAccountFieldInputs) {
  const messagesId = useId();
  const [registrationMessage, setRegistrationMessage] = useState<string | null>(null);
  const candidates = subAccountCandidatesOf(subAccountTemplate, settings);
  const overLengthText = overLengthTextIn(subAccountTemplate, settings);
  const isRefused = (overLengthText ?? refusalText) !== null && registrationMessage === null;

  const edit = (template: string) => {
    setRegistrationMessage(null);
    onChange(template);
  };
  const register = async () => {
    const isName = templatePartsOf(subAccountTemplate).every((part) => part.kind === 'TEXT');
    setRegistrationMessage(
      isName && !isBlank(subAccountTemplate)
        ? await onRegister({
            nameKind: TaxCsvNameKind.SUB_ACCOUNT,
            name: subAccountTemplate.trim(),
          })
        : '補助科目の欄に名前を入力してから押すと、候補に登録します。',
    );
  };

  return (
    <div className="flex flex-col gap-1">
      <TemplateFieldInput
        label={
          <>
            補助科目 <span className="font-normal text-ink-faint">任意</span>
          </>
        }
        accessibleName={`${journalLineRoleNameOf(journalLineRole)}の補助科目`}
        template={subAccountTemplate}
        fieldChoices={descriptionFieldChoicesOf(settings.subAccountFields)}
        onTemplateChange={edit}
        showsFieldBank={false}
        tone={isRefused ? TemplateFieldInputTone.REFUSED : TemplateFieldInputTone.PLAIN}
        describedById={messagesId}
        isDisabled={isDisabled}
      />
      <CandidateButtons
        candidates={candidates}
        onChoose={(index) => edit(candidates[index]?.template ?? subAccountTemplate)}
        registerButton={{ label: '新しく登録', onRegister: register }}
        isDisabled={isDisabled}
      />
      <div id={messagesId} className="flex flex-col gap-1 text-xs whitespace-pre-line empty:hidden">
        {refusalText && (
          <p role="alert" className="text-danger">
            {refusalText}
          </p>
        )}
        {registrationMessage && (
          <p role="status" className="text-ink-soft">
            {registrationMessage}
          </p>
        )}
        {overLengthText && <p className="text-danger">{overLengthText}</p>}
      </div>
      {note && <p className="text-xs text-ink-faint">{note}</p>}
    </div>
  );
}

function overLengthTextIn(
  template: string,
  { taxSoftware, nameMaxLengths }: TaxCsvSettings,
): string | null {
  const maxLength = nameMaxLengths.get(TaxCsvNameKind.SUB_ACCOUNT) ?? null;
  const textLength = templateTextLengthOf(template);
  return maxLength !== null && textLength > maxLength
    ? overLengthTextOf(taxSoftware, TaxCsvNameKind.SUB_ACCOUNT, maxLength, textLength)
    : null;
}
