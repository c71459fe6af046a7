import { useState } from 'react';
import type { ProductDetail } from '#screens/catalogue/product/productDetail.ts';
import { initiallyOpenPlatformCodeOf } from './platformSettingSheetContents.ts';

type Opening = { readonly productId: number; readonly openPlatformCodes: readonly string[] };

/** Which lines of the table are open. The marketplace that needs the seller most opens by itself, once. */
export function usePlatformSettingsOpening(
  placements: readonly { readonly platformCode: string }[],
  /** Null while it isn't read. */
  product: ProductDetail | null,
) {
  const [keptOpening, setOpening] = useState<Opening | null>(null);
  const isKept = keptOpening !== null && keptOpening.productId === product?.productId;
  const opening = isKept ? keptOpening : product && firstOpeningOf(placements, product);
  if (opening !== keptOpening) setOpening(opening);

  return {
    openPlatformCodes: opening?.openPlatformCodes ?? [],
    changeOpen: (platformCode: string, isOpen: boolean) =>
      setOpening((latest) => {
        if (!latest) return latest;
        const otherCodes = latest.openPlatformCodes.filter((code) => code !== platformCode);
        return {
          ...latest,
          openPlatformCodes: isOpen ? [...otherCodes, platformCode] : otherCodes,
        };
      }),
  };
}

function firstOpeningOf(
  placements: readonly { readonly platformCode: string }[],
  product: ProductDetail,
): Opening {
  const platformCode = initiallyOpenPlatformCodeOf(placements, product);
  return {
    productId: product.productId,
    openPlatformCodes: platformCode === null ? [] : [platformCode],
  };
}
