import type { TaxCsvSettings } from '#screens/catalogue/accounting/taxCsvSettings.ts';
import {
  nameKindNameOf,
  TaxCsvNameKind,
  taxSoftwareNameOf,
} from '#screens/catalogue/accounting/taxCsvVocabulary.ts';
import { TaxSoftware } from '#screens/catalogue/accountingEnums.ts';

export type TaxSoftwareSwitchConfirmation = {
  readonly title: string;
  readonly description: string;
  /** What comes back when the seller returns to the present software. */
  readonly returningNote: string;
  readonly confirmLabel: string;
  readonly cancelLabel: string;
};

const { SUB_ACCOUNT, DEPARTMENT, TAG, ITEM, MEMO_TAG } = TaxCsvNameKind;

const NAME_KINDS_OF_SOFTWARE: Readonly<Record<TaxSoftware, readonly TaxCsvNameKind[]>> = {
  [TaxSoftware.YAYOI]: [SUB_ACCOUNT],
  [TaxSoftware.MONEY_FORWARD]: [SUB_ACCOUNT, DEPARTMENT, TAG],
  [TaxSoftware.FREEE]: [ITEM, DEPARTMENT, MEMO_TAG],
};

/** Null where nothing that the seller chose would stop to apply. */
export function taxSoftwareSwitchConfirmationOf(
  { isCustomized, taxSoftware }: TaxCsvSettings,
  nextTaxSoftware: TaxSoftware,
): TaxSoftwareSwitchConfirmation | null {
  if (!isCustomized || nextTaxSoftware === taxSoftware) return null;
  const present = spacedNameOf(taxSoftware);
  const next = spacedNameOf(nextTaxSoftware);
  return {
    title: withoutLooseSpaces(`申告ソフトを${next}に変更しますか？`),
    description: withoutLooseSpaces(
      `出力する行・勘定科目・書式は、そのまま使います。${kindNamesOf(taxSoftware)}は${present}用の選択のため、${next}では${kindNamesOf(nextTaxSoftware)}を選び直してください。`,
    ),
    returningNote: withoutLooseSpaces(`${present}に戻すと、${present}で選択した内容に戻ります。`),
    confirmLabel: '変更する',
    cancelLabel: 'やめる',
  };
}

/** A Latin name stands apart from the Japanese text on both sides. */
function spacedNameOf(taxSoftware: TaxSoftware): string {
  const name = taxSoftwareNameOf(taxSoftware);
  return /^[ -~]+$/.test(name) ? ` ${name} ` : name;
}

function withoutLooseSpaces(text: string): string {
  return text.replace(/(^|[、。]) /g, '$1');
}

function kindNamesOf(taxSoftware: TaxSoftware): string {
  return NAME_KINDS_OF_SOFTWARE[taxSoftware].map(nameKindNameOf).join('・');
}
