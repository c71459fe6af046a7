import { useCallback } from 'react';
import { useNavigate } from 'react-router';
import { productScreenPathOf } from './screenPaths/productScreenPath.ts';
import { scrollScreenToTop } from './scrollScreenToTop.ts';

/** Opens the screen of a product. Doesn't ask about unsaved work: that is up to the caller. */
export function useProductScreenOpening(): (productId: number, routeState?: unknown) => void {
  const navigate = useNavigate();
  return useCallback(
    (productId, state) => void navigate(productScreenPathOf(productId), { state }),
    [navigate],
  );
}

/**
 * Opens another product in the place of the one that is shown: going back leads to where the seller opened
 * the first one. Doesn't ask about unsaved work: that is up to the caller.
 */
export function useOtherProductOpening(): (productId: number, routeState: unknown) => void {
  const navigate = useNavigate();
  return useCallback(
    async (productId, state) => {
      await navigate(productScreenPathOf(productId), { replace: true, state });
      scrollScreenToTop();
    },
    [navigate],
  );
}
