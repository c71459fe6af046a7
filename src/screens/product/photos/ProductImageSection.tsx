import { type ReactNode, useId, useState } from 'react';
import { buttonSecondaryClass, buttonSizeClass } from '#screens/kit/basics/buttonClasses.ts';
import { cn } from '#screens/kit/basics/cn.ts';
import { surfaceClass, surfaceHeaderClass } from '#screens/kit/basics/controlClasses.ts';
import { useIsTouchScreen } from '#screens/kit/conditions/widthConditions.tsx';
import { ScreenNoticeLine } from '#screens/kit/notices/ScreenNoticeLine.tsx';
import {
  MobilePhotoUploadFace,
  PHOTO_ADDITION_TILE_CLASS,
  PHOTO_STRIP_LIST_CLASS,
  PHOTO_STRIP_TILE_CLASS,
} from '#screens/kit/photos/PhotoStripParts.tsx';
import { useScreenHost } from '#screens/session/screenHost/useScreenHost.tsx';
import { ProductSectionPlacement, type ProductSectionProps } from '../ports/productSectionProps.ts';
import { LargeProductPhoto } from './LargeProductPhoto.tsx';
import { type LargePhotoStep, largePhotoViewOf, steppedLargePhotoIdOf } from './largePhotoView.ts';
import {
  MOBILE_PHOTO_UPLOAD_LABEL,
  MobilePhotoUploadQrWindow,
} from './MobilePhotoUploadQrWindow.tsx';
import { canOfferMobilePhotoUpload } from './mobileQr.ts';
import { ProductImageAdditionTile } from './ProductImageAdditionTile.tsx';
import { ProductImageTile } from './ProductImageTile.tsx';
import { canDeleteProductImage, IMAGE_DROP_AT_END, imageDropBefore } from './productImages.ts';
import { useImageDragging } from './useImageDragging.ts';
import {
  type ProductImageChangesInputs,
  useProductImageChanges,
} from './useProductImageChanges.ts';

export type ProductImageSectionInputs = ProductImageChangesInputs &
  Pick<ProductSectionProps, 'onChanged'> & { readonly placement?: ProductSectionPlacement };

