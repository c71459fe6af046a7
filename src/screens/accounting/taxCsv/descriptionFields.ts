import type {
  InsertableField,
  PlatformDescriptionSample,
} from '#screens/catalogue/accounting/taxCsvSettings.ts';
import {
  descriptionFieldNameOf,
  nameBeforeParticleOf,
} from '#screens/catalogue/accounting/taxCsvVocabulary.ts';

export type DescriptionFieldChoice = {
  readonly fieldCode: string;
  readonly fieldName: string;
  readonly isSometimesEmpty: boolean;
};

export type FieldValueExplanation = {
  readonly fieldCode: string;
  readonly fieldName: string;
  readonly valueText: string;
  /** Null for a field that every sale fills. */
  readonly sometimesEmptyText: string | null;
  /** Where the value differs by marketplace. */
  readonly platformGroupWordings: readonly PlatformGroupWording[];
};

export type PlatformGroupWording = {
  readonly platformCodes: readonly string[];
  readonly wordingText: string;
};

/** The number of a sale, for which each marketplace has a word of its own. */
export const SALE_REFERENCE_FIELD_CODE = 'sale_reference_id';
export const SOMETIMES_EMPTY_FIELD_TEXT =
  'どのフリマでも、Selvio の商品と紐付いた売上にのみ入ります';

/** Without the fields that this version has no name for. */
export function descriptionFieldChoicesOf(
  fields: readonly InsertableField[],
): readonly DescriptionFieldChoice[] {
  return fields.flatMap(({ fieldCode, isSometimesEmpty }) => {
    const fieldName = descriptionFieldNameOf(fieldCode);
    return fieldName === null ? [] : { fieldCode, fieldName, isSometimesEmpty };
  });
}

export function descriptionFieldExplanationsOf(
  fields: readonly InsertableField[],
  samples: readonly PlatformDescriptionSample[],
): readonly FieldValueExplanation[] {
  return descriptionFieldChoicesOf(fields).map(({ fieldCode, fieldName, isSometimesEmpty }) => ({
    fieldCode,
    fieldName,
    valueText: VALUE_TEXT_BY_FIELD_CODE.get(fieldCode) ?? '',
    sometimesEmptyText: isSometimesEmpty ? SOMETIMES_EMPTY_FIELD_TEXT : null,
    platformGroupWordings:
      fieldCode === SALE_REFERENCE_FIELD_CODE ? platformGroupWordingsOf(samples) : [],
  }));
}

function platformGroupWordingsOf(
  samples: readonly PlatformDescriptionSample[],
): readonly PlatformGroupWording[] {
  const groups = Map.groupBy(samples, (sample) => sample.saleReferenceName);
  return [...groups].map(([saleReferenceName, samplesOfGroup]) => ({
    platformCodes: samplesOfGroup.map((sample) => sample.platformCode),
    wordingText: `${nameBeforeParticleOf(saleReferenceName)}が入ります`,
  }));
}

const VALUE_TEXT_BY_FIELD_CODE: ReadonlyMap<string, string> = new Map([
  ['ordered_date', '購入された日（例 2026/11/12）'],
  ['platform_name', '売れたフリマの名前（例 メルカリ）'],
  [SALE_REFERENCE_FIELD_CODE, '売上を特定する番号'],
  ['product_name', 'フリマの明細の商品名'],
  ['settlement_kind', '「売上」または「取消」'],
  ['sku_code', 'Selvio の商品の SKU'],
  ['product_tags', 'Selvio の商品のタグ'],
  ['product_memo', 'Selvio の商品の整理用のメモ'],
]);
