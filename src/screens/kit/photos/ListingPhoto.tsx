import { cn } from '#screens/kit/basics/cn.ts';
import { photoEdgeClass } from '#screens/kit/basics/controlClasses.ts';
import { PlatformLogo } from '#screens/kit/platforms/PlatformLogo.tsx';
import type { PicturedPlatform } from '#screens/kit/platforms/PlatformPicture.tsx';

export type ListingPhotoInputs = {
  /** Null when the listing has no photo. */
  readonly imageUrl: string | null;
  readonly sizeClass: string;
  /** Its logo stands in the corner. */
  readonly platform?: PicturedPlatform;
};

/** The photo of a marketplace's listing. What it shows stands as text beside it. */
export function ListingPhoto({ imageUrl, sizeClass, platform }: ListingPhotoInputs) {
  return (
    <span
      className={cn(
        'relative flex aspect-square shrink-0 items-center justify-center overflow-clip rounded-lg bg-fill',
        photoEdgeClass,
        sizeClass,
      )}
    >
      {imageUrl ? (
        <img
          // Drawn anew for another photo, which may be readable.
          key={imageUrl}
          loading="lazy"
          src={imageUrl}
          alt=""
          data-listing-photo-shown=""
          // The browser would draw a mark of its own for a missing photo.
          onError={(event) => event.currentTarget.classList.add('invisible')}
          className="size-full object-cover"
        />
      ) : (
        <span
          data-listing-photo-missing=""
          className={cn(
            'px-1 text-center text-2xs break-normal whitespace-normal text-ink-faint',
            platform && 'pb-5',
          )}
        >
          画像なし
        </span>
      )}
      {platform && (
        <span className="absolute bottom-1 left-1 flex rounded-md bg-white p-px shadow-sm">
          <PlatformLogo platform={platform} isDecorative />
        </span>
      )}
    </span>
  );
}
