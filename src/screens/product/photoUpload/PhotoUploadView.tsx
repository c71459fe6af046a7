import { CameraIcon, ImagePlusIcon, ScissorsIcon } from 'lucide-react';
import { type DragEvent, type ReactNode, useLayoutEffect, useRef, useState } from 'react';
import { buttonPrimaryClass, buttonSizeClass } from '#screens/kit/basics/buttonClasses.ts';
import { cn } from '#screens/kit/basics/cn.ts';
import { surfaceClass } from '#screens/kit/basics/controlClasses.ts';
import { useIsTouchScreen } from '#screens/kit/conditions/widthConditions.tsx';
import { EmptyState } from '#screens/kit/layouts/EmptyState.tsx';
import { PageHead } from '#screens/kit/layouts/PageHead.tsx';
import { InfoHint } from '#screens/kit/overlays/InfoHint.tsx';
import { scrollScreenToTop } from '#screens/navigation/scrollScreenToTop.ts';
import { useScreenHost } from '#screens/session/screenHost/useScreenHost.tsx';
import { canOfferMobilePhotoUpload } from '../photos/mobileQr.ts';
import { CreatedProductsScene } from './CreatedProductsScene.tsx';
import { createdProductsHeadingOf } from './createdProductReadings.ts';
import { PhotoLineupBoard } from './PhotoLineupBoard.tsx';
import { PhotoFileFields, PhotoPicker } from './PhotoPicker.tsx';
import { PhotoUploadBand } from './PhotoUploadBand.tsx';
import { PhotoUploadNoticeBox } from './PhotoUploadNoticeBox.tsx';
import {
  PhotoUploadBandShape,
  PhotoUploadOperationKind,
  photoUploadBandOf,
} from './photoUploadBand.ts';
import type { PhotoUploadActions, PhotoUploadFacts } from './photoUploadFacts.ts';
import {
  isSplitHintShownOf,
  PhotoUploadScene,
  photoCountOf,
  photoUploadGuideOf,
  photoUploadSceneOf,
  problemProductCountOf,
  selectedPhotoOf,
} from './photoUploadScene.ts';

export type PhotoUploadViewInputs = {
  readonly facts: PhotoUploadFacts;
  readonly actions: PhotoUploadActions;
  readonly creationMethod: ReactNode;
  readonly creationStatus: ReactNode;
  readonly mobileQrOffer: ReactNode;
  readonly initialPressedPhotoIdentity?: string | null;
  readonly initialContinuedCreatedProductCount?: number | null;
};

const TITLE = '出品';

