import { BusinessEntityKind } from '../settingValues/settingValues.ts';
import type { SellerSettings } from './sellerSettings.ts';

/** How the journals of the tax CSV files are written. */
export type SellerTaxSetting = Pick<SellerSettings, 'businessEntityKind' | 'isTaxableBusiness'>;

/** Holds what changes. */
export type SellerTaxSettingEdit = Partial<SellerTaxSetting>;

export type TaxSettingSectionView = {
  readonly businessEntityChoices: readonly {
    readonly businessEntityKind: BusinessEntityKind;
    readonly label: string;
    readonly isSelected: boolean;
  }[];
  readonly isTaxableBusiness: boolean;
  readonly donationLedgerAccountText: string;
  readonly taxCategoryText: string;
};

export function describeTaxSettingSection({
  businessEntityKind,
  isTaxableBusiness,
}: SellerTaxSetting): TaxSettingSectionView {
  return {
    businessEntityChoices: Object.values(BusinessEntityKind).map((kind) => ({
      businessEntityKind: kind,
      label: TEXTS_BY_ENTITY_KIND[kind].label,
      isSelected: kind === businessEntityKind,
    })),
    isTaxableBusiness,
    donationLedgerAccountText: TEXTS_BY_ENTITY_KIND[businessEntityKind].donation,
    taxCategoryText: isTaxableBusiness
      ? '税区分は、売上を課税売上 10%、販売手数料と送料を課税仕入 10% で出します。'
      : '税区分はすべて対象外で出します。',
  };
}

/** Such as 個人・課税事業者. */
export function taxSettingSummaryOf({
  businessEntityKind,
  isTaxableBusiness,
}: SellerTaxSetting): string {
  const taxableText = isTaxableBusiness ? '課税事業者' : '課税事業者ではない';
  return `${TEXTS_BY_ENTITY_KIND[businessEntityKind].label}・${taxableText}`;
}

const TEXTS_BY_ENTITY_KIND: Readonly<
  Record<BusinessEntityKind, { readonly label: string; readonly donation: string }>
> = {
  [BusinessEntityKind.SOLE_PROPRIETOR]: {
    label: '個人',
    donation: '寄付は事業主貸で出します。',
  },
  [BusinessEntityKind.CORPORATION]: {
    label: '法人',
    donation: '寄付は寄附金で出します。',
  },
};
