import { ExternalLinkIcon } from 'lucide-react';
import { type ReactNode, useState } from 'react';
import { toast } from 'sonner';
import { platformNameOf } from '#screens/catalogue/platforms/platformNames.ts';
import {
  choosePagesToShow,
  findListingSettingOf,
} from '#screens/catalogue/product/listingQueries.ts';
import type { ListingPage, ProductDetail } from '#screens/catalogue/product/productDetail.ts';
import type { CustomerNotice } from '#screens/catalogue/serverAnswers/failureNotice.ts';
import { buttonLinkClass } from '#screens/kit/basics/buttonClasses.ts';
import { cn } from '#screens/kit/basics/cn.ts';
import { useIsShown } from '#screens/kit/conditions/useIsShown.ts';
import { NoticeText, ScreenNoticeLine } from '#screens/kit/notices/ScreenNoticeLine.tsx';
import {
  type MoreOperation,
  MoreOperationsMenu,
} from '#screens/kit/operations/MoreOperationsMenu.tsx';
import type { PicturedPlatform } from '#screens/kit/platforms/PlatformPicture.tsx';
import { ListingPageRelinkWindow } from '#screens/listingLinks/ListingPageRelinkWindow.tsx';
import {
  LINKED_LISTING_MENU_TEXTS,
  RELINK_TEXTS,
  SPLIT_DONE_TEXTS,
} from '#screens/listingLinks/linkedListingTexts.ts';
import {
  isRelinkOffered,
  listingPlaceNameOf,
  type RelinkedListing,
} from '#screens/listingLinks/listingPageRelinking.ts';
import { useScreenDeclaredPlatforms } from '#screens/navigation/declaredPlatformNames.tsx';
import type { PublicPageOpener } from '#screens/navigation/publicPageOpening.ts';
import { useNotOpenedNotice } from '#screens/navigation/useNotOpenedNotice.ts';
import { useLastingProductOpening } from '#screens/productFields/ProductContentSaveQueuesProvider.tsx';
import type { ProductSectionProps } from '../ports/productSectionProps.ts';
import { shownPlatformPriceOf } from '../prices/platformLinePrice.ts';
import { ListingPageSplitWindow, type SplitListing } from './ListingPageSplitWindow.tsx';
import { crossListedPlatformCodeOf, listedTitleOf } from './listingPageLink.ts';
import {
  isSplitOffered,
  type SplitConfirmationFacts,
  type SplitEnd,
  SplittingOutcomeKind,
} from './listingPageSplitting.ts';
import { showRelinkEnd } from './showRelinkEnd.ts';

type LinkedListingMenuInputs = Pick<
  ProductSectionProps<
    | 'serverPort'
    | 'listingPageRelinkingServerPort'
    | 'listingPageSplittingServerPort'
    | 'thisDevice'
    | 'publicPageOpener'
  >,
  'ports' | 'product' | 'onChanged'
> & {
  readonly platform: PicturedPlatform;
  /** Shows a notice on the marketplace's line. */
  readonly onNotice: (notice: CustomerNotice | null) => void;
};

type OpenedWindow =
  | { readonly kind: 'RELINK'; readonly relinkedListing: RelinkedListing }
  | {
      readonly kind: 'SPLIT';
      readonly splitListing: SplitListing;
      readonly confirmationFacts: SplitConfirmationFacts;
    };

const SPLIT_TOAST_MILLISECONDS = 12_000;

