import {
  type DecidingBandArrangement,
  type DecidingBandPinning,
  DecidingOperationIcon,
} from '#screens/catalogue/bands/decidingBandPolicy.ts';
import { RESTORING_BUTTON_LABEL } from '#screens/catalogue/product/trashedProductGuide.ts';
import { DecidingOperationBand } from '#screens/kit/bands/DecidingOperationBand.tsx';
import type { ProductRestoring } from './ProductRestoringProvider.tsx';

/** Stands where an active product is listed from. */
export function ProductRestoringBand({
  restoring: { isRestoring, restoreProduct },
  pinning,
  arrangement,
}: {
  readonly restoring: ProductRestoring;
  readonly pinning: DecidingBandPinning;
  readonly arrangement: DecidingBandArrangement;
}) {
  return (
    <DecidingOperationBand
      pinning={pinning}
      arrangement={arrangement}
      primaryOperation={{
        label: RESTORING_BUTTON_LABEL,
        icon: DecidingOperationIcon.RESTORE,
        isSending: isRestoring,
        onPress: restoreProduct,
      }}
    />
  );
}
