import { useState } from 'react';
import type { ProductDetail } from '#screens/catalogue/product/productDetail.ts';
import { SavingAccount } from '#screens/catalogue/saving/savingAccount.ts';
import { ServerAnswerKind } from '#screens/catalogue/serverAnswers/serverAnswer.ts';
import {
  OVERVIEW_COLUMNS_CLASS,
  OVERVIEW_PLACE_CLASS,
} from '#screens/kit/photos/overviewClasses.ts';
import { SAMPLE_PHOTOS, UNREADABLE_SAMPLE_PHOTO } from '#screens/kit/samples/samplePhotos.ts';
import {
  declareScreenSamples,
  StandardSampleScene,
  sampleScene,
} from '#screens/kit/samples/screenSamples.ts';
import type { ProductDetailServerPort } from '#screens/server/product/productDetailScreenServer.ts';
import { ProductSectionPlacement } from '../ports/productSectionProps.ts';
import { ProductImageSection } from './ProductImageSection.tsx';

const ports = {
  productDetailServerPort: {
    readProductImageFile: async () => ({ kind: ServerAnswerKind.NOT_REACHED }),
  } as unknown as ProductDetailServerPort, // no more is called
  productImageFileSaving: { saveImageFile: async () => true },
};

function Section({
  photos,
  placement,
}: {
  readonly photos: readonly string[];
  readonly placement?: ProductSectionPlacement;
}) {
  const [account] = useState(() => new SavingAccount({ tellUnsaved: () => {} }));
  const images = photos.map((signedUrl, index) => ({
    productImageId: index + 1,
    path: `${index}`,
    signedUrl,
  }));
  return (
    <ProductImageSection
      ports={ports}
      product={{ productId: 1, images } as unknown as ProductDetail} // no more is shown
      readingNumber={1}
      account={account}
      onChanged={async () => {}}
      placement={placement}
    />
  );
}

function Overview({ photos }: { readonly photos: readonly string[] }) {
  return (
    <div className={OVERVIEW_PLACE_CLASS}>
      <div className={OVERVIEW_COLUMNS_CLASS}>
        <Section photos={photos} placement={ProductSectionPlacement.PRODUCT_OVERVIEW} />
      </div>
    </div>
  );
}

const photos = Object.values(SAMPLE_PHOTOS);

export const samples = declareScreenSamples('product-photos', '商品の画像', [
  sampleScene(StandardSampleScene.EMPTY, '画像なし', () => <Overview photos={[]} />),
  sampleScene(StandardSampleScene.TYPICAL, '商品の概要の画像', () => <Overview photos={photos} />),
  sampleScene(StandardSampleScene.EDGE, '20 枚と、読み込めない画像', () => (
    <Section
      photos={[UNREADABLE_SAMPLE_PHOTO, ...photos, ...photos, ...photos, ...photos.slice(1)]}
    />
  )),
]);
