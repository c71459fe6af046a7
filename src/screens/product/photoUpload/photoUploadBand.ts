import {
  DecidingBandArrangement,
  DecidingOperationIcon,
  type DecidingProgress,
  DecidingStatusTone,
} from '#screens/catalogue/bands/decidingBandPolicy.ts';
import { BandOperationTone } from '#screens/catalogue/bands/operationBandPolicy.ts';
import type { PostingProgress } from './photoBatch.ts';
import {
  type LinedUpProducts,
  PhotoUploadScene,
  photoCountOf,
  type SelectedPhoto,
  selectedPhotoLineOf,
} from './photoUploadScene.ts';

export enum PhotoUploadBandShape {
  DECIDING = 'DECIDING',
  SELECTED_PHOTO = 'SELECTED_PHOTO',
}

export enum PhotoUploadOperationKind {
  CAPTURE_PHOTOS = 'CAPTURE_PHOTOS',
  SELECT_PHOTOS = 'SELECT_PHOTOS',
  POST_PRODUCTS = 'POST_PRODUCTS',
  SPLIT_HERE = 'SPLIT_HERE',
  MAKE_COVER = 'MAKE_COVER',
  REMOVE_PHOTO = 'REMOVE_PHOTO',
  CONTINUE_CREATING = 'CONTINUE_CREATING',
  START_PREPARATION = 'START_PREPARATION',
}

export type PhotoUploadOperation = {
  readonly operationKind: PhotoUploadOperationKind;
  readonly label: string;
  readonly unavailableReason: string | null;
  readonly isSending: boolean;
  readonly tone: BandOperationTone;
  readonly icon: DecidingOperationIcon | null;
};

export type DecidingPhotoUploadBand = {
  readonly shape: PhotoUploadBandShape.DECIDING;
  readonly statusText: string | null;
  readonly statusSupplement: string | null;
  readonly statusTone: DecidingStatusTone | null;
  readonly primary: PhotoUploadOperation;
  readonly secondaries: readonly PhotoUploadOperation[];
  readonly arrangement: DecidingBandArrangement;
  readonly progress: DecidingProgress | null;
};

export type SelectedPhotoBand = {
  readonly shape: PhotoUploadBandShape.SELECTED_PHOTO;
  readonly announcement: string;
  readonly operations: readonly PhotoUploadOperation[];
};

export type PhotoUploadBand = DecidingPhotoUploadBand | SelectedPhotoBand;

type BandInputs = {
  readonly isTouchScreen: boolean;
  readonly products: LinedUpProducts;
  readonly postButton: { readonly isEnabled: boolean; readonly label: string };
  readonly problemCount: number;
  readonly problemProductCount: number;
  readonly postingProgress: PostingProgress | null;
  readonly selectedPhoto: SelectedPhoto | null;
  readonly scene: PhotoUploadScene;
};

const Kind = PhotoUploadOperationKind;

/** The operations at the bottom of the screen. Null where the content holds them itself. */
export function photoUploadBandOf(inputs: BandInputs): PhotoUploadBand | null {
  const { isTouchScreen, postingProgress, selectedPhoto, scene } = inputs;
  if (postingProgress) return postingBandOf(postingProgress);
  switch (scene) {
    case PhotoUploadScene.CREATED_PRODUCTS:
      return decidingBandOf(operationOf(Kind.START_PREPARATION, '出品準備へ'), {
        secondaries: [operationOf(Kind.CONTINUE_CREATING, '続けて作る')],
      });
    case PhotoUploadScene.EMPTY:
      return isTouchScreen
        ? decidingBandOf(operationOf(Kind.CAPTURE_PHOTOS, '写真を撮る'), {
            secondaries: [operationOf(Kind.SELECT_PHOTOS, '写真を選ぶ')],
            arrangement: DecidingBandArrangement.OPERATIONS_STACKED,
          })
        : null;
    case PhotoUploadScene.LINEUP:
      if (!isTouchScreen) return lineupBandOnMouseOf(inputs);
      return selectedPhoto ? selectedPhotoBandOf(selectedPhoto) : lineupBandOnTouchScreenOf(inputs);
  }
}

