import {
  PlatformTone,
  platformAppearanceOf,
} from '#screens/catalogue/platforms/platformAppearance.ts';
import { cn } from '#screens/kit/basics/cn.ts';
import {
  type PicturedPlatform,
  PlatformPicture,
  PlatformPictureTag,
  pictureBoxClass,
} from './PlatformPicture.tsx';

type PlatformLogoInputs = {
  readonly platform: PicturedPlatform;
  /** The name stands beside the logo. */
  readonly isDecorative?: boolean;
};

export function PlatformLogo({ platform, isDecorative = false }: PlatformLogoInputs) {
  return (
    <span className={cn(pictureBoxClass, 'size-5 rounded-[5px] bg-white ring-1 ring-line-strong')}>
      <PlatformPicture platform={platform} isDecorative={isDecorative} className="size-5" />
      <PlatformPictureTag platformCode={platform.platformCode} />
    </span>
  );
}

export function PlatformChip({ platform }: { readonly platform: PicturedPlatform }) {
  return (
    <span
      className={cn(
        'inline-flex max-w-full items-center gap-1.5 rounded-full bg-white py-1 pr-3 pl-1.5 text-xs font-medium ring-1 ring-inset',
        RING_CLASS_OF_TONE[platformAppearanceOf(platform).tone],
      )}
    >
      <PlatformLogo platform={platform} isDecorative />
      <span className="max-w-48 truncate">{platform.platformName}</span>
    </span>
  );
}

const RING_CLASS_OF_TONE: Readonly<Record<PlatformTone, string>> = {
  [PlatformTone.ROSE]: 'ring-rose-line',
  [PlatformTone.RED]: 'ring-red-line',
  [PlatformTone.PINK]: 'ring-pink-line',
  [PlatformTone.VIOLET]: 'ring-violet-line',
  [PlatformTone.AMBER]: 'ring-amber-line',
  [PlatformTone.NEUTRAL]: 'ring-line-strong',
};
