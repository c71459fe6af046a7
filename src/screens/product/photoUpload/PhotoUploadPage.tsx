import type { ProductListOpening } from '#screens/catalogue/productList/productListOpening.ts';
import type { ListingScreenDisconnection } from '#screens/catalogue/serverAnswers/listingScreenDisconnection.ts';
import {
  useConfirmedScreenOpening,
  useLeavingConfirmation,
} from '#screens/navigation/leaving/confirmedLeaving.ts';
import { FIRST_SCREEN_PATH_IN_FRAME } from '#screens/navigation/screenPaths/screenPaths.ts';
import { useProductScreenOpening } from '#screens/navigation/useProductScreenOpening.tsx';
import { ScreenWithPorts } from '#screens/session/screenHost/ScreenWithPorts.tsx';
import { AiGenerationStatusLines } from '../content/AiGenerationStatusLines.tsx';
import { PhotoUploadMarketResearchLink } from '../marketResearch/PhotoUploadMarketResearchLink.tsx';
import { MobileProductCreationQrOffer } from '../photos/MobileProductCreationQrOffer.tsx';
import { createListingScreenPorts } from '../ports/createListingScreenPorts.ts';
import type { ListingScreenPorts } from '../ports/listingScreenPorts.ts';
import { CreationMethodLine } from './CreationMethodLine.tsx';
import { PhotoUploadView } from './PhotoUploadView.tsx';
import {
  type CreatedProductOpening,
  createdProductOpeningOf,
  createdProductsOpeningOf,
} from './photoPostingFollowUp.ts';
import { usePhotoUploadScreen } from './usePhotoUploadScreen.ts';

export type PhotoUploadPageInputs = {
  /** Without them, the screen builds its own. */
  readonly ports?: ListingScreenPorts | ListingScreenDisconnection;
  /** Whoever shows the screen elsewhere than in the frame leads on from it. */
  readonly onStartPreparation?: (createdProductIds: readonly number[]) => void;
  readonly onOpenCreatedProduct?: (createdProductIds: readonly number[], productId: number) => void;
};

/** Turns photos into products. */
export function PhotoUploadPage({ ports, ...ways }: PhotoUploadPageInputs) {
  return (
    <ScreenWithPorts
      ports={undefined}
      createPorts={(host) => ports ?? createListingScreenPorts(host)}
    >
      {(usedPorts: ListingScreenPorts) => (
        <div className="flex grow flex-col px-4 pt-3 pb-4">
          <PhotoUpload ports={usedPorts} {...ways} />
        </div>
      )}
    </ScreenWithPorts>
  );
}

function PhotoUpload({
  ports,
  ...givenWays
}: { readonly ports: ListingScreenPorts } & Omit<PhotoUploadPageInputs, 'ports'>) {
  const ways = useWaysOn(givenWays);
  const mayLeave = useLeavingConfirmation();
  const screen = usePhotoUploadScreen(ports, ways.openCreatedProducts);
  const { createdProductIds, creationMethod, photoFileByIdentity } = screen;
  const { marketResearchPort, publicPageOpener } = ports;
  return (
    <PhotoUploadView
      facts={{
        ...screen.facts,
        ...(marketResearchPort &&
          publicPageOpener && {
            productCardTrailingOf: (firstPhoto) => (
              <PhotoUploadMarketResearchLink
                marketResearchPort={marketResearchPort}
                firstPhotoFile={photoFileByIdentity.get(firstPhoto)}
                publicPageOpener={publicPageOpener}
              />
            ),
          }),
      }}
      actions={{
        ...screen.actions,
        startPreparation: async () => {
          if (await mayLeave()) ways.openCreatedProducts(createdProductIds);
        },
        openCreatedProduct: async (productId) => {
          if (await mayLeave()) ways.openCreatedProduct(createdProductIds, productId);
        },
        openProductList: () => ways.openProductList({ selectedProductIds: createdProductIds }),
      }}
      creationMethod={<CreationMethodLine {...creationMethod} />}
      creationStatus={
        <AiGenerationStatusLines progress={screen.aiGenerationProgress} notices={[]} />
      }
      mobileQrOffer={
        <MobileProductCreationQrOffer
          ports={ports}
          onOpenProductList={() => ways.openProductList()}
        />
      }
    />
  );
}

/** In the frame the screen leads on by itself. */
function useWaysOn({
  onStartPreparation,
  onOpenCreatedProduct = () => {},
}: Omit<PhotoUploadPageInputs, 'ports'>) {
  const openProductScreen = useProductScreenOpening();
  const openScreen = useConfirmedScreenOpening();
  if (onStartPreparation) {
    return {
      openCreatedProducts: onStartPreparation,
      openCreatedProduct: onOpenCreatedProduct,
      openProductList: () => {},
    };
  }
  const open = (opening: CreatedProductOpening | null) => {
    if (opening) openProductScreen(opening.productId, opening.routeState);
  };
  return {
    openCreatedProducts: (productIds: readonly number[]) =>
      open(createdProductsOpeningOf(productIds)),
    openCreatedProduct: (productIds: readonly number[], productId: number) =>
      open(createdProductOpeningOf(productIds, productId)),
    openProductList: (opening?: ProductListOpening) =>
      void openScreen(FIRST_SCREEN_PATH_IN_FRAME, opening),
  };
}
