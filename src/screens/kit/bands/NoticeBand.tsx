import {
  ChevronRightIcon,
  CircleAlertIcon,
  InfoIcon,
  type LucideIcon,
  TriangleAlertIcon,
} from 'lucide-react';
import type { ReactNode } from 'react';
import {
  NoticeBandEdge,
  NoticeBandPressingKind,
  NoticeBandSizing,
  NoticeBandTone,
  noticeBandLiveRoleOf,
} from '#screens/catalogue/bands/noticeBandPolicy.ts';
import {
  type NoticeFollowUp,
  shownNoticeFollowUpsOf,
} from '#screens/catalogue/notices/noticeFollowUpPolicy.ts';
import { cn } from '#screens/kit/basics/cn.ts';
import { focusRingClass, focusRingInsideClass } from '#screens/kit/basics/controlClasses.ts';
import { wholeCounts } from '#screens/kit/basics/wholeCounts.tsx';
import { ErrorNumberMark } from '#screens/kit/notices/ErrorNumberMark.tsx';
import { NoticeBandFollowUps } from './NoticeBandFollowUps.tsx';
import { noticeBandClassOf, noticeChipClass } from './noticeBandClasses.ts';

export type NoticeBandPressing =
  | { readonly kind: NoticeBandPressingKind.NONE }
  | {
      readonly kind: NoticeBandPressingKind.OPENS_DETAIL;
      readonly label: string;
      readonly onOpen: () => void;
    }
  | {
      readonly kind: NoticeBandPressingKind.FOLLOW_UPS;
      readonly followUps: readonly NoticeFollowUp[];
    };

type OpensDetail = Extract<NoticeBandPressing, { kind: NoticeBandPressingKind.OPENS_DETAIL }>;

export type NoticeBandInputs = {
  readonly tone: NoticeBandTone;
  readonly text: string;
  readonly supplement?: string;
  /** Otherwise the supplement always shows, on a line of its own. */
  readonly isSupplementForWidePlacementOnly?: boolean;
  readonly errorNumber?: string;
  /** Stands in place of the tone's icon. */
  readonly leading?: ReactNode;
  readonly edge?: NoticeBandEdge;
  readonly sizing?: NoticeBandSizing;
  /** Stands for the text in a narrow place, when the band is as wide as its content. */
  readonly shortenedText?: string;
  readonly pressing?: NoticeBandPressing;
};

/** Tells the seller about a state that lasts. */
export function NoticeBand(inputs: NoticeBandInputs) {
  const { tone, edge = NoticeBandEdge.BOXED, sizing, pressing } = inputs;
  const className = noticeBandClassOf(tone, edge);
  if (pressing?.kind !== NoticeBandPressingKind.OPENS_DETAIL) {
    return (
      <div data-notice-band={tone} className={className}>
        <BandRow {...inputs} />
      </div>
    );
  }
  return (
    // The live region stands around the button: what is live in it would not be part of its name.
    <div role={noticeBandLiveRoleOf(tone)} className="contents">
      {sizing === NoticeBandSizing.CONTENT_WIDTH ? (
        <Chip {...inputs} pressing={pressing} />
      ) : (
        <button
          type="button"
          data-notice-band={tone}
          onClick={pressing.onOpen}
          className={cn(
            className,
            pressableClass,
            // A strip goes from edge to edge.
            edge === NoticeBandEdge.FRAME_STRIP && focusRingInsideClass,
          )}
        >
          <BandRow {...inputs} />
        </button>
      )}
    </div>
  );
}

/** For the lines that are gathered under one band. */
export function NoticeLineToneIcon({ tone }: { readonly tone: NoticeBandTone }) {
  return <ToneIcon tone={tone} className={cn('translate-y-px', ICON_COLOR[tone])} />;
}

const ICON: Readonly<Record<NoticeBandTone, LucideIcon>> = {
  [NoticeBandTone.ATTENTION]: TriangleAlertIcon,
  [NoticeBandTone.DANGER]: CircleAlertIcon,
  [NoticeBandTone.PLAIN]: InfoIcon,
};

const ICON_COLOR: Readonly<Record<NoticeBandTone, string>> = {
  [NoticeBandTone.ATTENTION]: 'text-warning',
  [NoticeBandTone.DANGER]: 'text-danger',
  [NoticeBandTone.PLAIN]: 'text-ink-faint',
};

function ToneIcon({
  tone,
  className,
}: {
  readonly tone: NoticeBandTone;
  readonly className?: string;
}) {
  const Icon = ICON[tone];
  return <Icon aria-hidden="true" className={cn('size-4.5 shrink-0', className)} />;
}

