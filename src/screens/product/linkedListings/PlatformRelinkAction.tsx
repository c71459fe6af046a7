import { useState } from 'react';
import { choosePagesToShow } from '#screens/catalogue/product/listingQueries.ts';
import type { ListingSetting } from '#screens/catalogue/product/productDetail.ts';
import type { CustomerNotice } from '#screens/catalogue/serverAnswers/failureNotice.ts';
import { buttonQuietClass } from '#screens/kit/basics/buttonClasses.ts';
import { useIsShown } from '#screens/kit/conditions/useIsShown.ts';
import { ScreenNoticeLine } from '#screens/kit/notices/ScreenNoticeLine.tsx';
import { ListingPageRelinkWindow } from '#screens/listingLinks/ListingPageRelinkWindow.tsx';
import { RELINK_TEXTS } from '#screens/listingLinks/linkedListingTexts.ts';
import {
  isRelinkOffered,
  listingPlaceNameOf,
  type RelinkEnd,
  type RelinkedListing,
} from '#screens/listingLinks/listingPageRelinking.ts';
import { useLastingProductOpening } from '#screens/productFields/ProductContentSaveQueuesProvider.tsx';
import type { ProductSectionProps } from '../ports/productSectionProps.ts';
import { showRelinkEnd } from './showRelinkEnd.ts';

type PlatformRelinkInputs = Pick<
  ProductSectionProps<'listingPageRelinkingServerPort' | 'thisDevice'>,
  'ports' | 'product' | 'onChanged'
> & {
  readonly listingSetting: Pick<ListingSetting, 'releaseCause' | 'listingPages'>;
  /** The marketplace's name. */
  readonly displayName: string;
};

/** For a listing that was linked to the wrong product. */
export function PlatformRelinkAction({
  ports: { listingPageRelinkingServerPort: port, thisDevice },
  product,
  listingSetting,
  displayName,
  onChanged,
}: PlatformRelinkInputs) {
  const openProduct = useLastingProductOpening();
  const isShown = useIsShown();
  /** Null while the window is closed. */
  const [relinkedListing, setRelinkedListing] = useState<RelinkedListing | null>(null);
  const [notice, setNotice] = useState<CustomerNotice | null>(null);

  const pages = choosePagesToShow(listingSetting.listingPages);
  const offeredPages = pages.filter((page) =>
    isRelinkOffered(product, listingSetting, page, port !== undefined),
  );

  const showEnd = (relinkEnd: RelinkEnd) => {
    setRelinkedListing(null);
    showRelinkEnd(relinkEnd, {
      productName: product.name,
      platformName: displayName,
      openProduct: isShown.current ? openProduct : null,
      onChanged,
      onNotice: setNotice,
    });
  };

  return (
    <>
      {offeredPages.map((page) => (
        <button
          key={page.listingPageId}
          type="button"
          onClick={() => {
            setNotice(null);
            setRelinkedListing({
              listingPageId: page.listingPageId,
              platformName: listingPlaceNameOf(displayName, page, pages.length),
              linkedProductId: product.productId,
              linkedProductName: product.name,
              linkedProductImageUrl: product.images[0]?.signedUrl ?? null,
              listedVariations: page.listedVariations ?? [],
            });
          }}
          className={buttonQuietClass}
        >
          {listingPlaceNameOf(RELINK_TEXTS.windowTitle, page, pages.length)}
        </button>
      ))}
      {notice && <ScreenNoticeLine notice={notice} tone="warning" />}
      {port && relinkedListing && (
        <ListingPageRelinkWindow
          port={port}
          deviceId={thisDevice?.deviceId ?? null}
          relinkedListing={relinkedListing}
          title={RELINK_TEXTS.windowTitle}
          fixedTargetProduct={null}
          onClose={() => setRelinkedListing(null)}
          onEnded={showEnd}
        />
      )}
    </>
  );
}