function postingBandOf({ postedCount, productCount }: PostingProgress): PhotoUploadBand {
  return decidingBandOf(operationOf(Kind.POST_PRODUCTS, '投稿中…', { isSending: true }), {
    statusText: `${postedCount} / ${productCount} 件を作っています…`,
    statusSupplement: 'このまま待ってください',
    progress: { completedCount: postedCount, totalCount: productCount },
  });
}

function lineupBandOnMouseOf(inputs: BandInputs): PhotoUploadBand {
  const { products } = inputs;
  return decidingBandOf(postOperationOf(inputs), {
    statusText: `${products.length} 件の商品・写真 ${photoCountOf(products)} 枚`,
  });
}

function lineupBandOnTouchScreenOf(inputs: BandInputs): PhotoUploadBand {
  const { problemProductCount } = inputs;
  return decidingBandOf(postOperationOf(inputs), {
    secondaries: [
      operationOf(Kind.CAPTURE_PHOTOS, '撮る'),
      operationOf(Kind.SELECT_PHOTOS, '選ぶ'),
    ],
    ...(problemProductCount > 0 && {
      statusText: `確かめが要る商品が ${problemProductCount} 件あります`,
      statusTone: DecidingStatusTone.DANGER,
    }),
  });
}

function selectedPhotoBandOf(photo: SelectedPhoto): PhotoUploadBand {
  return {
    shape: PhotoUploadBandShape.SELECTED_PHOTO,
    announcement: selectedPhotoLineOf(photo),
    operations: [
      operationOf(Kind.SPLIT_HERE, 'ここから分ける', {
        unavailableReason:
          photo.previousPhotoIdentity === null
            ? 'この写真は商品の 1 枚目なので、ここでは分けられません。2 枚目以降の写真を選んでください。'
            : null,
      }),
      operationOf(Kind.MAKE_COVER, '1 枚目にする', {
        unavailableReason:
          photo.photoIdentity === photo.coverPhotoIdentity
            ? 'この写真はすでに商品の 1 枚目です。'
            : null,
      }),
      operationOf(Kind.REMOVE_PHOTO, '外す', { tone: BandOperationTone.DANGER }),
    ],
  };
}

function postOperationOf({ postButton, problemCount }: BandInputs): PhotoUploadOperation {
  const reason =
    problemCount > 0
      ? '確かめが要る商品があります。各商品の下の知らせをご確認ください。'
      : '写真を読み込んでいます。終わるまでお待ちください。';
  return operationOf(Kind.POST_PRODUCTS, postButton.label, {
    unavailableReason: postButton.isEnabled ? null : reason,
  });
}

function decidingBandOf(
  primary: PhotoUploadOperation,
  rest: Partial<DecidingPhotoUploadBand>,
): PhotoUploadBand {
  return {
    shape: PhotoUploadBandShape.DECIDING,
    statusText: null,
    statusSupplement: null,
    statusTone: null,
    primary,
    secondaries: [],
    arrangement: DecidingBandArrangement.SIDE_BY_SIDE,
    progress: null,
    ...rest,
  };
}

function operationOf(
  operationKind: PhotoUploadOperationKind,
  label: string,
  rest: Partial<PhotoUploadOperation> = {},
): PhotoUploadOperation {
  return {
    operationKind,
    label,
    unavailableReason: null,
    isSending: false,
    tone: BandOperationTone.PLAIN,
    icon: ICON_BY_KIND[operationKind] ?? null,
    ...rest,
  };
}

const ICON_BY_KIND: Partial<Record<PhotoUploadOperationKind, DecidingOperationIcon>> = {
  [Kind.CAPTURE_PHOTOS]: DecidingOperationIcon.CAMERA,
  [Kind.SELECT_PHOTOS]: DecidingOperationIcon.PHOTO_LIBRARY,
};