/** What else can be done with a product's listing on one marketplace. The window outlives the menu. */
export function useLinkedListingMenu({
  ports,
  product,
  platform,
  onChanged,
  onNotice,
}: LinkedListingMenuInputs): {
  readonly lineMenu: ReactNode;
  readonly openedWindowView: ReactNode;
} {
  const {
    listingPageRelinkingServerPort: relinkingPort,
    listingPageSplittingServerPort: splittingPort,
  } = ports;
  const { productId, name: productName } = product;
  const { platformCode, platformName } = platform;
  const declaredPlatforms = useScreenDeclaredPlatforms();
  const openProduct = useLastingProductOpening();
  const isShown = useIsShown();
  const [openedWindow, setOpenedWindow] = useState<OpenedWindow | null>(null);
  const close = () => setOpenedWindow(null);

  const showSplitEnd = ({ kind, openedProductId, notice }: SplitEnd) => {
    void onChanged();
    onNotice(null);
    if (kind === SplittingOutcomeKind.MOVED_ELSEWHERE) {
      // A toast, since the marketplace's line goes with this product.
      toast.warning(SPLIT_DONE_TEXTS.movedElsewhereOf(platformName), {
        description: <NoticeText notice={notice} />,
        duration: SPLIT_TOAST_MILLISECONDS,
      });
    } else {
      toast.success(SPLIT_DONE_TEXTS.splitOf(platformName), {
        duration: SPLIT_TOAST_MILLISECONDS,
        ...(openProduct && {
          action: {
            label: SPLIT_DONE_TEXTS.openSourceProductLabel,
            onClick: () => openProduct(productId),
          },
        }),
      });
    }
    if (isShown.current) openProduct?.(openedProductId);
  };

  const drawWindow = (opened: OpenedWindow): ReactNode => {
    if (opened.kind === 'RELINK') {
      return (
        relinkingPort && (
          <ListingPageRelinkWindow
            port={relinkingPort}
            deviceId={ports.thisDevice?.deviceId ?? null}
            relinkedListing={opened.relinkedListing}
            title={RELINK_TEXTS.windowTitle}
            fixedTargetProduct={null}
            onClose={close}
            onEnded={(relinkEnd) => {
              close();
              showRelinkEnd(relinkEnd, {
                productName,
                platformName,
                openProduct: isShown.current ? openProduct : null,
                onChanged,
                onNotice,
              });
            }}
          />
        )
      );
    }
    return (
      splittingPort && (
        <ListingPageSplitWindow
          port={splittingPort}
          productReadingPort={ports.serverPort}
          splitListing={opened.splitListing}
          confirmationFacts={opened.confirmationFacts}
          onClose={close}
          onEnded={(splitEnd) => {
            close();
            showSplitEnd(splitEnd);
          }}
        />
      )
    );
  };

  const offered = offeredOperationsOf(product, platformCode, {
    hasRelinkingPort: relinkingPort !== undefined,
    hasSplittingPort: splittingPort !== undefined,
  });

  const operationsOn = ({
    page,
    nameOf,
    title,
    priceText,
    platformHasQuantity,
    canRelink,
    canSplit,
  }: OfferedOperations): readonly MoreOperation[] => {
    const { listingPageId, externalItemId, listedVariations = [] } = page;
    const crossListedPlatformCode = crossListedPlatformCodeOf(product, platformCode);
    const relinking = {
      id: `relink:${listingPageId}`,
      label: nameOf(LINKED_LISTING_MENU_TEXTS.relinkLabel),
      hint: LINKED_LISTING_MENU_TEXTS.relinkHint,
      onSelect: () =>
        setOpenedWindow({
          kind: 'RELINK',
          relinkedListing: {
            listingPageId,
            platformName: nameOf(platformName),
            linkedProductId: productId,
            linkedProductName: productName,
            linkedProductImageUrl: product.images[0]?.signedUrl ?? null,
            listedVariations,
          },
        }),
    };
    const splitting = {
      id: `split:${listingPageId}`,
      label: nameOf(LINKED_LISTING_MENU_TEXTS.splitLabel),
      hint: LINKED_LISTING_MENU_TEXTS.splitHint,
      onSelect: () =>
        setOpenedWindow({
          kind: 'SPLIT',
          splitListing: {
            listingPageId,
            seenProductId: productId,
            title,
            imageUrl: product.images[0]?.signedUrl ?? null,
            priceText,
            platform,
            externalItemId,
          },
          confirmationFacts: {
            platformName: nameOf(platformName),
            platformHasQuantity,
            listedVariations,
            crossListedPlatformName:
              crossListedPlatformCode && platformNameOf(crossListedPlatformCode, declaredPlatforms),
          },
        }),
    };
    return [...(canRelink ? [relinking] : []), ...(canSplit ? [splitting] : [])];
  };

  return {
    lineMenu: offered.length > 0 && (
      <MoreOperationsMenu
        title={LINKED_LISTING_MENU_TEXTS.menuTitleOf(platformName)}
        heading={offered.map(({ page, nameOf }) => (
          <LinkedListingHeading
            key={page.listingPageId}
            page={page}
            heading={nameOf(LINKED_LISTING_MENU_TEXTS.linkedListingHeading)}
            platformName={nameOf(platformName)}
            publicPageOpener={ports.publicPageOpener}
          />
        ))}
        operations={offered.flatMap(operationsOn)}
      />
    ),
    openedWindowView: openedWindow && drawWindow(openedWindow),
  };
}

