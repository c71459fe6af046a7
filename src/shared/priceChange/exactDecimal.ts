/** `coefficient` × 10^−`scale`. Not reduced: 1.50 and 1.5 are equal in value only. */
export type ExactDecimal = {
  readonly coefficient: bigint;
  readonly scale: number;
};

/** Null when the text is no decimal. Takes ASCII digits alone, without grouping or spaces. */
export function parseExactDecimal(text: string): ExactDecimal | null {
  const match = DECIMAL_PATTERN.exec(text);
  if (!match) return null;
  const [, sign, integerDigits = '', fractionDigits = '', exponentText = '0'] = match;
  const exponent = Number(exponentText);
  const digits = integerDigits + fractionDigits;
  if (digits === '' || Math.abs(exponent) > MAXIMUM_EXPONENT) return null;
  const magnitude = BigInt(digits);
  const coefficient = sign === '-' ? -magnitude : magnitude;
  const scale = fractionDigits.length - exponent;
  return scale < 0
    ? { coefficient: coefficient * powerOfTen(-scale), scale: 0 }
    : { coefficient, scale };
}

export function isWholeNumber({ coefficient, scale }: ExactDecimal): boolean {
  return coefficient % powerOfTen(scale) === 0n;
}

/** Without the fraction: −1.9 gives −1. */
export function wholePartOf({ coefficient, scale }: ExactDecimal): bigint {
  return coefficient / powerOfTen(scale);
}

/** Rounds down, also below zero. The divisor is positive. */
export function floorDivide(numerator: bigint, divisor: bigint): bigint {
  const quotient = numerator / divisor;
  return numerator < 0n && numerator % divisor !== 0n ? quotient - 1n : quotient;
}

/** The multiple of the unit that lies nearest to the fraction; a half goes up, also below zero. */
export function roundToUnit(numerator: bigint, denominator: bigint, unit: number): number {
  const wideUnit = BigInt(unit);
  const doubledStep = 2n * denominator * wideUnit;
  return Number(wideUnit * floorDivide(2n * numerator + denominator * wideUnit, doubledStep));
}

export function powerOfTen(exponent: number): bigint {
  return 10n ** BigInt(exponent);
}

const DECIMAL_PATTERN = /^([+-]?)(\d*)(?:\.(\d*))?(?:[eE]([+-]?\d+))?$/;

const MAXIMUM_EXPONENT = 50;
