import { useState } from 'react';
import {
  PlatformTone,
  platformAppearanceOf,
} from '#screens/catalogue/platforms/platformAppearance.ts';
import {
  PlatformMarkPicture,
  PlatformMarkPictureTone,
  platformMarkPictureOf,
  platformMarkTagOf,
} from '#screens/catalogue/platforms/platformMarkLook.ts';
import type { NamedPlatform } from '#screens/catalogue/platforms/platformNames.ts';
import { cn } from '#screens/kit/basics/cn.ts';
import ebayLogo from '#screens/kit/platforms/pictures/ebay.svg';
import mercariMark from '#screens/kit/platforms/pictures/mercari.svg';
import rakumaMark from '#screens/kit/platforms/pictures/rakuma.svg';
import yahooAuctionMark from '#screens/kit/platforms/pictures/yahooAuction.svg';
import yahooFurimaMark from '#screens/kit/platforms/pictures/yahooFurima.svg';

export type PicturedPlatform = Pick<NamedPlatform, 'platformCode' | 'platformName'>;

/** The box around a picture and the signs at its corners. */
export const pictureBoxClass = 'relative inline-flex shrink-0 items-center justify-center';

type PlatformPictureInputs = {
  readonly platform: PicturedPlatform;
  readonly isDecorative?: boolean;
  readonly pictureTone?: PlatformMarkPictureTone;
  /** The size. The files bring round corners, so that a table of a thousand marks clips nothing. */
  readonly className: string;
};

export function PlatformPicture(inputs: PlatformPictureInputs) {
  const { platform, isDecorative = false, pictureTone, className } = inputs;
  const [failedSource, setFailedSource] = useState<string | null>(null);
  const picture = platformMarkPictureOf(platform.platformCode);
  const source =
    picture === null ? LOGO_BY_PLATFORM_CODE.get(platform.platformCode) : MARK_OF_PICTURE[picture];
  if (source === undefined || source === failedSource) return <TextBadge {...inputs} />;
  return (
    <img
      src={source}
      alt={isDecorative ? '' : platform.platformName}
      data-platform-mark-picture={picture ?? undefined}
      data-platform-mark-picture-tone={pictureTone}
      draggable={false}
      onError={() => setFailedSource(source)}
      className={cn(
        picture === null ? 'object-contain' : 'object-cover',
        pictureTone && CLASS_OF_PICTURE_TONE[pictureTone],
        className,
      )}
    />
  );
}

/** Stands over the upper left corner of the box around it. */
export function PlatformPictureTag({ platformCode }: { readonly platformCode: string }) {
  const letter = platformMarkTagOf(platformCode);
  if (letter === null) return null;
  return (
    <span
      aria-hidden="true"
      data-platform-mark-tag=""
      className="absolute -top-1 -left-1 flex size-[13px] items-center justify-center rounded-sm border-[1.5px] border-white bg-ink text-[8px] leading-none font-bold text-white"
    >
      {letter}
    </span>
  );
}

export function PlatformChoiceChipPicture({
  platform,
  pictureTone,
}: {
  readonly platform: PicturedPlatform;
  readonly pictureTone: PlatformMarkPictureTone;
}) {
  return (
    <span className={cn(pictureBoxClass, 'size-6')}>
      <PlatformPicture
        platform={platform}
        isDecorative
        pictureTone={pictureTone}
        className="size-5"
      />
      <PlatformPictureTag platformCode={platform.platformCode} />
    </span>
  );
}

const MARK_OF_PICTURE: Readonly<Record<PlatformMarkPicture, string>> = {
  [PlatformMarkPicture.MERCARI]: mercariMark,
  [PlatformMarkPicture.RAKUMA]: rakumaMark,
  [PlatformMarkPicture.YAHOO_FURIMA]: yahooFurimaMark,
  [PlatformMarkPicture.YAHOO_AUCTION]: yahooAuctionMark,
};

const LOGO_BY_PLATFORM_CODE: ReadonlyMap<string, string> = new Map([['EBAY', ebayLogo]]);

const CLASS_OF_PICTURE_TONE: Readonly<Record<PlatformMarkPictureTone, string>> = {
  [PlatformMarkPictureTone.COLORED]: '',
  [PlatformMarkPictureTone.GRAY]: 'opacity-60 grayscale',
  [PlatformMarkPictureTone.FAINT]: 'opacity-22 grayscale',
};

const BADGE_CLASS_OF_TONE: Readonly<Record<PlatformTone, string>> = {
  [PlatformTone.ROSE]: 'bg-rose-ground text-rose',
  [PlatformTone.RED]: 'bg-red-ground text-red',
  [PlatformTone.PINK]: 'bg-pink-ground text-pink',
  [PlatformTone.VIOLET]: 'bg-violet-ground text-violet',
  [PlatformTone.AMBER]: 'bg-amber-ground text-amber',
  [PlatformTone.NEUTRAL]: 'bg-fill text-ink-soft',
};

function TextBadge({
  platform,
  isDecorative = false,
  pictureTone,
  className,
}: PlatformPictureInputs) {
  const { shortLabel, tone } = platformAppearanceOf(platform);
  return (
    <span
      {...(isDecorative
        ? { 'aria-hidden': true }
        : { role: 'img', 'aria-label': platform.platformName })}
      data-platform-mark-picture-tone={pictureTone}
      className={cn(
        '@container flex items-center justify-center rounded-[25%]',
        BADGE_CLASS_OF_TONE[tone],
        pictureTone && CLASS_OF_PICTURE_TONE[pictureTone],
        className,
      )}
    >
      {/* Two letters fill the badge at every size. */}
      <span className="text-[50cqi] leading-none font-semibold">{shortLabel}</span>
    </span>
  );
}
