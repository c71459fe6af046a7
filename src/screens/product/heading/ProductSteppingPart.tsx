import { useInRouterContext, useLocation } from 'react-router';
import {
  productIdsToReadAhead,
  productSteppingRouteStateOf,
  readProductSteppingOrder,
} from '#screens/catalogue/product/productStepping.ts';
import { useOtherProductOpening } from '#screens/navigation/useProductScreenOpening.tsx';
import { useProductsReadAhead } from '#screens/productFields/ProductContentSaveQueuesProvider.tsx';
import type { ListingScreenPorts } from '../ports/listingScreenPorts.ts';
import { ProductSteppingControl } from './ProductSteppingControl.tsx';

type ProductSteppingPartInputs = {
  readonly ports: Pick<ListingScreenPorts, 'matchingProductIdsPort' | 'serverPort'>;
  readonly productId: number;
};

/** Steps through the products among which this one was opened. */
export function ProductSteppingPart(inputs: ProductSteppingPartInputs) {
  return useInRouterContext() && <SteppingByHistoryEntry {...inputs} />;
}

function SteppingByHistoryEntry({ ports, productId }: ProductSteppingPartInputs) {
  const { state } = useLocation();
  const openOtherProduct = useOtherProductOpening();
  const order = readProductSteppingOrder(state);
  useProductsReadAhead(order ? productIdsToReadAhead(order, productId) : [], ports.serverPort);
  return (
    order && (
      <ProductSteppingControl
        openedOrder={order}
        currentProductId={productId}
        matchingProductIdsPort={ports.matchingProductIdsPort}
        onOpenProduct={(openedProductId, openedOrder) =>
          openOtherProduct(openedProductId, productSteppingRouteStateOf(openedOrder))
        }
      />
    )
  );
}
