import { ProductCondition } from '#screens/catalogue/product/listingStateEnums.ts';
import { ServerAnswerKind } from '#screens/catalogue/serverAnswers/serverAnswer.ts';
import { usePublicPageOpener } from '#screens/navigation/usePublicPageOpener.tsx';
import type { ProductDetailServerPort } from '#screens/server/product/productDetailScreenServer.ts';
import { MarketResearchLink } from './marketResearch/MarketResearchLink.tsx';
import type { PhotoToResearchReading } from './marketResearch/useMarketResearch.ts';
import { type ProductOverviewInputs, ProductOverviewSection } from './ProductOverviewSection.tsx';
import { noticeOfProductImageFileNotRead } from './photos/productImages.ts';
import { PHOTO_NOT_READY_NOTICE } from './ports/marketResearchReadings.ts';
import type { ProductSectionProps } from './ports/productSectionProps.ts';

export const NO_PHOTO_TO_RESEARCH_REASON = '写真を入れると、相場を調べられます。';

export function ProductOverviewWithMarketResearch(
  inputs: ProductOverviewInputs & ProductMarketResearchInputs,
) {
  return (
    <ProductOverviewSection
      {...inputs}
      priceFieldTrailing={<ProductMarketResearchLink {...inputs} />}
    />
  );
}

type ProductMarketResearchInputs = Pick<
  ProductSectionProps<'marketResearchPort' | 'productDetailServerPort'>,
  'ports' | 'product'
>;

/** Looks for what sold, with the photo that buyers see first. */
export function ProductMarketResearchLink({ ports, product }: ProductMarketResearchInputs) {
  const { marketResearchPort, productDetailServerPort: serverPort } = ports;
  const { openPublicPage } = usePublicPageOpener();
  if (!marketResearchPort || !serverPort) return null;
  const imageId = product.images[0]?.productImageId;
  return (
    <MarketResearchLink
      marketResearchPort={marketResearchPort}
      readPhotoToResearch={async () =>
        imageId === undefined
          ? { isRead: false, failureNotice: PHOTO_NOT_READY_NOTICE }
          : await readPhoto(serverPort, imageId)
      }
      productCondition={product.condition === ProductCondition.UNSET ? null : product.condition}
      productName={product.name}
      onOpenPage={openPublicPage}
      blockedReason={imageId === undefined ? NO_PHOTO_TO_RESEARCH_REASON : null}
    />
  );
}

async function readPhoto(
  serverPort: Pick<ProductDetailServerPort, 'readProductImageFile'>,
  productImageId: number,
): Promise<PhotoToResearchReading> {
  const answer = await serverPort.readProductImageFile(productImageId);
  if (answer.kind !== ServerAnswerKind.DONE) {
    return { isRead: false, failureNotice: noticeOfProductImageFileNotRead(answer) };
  }
  const { contentBase64, contentType } = answer.doneBody;
  const bytes = Uint8Array.from(atob(contentBase64), (character) => character.charCodeAt(0));
  return { isRead: true, photo: new Blob([bytes], { type: contentType }) };
}
