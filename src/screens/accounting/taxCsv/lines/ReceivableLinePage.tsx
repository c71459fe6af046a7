import type { ReceivableLineSetting } from '#screens/catalogue/accounting/taxCsvSettings.ts';
import {
  JournalLineRole,
  nameBeforeParticleOf,
  TaxCsvSettingField,
  taxSoftwareNameOf,
} from '#screens/catalogue/accounting/taxCsvVocabulary.ts';
import {
  type NamedPlatform,
  platformsInSellerOrder,
} from '#screens/catalogue/platforms/platformNames.ts';
import type { TaxCsvLinePageContext } from '../taxCsvLinePageContext.ts';
import { fieldRefusalTextOf } from '../taxCsvRefusals.ts';
import { draftWithReceivableLineChanged } from '../taxCsvSettingDraftPolicy.ts';
import { LedgerAccountField } from './LedgerAccountField.tsx';
import { SubAccountField } from './SubAccountField.tsx';

/** The line that balances the others. */
export function ReceivableLinePage({ context }: { readonly context: TaxCsvLinePageContext }) {
  const { settings, draft, selectedPlatforms, fieldRefusal, isSending } = context;
  const { ledgerAccountName, subAccountTemplate } = draft.receivableLine;
  const change = (changes: Partial<ReceivableLineSetting>) =>
    context.changeDraft((current) => draftWithReceivableLineChanged(current, changes));
  const refusalTextAt = (field: TaxCsvSettingField) =>
    fieldRefusalTextOf(fieldRefusal, JournalLineRole.RECEIVABLE, field);
  const software = nameBeforeParticleOf(taxSoftwareNameOf(settings.taxSoftware));
  return (
    <>
      <p className="text-sm leading-6 text-ink-soft">
        売掛金の行は常に出力します。金額は、出力する行の貸方と借方の差額です（出力しない行の金額は含みません）。
      </p>
      <LedgerAccountField
        settings={settings}
        journalLineRole={JournalLineRole.RECEIVABLE}
        ledgerAccountName={ledgerAccountName}
        refusalText={refusalTextAt(TaxCsvSettingField.LEDGER_ACCOUNT_NAME)}
        isDisabled={isSending}
        onChange={(name) => change({ ledgerAccountName: name })}
      />
      <SubAccountField
        settings={settings}
        journalLineRole={JournalLineRole.RECEIVABLE}
        subAccountTemplate={subAccountTemplate}
        refusalText={refusalTextAt(TaxCsvSettingField.SUB_ACCOUNT_TEMPLATE)}
        note={`「フリマ名」を入れると、${examplePlatformsTextOf(selectedPlatforms)}売れたフリマの名前が補助科目に入ります。${software}の補助科目と同じ名前かをご確認ください。`}
        isDisabled={isSending}
        onChange={(template) => change({ subAccountTemplate: template })}
        onRegister={context.registerName}
      />
    </>
  );
}

function examplePlatformsTextOf(selectedPlatforms: readonly NamedPlatform[]): string {
  const names = platformsInSellerOrder(selectedPlatforms)
    .slice(0, 2)
    .map((platform) => platform.platformName);
  return names.length > 0 ? `${names.join('・')}など、` : '';
}