/** Photos are lined up, divided into products and posted; then the new products are listed. */
export function PhotoUploadView({
  facts,
  actions,
  creationMethod,
  creationStatus,
  mobileQrOffer,
  initialPressedPhotoIdentity = null,
  initialContinuedCreatedProductCount = null,
}: PhotoUploadViewInputs) {
  const { products, createdProducts, isPosting, problems } = facts;
  const isTouchScreen = useIsTouchScreen();
  const canOfferPhone = canOfferMobilePhotoUpload(useScreenHost().hostKind);
  const [pressedPhoto, setPressedPhoto] = useState(initialPressedPhotoIdentity);
  const [continuedCreatedProductCount, setContinuedCreatedProductCount] = useState(
    initialContinuedCreatedProductCount,
  );
  const dropping = usePhotoDropping(isPosting, actions.selectPhotos);
  const fileFields = {
    library: useRef<HTMLInputElement>(null),
    camera: useRef<HTMLInputElement>(null),
  };

  const scene = photoUploadSceneOf({
    productCount: products.length,
    createdProductCount: createdProducts.length,
    continuedCreatedProductCount,
  });
  // biome-ignore lint/correctness/useExhaustiveDependencies: with every scene
  useLayoutEffect(scrollScreenToTop, [scene]);
  const selectedPhoto =
    isTouchScreen && !isPosting ? selectedPhotoOf(products, pressedPhoto) : null;
  const band = photoUploadBandOf({
    isTouchScreen,
    products,
    postButton: facts.postButton,
    problemCount: problems.length,
    problemProductCount: problemProductCountOf(problems),
    postingProgress: facts.postingProgress,
    selectedPhoto,
    scene,
  });
  const guide = photoUploadGuideOf(isTouchScreen);
  const hasCreatedProductsScene = scene === PhotoUploadScene.CREATED_PRODUCTS;
  const isEmptyOnMouse = scene === PhotoUploadScene.EMPTY && !isTouchScreen;

  const removePhoto = (photoIdentity: string) => {
    actions.removePhoto(photoIdentity);
    if (photoIdentity === pressedPhoto) setPressedPhoto(null);
  };
  const pressOperation = (operationKind: PhotoUploadOperationKind) => {
    switch (operationKind) {
      case PhotoUploadOperationKind.CAPTURE_PHOTOS:
        return fileFields.camera.current?.click();
      case PhotoUploadOperationKind.SELECT_PHOTOS:
        return fileFields.library.current?.click();
      case PhotoUploadOperationKind.POST_PRODUCTS:
        // Shows the created products again, even if these photos were posted before and so make no further one.
        setContinuedCreatedProductCount(null);
        return actions.postProducts();
      case PhotoUploadOperationKind.CONTINUE_CREATING:
        return setContinuedCreatedProductCount(createdProducts.length);
      case PhotoUploadOperationKind.START_PREPARATION:
        return actions.startPreparation();
      case PhotoUploadOperationKind.SPLIT_HERE:
        if (selectedPhoto?.previousPhotoIdentity) {
          actions.toggleProductDivider(selectedPhoto.previousPhotoIdentity);
        }
        return setPressedPhoto(null);
      case PhotoUploadOperationKind.MAKE_COVER:
        if (selectedPhoto) {
          actions.movePhoto(selectedPhoto.photoIdentity, selectedPhoto.coverPhotoIdentity);
        }
        return setPressedPhoto(null);
      case PhotoUploadOperationKind.REMOVE_PHOTO:
        return selectedPhoto ? removePhoto(selectedPhoto.photoIdentity) : undefined;
    }
  };

  const headOperations = [
    canOfferPhone && !hasCreatedProductsScene && !isEmptyOnMouse && (
      <span key="phone">{mobileQrOffer}</span>
    ),
    !isTouchScreen && scene === PhotoUploadScene.LINEUP && (
      <PhotoPicker key="picker" isDisabled={isPosting} onSelect={actions.selectPhotos} />
    ),
  ].filter(Boolean);

  // With a mouse, the hint stands below the photos: it goes with the first cut, and they stay where they are.
  const splitHint = isSplitHintShownOf(products, isPosting) && (
    <p className="flex items-center gap-2 text-xs text-ink-soft">
      <ScissorsIcon aria-hidden="true" className="size-4 shrink-0" />
      {guide.splitHint}
    </p>
  );

  return (
    <div {...dropping.attributes} className="relative flex grow flex-col gap-4">
      <PageHead
        title={TITLE}
        besideTitle={<InfoHint label={TITLE}>{guide.lineupHint}</InfoHint>}
        trailingOperation={
          headOperations.length > 0 && <div className="flex gap-2">{headOperations}</div>
        }
      />
      {hasCreatedProductsScene ? (
        <CreatedProductsScene
          isTouchScreen={isTouchScreen}
          createdProducts={createdProducts}
          notices={facts.lineupNotices}
          readingNotices={facts.createdProductReadingNotices}
          creationStatus={creationStatus}
          actions={actions}
        />
      ) : (
        <>
          {!isTouchScreen && creationMethod}
          {creationStatus}
          {createdProducts.length > 0 && (
            <CreatedBand
              heading={createdProductsHeadingOf(createdProducts)}
              onStartPreparation={actions.startPreparation}
            />
          )}
          <PhotoUploadNoticeBox notices={facts.lineupNotices} isTouchScreen={isTouchScreen} />
          {scene === PhotoUploadScene.EMPTY && (
            <EmptyArea
              guide={guide}
              isTouchScreen={isTouchScreen}
              isDraggedOver={dropping.isDraggedOver}
              picker={
                <PhotoPicker
                  isDisabled={isPosting}
                  onSelect={actions.selectPhotos}
                  buttonLookClass={cn(buttonPrimaryClass, buttonSizeClass.large)}
                />
              }
              mobileQrOffer={canOfferPhone && mobileQrOffer}
            />
          )}
          {scene === PhotoUploadScene.LINEUP && (
            <>
              {isTouchScreen && (
                <p className="flex items-baseline gap-2">
                  <span className="font-semibold">{products.length} 件の商品</span>
                  <span className="text-xs text-ink-faint">写真 {photoCountOf(products)} 枚</span>
                </p>
              )}
              {isTouchScreen && splitHint}
              <PhotoLineupBoard
                facts={facts}
                actions={{ ...actions, removePhoto }}
                isTouchScreen={isTouchScreen}
                pressedPhotoIdentity={selectedPhoto?.photoIdentity ?? null}
                onPressPhoto={(photo) => setPressedPhoto(photo === pressedPhoto ? null : photo)}
              />
              {!isTouchScreen && splitHint}
            </>
          )}
        </>
      )}
      {isTouchScreen && (
        <div className={cn('mt-auto', products.length === 0 && '-mb-4')}>{creationMethod}</div>
      )}
      {isTouchScreen && <PhotoFileFields fields={fileFields} onSelect={actions.selectPhotos} />}
      {band && (
        <div className={cn('sticky bottom-0 z-band -mx-4 -mb-4', !isTouchScreen && 'mt-auto')}>
          <PhotoUploadBand band={band} onPress={pressOperation} />
        </div>
      )}
      <p aria-live="polite" className="sr-only">
        {band?.shape === PhotoUploadBandShape.SELECTED_PHOTO && band.announcement}
      </p>
      {dropping.isDraggedOver && !isEmptyOnMouse && (
        <div
          data-photo-drop-shade=""
          className="pointer-events-none absolute -inset-2 z-band rounded-xl border-2 border-dashed border-accent bg-accent/10"
        />
      )}
    </div>
  );
}

