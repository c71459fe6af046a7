import { SummaryListFrame } from '#screens/catalogue/lists/summaryLinePolicy.ts';
import { ProductState } from '#screens/catalogue/product/listingStateEnums.ts';
import type { ListingSetting } from '#screens/catalogue/product/productDetail.ts';
import {
  ProductScreenFocusKind,
  productScreenAnchorIdOf,
} from '#screens/navigation/screenPaths/productScreenPath.ts';
import { itemNamesNotReflectedOf } from '../facts/itemsNotReflected.ts';
import { PlatformRelinkAction } from '../linkedListings/PlatformRelinkAction.tsx';
import { PlatformRelistAction } from '../linkedListings/PlatformRelistAction.tsx';
import { relistOfferOf } from '../linkedListings/relisting.ts';
import { CategoryAttributeFieldsSection } from '../listingFields/CategoryAttributeFieldsSection.tsx';
import { ListingFieldsSection } from '../listingFields/ListingFieldsSection.tsx';
import type { ProductSectionProps } from '../ports/productSectionProps.ts';
import {
  PlatformShippingPlacement,
  PlatformShippingSection,
} from '../shipping/PlatformShippingSection.tsx';
import { ProductPageVariationsNotice } from '../variations/PageUnitNoticeList.tsx';
import { listingSwitchOffersForBundleProduct } from './bundleProductRules.ts';
import { ListingSwitchRow } from './ListingSwitchRow.tsx';
import { ListingTaskScheduleActions } from './ListingTaskScheduleActions.tsx';
import { listingSwitchOffersOf } from './listingSwitchOffers.ts';
import { OpenedLineDetailedSettingsFold, OpenedLineFootLine } from './OpenedLineFootLine.tsx';
import { OpenedLinePriceLine } from './OpenedLinePriceLine.tsx';
import { NotReflectedNotice, PageMismatchSection } from './PageMismatchSection.tsx';
import { PlatformWithdrawalAction } from './PlatformWithdrawalAction.tsx';
import type { useListingSwitchActions } from './useListingSwitchActions.ts';
import { WarningConsentLine } from './WarningConsentLine.tsx';

type PlatformListingCardBodyInputs = Pick<
  ProductSectionProps,
  'ports' | 'product' | 'readingNumber' | 'account' | 'onChanged' | 'onProductReread'
> & {
  readonly platformCode: string;
  /** Of the marketplace. */
  readonly displayName: string;
  readonly listingSetting: ListingSetting;
  readonly switchActions: ReturnType<typeof useListingSwitchActions>;
};

/** Everything that the seller sets and does for the product on one marketplace. */
export function PlatformListingCardBody(inputs: PlatformListingCardBodyInputs) {
  const { ports, product, platformCode, displayName, listingSetting, switchActions } = inputs;
  const { listingSettingId } = listingSetting;
  const { variations } = product;
  const canWithdraw = ports.productDetailServerPort !== undefined;
  const relistOffer = relistOfferOf(product.relistOffers, platformCode);
  const switchOffers = listingSwitchOffersForBundleProduct(
    listingSwitchOffersOf(listingSetting, { variations, canWithdraw }),
    product.bundlePage,
  );
  const anchorIdOf = (kind: PlatformFocusKind) => productScreenAnchorIdOf({ kind, platformCode });
  return (
    <>
      <ProductPageVariationsNotice platformCode={platformCode} product={product} />
      <div id={anchorIdOf(ProductScreenFocusKind.LISTING_FIELDS_SECTION)} className="scroll-mt-4">
        <ListingFieldsSection
          key={listingSettingId}
          {...inputs}
          isProductActive={product.state === ProductState.ACTIVE}
          fieldListFrame={SummaryListFrame.PANEL}
          trailingLine={
            <>
              <OpenedLinePriceLine {...inputs} />
              <PlatformShippingSection
                {...inputs}
                placement={PlatformShippingPlacement.OPENED_LINE_PANEL}
                anchorId={anchorIdOf(ProductScreenFocusKind.SHIPPING_SECTION)}
              />
            </>
          }
        />
      </div>
      <CategoryAttributeFieldsSection
        key={listingSettingId}
        {...inputs}
        anchorId={anchorIdOf(ProductScreenFocusKind.CATEGORY_ATTRIBUTES_SECTION)}
        lineListFrame={SummaryListFrame.PANEL}
      />
      <ListingTaskScheduleActions
        {...inputs}
        serverPort={ports.listingTaskScheduleServerPort}
        platformName={displayName}
        clock={ports.clock}
      />
      <PageMismatchSection {...inputs} />
      <NotReflectedNotice
        listingSetting={listingSetting}
        isRelistable={canWithdraw && relistOffer?.isRelistable === true}
      />
      <WarningConsentLine {...inputs} serverPort={ports.warningConsentServerPort} />
      <OpenedLineFootLine
        detailedSettingsFold={<OpenedLineDetailedSettingsFold {...inputs} />}
        listingOperations={
          <>
            {switchOffers.map((offer) => (
              <ListingSwitchRow
                key={offer.listingSwitchId}
                offer={offer}
                listingSetting={listingSetting}
                variations={variations}
                isSending={switchActions.isSending}
                onTurnOn={switchActions.turnOnListing}
                onTurnOff={switchActions.turnOffListing}
              />
            ))}
            <PlatformWithdrawalAction {...inputs} />
          </>
        }
      />
      <PlatformRelistAction
        {...inputs}
        itemNamesNotReflected={itemNamesNotReflectedOf(listingSetting)}
      />
      <PlatformRelinkAction {...inputs} />
    </>
  );
}

type PlatformFocusKind =
  | ProductScreenFocusKind.LISTING_FIELDS_SECTION
  | ProductScreenFocusKind.SHIPPING_SECTION
  | ProductScreenFocusKind.CATEGORY_ATTRIBUTES_SECTION;
