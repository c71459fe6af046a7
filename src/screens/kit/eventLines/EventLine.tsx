import { ChevronRightIcon } from 'lucide-react';
import type { ReactNode } from 'react';
import {
  EventLineActionKind,
  EventMarkTone,
  isEventDestinationMarkShown,
} from '#screens/catalogue/lists/eventLinePolicy.ts';
import { cn } from '#screens/kit/basics/cn.ts';
import { focusRingInsideClass } from '#screens/kit/basics/controlClasses.ts';
import { wholeCounts } from '#screens/kit/basics/wholeCounts.tsx';
import type { StatusBadgeRecord } from '#screens/kit/conditions/StatusBadge.tsx';
import { Skeleton } from '#screens/kit/layouts/Skeleton.tsx';
import { EventLineOperations, type EventLineOperationsInputs } from './EventLineOperations.tsx';
import { type EventSubject, EventSubjectTier } from './EventSubjectTier.tsx';

export type EventLineInputs = {
  readonly markIcon: ReactNode;
  readonly markTone: EventMarkTone;
  readonly title: string;
  /** How long ago it happened. */
  readonly timeText: string;
  /** What the event concerns. */
  readonly subject?: EventSubject;
  readonly subjectStatus?: StatusBadgeRecord;
  readonly facts?: ReactNode;
  readonly bodyTexts?: readonly string[];
  /** What follows from the event or from an answer to it. */
  readonly consequenceNoteTexts?: readonly string[];
  readonly action: EventLineAction;
};

export type EventLineAction =
  | ({ readonly kind: EventLineActionKind.OPERATIONS } & EventLineOperationsInputs)
  | { readonly kind: EventLineActionKind.DESTINATION; readonly onPress: () => void }
  | { readonly kind: EventLineActionKind.NONE };

// The hairline above a line begins where the texts do.
const lineClass =
  'relative before:absolute before:top-0 before:right-0 before:left-16 before:h-px before:bg-line first:before:hidden in-data-[event-group-tone=attention]:before:bg-warning-line';
const columnsClass = 'grid grid-cols-[2.25rem_minmax(0,1fr)] gap-x-3 px-4 py-3';
const wideColumnsClass =
  '@min-[40rem]/screen:grid-cols-[2.25rem_minmax(0,1fr)_auto] @min-[40rem]/screen:items-center @min-[40rem]/screen:pr-32';

/** Something that happened, with what the seller can do about it. Stands in a list. */
export function EventLine(inputs: EventLineInputs) {
  const { action } = inputs;
  if (action.kind === EventLineActionKind.DESTINATION) {
    return (
      <li data-event-line="" className={lineClass}>
        <button
          type="button"
          data-event-destination=""
          onClick={action.onPress}
          className={cn(
            columnsClass,
            wideColumnsClass,
            'w-full text-left transition-colors duration-100 hover:bg-ink/4 active:bg-ink/8',
            focusRingInsideClass,
          )}
        >
          <EventContent {...inputs} />
        </button>
      </li>
    );
  }
  return (
    <li data-event-line="" className={cn(lineClass, columnsClass, wideColumnsClass)}>
      <EventContent {...inputs} />
      {action.kind === EventLineActionKind.OPERATIONS && <EventLineOperations {...action} />}
    </li>
  );
}

/** Stands in for a line that is still being read. */
export function EventLineSkeleton() {
  return (
    <li aria-hidden="true" data-event-line-skeleton="" className={cn(lineClass, columnsClass)}>
      <Skeleton className="size-9 rounded-full" />
      <div className="flex flex-col justify-center gap-2">
        <Skeleton className="h-3 w-[60%]" />
        <Skeleton className="h-3 w-[83%]" />
      </div>
    </li>
  );
}

function EventContent({
  markIcon,
  markTone,
  title,
  timeText,
  subject,
  subjectStatus,
  facts,
  bodyTexts = [],
  consequenceNoteTexts = [],
  action,
}: EventLineInputs) {
  const hasMainPart = Boolean(
    subject || subjectStatus || facts || bodyTexts.length > 0 || consequenceNoteTexts.length > 0,
  );
  const markTier = isEventDestinationMarkShown(action) ? (hasMainPart ? 'main' : 'title') : null;
  // In a button there is no heading.
  const Title = action.kind === EventLineActionKind.DESTINATION ? 'span' : 'h3';
  return (
    <>
      <span
        aria-hidden="true"
        data-event-mark-tone={markTone}
        className={cn(
          'flex size-9 items-center justify-center rounded-full [&>svg]:size-[18px]',
          CLASS_OF_MARK_TONE[markTone],
        )}
      >
        {markIcon}
      </span>
      <div className="grid min-w-0 grid-cols-[minmax(0,1fr)_auto] gap-x-2 gap-y-1 self-center">
        <div
          className={cn(
            'flex min-w-0 items-baseline justify-between gap-3',
            markTier !== 'title' && 'col-span-full',
          )}
        >
          <Title className="min-w-0 text-sm font-semibold wrap-anywhere">
            {wholeCounts(title)}
          </Title>
          <span
            data-event-time=""
            className="shrink-0 text-xs whitespace-nowrap text-ink-faint tabular-nums @min-[40rem]/screen:absolute @min-[40rem]/screen:top-1/2 @min-[40rem]/screen:right-10 @min-[40rem]/screen:-translate-y-1/2"
          >
            {timeText}
          </span>
        </div>
        {hasMainPart && (
          <div
            data-event-main=""
            className={cn(
              'flex min-w-0 flex-col gap-1 text-sm leading-6 wrap-anywhere text-ink-soft',
              markTier !== 'main' && 'col-span-full',
            )}
          >
            <EventSubjectTier subject={subject} subjectStatus={subjectStatus} />
            {facts}
            {bodyTexts.map((text, position) => (
              // biome-ignore lint/suspicious/noArrayIndexKey: the same text may stand twice
              <div key={position} data-event-body-text="">
                {wholeCounts(text)}
              </div>
            ))}
            {consequenceNoteTexts.map((text, position) => (
              // biome-ignore lint/suspicious/noArrayIndexKey: the same text may stand twice
              <div key={position} data-event-consequence-note="" className="text-ink">
                {wholeCounts(text)}
              </div>
            ))}
          </div>
        )}
        {markTier && (
          <span
            aria-hidden="true"
            data-event-destination-mark={markTier}
            className={cn(
              '-mr-1 flex items-center text-mark @min-[40rem]/screen:absolute @min-[40rem]/screen:top-1/2 @min-[40rem]/screen:right-4 @min-[40rem]/screen:mr-0 @min-[40rem]/screen:-translate-y-1/2',
              // As tall as the first line that it stands beside.
              { title: 'h-5', main: subject ? 'h-8' : 'h-6' }[markTier],
            )}
          >
            <ChevronRightIcon className="size-4" />
          </span>
        )}
      </div>
    </>
  );
}

const CLASS_OF_MARK_TONE: Readonly<Record<EventMarkTone, string>> = {
  [EventMarkTone.ATTENTION]: 'bg-white text-warning inset-ring inset-ring-warning-line',
  [EventMarkTone.SOLD]: 'bg-success-ground text-success',
  [EventMarkTone.PLAIN]: 'bg-fill text-ink-soft',
};
