import { useMemo } from 'react';
import { useLocation, useParams } from 'react-router';
import { ScreenNoticeLine } from '#screens/kit/notices/ScreenNoticeLine.tsx';
import {
  PRODUCT_NUMBER_PATH_PARAMETER,
  readProductNumberOnPath,
  readProductScreenFocus,
} from '#screens/navigation/screenPaths/productScreenPath.ts';
import { ListingScreenPage } from './ListingScreenPage.tsx';
import type { ListingScreenPorts } from './ports/listingScreenPorts.ts';

/** The screen of the product whose number stands on the path. */
export function ProductScreenPage({ ports }: { readonly ports?: ListingScreenPorts }) {
  const reading = readProductNumberOnPath(useParams()[PRODUCT_NUMBER_PATH_PARAMETER]);
  const { search } = useLocation();
  const openedFocus = useMemo(() => readProductScreenFocus(search), [search]);
  if (!reading.isProductNumber) {
    return (
      <div className="p-4">
        <ScreenNoticeLine notice={reading.notice} />
      </div>
    );
  }
  return (
    <ListingScreenPage
      ports={ports}
      openedProductId={reading.productId}
      openedFocus={openedFocus}
    />
  );
}
