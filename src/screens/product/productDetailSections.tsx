import { LinkCandidatesSection } from '#screens/listingLinks/LinkCandidatesSection.tsx';
import { ProductCommentsSection } from './comments/ProductCommentsSection.tsx';
import { ListingDestinationsSection } from './destinations/ListingDestinationsSection.tsx';
import { isDraftProduct } from './facts/draftProduct.ts';
import { DraftProductBand } from './heading/DraftProductBand.tsx';
import { ProductHeadingBand } from './heading/ProductHeadingBand.tsx';
import { ProductSteppingPart } from './heading/ProductSteppingPart.tsx';
import { withProductCopyOperation } from './heading/withProductCopyOperation.tsx';
import { withProductTrashingOperation } from './heading/withProductTrashingOperation.tsx';
import { ProductDescriptionLine } from './ProductDescriptionLine.tsx';
import { ProductOverviewWithMarketResearch } from './ProductMarketResearchLink.tsx';
import { ProductOrganizationSection } from './ProductOrganizationSection.tsx';
import type { ProductSectionProps } from './ports/productSectionProps.ts';
import { ProductCommonSettingsSection } from './shipping/ProductCommonSettingsSection.tsx';
import { productCommonSettingsSaveTimingOf } from './shipping/productCommonSettings.ts';
import { ProductDetailStockPriceSection } from './stock/ProductDetailStockPriceSection.tsx';

/** What the product screen is put together from. */
export const PRODUCT_DETAIL_SECTIONS = {
  topBand: withProductCopyOperation(withProductTrashingOperation(ProductHeadingBand)),
  /** Stands there before the product is read. */
  productStepping: ProductSteppingPart,
  draftBand: DraftProductBand,
  productOverview: ProductOverviewWithMarketResearch,
  listingDestinations: ListingDestinationsSection,
  productDescriptionLine: ProductDescriptionLine,
  productComments: ProductCommentsSection,
  commonSettings: CommonSettings,
  stockPriceVariationSection: ProductDetailStockPriceSection,
  organizationSection: ProductOrganizationSection,
  linkCandidatesSection: LinkCandidatesSection,
};

function CommonSettings(inputs: ProductSectionProps) {
  const saveTiming = productCommonSettingsSaveTimingOf(isDraftProduct(inputs.product));
  return <ProductCommonSettingsSection {...inputs} saveTiming={saveTiming} />;
}
