import { ImageOffIcon } from 'lucide-react';
import type { ProductImage } from '#screens/catalogue/product/productDetail.ts';
import { cn } from '#screens/kit/basics/cn.ts';
import { type ShownAddresses, useSignedPhoto } from '#screens/kit/photos/useSignedPhoto.ts';

type ProductPictureInputs = {
  readonly image: ProductImage;
  readonly alt?: string;
  readonly className?: string;
};

const shownAddresses: ShownAddresses = new Map();

export function ProductPicture({ image, alt = '', className }: ProductPictureInputs) {
  const { address, tellUnreadable } = useSignedPhoto(image, shownAddresses);
  return address === null ? (
    <span
      className={cn(
        '@container/picture flex items-center justify-center bg-fill p-1 text-center text-2xs text-ink-faint',
        className,
      )}
    >
      <ImageOffIcon aria-hidden="true" className="size-4 @min-[4rem]/picture:hidden" />
      <span className="sr-only @min-[4rem]/picture:not-sr-only">画像を読み込めません</span>
    </span>
  ) : (
    <img
      // Anew for another photo: until that is loaded, the one before would stand in its place.
      key={image.path}
      loading="lazy"
      src={address}
      alt={alt}
      // Lets the element around the picture be dragged, not the picture.
      draggable={false}
      onError={tellUnreadable}
      className={cn('bg-fill', className)}
    />
  );
}
