import { type ReactNode, useEffect, useRef, useState } from 'react';
import { platformNameOf } from '#screens/catalogue/platforms/platformNames.ts';
import { attentionsShownOnProductScreenOf } from '#screens/catalogue/product/attentionLines.ts';
import type { ProductDetail } from '#screens/catalogue/product/productDetail.ts';
import { LISTING_SCREEN_PLATFORM_CODES } from '#screens/catalogue/product/productScreenWords.ts';
import type { RecordReading } from '#screens/catalogue/saving/recordReading.ts';
import { useLatestValue } from '#screens/kit/conditions/useLatestValue.ts';
import { useIsNarrowFrameWidth } from '#screens/kit/conditions/widthConditions.tsx';
import { ReadingFailure } from '#screens/kit/notices/ReadingFailure.tsx';
import { ScreenNoticeLine } from '#screens/kit/notices/ScreenNoticeLine.tsx';
import { useScreenDeclaredPlatforms } from '#screens/navigation/declaredPlatformNames.tsx';
import {
  type ProductScreenFocus,
  ProductScreenFocusKind,
} from '#screens/navigation/screenPaths/productScreenPath.ts';
import {
  isOpenedProductBeingRead,
  type ReadProduct,
} from '#screens/productFields/productReading.ts';
import { ScreenWithPorts } from '#screens/session/screenHost/ScreenWithPorts.tsx';
import { ProductAttentionSection } from './attentions/ProductAttentionSection.tsx';
import { ProductNeedsSettingSection } from './attentions/ProductNeedsSettingSection.tsx';
import { SendingFailureRetriesProvider } from './attentions/SendingFailureRetriesProvider.tsx';
import { ProductContentEditingProvider } from './content/ProductContentEditingProvider.tsx';
import { ListingDestinationsLoadingShape } from './destinations/ListingDestinationsLoadingShape.tsx';
import { orderPlatformSections } from './facts/platformCardDisplay.ts';
import {
  SellerSettingsReadingProvider,
  useSellerSettingsReading,
} from './fields/SellerSettingsReadingProvider.tsx';
import { SellerSettingsReadingKind } from './fields/sellerSettingsReading.ts';
import { ProductRestoringProvider } from './heading/ProductRestoringProvider.tsx';
import {
  ProductDetailsLoadingShape,
  ProductHeadingLoadingShape,
  ProductScreenLoadingShape,
} from './heading/ProductScreenLoadingShape.tsx';
import { TrashedProductBand } from './heading/TrashedProductBand.tsx';
import { ListingScreenFrame, ListingScreenLayout } from './ListingScreenLayout.tsx';
import { OperatingDeviceBanner } from './OperatingDeviceBanner.tsx';
import { ProductDetailLinesSection } from './ProductDetailLinesSection.tsx';
import { bundleProductNoticeOf } from './platforms/bundleProductRules.ts';
import { PlatformSettingsTable } from './platforms/PlatformSettingsTable.tsx';
import { createListingScreenPorts } from './ports/createListingScreenPorts.ts';
import type { ListingScreenPorts } from './ports/listingScreenPorts.ts';
import { scrollToProductScreenFocus } from './ports/productScreenScrolling.ts';
import type { ProductSectionProps } from './ports/productSectionProps.ts';
import { PriceChangeConfirmingProvider } from './prices/PriceChangeConfirmingProvider.tsx';
import { hasPriceOfItsOwn } from './prices/platformLinePrice.ts';
import { PRODUCT_DETAIL_SECTIONS as Sections } from './productDetailSections.tsx';
import { useOpenedProductReading } from './useOpenedProductReading.ts';
import { StockRestorationQuestionPlace } from './variations/StockRestorationQuestionPlace.tsx';

type ListingScreenInputs = {
  readonly openedProductId: number;
  /** The section to bring into view. */
  readonly openedFocus?: ProductScreenFocus | null;
};