/** Files may be dropped anywhere on the screen. */
function usePhotoDropping(isPosting: boolean, onDrop: (files: readonly File[]) => void) {
  const [isDraggedOver, setIsDraggedOver] = useState(false);
  const hasFiles = ({ dataTransfer }: DragEvent) => dataTransfer.types.includes('Files');
  return {
    isDraggedOver,
    attributes: {
      onDragOver: (event: DragEvent) => {
        if (!hasFiles(event)) return;
        event.preventDefault();
        if (!isPosting) setIsDraggedOver(true);
      },
      onDragLeave: ({ currentTarget, relatedTarget }: DragEvent) => {
        const isInside = relatedTarget instanceof Node && currentTarget.contains(relatedTarget);
        if (!isInside) setIsDraggedOver(false);
      },
      onDrop: (event: DragEvent) => {
        if (!hasFiles(event)) return;
        event.preventDefault();
        setIsDraggedOver(false);
        if (!isPosting) onDrop([...event.dataTransfer.files]);
      },
    },
  };
}

function CreatedBand({
  heading,
  onStartPreparation,
}: {
  readonly heading: string;
  readonly onStartPreparation: () => void;
}) {
  return (
    <div className="flex flex-wrap items-center justify-between gap-2 rounded-xl border border-success-line bg-success-ground px-4 py-2">
      <p className="text-sm font-medium text-success">{heading}。</p>
      <button
        type="button"
        onClick={onStartPreparation}
        className={cn(buttonPrimaryClass, buttonSizeClass.medium)}
      >
        出品準備へ
      </button>
    </div>
  );
}

function EmptyArea({
  guide: { emptyLineupTitle, emptyLineupDescription },
  isTouchScreen,
  isDraggedOver,
  picker,
  mobileQrOffer,
}: {
  readonly guide: ReturnType<typeof photoUploadGuideOf>;
  readonly isTouchScreen: boolean;
  readonly isDraggedOver: boolean;
  readonly picker: ReactNode;
  readonly mobileQrOffer: ReactNode;
}) {
  if (isTouchScreen) {
    return (
      <EmptyState
        icon={<CameraIcon />}
        title={emptyLineupTitle}
        description={emptyLineupDescription}
      />
    );
  }
  return (
    <section
      aria-label="写真の置き場"
      className={cn(
        surfaceClass,
        'flex grow items-center justify-center border-2 border-dashed border-mark py-8',
        isDraggedOver && 'border-accent bg-accent-ground',
      )}
    >
      <EmptyState
        icon={<ImagePlusIcon />}
        title={emptyLineupTitle}
        description={emptyLineupDescription}
        action={
          <>
            {picker}
            {mobileQrOffer}
          </>
        }
      />
    </section>
  );
}
