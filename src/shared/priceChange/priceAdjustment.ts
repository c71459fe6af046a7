import { type ExactDecimal, powerOfTen, roundToUnit, wholePartOf } from './exactDecimal.ts';

export enum PriceAdjustmentKind {
  PERCENT = 'PERCENT',
  /** Added to the price; always whole. */
  YEN = 'YEN',
}

export type PriceAdjustment = {
  readonly kind: PriceAdjustmentKind;
  /** Below zero it lowers the price. */
  readonly adjustmentValue: ExactDecimal;
};

/** Only a percentage is rounded, to the seller's unit. The result has no bounds: it may be 0 or below. */
export function adjustPrice(
  price: number,
  { kind, adjustmentValue }: PriceAdjustment,
  roundingUnitYen: number,
): number {
  switch (kind) {
    case PriceAdjustmentKind.YEN:
      return price + Number(wholePartOf(adjustmentValue));
    case PriceAdjustmentKind.PERCENT: {
      const wholePrice = 100n * powerOfTen(adjustmentValue.scale);
      return roundToUnit(
        BigInt(price) * (wholePrice + adjustmentValue.coefficient),
        wholePrice,
        roundingUnitYen,
      );
    }
  }
}