/** One product, and everything that can be done with it. */
export function ListingScreenPage({
  ports,
  ...inputs
}: ListingScreenInputs & { readonly ports?: ListingScreenPorts }) {
  return (
    <ListingScreenFrame>
      {/* What is open, asked or typed belongs to one product. */}
      <ScreenWithPorts
        key={inputs.openedProductId}
        ports={ports}
        createPorts={createListingScreenPorts}
      >
        {(usedPorts) => <ListingScreen ports={usedPorts} {...inputs} />}
      </ScreenWithPorts>
    </ListingScreenFrame>
  );
}

function ListingScreen({
  ports,
  openedProductId: productId,
  openedFocus = null,
}: ListingScreenInputs & { readonly ports: ListingScreenPorts }) {
  const { reading, account, ...latest } = useOpenedProductReading(productId, ports);
  const { reread } = reading;
  const { readingNumber, notice } = latest;
  const product = latest.record?.product ?? null;
  const isNarrowFrame = useIsNarrowFrameWidth();
  const [sheet, setSheet] = useState(() => ({
    platformCode: openedFocus && 'platformCode' in openedFocus ? openedFocus.platformCode : null,
    isOpen: isNarrowFrame,
  }));
  /** A narrow frame has the marketplaces' settings in a sheet, and on the page the price that they follow. */
  const goToFocus = (focus: ProductScreenFocus) => {
    const isOnPage =
      !('platformCode' in focus) ||
      (focus.kind === ProductScreenFocusKind.PRICE_SECTION &&
        !hasPriceOfItsOwn(focus.platformCode, product, account));
    if (isNarrowFrame && !isOnPage) {
      setSheet({ platformCode: focus.platformCode, isOpen: true });
    } else scrollToProductScreenFocus(focus);
  };
  const record = { ports, readingNumber, account, onChanged: reread, onProductReread: reread };
  const section = product && {
    ...record,
    product,
    onScrollToFocus: goToFocus,
  };
  const isBeingRead = isOpenedProductBeingRead(latest);
  const absenceNotice = latest.record?.absenceNotice;
  return (
    <ProductContentEditingProvider {...record} product={product}>
      <ProductRestoringProvider {...record} product={product}>
        <SendingFailureRetriesProvider>
          <SellerSettingsReadingProvider sellerSettingsPort={ports.sellerSettingsPort}>
            <OpenedFocusScrolling
              openedFocus={openedFocus}
              isProductShown={product !== null}
              onArrival={goToFocus}
            />
            <PriceChangeConfirmingProvider reading={reading}>
              <StockRestorationQuestionPlace>
                <ListingScreenLayout
                  topBand={
                    section ? (
                      <Sections.topBand key={productId} {...section} />
                    ) : (
                      isBeingRead && <ProductHeadingLoadingShape />
                    )
                  }
                  productStepping={<Sections.productStepping ports={ports} productId={productId} />}
                  notices={
                    <>
                      {ports.thisDevice && (
                        <OperatingDeviceBanner
                          serverPort={ports.serverPort}
                          thisDevice={ports.thisDevice}
                        />
                      )}
                      {section && <ProductNotices {...section} reading={reading} />}
                      {notice && <ReadingFailure notice={notice} onReread={reread} />}
                      {!notice && absenceNotice && <ScreenNoticeLine notice={absenceNotice} />}
                    </>
                  }
                  productOverview={
                    isBeingRead ? (
                      <ProductScreenLoadingShape />
                    ) : (
                      section && <Sections.productOverview {...section} />
                    )
                  }
                  listingDestinations={
                    section ? (
                      <Sections.listingDestinations
                        {...section}
                        sheet={sheet}
                        onSheetClose={() => setSheet({ ...sheet, isOpen: false })}
                      />
                    ) : (
                      isBeingRead && <ListingDestinationsLoadingShape />
                    )
                  }
                  productDetails={
                    section ? (
                      <ProductDetails {...section} />
                    ) : (
                      isBeingRead && <ProductDetailsLoadingShape />
                    )
                  }
                />
              </StockRestorationQuestionPlace>
            </PriceChangeConfirmingProvider>
          </SellerSettingsReadingProvider>
        </SendingFailureRetriesProvider>
      </ProductRestoringProvider>
    </ProductContentEditingProvider>
  );
}

