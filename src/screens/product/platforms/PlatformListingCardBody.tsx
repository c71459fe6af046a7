import { SummaryListFrame } from '#screens/catalogue/lists/summaryLinePolicy.ts';
import { ProductState } from '#screens/catalogue/product/listingStateEnums.ts';
import type { ListingSetting } from '#screens/catalogue/product/productDetail.ts';
import {
  ProductScreenFocusKind,
  productScreenAnchorIdOf,
} from '#screens/navigation/screenPaths/productScreenPath.ts';
import { PlatformRelinkAction } from '../linkedListings/PlatformRelinkAction.tsx';
import { PlatformRelistAction } from '../linkedListings/PlatformRelistAction.tsx';
import { CategoryAttributeFieldsSection } from '../listingFields/CategoryAttributeFieldsSection.tsx';
import { ListingFieldsSection } from '../listingFields/ListingFieldsSection.tsx';
import type { ProductSectionProps } from '../ports/productSectionProps.ts';
import {
  PlatformShippingPlacement,
  PlatformShippingSection,
} from '../shipping/PlatformShippingSection.tsx';
import { ProductPageVariationsNotice } from '../variations/PageUnitNoticeList.tsx';
import { ListingSwitchRows } from './ListingSwitchRow.tsx';
import { OpenedLineDetailedSettingsFold, OpenedLineFootLine } from './OpenedLineFootLine.tsx';
import { OpenedLinePriceLine } from './OpenedLinePriceLine.tsx';
import { NotReflectedNotice, PageMismatchSection } from './PageMismatchSection.tsx';
import { PlatformWithdrawalAction } from './PlatformWithdrawalAction.tsx';
import { isWithdrawalZoneShownOf } from './platformSettingSheetContents.ts';
import type { useListingSwitchActions } from './useListingSwitchActions.ts';
import { WarningConsentLine } from './WarningConsentLine.tsx';

export type PlatformListingCardBodyInputs = Pick<
  ProductSectionProps,
  'ports' | 'product' | 'readingNumber' | 'account' | 'onChanged' | 'onProductReread'
> & {
  readonly platformCode: string;
  /** The marketplace's name. */
  readonly displayName: string;
  readonly listingSetting: ListingSetting;
  readonly switchActions: ReturnType<typeof useListingSwitchActions>;
};

/** Everything that the seller sets and does for the product on one marketplace. */
export function PlatformListingCardBody(inputs: PlatformListingCardBodyInputs) {
  const { ports, product, platformCode, listingSetting } = inputs;
  const { listingSettingId } = listingSetting;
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
      <PageMismatchSection {...inputs} />
      <NotReflectedNotice {...inputs} />
      <WarningConsentLine {...inputs} serverPort={ports.warningConsentServerPort} />
      <OpenedLineFootLine
        detailedSettingsFold={<OpenedLineDetailedSettingsFold {...inputs} />}
        listingOperations={
          isWithdrawalZoneShownOf(listingSetting, product.variations.length) && (
            <>
              <ListingSwitchRows {...inputs} />
              <PlatformWithdrawalAction {...inputs} />
            </>
          )
        }
      />
      <div className="flex flex-wrap items-baseline gap-2 empty:hidden">
        <PlatformRelistAction {...inputs} />
        <PlatformRelinkAction {...inputs} />
      </div>
    </>
  );
}

type PlatformFocusKind =
  | ProductScreenFocusKind.LISTING_FIELDS_SECTION
  | ProductScreenFocusKind.SHIPPING_SECTION
  | ProductScreenFocusKind.CATEGORY_ATTRIBUTES_SECTION;
