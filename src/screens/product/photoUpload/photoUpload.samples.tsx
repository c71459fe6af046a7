import type { ReactNode } from 'react';
import { ListingScreenErrorNumber } from '#screens/catalogue/errors/productScreenErrorNumbers.ts';
import { SAMPLE_PHOTOS } from '#screens/kit/samples/samplePhotos.ts';
import {
  declareScreenSamples,
  StandardSampleScene,
  sampleScene,
} from '#screens/kit/samples/screenSamples.ts';
import { AiGenerationStatusLines } from '../content/AiGenerationStatusLines.tsx';
import { MobileProductCreationQrOffer } from '../photos/MobileProductCreationQrOffer.tsx';
import { type PhotoPreview, PhotoPreviewState } from '../photos/usePhotoPreviews.ts';
import { CreationMethodLine } from './CreationMethodLine.tsx';
import { PhotoUploadView } from './PhotoUploadView.tsx';
import type { PhotoUploadActions, PhotoUploadFacts } from './photoUploadFacts.ts';

const pictures = Object.values(SAMPLE_PHOTOS);

/** Named as cameras name them. */
const photosOf = (first: number, count: number) =>
  Array.from({ length: count }, (_, index) => `IMG_${first + index}.jpg:1:1`);

const previewOf = (photo: string, index: number): readonly [string, PhotoPreview] => [
  photo,
  { previewState: PhotoPreviewState.READY, previewUrl: pictures[index % pictures.length] ?? '' },
];

const NO_FACTS: PhotoUploadFacts = {
  products: [],
  previewByIdentity: new Map(),
  skuTextByFirstPhoto: {},
  problems: [],
  lineupNotices: [],
  failureNoticeByFirstPhoto: {},
  postButton: { isEnabled: false, label: '投稿する' },
  isPosting: false,
  postingProgress: null,
  createdProducts: [],
  createdProductReadingNotices: [],
  firstPhotosOfProductsCreatedWhilePosting: new Set(),
};

const NO_ACTIONS: PhotoUploadActions = {
  selectPhotos: () => {},
  toggleProductDivider: () => {},
  removePhoto: () => {},
  movePhoto: () => {},
  changeSkuText: () => {},
  postProducts: () => {},
  startPreparation: () => {},
  openCreatedProduct: () => {},
  openProductList: () => {},
};

function lineupOf(products: readonly (readonly string[])[]): PhotoUploadFacts {
  return {
    ...NO_FACTS,
    products,
    previewByIdentity: new Map(products.flat().map(previewOf)),
    postButton: { isEnabled: true, label: `${products.length} 件を投稿する` },
  };
}

function Screen({
  facts,
  pressedPhoto,
  creationStatus,
}: {
  readonly facts: PhotoUploadFacts;
  readonly pressedPhoto?: string;
  readonly creationStatus?: ReactNode;
}) {
  return (
    <PhotoUploadView
      facts={facts}
      actions={NO_ACTIONS}
      creationMethod={
        <CreationMethodLine
          contentTemplate={{
            isAvailable: true,
            isDisabled: facts.isPosting,
            contentTemplates: [{ contentTemplateId: 1, name: '古着', isDefault: true }],
            chosenContentTemplateId: 1,
            onChoose: () => {},
          }}
          aiGeneration={{
            isAvailable: true,
            isDisabled: facts.isPosting,
            isChosen: true,
            onChoose: () => {},
          }}
          isFollowedByBand={facts.products.length === 0}
        />
      }
      creationStatus={creationStatus}
      mobileQrOffer={<MobileProductCreationQrOffer ports={{}} onOpenProductList={() => {}} />}
      initialPressedPhotoIdentity={pressedPhoto ?? null}
    />
  );
}

const TYPICAL = lineupOf([photosOf(1, 4), photosOf(5, 2), photosOf(7, 3)]);
const MANY_PHOTOS = photosOf(1, 21);
const FAILED_PHOTOS = photosOf(30, 2);
const EDGE = lineupOf([MANY_PHOTOS, FAILED_PHOTOS]);

export const samples = declareScreenSamples('photo-upload', '出品', [
  sampleScene(StandardSampleScene.EMPTY, '写真がない', () => <Screen facts={NO_FACTS} />),
  sampleScene(StandardSampleScene.TYPICAL, '3 件の商品', () => <Screen facts={TYPICAL} />),
  sampleScene(StandardSampleScene.EDGE, '確かめが要る商品と、作れなかった商品', () => (
    <Screen
      facts={{
        ...EDGE,
        problems: [
          {
            errorDescription: ListingScreenErrorNumber.PRODUCT_TOO_MANY_PHOTOS,
            messageValues: { productPosition: 1 },
          },
        ],
        postButton: { isEnabled: false, label: '2 件を投稿する' },
        previewByIdentity: new Map([
          ...EDGE.previewByIdentity,
          [FAILED_PHOTOS[1] ?? '', { previewState: PhotoPreviewState.FAILED, previewUrl: null }],
        ]),
        lineupNotices: [
          {
            text: ListingScreenErrorNumber.DUPLICATE_PHOTO_NOT_LINED_UP.customerGuide,
            errorNumber: 'E-SCREEN-604',
          },
        ],
        failureNoticeByFirstPhoto: {
          [FAILED_PHOTOS[0] ?? '']: {
            text: ListingScreenErrorNumber.SERVER_NOT_REACHED.customerGuide,
            errorNumber: 'E-SCREEN-101',
          },
        },
      }}
    />
  )),
  sampleScene('chosen-photo', '指で選んだ写真', () => (
    <Screen facts={lineupOf([photosOf(1, 6)])} pressedPhoto={photosOf(3, 1)[0] ?? ''} />
  )),
  sampleScene('posting', '投稿中', () => (
    <Screen
      facts={{
        ...TYPICAL,
        isPosting: true,
        postingProgress: { postedCount: 1, productCount: 3 },
        firstPhotosOfProductsCreatedWhilePosting: new Set(photosOf(1, 1)),
      }}
    />
  )),
  sampleScene('created', '作った商品', () => (
    <Screen
      creationStatus={
        <AiGenerationStatusLines progress={{ generatedCount: 1, productCount: 3 }} notices={[]} />
      }
      facts={{
        ...NO_FACTS,
        createdProducts: ['デニムジャケット メンズ M ヴィンテージ', null, '（商品名なし）'].map(
          (productNameText, index) => ({
            productId: index + 1,
            productNameText,
            coverPhotoUrl: pictures[index] ?? null,
            detailText: `${productNameText ? '下書き' : 'AI で作っています…'}・写真 3 枚`,
            isAiGenerationAwaited: productNameText === null,
            wasCreatedBefore: false,
          }),
        ),
      }}
    />
  )),
]);
