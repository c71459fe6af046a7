import type { ReactNode } from 'react';
import type { ProductDetail } from '#screens/catalogue/product/productDetail.ts';
import { UnsavedWorkKind } from '#screens/navigation/leaving/leavingConfirmation.ts';
import { useReportUnsavedWork } from '#screens/navigation/leaving/unsavedWork.tsx';
import {
  ProductContentEditingScope,
  type ProductContentInputs,
} from './ProductContentEditingScope.tsx';
import { useProductContentSaving } from './useProductContentSaving.ts';

/** Stands once around the page of a product. */
export function ProductContentEditingProvider({
  product,
  children,
  ...inputs
}: ProductContentInputs & {
  /** Null until it is read. */
  readonly product: ProductDetail | null;
  readonly children: ReactNode;
}) {
  const editing = useProductContentSaving(inputs, product);
  useReportUnsavedWork(UnsavedWorkKind.PRODUCT_INPUT, inputs.account.hasTextAwaitingButton());
  return <ProductContentEditingScope value={editing}>{children}</ProductContentEditingScope>;
}
