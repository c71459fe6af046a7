import { type ReactNode, useId } from 'react';
import { SummaryListFrame } from '#screens/catalogue/lists/summaryLinePolicy.ts';
import { productDetailLineKindsOf } from '#screens/catalogue/product/detailSectionValues.ts';
import type { ProductDetail } from '#screens/catalogue/product/productDetail.ts';
import { cn } from '#screens/kit/basics/cn.ts';
import {
  edgeToEdgeSectionClass,
  edgeToEdgeSectionHeadingClass,
} from '#screens/kit/basics/edgeToEdgeClasses.ts';
import { SummaryLineList } from '#screens/kit/summaryLines/SummaryLineList.tsx';
import { STOCK_AND_VARIATIONS_ANCHOR_ID } from './stock/ProductDetailStockPriceSection.tsx';

const SECTION_NAME = '在庫と整理';

export function ProductDetailLinesSection({
  product,
  hasProductDetailPort,
  children,
}: {
  readonly product: ProductDetail;
  readonly hasProductDetailPort: boolean;
  readonly children: ReactNode;
}) {
  const headingId = useId();
  if (productDetailLineKindsOf(product, hasProductDetailPort).length === 0) return null;
  return (
    <section
      id={STOCK_AND_VARIATIONS_ANCHOR_ID}
      aria-labelledby={headingId}
      className={cn(edgeToEdgeSectionClass, 'scroll-mt-4 overflow-clip')}
    >
      <h2 id={headingId} className={edgeToEdgeSectionHeadingClass}>
        {SECTION_NAME}
      </h2>
      <SummaryLineList listLabel={SECTION_NAME} frame={SummaryListFrame.FLUSH}>
        {children}
      </SummaryLineList>
    </section>
  );
}