function ProductNotices({
  ports,
  product,
  account,
  onChanged,
  onScrollToFocus,
  reading,
}: ProductSectionProps & { readonly reading: RecordReading<ReadProduct> }): ReactNode {
  return (
    <>
      <ProductAttentionSection
        product={{ ...product, attentions: attentionsShownOnProductScreenOf(product.attentions) }}
        account={account}
        onScrollToFocus={onScrollToFocus}
        answerPorts={ports}
        onAnswered={onChanged}
        noticeBeforeSending={(noticeOfChange) =>
          reading.noticeBeforeSending((latest) =>
            latest.product ? noticeOfChange(latest.product) : latest.absenceNotice,
          )
        }
      />
      <ProductNeedsSettingSection product={product} onScrollToFocus={onScrollToFocus} />
      <TrashedProductBand ports={ports} product={product} />
    </>
  );
}

function ProductDetails(section: ProductSectionProps) {
  const { ports, product } = section;
  const isNarrowFrame = useIsNarrowFrameWidth();
  return (
    <>
      <Sections.draftBand product={product} />
      <Sections.productDescriptionLine {...section} />
      <Sections.productComments {...section} />
      <Sections.commonSettings {...section} />
      <BundleProductNotice product={product} />
      {!isNarrowFrame && (
        <PlatformSettingsTable
          {...section}
          placements={orderPlatformSections(
            product.platformListingStates,
            LISTING_SCREEN_PLATFORM_CODES,
          )}
          listingPlatformCodes={LISTING_SCREEN_PLATFORM_CODES}
        />
      )}
      <ProductDetailLinesSection
        product={product}
        hasProductDetailPort={ports.productDetailServerPort !== undefined}
      >
        <Sections.stockPriceVariationSection {...section} />
        <Sections.organizationSection {...section} />
      </ProductDetailLinesSection>
      <Sections.linkCandidatesSection {...section} />
    </>
  );
}

function BundleProductNotice({ product: { bundlePage } }: { readonly product: ProductDetail }) {
  const declaredPlatforms = useScreenDeclaredPlatforms();
  const platformCode = bundlePage?.platformCode ?? null;
  const text = bundleProductNoticeOf(
    bundlePage,
    platformCode && platformNameOf(platformCode, declaredPlatforms),
  );
  return text && <p className="text-sm leading-6 text-ink-soft">{text}</p>;
}

/** Scrolls to each focus only once, though the product is read again and again. */
function OpenedFocusScrolling({
  openedFocus,
  isProductShown,
  onArrival,
}: {
  readonly openedFocus: ProductScreenFocus | null;
  readonly isProductShown: boolean;
  readonly onArrival: (focus: ProductScreenFocus) => void;
}) {
  // The seller's settings decide what stands in the place of a marketplace's price.
  const areSettingsBeingRead =
    useSellerSettingsReading().kind === SellerSettingsReadingKind.BEING_READ;
  const isReady =
    isProductShown &&
    !(openedFocus?.kind === ProductScreenFocusKind.PRICE_SECTION && areSettingsBeingRead);
  const latestOnArrival = useLatestValue(onArrival);
  const scrolledTo = useRef<ProductScreenFocus | null>(null);
  useEffect(() => {
    if (!isReady || !openedFocus || scrolledTo.current === openedFocus) return;
    scrolledTo.current = openedFocus;
    latestOnArrival.current(openedFocus);
  }, [isReady, openedFocus, latestOnArrival]);
  return null;
}