/** The first image is the one that buyers see first. */
export function ProductImageSection({
  placement = ProductSectionPlacement.OWN_SECTION,
  onChanged,
  ...inputs
}: ProductImageSectionInputs) {
  const { ports, product } = inputs;
  const isInOverview = placement === ProductSectionPlacement.PRODUCT_OVERVIEW;
  const { shownIds, isBusy, isWritable, notice, ...changes } = useProductImageChanges(inputs);
  const images = shownIds.flatMap(
    (id) => product.images.find(({ productImageId }) => productImageId === id) ?? [],
  );
  const dragging = useImageDragging({
    isPossible: isWritable && !isBusy,
    onFilesDropped: changes.addPhotos,
    onImageDropped: changes.moveImage,
  });
  const actionsOf = (productImageId: number) => {
    const { deleteImage, saveImageFile } = changes;
    const canDelete = isWritable && !isBusy && canDeleteProductImage(images.length);
    return {
      onSave: saveImageFile && (() => saveImageFile(productImageId)),
      onDelete: canDelete ? () => void deleteImage(productImageId) : undefined,
    };
  };

  const [chosenId, setChosenId] = useState<number | null>(null);
  const [isLargePhotoOpen, setIsLargePhotoOpen] = useState(false);
  const largePhotoView = largePhotoViewOf(shownIds, chosenId);
  const largePhotoId = largePhotoView?.productImageId;
  const largeImage = images.find(({ productImageId }) => productImageId === largePhotoId);

  const placeOf = (index: number) => {
    const image = images[index];
    return image ? imageDropBefore(image.productImageId) : IMAGE_DROP_AT_END;
  };
  const tiles = images.map((image, index) => {
    const { productImageId, path } = image;
    const place = imageDropBefore(productImageId);
    return (
      <ProductImageTile
        key={path}
        image={image}
        photoNumber={index + 1}
        isDropTarget={dragging.isTarget(place)}
        dragAttributes={{
          ...dragging.draggedAttributesOf(productImageId, {
            ArrowLeft: index > 0 ? placeOf(index - 1) : null,
            ArrowRight: index < images.length - 1 ? placeOf(index + 2) : null,
          }),
          ...dragging.placeAttributesOf(place),
        }}
        {...(isInOverview
          ? {
              largePhoto: {
                isChosen: productImageId === largePhotoId,
                isOpen: isLargePhotoOpen,
                onChoose: () => {
                  setChosenId(productImageId);
                  setIsLargePhotoOpen(true);
                },
              },
            }
          : { actions: actionsOf(productImageId) })}
      />
    );
  });
  const additionTile = isWritable && (
    <ProductImageAdditionTile
      isBusy={isBusy}
      isDropTarget={dragging.isTarget(IMAGE_DROP_AT_END)}
      dropAttributes={dragging.placeAttributesOf(IMAGE_DROP_AT_END)}
      onSelect={(files) => changes.addPhotos(files, IMAGE_DROP_AT_END)}
      className={isInOverview ? PHOTO_STRIP_TILE_CLASS : undefined}
    />
  );
  const mobileUpload = isWritable && (
    <MobileUploadOffer
      isTile={isInOverview}
      openWindow={(close) => (
        <MobilePhotoUploadQrWindow
          ports={ports}
          productId={product.productId}
          imageCount={product.images.length}
          onImagesChanged={onChanged}
          onClose={close}
        />
      )}
    />
  );
  const noticeLine = notice && <ScreenNoticeLine notice={notice} />;

  const headingId = useId();
  return isInOverview ? (
    <section
      aria-labelledby={headingId}
      {...dragging.surroundingAttributes}
      className="flex min-w-0 flex-col gap-2"
    >
      <h2 id={headingId} className="sr-only">
        画像
      </h2>
      <LargeProductPhoto
        shown={largePhotoView && largeImage ? { view: largePhotoView, image: largeImage } : null}
        actions={largeImage ? actionsOf(largeImage.productImageId) : NO_ACTIONS}
        isOpen={isLargePhotoOpen}
        onStep={(step: LargePhotoStep) =>
          largePhotoId !== undefined &&
          setChosenId(steppedLargePhotoIdOf(shownIds, largePhotoId, step))
        }
        onClose={() => setIsLargePhotoOpen(false)}
      />
      <ul className={PHOTO_STRIP_LIST_CLASS}>
        {tiles}
        {additionTile}
        {mobileUpload}
      </ul>
      {noticeLine}
    </section>
  ) : (
    <section
      aria-labelledby={headingId}
      {...dragging.surroundingAttributes}
      className={cn(surfaceClass, '@container')}
    >
      <h2 id={headingId} className={surfaceHeaderClass}>
        画像
      </h2>
      <div className="flex flex-col items-start gap-3 px-4 pb-4">
        <ul className="grid w-full grid-cols-3 gap-2 @md:grid-cols-5">
          {tiles}
          {additionTile}
        </ul>
        {mobileUpload}
        {noticeLine}
      </div>
    </section>
  );
}

const NO_ACTIONS = { onSave: undefined, onDelete: undefined };

/** On a touch screen the seller takes the photos right there. */
function MobileUploadOffer({
  isTile,
  openWindow,
}: {
  readonly isTile: boolean;
  readonly openWindow: (close: () => void) => ReactNode;
}) {
  const { hostKind } = useScreenHost();
  const isTouchScreen = useIsTouchScreen();
  const [isOpen, setIsOpen] = useState(false);
  if (isTouchScreen || !canOfferMobilePhotoUpload(hostKind)) return null;
  const window = isOpen && openWindow(() => setIsOpen(false));
  return isTile ? (
    <li className={PHOTO_STRIP_TILE_CLASS}>
      <button
        type="button"
        aria-label={MOBILE_PHOTO_UPLOAD_LABEL}
        title={MOBILE_PHOTO_UPLOAD_LABEL}
        onClick={() => setIsOpen(true)}
        className={cn(PHOTO_ADDITION_TILE_CLASS, 'w-full')}
      >
        <MobilePhotoUploadFace />
      </button>
      {window}
    </li>
  ) : (
    <>
      <button
        type="button"
        onClick={() => setIsOpen(true)}
        className={cn(buttonSecondaryClass, buttonSizeClass.medium)}
      >
        {MOBILE_PHOTO_UPLOAD_LABEL}
      </button>
      {window}
    </>
  );
}
