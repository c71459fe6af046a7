import { type ReactNode, useCallback } from 'react';
import { useNavigate } from 'react-router';
import { productScreenPathOf } from './screenPaths/productScreenPath.ts';

/** Opens the screen of a product. Whoever may leave unsaved work behind asks first. */
export function useProductScreenOpening(): (productId: number) => void {
  const navigate = useNavigate();
  return useCallback((productId) => void navigate(productScreenPathOf(productId)), [navigate]);
}

export function ProductScreenOpeningSupplier({
  children,
}: {
  readonly children: (openProduct: (productId: number) => void) => ReactNode;
}) {
  return children(useProductScreenOpening());
}
