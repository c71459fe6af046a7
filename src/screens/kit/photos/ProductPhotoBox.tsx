import { ImageOffIcon, MessageCircleIcon } from 'lucide-react';
import type { ReactNode } from 'react';
import { type ProductPhoto, ProductPhotoShape } from '#screens/catalogue/trades/tradeNameTag.ts';
import { cn } from '#screens/kit/basics/cn.ts';
import { photoEdgeClass } from '#screens/kit/basics/controlClasses.ts';
import { Skeleton } from '#screens/kit/layouts/Skeleton.tsx';

export type ProductPhotoBoxInputs = {
  readonly photo: ProductPhoto;
  readonly sizeClass: string;
  /** The caller then passes another photo or shape. */
  readonly onPhotoUnreadable: (photoUrl: string) => void;
};

/** The photo of the product that a trade is about, or what stands in for it. */
export function ProductPhotoBox({ photo, sizeClass, onPhotoUnreadable }: ProductPhotoBoxInputs) {
  return (
    <span
      aria-hidden="true"
      data-product-photo={photo.shape}
      className={cn(
        'relative flex shrink-0 items-center justify-center overflow-clip rounded-lg [&>svg]:size-[36%]',
        CLASS_OF_SHAPE[photo.shape],
        sizeClass,
      )}
    >
      {contentOf(photo, onPhotoUnreadable)}
    </span>
  );
}

function contentOf(
  photo: ProductPhoto,
  onPhotoUnreadable: ProductPhotoBoxInputs['onPhotoUnreadable'],
): ReactNode {
  switch (photo.shape) {
    case ProductPhotoShape.PHOTO:
      return (
        <img
          loading="lazy"
          src={photo.photoUrl}
          alt=""
          onError={() => onPhotoUnreadable(photo.photoUrl)}
          className="size-full object-cover"
        />
      );
    case ProductPhotoShape.LOADING:
      return <Skeleton className="size-full" />;
    case ProductPhotoShape.NO_PHOTO:
      return <ImageOffIcon />;
    case ProductPhotoShape.INQUIRY:
      return <MessageCircleIcon />;
  }
}

const CLASS_OF_SHAPE: Readonly<Record<ProductPhotoShape, string>> = {
  [ProductPhotoShape.PHOTO]: photoEdgeClass,
  [ProductPhotoShape.LOADING]: '',
  [ProductPhotoShape.NO_PHOTO]: 'bg-fill text-mark',
  [ProductPhotoShape.INQUIRY]: 'bg-white text-mark inset-ring inset-ring-line-strong',
};
