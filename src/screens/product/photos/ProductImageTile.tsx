import type { HTMLAttributes } from 'react';
import type { ProductImage } from '#screens/catalogue/product/productDetail.ts';
import { cn } from '#screens/kit/basics/cn.ts';
import {
  accentSelectedClass,
  focusRingClass,
  photoEdgeClass,
} from '#screens/kit/basics/controlClasses.ts';
import { useIsTouchScreen } from '#screens/kit/conditions/widthConditions.tsx';
import {
  CHOSEN_PHOTO_TILE_BORDER_CLASS,
  CHOSEN_PHOTO_TILE_BORDER_WHILE_CLOSED_CLASS,
  CoverPhotoMark,
  PHOTO_STRIP_TILE_CLASS,
} from '#screens/kit/photos/PhotoStripParts.tsx';
import { ProductPicture } from '../fields/ProductPicture.tsx';
import { ImageActions, type ImageActionsInputs } from './ImageActions.tsx';

type TileInputs = {
  readonly image: ProductImage;
  /** From 1. */
  readonly photoNumber: number;
  readonly isDropTarget: boolean;
  readonly dragAttributes: HTMLAttributes<HTMLElement>;
};

type ProductImageTileInputs = TileInputs &
  (
    | { readonly largePhoto: LargePhotoChoice }
    | { readonly largePhoto?: undefined; readonly actions: Omit<ImageActionsInputs, 'className'> }
  );

type LargePhotoChoice = {
  readonly isChosen: boolean;
  readonly isOpen: boolean;
  readonly onChoose: () => void;
};

/** Chooses the large photo where there is one; else it carries the actions itself. */
export function ProductImageTile(inputs: ProductImageTileInputs) {
  return inputs.largePhoto ? (
    <ChoosingTile {...inputs} {...inputs.largePhoto} />
  ) : (
    <ActingTile {...inputs} {...inputs.actions} />
  );
}

function ChoosingTile({
  image,
  photoNumber,
  isDropTarget,
  dragAttributes,
  isChosen,
  isOpen,
  onChoose,
}: TileInputs & LargePhotoChoice) {
  return (
    <li className={PHOTO_STRIP_TILE_CLASS}>
      <button
        type="button"
        aria-label={`${photoNumber} 枚目の画像を大きく表示`}
        aria-pressed={isChosen}
        onClick={onChoose}
        {...dragAttributes}
        className={cn(
          'relative block aspect-square w-full overflow-clip rounded-lg border-2 border-line',
          isChosen &&
            (isOpen ? CHOSEN_PHOTO_TILE_BORDER_CLASS : CHOSEN_PHOTO_TILE_BORDER_WHILE_CLOSED_CLASS),
          isDropTarget && accentSelectedClass,
          focusRingClass,
        )}
      >
        <ProductPicture image={image} className="size-full object-cover" />
        {photoNumber === 1 && <CoverPhotoMark />}
      </button>
    </li>
  );
}

function ActingTile({
  image,
  photoNumber,
  isDropTarget,
  dragAttributes,
  ...actions
}: TileInputs & Omit<ImageActionsInputs, 'className'>) {
  const isTouchScreen = useIsTouchScreen();
  return (
    <li {...dragAttributes} className="group relative flex min-w-0 flex-col gap-1">
      <div
        className={cn(
          'relative aspect-square overflow-clip rounded-lg',
          photoEdgeClass,
          isDropTarget && 'ring-3 ring-accent',
        )}
      >
        <ProductPicture
          image={image}
          alt={`${photoNumber} 枚目の画像`}
          className="size-full object-cover"
        />
        {photoNumber === 1 && <CoverPhotoMark />}
      </div>
      <ImageActions
        {...actions}
        className={cn(
          !isTouchScreen &&
            'absolute inset-x-1 bottom-1 rounded-lg bg-white/90 opacity-0 group-focus-within:opacity-100 group-hover:opacity-100',
        )}
      />
    </li>
  );
}
