import { CATEGORY_FIELD_NAME } from '#screens/catalogue/categories/categoryPaths.ts';
import { CHOSEN_NAME_NOT_READ_TEXT } from '#screens/catalogue/listingFieldChoices/categoryFit.ts';
import {
  LISTING_FIELD_INPUTS_BY_PLATFORM,
  SHIPPING_METHOD_FIELD_NAMES,
} from '#screens/catalogue/listingFieldChoices/listingFieldInputs.ts';
import {
  ListingFieldMismatchResolutionChoice,
  PriceMismatchResolutionChoice,
} from '#screens/catalogue/product/productAnswerEnums.ts';
import {
  type ServerAnswer,
  ServerAnswerKind,
} from '#screens/catalogue/serverAnswers/serverAnswer.ts';
import type { ListingFieldMismatch, PriceMismatch } from './mismatchResolution.ts';
import type { NamedFieldValue } from './useMismatchedValueNames.ts';

export enum MismatchValueKind {
  YEN = 'YEN',
  TEXT = 'TEXT',
}

export type MismatchValue =
  | { readonly kind: MismatchValueKind.YEN; readonly yen: number }
  | { readonly kind: MismatchValueKind.TEXT; readonly text: string };

export type MismatchedItem = {
  readonly label: string | null;
  readonly selvioValue: MismatchValue;
  readonly platformValue: MismatchValue;
};

/** What one listing shows otherwise than Selvio, and what the seller can do about it. */
export type MismatchSection<Choice> = {
  readonly heading: string;
  readonly mismatchedItems: readonly MismatchedItem[];
  readonly holdingNote: string;
  readonly holdingHint: string;
  readonly choices: readonly { readonly choice: Choice; readonly label: string }[];
};

const HOLDING_TEXTS = {
  holdingNote: '選ぶまで、この出品に変更を送りません。',
  holdingHint:
    'Selvio で価格や内容を変えても、選ぶまでこの出品には送らず、数量も上げません。売れたときなどに出品を終える送信は止めません。',
};

export function priceMismatchSectionOf(
  { variations }: PriceMismatch,
  platformName: string,
): MismatchSection<PriceMismatchResolutionChoice> {
  return {
    heading: `${platformName}の価格が Selvio と違います`,
    mismatchedItems: variations.map(({ variationName, selvioPrice, observedPrice }) => ({
      label: variationName,
      selvioValue: { kind: MismatchValueKind.YEN, yen: selvioPrice },
      platformValue: { kind: MismatchValueKind.YEN, yen: observedPrice },
    })),
    ...HOLDING_TEXTS,
    choices: [
      {
        choice: PriceMismatchResolutionChoice.REVERT_TO_SELVIO_PRICE,
        label: 'Selvio の価格に戻す',
      },
      {
        choice: PriceMismatchResolutionChoice.COPY_PLATFORM_PRICE,
        label: 'フリマの価格を Selvio に写す',
      },
    ],
  };
}

export function listingFieldMismatchSectionOf(
  { fields }: ListingFieldMismatch,
  platformCode: string,
  platformName: string,
  {
    isResolutionConnected,
    namesAnswer,
  }: {
    readonly isResolutionConnected: boolean;
    /** Null while they are being read. */
    readonly namesAnswer: ServerAnswer<readonly NamedFieldValue[]> | null;
  },
): MismatchSection<ListingFieldMismatchResolutionChoice> {
  const fieldInputs = LISTING_FIELD_INPUTS_BY_PLATFORM[platformCode] ?? [];
  return {
    heading: `${platformName}の出品項目が Selvio と違います`,
    mismatchedItems: fields.map(({ fieldName, selvioValue, observedValue }) => {
      const input = fieldInputs.find((one) => one.fieldName === fieldName);
      const label = input?.label ?? 'その他の出品項目';
      const shownValueOf = (value: unknown): MismatchValue => ({
        kind: MismatchValueKind.TEXT,
        text:
          isTextOrNumber(value) && input && !input.isFreeText
            ? chosenValueTextOf(fieldName, String(value), label, namesAnswer)
            : fieldValueTextOf(value),
      });
      return {
        label,
        selvioValue: shownValueOf(selvioValue),
        platformValue: shownValueOf(observedValue),
      };
    }),
    ...HOLDING_TEXTS,
    choices: isResolutionConnected
      ? [
          {
            choice: ListingFieldMismatchResolutionChoice.MATCH_PLATFORM_TO_SELVIO,
            label: 'フリマを Selvio に合わせる',
          },
          {
            choice: ListingFieldMismatchResolutionChoice.IMPORT_TO_SELVIO,
            label: 'Selvio に取り込む',
          },
        ]
      : [],
  };
}

function isTextOrNumber(value: unknown): value is string | number {
  return typeof value === 'string' || typeof value === 'number';
}

function chosenValueTextOf(
  fieldName: string,
  value: string,
  label: string,
  namesAnswer: ServerAnswer<readonly NamedFieldValue[]> | null,
): string {
  if (!namesAnswer) return '選択肢を読んでいます…';
  const hasOnlyIdentifier = [CATEGORY_FIELD_NAME, ...SHIPPING_METHOD_FIELD_NAMES].includes(
    fieldName,
  );
  if (namesAnswer.kind !== ServerAnswerKind.DONE) {
    return hasOnlyIdentifier ? CHOSEN_NAME_NOT_READ_TEXT : value;
  }
  const named = namesAnswer.doneBody.find(
    (one) => one.fieldName === fieldName && one.value === value,
  );
  if (named?.name) return named.name;
  return hasOnlyIdentifier ? `不明な${label}（ID ${value}）` : value;
}

function fieldValueTextOf(value: unknown): string {
  if (value === null || value === undefined) return 'なし';
  if (isTextOrNumber(value)) return String(value);
  const { kind, name } = Object(value) as { readonly kind?: unknown; readonly name?: unknown }; // any record may have them
  if (kind === 'NONE') return 'なし';
  return typeof name === 'string' ? name : JSON.stringify(value);
}
