import { ImageOffIcon } from 'lucide-react';
import { useState } from 'react';
import type { ProductImage } from '#screens/catalogue/product/productDetail.ts';
import { cn } from '#screens/kit/basics/cn.ts';

type ProductPictureInputs = {
  readonly image: ProductImage;
  readonly alt?: string;
  readonly className?: string;
};

/** Every reading may give the image a new address. Loaded anew each time, the picture would blink. */
export function ProductPicture(inputs: ProductPictureInputs) {
  return <PictureOfPath key={inputs.image.path} {...inputs} />;
}

function PictureOfPath({ image: { signedUrl }, alt = '', className }: ProductPictureInputs) {
  const [address, setAddress] = useState(signedUrl);
  const [unreadableAddress, setUnreadableAddress] = useState<string | null>(null);
  const isUnreadable = address === unreadableAddress;
  if (isUnreadable && address !== signedUrl) setAddress(signedUrl);
  return isUnreadable ? (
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
      src={address}
      alt={alt}
      // Else the picture is dragged, and not what stands for it.
      draggable={false}
      onError={() => setUnreadableAddress(address)}
      className={className}
    />
  );
}
