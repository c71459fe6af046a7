import {
  ArrowUpRightIcon,
  CheckIcon,
  ClockIcon,
  LockIcon,
  type LucideIcon,
  MinusIcon,
  PauseIcon,
} from 'lucide-react';
import { Children, type ReactNode } from 'react';
import { cn } from '#renderer/screenComponents/basics/cn.ts';
import {
  PlatformMarkCorner,
  PlatformMarkFrame,
  type PlatformMarkLook,
} from '#screenParts/platforms/platformMarkLook.ts';
import {
  type PicturedPlatform,
  PlatformPictureTag,
  TonedPlatformPicture,
} from './PlatformPicture.tsx';

export enum PlatformMarkSize {
  REGULAR = 'regular',
  SMALL = 'small',
  /** In the rows of a list; larger on a touch screen. */
  ROW = 'row',
}

export type PlatformMarkInputs = {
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
        // An outline takes no room, so the signs stand at the corners of the square itself.
        'relative inline-flex shrink-0 items-center justify-center -outline-offset-[1.5px] outline-[1.5px]',
        sizeClasses.mark,
        CLASS_OF_FRAME[frame],
      )}
    >
      <TonedPlatformPicture
        platform={platform}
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
  [PlatformMarkSize.REGULAR]: { mark: 'size-7 rounded-lg', picture: 'size-5 rounded-[5px]' },
  [PlatformMarkSize.SMALL]: { mark: 'size-5 rounded-md', picture: 'size-3.5 rounded-[3px]' },
  [PlatformMarkSize.ROW]: {
    mark: 'size-7 rounded-lg pointer-coarse:size-8',
    picture: 'size-5 rounded-[5px] pointer-coarse:size-5.5',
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

const DISC_CLASS_OF_CORNER: Readonly<Record<ShownCorner, string>> = {
  [PlatformMarkCorner.CHECK]: 'bg-success',
  [PlatformMarkCorner.CLOCK]: 'bg-ink-soft',
  [PlatformMarkCorner.PAUSE]: 'bg-mark',
  [PlatformMarkCorner.DASH]: 'bg-mark',
  [PlatformMarkCorner.ATTENTION]: 'bg-danger',
  [PlatformMarkCorner.LOGIN]: 'bg-ink',
  [PlatformMarkCorner.LISTED_ELSEWHERE]: 'bg-ink-soft',
};

const ICON_OF_CORNER: Readonly<
  Record<Exclude<ShownCorner, PlatformMarkCorner.ATTENTION>, LucideIcon>
> = {
  [PlatformMarkCorner.CHECK]: CheckIcon,
  [PlatformMarkCorner.CLOCK]: ClockIcon,
  [PlatformMarkCorner.PAUSE]: PauseIcon,
  [PlatformMarkCorner.DASH]: MinusIcon,
  [PlatformMarkCorner.LOGIN]: LockIcon,
  [PlatformMarkCorner.LISTED_ELSEWHERE]: ArrowUpRightIcon,
};

function CornerSign({ corner }: { readonly corner: ShownCorner }) {
  return (
    <span
      aria-hidden="true"
      className={cn(
        'absolute -right-1 -bottom-1 flex size-3.5 items-center justify-center rounded-full border-[1.5px] border-white text-white',
        DISC_CLASS_OF_CORNER[corner],
      )}
    >
      <CornerIcon corner={corner} />
    </span>
  );
}

function CornerIcon({ corner }: { readonly corner: ShownCorner }) {
  if (corner === PlatformMarkCorner.ATTENTION) {
    return (
      <svg viewBox="0 0 24 24" aria-hidden="true" className="size-[9px] fill-none stroke-current">
        <path d="M12 3.5v9.5M12 20.5v.01" strokeWidth="5" strokeLinecap="round" />
      </svg>
    );
  }
  const Icon = ICON_OF_CORNER[corner];
  return <Icon className={cn('shrink-0', ICON_CLASS_OF_CORNER[corner] ?? 'size-[9px] stroke-4')} />;
}

const ICON_CLASS_OF_CORNER: Partial<Record<ShownCorner, string>> = {
  // Strokes around the two bars would run together.
  [PlatformMarkCorner.PAUSE]: 'size-[9px] fill-current stroke-0',
  [PlatformMarkCorner.LOGIN]: 'size-2 stroke-4',
};
