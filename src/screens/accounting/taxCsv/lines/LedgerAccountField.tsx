import type { TaxCsvSettings } from '#screens/catalogue/accounting/taxCsvSettings.ts';
import {
  type JournalLineRole,
  journalLineRoleNameOf,
  LEDGER_ACCOUNT_NAME_TARGET,
  nameBeforeParticleOf,
  taxSoftwareNameOf,
} from '#screens/catalogue/accounting/taxCsvVocabulary.ts';
import { CandidateTextField } from '#screens/kit/choiceFields/CandidateButtons.tsx';
import { overLengthTextOf } from '../taxCsvSaveBlock.ts';

type LedgerAccountFieldInputs = {
  readonly settings: TaxCsvSettings;
  readonly journalLineRole: JournalLineRole;
  readonly ledgerAccountName: string;
  readonly refusalText: string | null;
  readonly isDisabled: boolean;
  readonly onChange: (ledgerAccountName: string) => void;
};

export function LedgerAccountField({
  settings: { taxSoftware, nameMaxLengths, ledgerAccountCandidates },
  journalLineRole,
  ledgerAccountName,
  refusalText,
  isDisabled,
  onChange,
}: LedgerAccountFieldInputs) {
  const maxLength = nameMaxLengths.get(LEDGER_ACCOUNT_NAME_TARGET) ?? null;
  return (
    <div className="flex flex-col gap-1">
      <CandidateTextField
        label="勘定科目"
        accessibleName={`${journalLineRoleNameOf(journalLineRole)}の勘定科目`}
        text={ledgerAccountName}
        onTextChange={onChange}
        maxLength={maxLength}
        overLengthText={(textLength) =>
          overLengthTextOf(taxSoftware, LEDGER_ACCOUNT_NAME_TARGET, maxLength ?? 0, textLength)
        }
        refusalText={refusalText}
        candidates={ledgerAccountCandidates.get(journalLineRole) ?? []}
        isDisabled={isDisabled}
      />
      <p className="text-xs text-ink-faint">
        {nameBeforeParticleOf(taxSoftwareNameOf(taxSoftware))}
        の勘定科目と同じ名前で入力してください。候補にない名前も入力できます。
      </p>
    </div>
  );
}
