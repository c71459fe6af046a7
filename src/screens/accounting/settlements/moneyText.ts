/** Takes a whole number in the smallest unit of the currency, such as yen or cents. */
export function moneyTextOf(amount: number, currency: string): string {
  const fractionLength = fractionLengthOf(currency);
  // The point is placed among the digits: a division could round.
  const digits = String(Math.abs(amount)).padStart(fractionLength + 1, '0');
  const pointPlace = digits.length - fractionLength;
  const wholeUnits = Number(digits.slice(0, pointPlace)).toLocaleString('ja-JP');
  const number = fractionLength === 0 ? wholeUnits : `${wholeUnits}.${digits.slice(pointPlace)}`;
  const sign = amount < 0 ? '-' : '';
  return currency === 'JPY' ? `${sign}¥${number}` : `${sign}${number} ${currency}`;
}

/** Kept, since making a number format takes longer than drawing a line of the list. */
const knownFractionLengths = new Map<string, number>();

function fractionLengthOf(currency: string): number {
  const fractionLength = knownFractionLengths.get(currency) ?? readFractionLengthOf(currency);
  knownFractionLengths.set(currency, fractionLength);
  return fractionLength;
}

function readFractionLengthOf(currency: string): number {
  try {
    const format = new Intl.NumberFormat('ja-JP', { style: 'currency', currency });
    return format.resolvedOptions().maximumFractionDigits ?? 2;
  } catch {
    return 2; // not the form of a currency code
  }
}