const pressableClass = cn('text-left transition duration-100 active:opacity-80', focusRingClass);

/** Spans throughout, since the row may stand in a button. */
function BandRow({
  tone,
  text,
  supplement,
  isSupplementForWidePlacementOnly = true,
  errorNumber,
  leading,
  edge = NoticeBandEdge.BOXED,
  pressing,
}: NoticeBandInputs) {
  const supplementLine = isSupplementForWidePlacementOnly ? undefined : supplement;
  const errorNumberMark = errorNumber && (
    <>
      {/* A space, not a margin: it goes when the number begins a line. */}
      <span className="[word-spacing:0.25rem]"> </span>
      <span
        data-notice-error-number=""
        // In a narrow place the number stands below the text, which then has the whole line.
        className={cn(!supplementLine && 'block @placement:inline')}
      >
        <ErrorNumberMark errorNumber={errorNumber} className="text-current" />
      </span>
    </>
  );
  return (
    <span
      className={cn(
        'flex flex-wrap content-center items-baseline gap-x-2 gap-y-1 py-2',
        edge === NoticeBandEdge.BOXED
          ? 'min-h-10.5 px-3 pointer-fine:min-h-9.5'
          : 'min-h-11 px-4 pointer-fine:min-h-10',
      )}
    >
      {/* In a narrow band what follows goes below a text that needs the whole line. */}
      <span className="flex min-w-0 shrink grow items-baseline gap-x-2 @placement:basis-[10em]">
        {/* Lowered from the baseline to the middle of the first line. */}
        <span aria-hidden="true" className="-mt-1.5 shrink-0 translate-y-1">
          {leading ?? <ToneIcon tone={tone} />}
        </span>
        <span
          role={
            pressing?.kind === NoticeBandPressingKind.OPENS_DETAIL
              ? undefined
              : noticeBandLiveRoleOf(tone)
          }
          className="min-w-0 grow"
        >
          <span className="font-medium whitespace-pre-line">{wholeCounts(text)}</span>
          {supplement && !supplementLine && (
            <span data-notice-supplement="" className="ml-2 hidden text-xs @placement:inline">
              {supplement}
            </span>
          )}
          {supplementLine ? (
            <span className="mt-0.5 block text-xs">
              <span data-notice-supplement="">{wholeCounts(supplementLine)}</span>
              {errorNumberMark}
            </span>
          ) : (
            errorNumberMark
          )}
        </span>
      </span>
      {pressing?.kind === NoticeBandPressingKind.OPENS_DETAIL && (
        <DetailLabel label={pressing.label} className="ml-auto" />
      )}
      {pressing?.kind === NoticeBandPressingKind.FOLLOW_UPS && (
        <NoticeBandFollowUps followUps={shownNoticeFollowUpsOf(pressing.followUps)} />
      )}
    </span>
  );
}

function DetailLabel({
  label,
  className,
  wordClassName,
}: {
  readonly label: string;
  readonly className?: string;
  readonly wordClassName?: string;
}) {
  return (
    <span
      data-notice-detail-label=""
      className={cn(
        'inline-flex shrink-0 items-center gap-0.5 text-sm font-medium whitespace-nowrap',
        className,
      )}
    >
      <span className={wordClassName}>{label}</span>
      <ChevronRightIcon aria-hidden="true" className="size-4" />
    </span>
  );
}

/** As wide as its content. In a place narrower than 17rem the shortened text stands for the text. */
function Chip({
  tone,
  text,
  shortenedText,
  pressing,
}: NoticeBandInputs & { readonly pressing: OpensDetail }) {
  return (
    <button
      type="button"
      data-notice-band={tone}
      data-touch-hit-area=""
      onClick={pressing.onOpen}
      className={cn(
        'inline-flex min-h-7.5 max-w-[min(100%,27rem)] items-center gap-1.5 rounded-lg border px-2 text-sm',
        pressableClass,
        noticeChipClass[tone],
      )}
    >
      <ToneIcon tone={tone} />
      <span title={text} className="min-w-0 truncate font-medium">
        <span data-notice-full-text="" className={cn(shortenedText && '@max-[17rem]:hidden')}>
          {text}
        </span>
        {shortenedText && (
          <span data-notice-shortened-text="" className="hidden @max-[17rem]:inline">
            {shortenedText}
          </span>
        )}
      </span>
      <DetailLabel
        label={pressing.label}
        wordClassName={cn(shortenedText && '@max-[17rem]:hidden')}
      />
    </button>
  );
}
