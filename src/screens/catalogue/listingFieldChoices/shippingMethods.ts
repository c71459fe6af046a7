import {
  type ServerAnswer,
  ServerAnswerKind,
} from '#screens/catalogue/serverAnswers/serverAnswer.ts';
import type { ListingFieldChoices } from './listingFieldChoices.ts';
import { SHIPPING_METHOD_FIELD_NAMES } from './listingFieldInputs.ts';

/** Why the server refuses a payer that the chosen shipping method can't take. */
export const SHIPPING_METHOD_NOT_USABLE_WITH_PAYER = 'SHIPPING_METHOD_NOT_USABLE_WITH_PAYER';

export type NamedShippingMethod = {
  readonly shippingMethod: string;
  readonly shippingMethodName: string;
  /** The listing field that holds the size of the package. */
  readonly packageSizeFieldName?: string | null;
};

type ListingFieldValues = Readonly<Record<string, unknown>>;

/** Null stands for any payer, and for a payer that isn't known. */
export function isShippingMethodUsableWithPayer(
  shippingPayers: readonly string[] | null | undefined,
  payer: string | null,
): boolean {
  return payer === null || !shippingPayers || shippingPayers.includes(payer);
}

export function isRefusedForShippingMethodMisfit(answer: ServerAnswer): boolean {
  return (
    answer.kind === ServerAnswerKind.REFUSED &&
    answer.refusalReason === SHIPPING_METHOD_NOT_USABLE_WITH_PAYER
  );
}

export function listingFieldsWithoutShippingMethodOf(
  fieldValues: ListingFieldValues,
): ListingFieldValues {
  return Object.fromEntries(
    Object.entries(fieldValues).filter(([name]) => !SHIPPING_METHOD_FIELD_NAMES.includes(name)),
  );
}

/** Null when there is no shipping method to clear. */
export function shippingMethodClearingEditOf(
  fieldValues: ListingFieldValues,
): Readonly<Record<string, null>> | null {
  const names = SHIPPING_METHOD_FIELD_NAMES.filter((name) => Object.hasOwn(fieldValues, name));
  return names.length === 0 ? null : Object.fromEntries(names.map((name) => [name, null]));
}

export function nameWithPackageSizeOf(name: string, packageSize: unknown): string {
  const size = typeof packageSize === 'string' ? packageSize.trim() : '';
  return size === '' ? name : `${name}（${size} サイズ）`;
}

/** Null when none is chosen, or none that the options name. */
export function shippingMethodNameOf(
  fieldValues: ListingFieldValues,
  options: readonly NamedShippingMethod[],
): string | null {
  const chosenMethods = SHIPPING_METHOD_FIELD_NAMES.flatMap((name) => {
    const value = fieldValues[name];
    return typeof value === 'string' || typeof value === 'number' ? String(value) : [];
  });
  const option = options.find(({ shippingMethod }) => chosenMethods.includes(shippingMethod));
  if (!option) return null;
  const { shippingMethodName, packageSizeFieldName } = option;
  return packageSizeFieldName
    ? nameWithPackageSizeOf(shippingMethodName, fieldValues[packageSizeFieldName])
    : shippingMethodName;
}

export function defaultShippingMethodNameOf(
  listingFieldsToSend:
    | readonly { readonly fieldName: string; readonly effectiveValue: unknown }[]
    | null
    | undefined,
  options: readonly NamedShippingMethod[] | null | undefined,
): string | null {
  if (!listingFieldsToSend || !options) return null;
  const values = listingFieldsToSend.map((field) => [field.fieldName, field.effectiveValue]);
  return shippingMethodNameOf(Object.fromEntries(values), options);
}

/** Holds also methods that only the marketplace's own app can choose. */
export function shippingMethodOptionsOfListingFieldChoices(
  fields: readonly ListingFieldChoices[],
): readonly NamedShippingMethod[] {
  return fields
    .filter((field) => SHIPPING_METHOD_FIELD_NAMES.includes(field.fieldName))
    .flatMap(({ choices, platformAppOnlyChoices }) => [
      ...choices.map((choice) => ({
        shippingMethod: choice.listingFieldValue,
        shippingMethodName: choice.name,
      })),
      ...platformAppOnlyChoices.map((choice) => ({
        shippingMethod: choice.listingFieldValue,
        shippingMethodName: choice.name,
        packageSizeFieldName: choice.packageSizeFieldName,
      })),
    ]);
}
