import { PriceAdjustmentKind } from '#shared/priceChange/priceAdjustment.ts';

/** The size of the server's whole-number fields. */
export const MAXIMUM_WHOLE_NUMBER = 2_147_483_647;

export enum WholeNumberReadingKind {
  WHOLE_NUMBER = 'WHOLE_NUMBER',
  NOT_WHOLE_NUMBER = 'NOT_WHOLE_NUMBER',
  ABOVE_LIMIT = 'ABOVE_LIMIT',
}

export type WholeNumberReading =
  | { readonly kind: WholeNumberReadingKind.WHOLE_NUMBER; readonly wholeNumber: number }
  | { readonly kind: WholeNumberReadingKind.NOT_WHOLE_NUMBER }
  | { readonly kind: WholeNumberReadingKind.ABOVE_LIMIT };

export type NumberField = {
  /** Last read from the server, or last handed over as saved. */
  readonly readValue: number;
  readonly enteredText: string;
  /** From the seller's first edit until the field is committed or reset. */
  readonly isEditing: boolean;
};

/** Takes full-width digits and commas too, and commas only between groups of three digits. */
export function readWholeNumberText(text: string): WholeNumberReading {
  const halfWidthText = asciiNumberTextOf(text);
  if (!/^(?:\d+|\d{1,3}(?:,\d{3})+)$/.test(halfWidthText)) {
    return { kind: WholeNumberReadingKind.NOT_WHOLE_NUMBER };
  }
  const wholeNumber = Number(halfWidthText.replaceAll(',', ''));
  return wholeNumber > MAXIMUM_WHOLE_NUMBER
    ? { kind: WholeNumberReadingKind.ABOVE_LIMIT }
    : { kind: WholeNumberReadingKind.WHOLE_NUMBER, wholeNumber };
}

/** May begin with a yen sign. */
export function readPriceText(text: string): WholeNumberReading {
  return readWholeNumberText(text.replace(/^\s*[¥￥]/, ''));
}

/**
 * Full-width characters and the lines that a Japanese keyboard gives for a minus as ASCII, without the unit that is
 * chosen beside the field. Only yen have commas: of 12,345 percent the comma stands for a point.
 */
export function plainAdjustmentTextOf(text: string, kind: PriceAdjustmentKind): string {
  const plainText = asciiNumberTextOf(text).replace(/[−－ー]/g, '-');
  return kind === PriceAdjustmentKind.YEN
    ? plainText.replace(/(?<=\d)[,、､](?=\d{3}(?!\d))/g, '').replace(/(?<=\d)\s*円$/, '')
    : plainText.replace(/(?<=\d)\s*%$/, '');
}

export function numberFieldOf(value: number): NumberField {
  return { readValue: value, enteredText: String(value), isEditing: false };
}

export function enterNumberText(field: NumberField, text: string): NumberField {
  return { ...field, enteredText: text, isEditing: true };
}

function asciiNumberTextOf(text: string): string {
  return text.trim().replace(/[０-９．，％]/g, (character) => character.normalize('NFKC'));
}
