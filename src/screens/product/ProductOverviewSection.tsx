import type { ReactNode } from 'react';
import { productContentSectionValuesOf } from '#screens/catalogue/product/detailSectionValues.ts';
import { cn } from '#screens/kit/basics/cn.ts';
import {
  OVERVIEW_COLUMNS_CLASS,
  OVERVIEW_PLACE_CLASS,
  OVERVIEW_SURFACE_FROM_WIDE_CLASS,
} from '#screens/kit/photos/overviewClasses.ts';
import {
  ProductScreenFocusKind,
  productScreenAnchorIdOf,
} from '#screens/navigation/screenPaths/productScreenPath.ts';
import type { ContentPortName } from './content/ProductContentEditingScope.tsx';
import { ProductContentSection } from './content/ProductContentSection.tsx';
import { TitleShorteningNoticeLines } from './content/TitleShorteningNoticeLines.tsx';
import { ProductPriceAndStock } from './ProductPriceAndStock.tsx';
import { ProductImageSection } from './photos/ProductImageSection.tsx';
import { ProductSectionPlacement, type ProductSectionProps } from './ports/productSectionProps.ts';

export type ProductOverviewInputs = Pick<
  ProductSectionProps<ContentPortName | 'serverPort' | 'productImageFileSaving' | 'thisDevice'>,
  'ports' | 'product' | 'readingNumber' | 'account' | 'onChanged'
>;

/** What the product is, what it costs and whether it is there. */
export function ProductOverviewSection({
  priceFieldTrailing,
  ...inputs
}: ProductOverviewInputs & { readonly priceFieldTrailing?: ReactNode }) {
  const { product } = inputs;
  if (!productContentSectionValuesOf(product)) return null;
  return (
    <section
      id={productScreenAnchorIdOf({ kind: ProductScreenFocusKind.PRODUCT_CONTENT })}
      aria-label="商品の写真と内容"
      className={OVERVIEW_PLACE_CLASS}
    >
      <div className={cn(OVERVIEW_SURFACE_FROM_WIDE_CLASS, OVERVIEW_COLUMNS_CLASS)}>
        <ProductImageSection {...inputs} placement={ProductSectionPlacement.PRODUCT_OVERVIEW} />
        <ProductContentSection
          {...inputs}
          placement={ProductSectionPlacement.PRODUCT_OVERVIEW}
          fieldsAfterName={
            <>
              <TitleShorteningNoticeLines product={product} />
              <ProductPriceAndStock {...inputs} priceFieldTrailing={priceFieldTrailing} />
            </>
          }
        />
      </div>
    </section>
  );
}
