import { TaxSoftware } from '../accountingEnums.ts';

/** In the order in which texts list them. */
export enum JournalLineRole {
  SALES = 'SALES',
  FEE = 'FEE',
  SHIPPING = 'SHIPPING',
  DONATION = 'DONATION',
  RECEIVABLE = 'RECEIVABLE',
  /** Has no setting: its account is chosen at each export. */
  OPTION_FEE = 'OPTION_FEE',
  PAYOUT_FEE = 'PAYOUT_FEE',
}

/** The names that a journal line can carry beside its ledger account. */
export enum TaxCsvNameKind {
  SUB_ACCOUNT = 'SUB_ACCOUNT',
  DEPARTMENT = 'DEPARTMENT',
  TAG = 'TAG',
  ITEM = 'ITEM',
  MEMO_TAG = 'MEMO_TAG',
}

/** The field that the server refused. */
export enum TaxCsvSettingField {
  LEDGER_ACCOUNT_NAME = 'LEDGER_ACCOUNT_NAME',
  DESCRIPTION_TEMPLATE = 'DESCRIPTION_TEMPLATE',
  SUB_ACCOUNT_TEMPLATE = 'SUB_ACCOUNT_TEMPLATE',
  NAME_CHOICE = 'NAME_CHOICE',
  REGISTERED_NAME = 'REGISTERED_NAME',
}

export const LEDGER_ACCOUNT_NAME_TARGET = 'LEDGER_ACCOUNT';

/** What a software limits the length of. */
export type NameTarget = typeof LEDGER_ACCOUNT_NAME_TARGET | TaxCsvNameKind;

export function journalLineRoleNameOf(role: JournalLineRole): string {
  return NAME_BY_JOURNAL_LINE_ROLE[role];
}

export function nameKindNameOf(kind: TaxCsvNameKind): string {
  return NAME_BY_NAME_KIND[kind];
}

export function nameTargetNameOf(target: NameTarget): string {
  return target === LEDGER_ACCOUNT_NAME_TARGET ? '勘定科目' : nameKindNameOf(target);
}

/** Null for a field that this version doesn't know, and so doesn't offer. */
export function descriptionFieldNameOf(fieldCode: string): string | null {
  return NAME_BY_FIELD_CODE.get(fieldCode) ?? null;
}

export function taxSoftwareNameOf(taxSoftware: TaxSoftware): string {
  return NAME_BY_TAX_SOFTWARE[taxSoftware];
}

/** What the software calls the description of a journal line. */
export function descriptionWordOf(taxSoftware: TaxSoftware): string {
  return taxSoftware === TaxSoftware.FREEE ? '備考' : '摘要';
}

/** With a space after a Latin letter or a digit, as Japanese texts set it before a particle. */
export function nameBeforeParticleOf(text: string): string {
  return /[A-Za-z0-9]$/.test(text) ? `${text} ` : text;
}

const NAME_BY_JOURNAL_LINE_ROLE: Readonly<Record<JournalLineRole, string>> = {
  [JournalLineRole.SALES]: '売上',
  [JournalLineRole.FEE]: '販売手数料',
  [JournalLineRole.SHIPPING]: '送料',
  [JournalLineRole.DONATION]: '寄付',
  [JournalLineRole.RECEIVABLE]: '売掛金',
  [JournalLineRole.OPTION_FEE]: 'オプションの手数料',
  [JournalLineRole.PAYOUT_FEE]: '振込手数料',
};

const NAME_BY_NAME_KIND: Readonly<Record<TaxCsvNameKind, string>> = {
  [TaxCsvNameKind.SUB_ACCOUNT]: '補助科目',
  [TaxCsvNameKind.DEPARTMENT]: '部門',
  [TaxCsvNameKind.TAG]: 'タグ',
  [TaxCsvNameKind.ITEM]: '品目',
  [TaxCsvNameKind.MEMO_TAG]: 'メモタグ',
};

const NAME_BY_FIELD_CODE: ReadonlyMap<string, string> = new Map([
  ['ordered_date', '購入日'],
  ['platform_name', 'フリマ名'],
  ['sale_reference_id', '商品ID'],
  ['product_name', '商品名'],
  ['settlement_kind', '売上か取消か'],
  ['sku_code', 'SKU'],
  ['product_tags', '商品のタグ'],
  ['product_memo', '商品のメモ'],
]);

const NAME_BY_TAX_SOFTWARE: Readonly<Record<TaxSoftware, string>> = {
  [TaxSoftware.YAYOI]: '弥生',
  [TaxSoftware.FREEE]: 'freee',
  [TaxSoftware.MONEY_FORWARD]: 'マネーフォワード',
};
