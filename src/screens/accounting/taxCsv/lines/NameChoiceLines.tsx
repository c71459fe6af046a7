import {
  choosableNameKindsOf,
  registeredNamesOfKind,
} from '#screens/catalogue/accounting/registeredNames.ts';
import type {
  JournalLineSetting,
  TaxCsvSettings,
} from '#screens/catalogue/accounting/taxCsvSettings.ts';
import {
  journalLineRoleNameOf,
  nameBeforeParticleOf,
  nameKindNameOf,
  type TaxCsvNameKind,
  taxSoftwareNameOf,
} from '#screens/catalogue/accounting/taxCsvVocabulary.ts';
import { SettingValueTextPartTone } from '#screens/catalogue/choices/settingValueText.ts';
import { cn } from '#screens/kit/basics/cn.ts';
import { focusRingInsideClass } from '#screens/kit/basics/controlClasses.ts';
import { NewChoiceRegistrationLine } from '#screens/kit/choiceFields/NewChoiceRegistrationLine.tsx';
import {
  CHOICE_LINE_CLASS,
  CHOICE_LINE_GROUND_CLASS,
  CHOICE_LIST_CLASS,
  CHOSEN_CHOICE_LINE_CLASS,
  ChoiceLineText,
  ChoiceMark,
} from '#screens/kit/choiceLists/ChoiceOptionList.tsx';
import { ChoicePickerLine } from '#screens/kit/choicePickers/ChoicePickerLine.tsx';
import { SummaryLineList } from '#screens/kit/summaryLines/SummaryLineList.tsx';
import type { TaxCsvLinePageContext } from '../taxCsvLinePageContext.ts';
import { chosenNameOf } from '../taxCsvSettingDraftPolicy.ts';

type NameChoiceLinesInputs = {
  readonly settings: TaxCsvSettings;
  readonly line: JournalLineSetting;
  readonly refusalText: string | null;
  readonly isDisabled: boolean;
  /** Null for no name of the kind. */
  readonly onChoose: (kind: TaxCsvNameKind, name: string | null) => void;
  readonly onRegister: TaxCsvLinePageContext['registerName'];
};

const LIST_LABEL = '登録した名前から選ぶ';
const NO_NAME_TEXT = 'なし';

export function NameChoiceLines({
  settings,
  line,
  refusalText,
  isDisabled,
  onChoose,
  onRegister,
}: NameChoiceLinesInputs) {
  const kinds = choosableNameKindsOf(settings.nameKinds);
  if (kinds.length === 0) return null;
  return (
    <div className="flex flex-col gap-1.5">
      <h4 className="text-xs font-semibold">{LIST_LABEL}</h4>
      <SummaryLineList listLabel={LIST_LABEL}>
        {kinds.map((kind) => {
          const chosenName = chosenNameOf(line, kind);
          return (
            <ChoicePickerLine
              key={kind}
              label={nameKindNameOf(kind)}
              accessibleName={`${journalLineRoleNameOf(line.journalLineRole)}の${nameKindNameOf(kind)}`}
              shownValue={{
                parts: [
                  {
                    text: chosenName ?? NO_NAME_TEXT,
                    tone:
                      chosenName === null
                        ? SettingValueTextPartTone.PLAIN
                        : SettingValueTextPartTone.CHOSEN,
                  },
                ],
                isInChoices: true,
                isUnset: chosenName === null,
              }}
              isDisabled={isDisabled}
            >
              {(closePicker, openingNumber) => (
                <NameChoices
                  key={openingNumber}
                  settings={settings}
                  kind={kind}
                  chosenName={chosenName}
                  onChoose={(name) => {
                    onChoose(kind, name);
                    closePicker();
                  }}
                  onRegister={onRegister}
                />
              )}
            </ChoicePickerLine>
          );
        })}
      </SummaryLineList>
      {refusalText && (
        <p role="alert" className="text-xs whitespace-pre-line text-danger">
          {refusalText}
        </p>
      )}
    </div>
  );
}

function NameChoices({
  settings: { taxSoftware, registeredNames, nameMaxLengths },
  kind,
  chosenName,
  onChoose,
  onRegister,
}: {
  readonly settings: TaxCsvSettings;
  readonly kind: TaxCsvNameKind;
  readonly chosenName: string | null;
  readonly onChoose: (name: string | null) => void;
  readonly onRegister: TaxCsvLinePageContext['registerName'];
}) {
  const maxLength = nameMaxLengths.get(kind) ?? null;
  const software = nameBeforeParticleOf(taxSoftwareNameOf(taxSoftware));
  const lengthHint = maxLength === null ? '' : `${maxLength} 字まで入力できます。`;
  return (
    <div className="flex flex-col gap-2">
      <div className={CHOICE_LIST_CLASS}>
        {[null, ...registeredNamesOfKind(registeredNames, kind)].map((name) => {
          const isChosen = name === chosenName;
          return (
            <button
              key={name === null ? '' : `name ${name}`}
              type="button"
              aria-pressed={isChosen}
              onClick={() => onChoose(name)}
              className={cn(
                CHOICE_LINE_CLASS,
                CHOICE_LINE_GROUND_CLASS,
                focusRingInsideClass,
                isChosen && CHOSEN_CHOICE_LINE_CLASS,
              )}
            >
              <ChoiceLineText label={name ?? NO_NAME_TEXT} supplementText={null} />
              <ChoiceMark isChosen={isChosen} />
            </button>
          );
        })}
      </div>
      <NewChoiceRegistrationLine
        openLabel="新しく登録"
        confirmLabel="登録して選ぶ"
        inputAccessibleName={`新しい${nameKindNameOf(kind)}の名前`}
        maxLength={maxLength}
        lengthHint={`${software}に登録されている名前と同じ表記で入力してください。${lengthHint}`}
        onRegister={async (name) => {
          const refusalText = await onRegister({ nameKind: kind, name });
          if (refusalText === null) onChoose(name);
          return refusalText;
        }}
      />
    </div>
  );
}
