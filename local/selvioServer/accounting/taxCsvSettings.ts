import { z } from 'zod';
import { type SellerSettings, sellerSettingsOf } from '../seller/sellerSettings.ts';
import { type SellerState, sellerPart } from '../sellerState.ts';

export const taxSoftware = z.enum(['YAYOI', 'FREEE', 'MONEY_FORWARD']);

export type TaxSoftware = z.infer<typeof taxSoftware>;

export const nameKind = z.enum(['SUB_ACCOUNT', 'DEPARTMENT', 'TAG', 'ITEM', 'MEMO_TAG']);

export type NameKind = z.infer<typeof nameKind>;

/** In the order in which they are listed. */
export const switchedRole = z.enum(['SALES', 'FEE', 'SHIPPING', 'DONATION']);

export type JournalLineRole =
  z.infer<typeof switchedRole> | 'RECEIVABLE' | 'OPTION_FEE' | 'PAYOUT_FEE';

const accountRecord = z.object({ ledgerAccountName: z.string(), subAccountTemplate: z.string() });

const lineTextsRecord = accountRecord.extend({
  descriptionTemplate: z.string(),
  nameChoices: z.array(z.object({ nameKind, name: z.string() })),
});

const lineSettingsRecord = z.object({
  lines: z.array(lineTextsRecord.extend({ role: switchedRole, isOutput: z.boolean() })),
  receivableLine: accountRecord,
  payoutFeeLine: lineTextsRecord,
});

export type LineSettings = z.infer<typeof lineSettingsRecord>;
export type LineTexts = z.infer<typeof lineTextsRecord>;

export const taxCsvOf = sellerPart(
  'taxCsv',
  z.object({
    software: taxSoftware.default('YAYOI'),
    /** Only where the seller has changed them. */
    lineSettings: z.partialRecord(taxSoftware, lineSettingsRecord).default({}),
    registeredNames: z
      .array(z.object({ software: taxSoftware, nameKind, name: z.string() }))
      .default([]),
    /** The latest one is the last. */
    exports: z
      .array(z.object({ taxExportId: z.int(), periodFrom: z.iso.date(), periodTo: z.iso.date() }))
      .default([]),
  }),
);

type SoftwareTraits = {
  /** In the order in which they are shown. */
  readonly nameKinds: readonly NameKind[];
  /** In characters. */
  readonly maxNameLength: number;
  readonly maxDescriptionLength: number | null;
  readonly hasPayoutFeeLine: boolean;
};

export const TAX_SOFTWARE: Readonly<Record<TaxSoftware, SoftwareTraits>> = {
  YAYOI: {
    nameKinds: ['SUB_ACCOUNT'],
    maxNameLength: 24,
    maxDescriptionLength: 64,
    hasPayoutFeeLine: true,
  },
  FREEE: {
    nameKinds: ['ITEM', 'DEPARTMENT', 'MEMO_TAG'],
    maxNameLength: 30,
    maxDescriptionLength: null,
    hasPayoutFeeLine: false,
  },
  MONEY_FORWARD: {
    nameKinds: ['SUB_ACCOUNT', 'DEPARTMENT', 'TAG'],
    maxNameLength: 40,
    maxDescriptionLength: 200,
    hasPayoutFeeLine: true,
  },
};

/** The first one is the usual one. */
export const LEDGER_ACCOUNT_CANDIDATES: Readonly<Record<JournalLineRole, readonly string[]>> = {
  SALES: ['売上高', '雑収入'],
  FEE: ['支払手数料', '販売手数料'],
  SHIPPING: ['荷造運賃', '発送費'],
  DONATION: ['事業主貸', '寄附金'],
  RECEIVABLE: ['売掛金', '未収入金'],
  OPTION_FEE: ['支払手数料', '荷造運賃'],
  PAYOUT_FEE: ['支払手数料', '雑費'],
};

export function lineSettingsOf(seller: SellerState, software: TaxSoftware): LineSettings {
  return taxCsvOf(seller).lineSettings[software] ?? usualLineSettings(sellerSettingsOf(seller));
}

/** Lines, accounts and descriptions go along. Sub-accounts and names stay with the software they are of. */
export function switchTaxSoftware(seller: SellerState, next: TaxSoftware): void {
  const kept = taxCsvOf(seller);
  const present = kept.lineSettings[kept.software];
  if (present && next !== kept.software) {
    const own = lineSettingsOf(seller, next);
    const namesOf = ({ subAccountTemplate, nameChoices }: LineTexts) => ({
      subAccountTemplate,
      nameChoices,
    });
    kept.lineSettings[next] = {
      lines: own.lines.map((line) => ({
        ...line,
        ...present.lines.find(({ role }) => role === line.role),
        ...namesOf(line),
      })),
      receivableLine: {
        ledgerAccountName: present.receivableLine.ledgerAccountName,
        subAccountTemplate: own.receivableLine.subAccountTemplate,
      },
      payoutFeeLine: { ...present.payoutFeeLine, ...namesOf(own.payoutFeeLine) },
    };
  }
  kept.software = next;
}

type BusinessEntityKind = SellerSettings['businessEntityKind'];

const USUAL_DONATION_ACCOUNT: Readonly<Record<BusinessEntityKind, string>> = {
  SOLE_PROPRIETOR: '事業主貸',
  CORPORATION: '寄附金',
};

/** The usual account of donations goes along; one that the seller chose stays. */
export function changeBusinessEntityKind(seller: SellerState, next: BusinessEntityKind): void {
  const settings = sellerSettingsOf(seller);
  const former = USUAL_DONATION_ACCOUNT[settings.businessEntityKind];
  for (const { lines } of Object.values(taxCsvOf(seller).lineSettings)) {
    for (const line of lines) {
      if (line.role === 'DONATION' && line.ledgerAccountName === former) {
        line.ledgerAccountName = USUAL_DONATION_ACCOUNT[next];
      }
    }
  }
  settings.businessEntityKind = next;
}

function usualLineSettings({ businessEntityKind }: SellerSettings): LineSettings {
  const textsOf = (role: JournalLineRole): LineTexts => ({
    ledgerAccountName: LEDGER_ACCOUNT_CANDIDATES[role][0] ?? '',
    subAccountTemplate: '',
    descriptionTemplate: '{{platform_name}} {{product_name}} {{sale_reference_id}}',
    nameChoices: [],
  });
  const lines = switchedRole.options.map((role) => ({ role, isOutput: true, ...textsOf(role) }));
  return {
    lines: lines.map((line) =>
      line.role === 'DONATION'
        ? { ...line, ledgerAccountName: USUAL_DONATION_ACCOUNT[businessEntityKind] }
        : line,
    ),
    receivableLine: { ledgerAccountName: '売掛金', subAccountTemplate: '' },
    payoutFeeLine: {
      ...textsOf('PAYOUT_FEE'),
      descriptionTemplate: '{{platform_name}} 振込手数料',
    },
  };
}
