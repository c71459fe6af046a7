import { useEffect } from 'react';
import {
  DecidingBandArrangement,
  DecidingBandPinning,
} from '#screens/catalogue/bands/decidingBandPolicy.ts';
import { ListingState, ProductState } from '#screens/catalogue/product/listingStateEnums.ts';
import type { ProductDetail } from '#screens/catalogue/product/productDetail.ts';
import { productSteppingOrderOfCreatedProducts } from '#screens/catalogue/product/productStepping.ts';
import { SavingAccount } from '#screens/catalogue/saving/savingAccount.ts';
import { ServerAnswerKind } from '#screens/catalogue/serverAnswers/serverAnswer.ts';
import { cn } from '#screens/kit/basics/cn.ts';
import { surfaceClass } from '#screens/kit/basics/controlClasses.ts';
import {
  declareScreenSamples,
  StandardSampleScene,
  sampleScene,
} from '#screens/kit/samples/screenSamples.ts';
import type { ProductCopyServerPort } from '#screens/server/product/productCopyServer.ts';
import type { ProductDetailServerPort } from '#screens/server/product/productDetailScreenServer.ts';
import { DraftProductBand } from './DraftProductBand.tsx';
import { ProductHeadingBand } from './ProductHeadingBand.tsx';
import { ProductRestoringBand } from './ProductRestoringBand.tsx';
import { ProductRestoringProvider, useProductRestoring } from './ProductRestoringProvider.tsx';
import { ProductScreenLoadingShape } from './ProductScreenLoadingShape.tsx';
import { ProductSteppingControl } from './ProductSteppingControl.tsx';
import { TrashedProductBand } from './TrashedProductBand.tsx';
import { TopBandForm, TopBandFormProvider } from './topBandForm.tsx';
import { withProductCopyOperation } from './withProductCopyOperation.tsx';
import { withProductTrashingOperation } from './withProductTrashingOperation.tsx';

const HeadingBand = withProductCopyOperation(withProductTrashingOperation(ProductHeadingBand));

const COAT = {
  productId: 2,
  name: 'デニムジャケット M',
  state: ProductState.ACTIVE,
  listingState: ListingState.ON_SALE,
  listingSettings: [{ hasListingAwaitingItemId: true, listingPages: [], listingSwitches: [] }],
  variations: [],
  platformListingStates: [],
} as unknown as ProductDetail; // no more is shown

const DRAFT: ProductDetail = { ...COAT, name: '', listingState: null, listingSettings: [] };

const TRASHED_COAT: ProductDetail = {
  ...COAT,
  name: '未使用 デニムジャケット M 紺色 メンズ 春秋用 タグ付き 送料込み 即日発送 匿名配送',
  state: ProductState.TRASHED,
  listingState: ListingState.WITHDRAWN,
};

const notReached = async () => ({ kind: ServerAnswerKind.NOT_REACHED }) as const;
const ports = {
  productDetailServerPort: { restoreProduct: notReached } as unknown as ProductDetailServerPort, // no more is called
  productCopyServerPort: { copyProduct: notReached } satisfies ProductCopyServerPort,
};
const account = new SavingAccount({ tellUnsaved: () => {} });
const reread = async () => {};

/** The row in which the product screen lays out the parts of its heading. */
function TopBand({ product }: { readonly product: ProductDetail }) {
  return (
    <div className={cn(surfaceClass, 'flex flex-wrap items-center gap-2 px-4 py-2')}>
      <TopBandFormProvider form={TopBandForm.HEADING_WITH_STATUS}>
        <HeadingBand ports={ports} product={product} account={account} onProductReread={reread} />
      </TopBandFormProvider>
      <ProductSteppingControl
        openedOrder={productSteppingOrderOfCreatedProducts([1, 2, 3])}
        currentProductId={2}
        onOpenProduct={() => {}}
      />
      <TopBandFormProvider form={TopBandForm.MORE_OPERATIONS}>
        <HeadingBand ports={ports} product={product} account={account} onProductReread={reread} />
      </TopBandFormProvider>
    </div>
  );
}

function FailedRestoring() {
  const restoring = useProductRestoring();
  const restoreProduct = restoring?.restoreProduct;
  // biome-ignore lint/correctness/useExhaustiveDependencies: once
  useEffect(() => void restoreProduct?.(), []);
  return (
    restoring && (
      <ProductRestoringBand
        restoring={restoring}
        pinning={DecidingBandPinning.NONE}
        arrangement={DecidingBandArrangement.STACKED}
      />
    )
  );
}

export const samples = declareScreenSamples('product-heading', '商品の見出し', [
  sampleScene(StandardSampleScene.EMPTY, '読み込み中と、名前の無い下書き', () => (
    <div className="flex flex-col gap-4">
      <TopBand product={DRAFT} />
      <DraftProductBand product={DRAFT} />
      <ProductScreenLoadingShape />
    </div>
  )),
  sampleScene(StandardSampleScene.TYPICAL, '販売中の商品', () => <TopBand product={COAT} />),
  sampleScene(StandardSampleScene.EDGE, '長い名前と、元に戻せなかったゴミ箱の商品', () => (
    <ProductRestoringProvider ports={ports} product={TRASHED_COAT} onChanged={reread}>
      <div className="flex flex-col gap-4">
        <TopBand product={TRASHED_COAT} />
        <TrashedProductBand ports={ports} product={TRASHED_COAT} />
        <FailedRestoring />
      </div>
    </ProductRestoringProvider>
  )),
]);