type OfferedOperations = {
  readonly page: ListingPage;
  /** Adds which variation is meant where several have listings. */
  readonly nameOf: (name: string) => string;
  /** What buyers read there. */
  readonly title: string;
  /** What buyers pay there. */
  readonly priceText: string;
  readonly platformHasQuantity: boolean;
  readonly canRelink: boolean;
  readonly canSplit: boolean;
};

function offeredOperationsOf(
  product: ProductDetail,
  platformCode: string,
  {
    hasRelinkingPort,
    hasSplittingPort,
  }: { readonly hasRelinkingPort: boolean; readonly hasSplittingPort: boolean },
): readonly OfferedOperations[] {
  const listingSetting = findListingSettingOf(product.listingSettings, platformCode);
  if (!listingSetting) return [];
  const platformHasQuantity =
    product.detailPlatforms?.find((one) => one.platformCode === platformCode)?.hasQuantity ?? null;
  const pages = choosePagesToShow(listingSetting.listingPages);
  return pages.flatMap((page) => {
    const canRelink = isRelinkOffered(product, listingSetting, page, hasRelinkingPort);
    const canSplit = isSplitOffered(
      { product, listingSetting, page, platformHasQuantity },
      hasSplittingPort,
    );
    if (!canRelink && !canSplit) return [];
    const listingSwitches = listingSetting.listingSwitches.filter(({ variationId }) =>
      page.listedVariations?.some((one) => one.variationId === variationId && !one.isRemoved),
    );
    return [
      {
        page,
        nameOf: (name: string) => listingPlaceNameOf(name, page, pages.length),
        title: listedTitleOf(product, listingSetting, page),
        priceText: shownPlatformPriceOf({ listingSwitches }, product).amountText,
        platformHasQuantity: platformHasQuantity === true,
        canRelink,
        canSplit,
      },
    ];
  });
}

function LinkedListingHeading({
  page: { externalItemId, publicUrl },
  heading,
  platformName,
  publicPageOpener,
}: {
  readonly page: Pick<ListingPage, 'externalItemId' | 'publicUrl'>;
  readonly heading: string;
  readonly platformName: string;
  readonly publicPageOpener: PublicPageOpener | undefined;
}) {
  return (
    <div className="flex flex-col items-start gap-1 text-xs text-ink-soft">
      <p className="wrap-anywhere">
        {heading} <strong className="font-semibold text-ink">{externalItemId}</strong>
      </p>
      {publicUrl && publicPageOpener && (
        <PlatformPageOpening
          address={publicUrl}
          label={LINKED_LISTING_MENU_TEXTS.openOnPlatformOf(platformName)}
          publicPageOpener={publicPageOpener}
        />
      )}
    </div>
  );
}

function PlatformPageOpening({
  address,
  label,
  publicPageOpener,
}: {
  readonly address: string;
  readonly label: string;
  readonly publicPageOpener: PublicPageOpener;
}) {
  const { openPage, notOpenedNotice } = useNotOpenedNotice(publicPageOpener);
  return (
    <>
      <button
        type="button"
        onClick={() => openPage(address)}
        className={cn(buttonLinkClass, '-mx-2')}
      >
        {label}
        <ExternalLinkIcon aria-hidden="true" />
      </button>
      {notOpenedNotice && <ScreenNoticeLine notice={notOpenedNotice} />}
    </>
  );
}
