import { ExternalLinkIcon } from 'lucide-react';
import { type ReactNode, useState } from 'react';
import { toast } from 'sonner';
import { platformNameOf } from '#screens/catalogue/platforms/platformNames.ts';
import {
  choosePageToShow,
  findListingSettingOf,
} from '#screens/catalogue/product/listingQueries.ts';
import type { ListingPage, ProductDetail } from '#screens/catalogue/product/productDetail.ts';
import type { CustomerNotice } from '#screens/catalogue/serverAnswers/failureNotice.ts';
import { buttonLinkClass } from '#screens/kit/basics/buttonClasses.ts';
import { cn } from '#screens/kit/basics/cn.ts';
import { useIsShown } from '#screens/kit/conditions/useIsShown.ts';
import { NoticeText, ScreenNoticeLine } from '#screens/kit/notices/ScreenNoticeLine.tsx';
import { MoreOperationsMenu } from '#screens/kit/operations/MoreOperationsMenu.tsx';
import type { PicturedPlatform } from '#screens/kit/platforms/PlatformPicture.tsx';
import { ListingPageRelinkWindow } from '#screens/listingLinks/ListingPageRelinkWindow.tsx';
import {
  LINKED_LISTING_MENU_TEXTS,
  RELINK_TEXTS,
  SPLIT_DONE_TEXTS,
} from '#screens/listingLinks/linkedListingTexts.ts';
import {
  isRelinkOffered,
  type RelinkedListing,
} from '#screens/listingLinks/listingPageRelinking.ts';
import { useScreenDeclaredPlatforms } from '#screens/navigation/declaredPlatformNames.tsx';
import type { PublicPageOpener } from '#screens/navigation/publicPageOpening.ts';
import { useNotOpenedNotice } from '#screens/navigation/useNotOpenedNotice.ts';
import { useLastingProductOpening } from '#screens/productFields/ProductContentSaveQueuesProvider.tsx';
import type { ProductSectionProps } from '../ports/productSectionProps.ts';
import { ListingPageSplitWindow, type SplitListing } from './ListingPageSplitWindow.tsx';
import { crossListedPlatformCodeOf } from './listingPageLink.ts';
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
      // Not on the line, which goes with this product.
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

  const drawMenu = ({ page, platformHasQuantity, canRelink, canSplit }: OfferedOperations) => {
    const { listingPageId, externalItemId, listedVariations = [] } = page;
    const crossListedPlatformCode = crossListedPlatformCodeOf(product, platformCode);
    const relinking = {
      label: LINKED_LISTING_MENU_TEXTS.relinkLabel,
      hint: LINKED_LISTING_MENU_TEXTS.relinkHint,
      onSelect: () =>
        setOpenedWindow({
          kind: 'RELINK',
          relinkedListing: {
            listingPageId,
            platformName,
            linkedProductId: productId,
            linkedProductName: productName,
            linkedProductImageUrl: product.images[0]?.signedUrl ?? null,
            listedVariations,
          },
        }),
    };
    const splitting = {
      label: LINKED_LISTING_MENU_TEXTS.splitLabel,
      hint: LINKED_LISTING_MENU_TEXTS.splitHint,
      onSelect: () =>
        setOpenedWindow({
          kind: 'SPLIT',
          splitListing: {
            listingPageId,
            seenProductId: productId,
            productName,
            imageUrl: product.images[0]?.signedUrl ?? null,
            price: product.basePrice,
            platform,
            externalItemId,
          },
          confirmationFacts: {
            platformName,
            platformHasQuantity,
            listedVariations,
            crossListedPlatformName:
              crossListedPlatformCode && platformNameOf(crossListedPlatformCode, declaredPlatforms),
          },
        }),
    };
    return (
      <MoreOperationsMenu
        title={LINKED_LISTING_MENU_TEXTS.menuTitleOf(platformName)}
        heading={
          <LinkedListingHeading
            page={page}
            platformName={platformName}
            publicPageOpener={ports.publicPageOpener}
          />
        }
        operations={[...(canRelink ? [relinking] : []), ...(canSplit ? [splitting] : [])]}
      />
    );
  };

  return {
    lineMenu: offered && drawMenu(offered),
    openedWindowView: openedWindow && drawWindow(openedWindow),
  };
}

type OfferedOperations = {
  readonly page: ListingPage;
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
): OfferedOperations | null {
  const listingSetting = findListingSettingOf(product.listingSettings, platformCode);
  const page = listingSetting && choosePageToShow(listingSetting.listingPages);
  if (!page) return null;
  const platformHasQuantity =
    product.detailPlatforms?.find((one) => one.platformCode === platformCode)?.hasQuantity ?? null;
  const canRelink = isRelinkOffered(product, listingSetting, page, hasRelinkingPort);
  const canSplit = isSplitOffered(
    { product, listingSetting, page, platformHasQuantity },
    hasSplittingPort,
  );
  return canRelink || canSplit
    ? { page, platformHasQuantity: platformHasQuantity === true, canRelink, canSplit }
    : null;
}

function LinkedListingHeading({
  page: { externalItemId, publicUrl },
  platformName,
  publicPageOpener,
}: {
  readonly page: Pick<ListingPage, 'externalItemId' | 'publicUrl'>;
  readonly platformName: string;
  readonly publicPageOpener: PublicPageOpener | undefined;
}) {
  return (
    <div className="flex flex-col items-start gap-1 text-xs text-ink-soft">
      <p className="wrap-anywhere">
        {LINKED_LISTING_MENU_TEXTS.linkedListingHeading}{' '}
        <strong className="font-semibold text-ink">{externalItemId}</strong>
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
