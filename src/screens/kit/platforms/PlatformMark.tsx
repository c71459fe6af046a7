import { Children, type ReactNode } from 'react';
import {
  PlatformMarkCorner,
  PlatformMarkFrame,
  type PlatformMarkLook,
} from '#screens/catalogue/platforms/platformMarkLook.ts';
import { cn } from '#screens/kit/basics/cn.ts';
import {
  type PicturedPlatform,
  PlatformPicture,
  PlatformPictureTag,
  pictureBoxClass,
} from './PlatformPicture.tsx';

export enum PlatformMarkSize {
  REGULAR = 'regular',
  SMALL = 'small',
  /** In the rows of a list; larger on a touch screen. */
  ROW = 'row',
}

type PlatformMarkInputs = {
  readonly platform: PicturedPlatform;
  readonly look: PlatformMarkLook;
  /** Tells in words what the look shows. */
  readonly stateText: string;
  readonly size?: PlatformMarkSize;
};

/** Tells at a glance how a product stands on a marketplace. */
export function PlatformMark({
  platform,
  look: { frame, corner, pictureTone },
  stateText,
  size = PlatformMarkSize.REGULAR,
}: PlatformMarkInputs) {
  const sizeClasses = CLASSES_OF_SIZE[size];
  return (
    <span
      role="img"
      aria-label={`${platform.platformName}: ${stateText}`}
      data-platform-mark={platform.platformCode}
      data-platform-mark-frame={frame}
      data-platform-mark-corner={corner}
      className={cn(
        pictureBoxClass,
        // An outline takes no room, so the signs stand at the corners of the square itself.
        '-outline-offset-[1.5px] outline-[1.5px]',
        sizeClasses.mark,
        CLASS_OF_FRAME[frame],
      )}
    >
      <PlatformPicture
        platform={platform}
        isDecorative
        pictureTone={pictureTone}
        className={sizeClasses.picture}
      />
      <PlatformPictureTag platformCode={platform.platformCode} />
      {corner !== PlatformMarkCorner.NONE && <CornerSign corner={corner} />}
    </span>
  );
}

export function PlatformMarkList({
  listLabel,
  children,
}: {
  readonly listLabel: string;
  /** The marks. */
  readonly children: ReactNode;
}) {
  return (
    <ul aria-label={listLabel} className="flex gap-[5px]">
      {Children.map(children, (mark) => mark && <li className="flex">{mark}</li>)}
    </ul>
  );
}

const CLASSES_OF_SIZE: Readonly<
  Record<PlatformMarkSize, { readonly mark: string; readonly picture: string }>
> = {
  [PlatformMarkSize.REGULAR]: { mark: 'size-7 rounded-lg', picture: 'size-5' },
  [PlatformMarkSize.SMALL]: { mark: 'size-5 rounded-md', picture: 'size-3.5' },
  [PlatformMarkSize.ROW]: {
    mark: 'size-7 rounded-lg pointer-coarse:size-8',
    picture: 'size-5 pointer-coarse:size-5.5',
  },
};

const CLASS_OF_FRAME: Readonly<Record<PlatformMarkFrame, string>> = {
  [PlatformMarkFrame.SOLID]: 'bg-white outline-line-strong',
  [PlatformMarkFrame.ATTENTION]: 'bg-white outline-danger',
  [PlatformMarkFrame.DASHED]: 'outline-mark outline-dashed',
  [PlatformMarkFrame.FILLED]: 'bg-fill outline-line',
  [PlatformMarkFrame.NONE]: 'outline-transparent',
  [PlatformMarkFrame.STRONG_SOLID]: 'bg-white outline-ink-soft',
  [PlatformMarkFrame.LOGIN_NEEDED]: 'bg-white outline-warning',
};

type ShownCorner = Exclude<PlatformMarkCorner, PlatformMarkCorner.NONE>;

/** `platformMarkSigns.css` draws the sign. */
function CornerSign({ corner }: { readonly corner: ShownCorner }) {
  return (
    <span
      aria-hidden="true"
      data-platform-mark-sign={corner}
      className={cn(
        'absolute -right-1 -bottom-1 size-3.5 rounded-full border-[1.5px] border-white bg-cover bg-origin-border',
        DISC_CLASS_OF_CORNER[corner],
      )}
    />
  );
}

const DISC_CLASS_OF_CORNER: Readonly<Record<ShownCorner, string>> = {
  [PlatformMarkCorner.CHECK]: 'bg-success',
  [PlatformMarkCorner.CLOCK]: 'bg-ink-soft',
  [PlatformMarkCorner.PAUSE]: 'bg-mark',
  [PlatformMarkCorner.DASH]: 'bg-mark',
  [PlatformMarkCorner.ATTENTION]: 'bg-danger',
  [PlatformMarkCorner.LOGIN]: 'bg-ink',
  [PlatformMarkCorner.LISTED_ELSEWHERE]: 'bg-ink-soft',
};
