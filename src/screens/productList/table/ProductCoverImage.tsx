import { useEffect, useRef, useState } from 'react';
import type { ProductRow } from '#screens/catalogue/productList/productListPage.ts';
import { cn } from '#screens/kit/basics/cn.ts';
import { focusRingClass, photoEdgeClass } from '#screens/kit/basics/controlClasses.ts';
import { Popover, PopoverAnchor, PopoverContent } from '#screens/kit/overlays/Popover.tsx';
import { type ShownAddresses, useSignedPhoto } from '#screens/kit/photos/useSignedPhoto.ts';

type CoverImage = ProductRow['coverImage'];

/** Apart from those of the product screen: a list may get smaller pictures of the same photos. */
const shownCoverAddresses: ShownAddresses = new Map();

export const COVER_IMAGE_PREVIEW_OPENING_DELAY_MS = 300;

/** A finger or a pen that passes over a picture means nothing by it. */
export function shouldToggleCoverImagePreviewOnHover(pointerType: string): boolean {
  return pointerType === 'mouse';
}

/** The picture in a row of the table. Pressed, or under a resting mouse, it shows itself larger. */
export function ProductCoverImage({
  coverImage,
  productName,
}: {
  readonly coverImage: CoverImage;
  readonly productName: string;
}) {
  const picture = useSignedPhoto(coverImage, shownCoverAddresses);
  const button = useRef<HTMLButtonElement>(null);
  const openingTimer = useRef<ReturnType<typeof setTimeout>>(undefined);
  const [isPreviewOpen, setIsPreviewOpen] = useState(false);
  useEffect(() => () => clearTimeout(openingTimer.current), []);
  const openPreview = (opens: boolean) => {
    clearTimeout(openingTimer.current);
    setIsPreviewOpen(opens);
  };
  if (picture.address === null) return <MissingPicture className="size-10" />;
  return (
    <>
      <button
        ref={button}
        type="button"
        aria-label={`${productName}の画像を大きく見る`}
        aria-expanded={isPreviewOpen}
        onClick={() => openPreview(!isPreviewOpen)}
        onPointerEnter={({ pointerType }) => {
          if (!shouldToggleCoverImagePreviewOnHover(pointerType)) return;
          clearTimeout(openingTimer.current);
          openingTimer.current = setTimeout(
            () => setIsPreviewOpen(true),
            COVER_IMAGE_PREVIEW_OPENING_DELAY_MS,
          );
        }}
        onPointerLeave={({ pointerType }) => {
          if (shouldToggleCoverImagePreviewOnHover(pointerType)) openPreview(false);
        }}
        className={cn('block size-10 overflow-clip rounded-lg bg-fill', focusRingClass)}
      >
        <img
          loading="lazy"
          src={picture.address}
          alt=""
          draggable={false}
          onError={() => {
            openPreview(false);
            picture.tellUnreadable();
          }}
          className="size-10 object-cover"
        />
      </button>
      {/* A closed preview in each row would slow the table down. */}
      {isPreviewOpen && (
        <Popover open onOpenChange={openPreview}>
          <PopoverAnchor virtualRef={button as { readonly current: HTMLButtonElement }} />
          <PopoverContent
            aria-hidden="true"
            side="right"
            align="start"
            sideOffset={8}
            collisionPadding={8}
            onOpenAutoFocus={(event) => event.preventDefault()}
            onCloseAutoFocus={(event) => event.preventDefault()}
            onPointerDownOutside={(event) => {
              // The button closes the preview by itself.
              if (button.current?.contains(event.target as Node)) event.preventDefault();
            }}
            className="pointer-events-none size-70 p-2"
          >
            <img src={picture.address} alt="" className="size-full rounded-lg object-contain" />
          </PopoverContent>
        </Popover>
      )}
    </>
  );
}

export function CardPhoto({ coverImage }: { readonly coverImage: CoverImage }) {
  const { address, tellUnreadable } = useSignedPhoto(coverImage, shownCoverAddresses);
  if (address === null) return <MissingPicture className="size-20" />;
  return (
    <img
      loading="lazy"
      src={address}
      alt=""
      draggable={false}
      onError={tellUnreadable}
      className={cn('size-20 rounded-lg bg-fill object-cover', photoEdgeClass)}
    />
  );
}

function MissingPicture({ className }: { readonly className: string }) {
  return (
    <span
      className={cn(
        'flex items-center justify-center rounded-lg bg-fill p-1 text-center text-2xs leading-tight whitespace-normal text-ink-faint',
        className,
      )}
    >
      画像
      <wbr />
      なし
    </span>
  );
}
