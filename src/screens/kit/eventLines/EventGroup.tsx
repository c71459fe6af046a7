import { Children, type ReactNode, useId } from 'react';
import { eventGroupCountTextOf } from '#screens/catalogue/lists/eventLinePolicy.ts';
import { cn } from '#screens/kit/basics/cn.ts';
import { lineCornersClass } from '#screens/kit/basics/controlClasses.ts';
import { eventColumnInsetClass } from './EventGroupColumn.tsx';
import { EventLineSkeleton } from './EventLine.tsx';

export enum EventGroupTone {
  ATTENTION = 'attention',
  PLAIN = 'plain',
}

export type EventGroupHeadingInputs = {
  readonly groupName: string;
  readonly count?: number;
  readonly headingLevel?: 2 | 3;
  readonly id?: string;
};

export type EventGroupInputs = Omit<EventGroupHeadingInputs, 'id'> & {
  readonly tone?: EventGroupTone;
  /** The event lines. */
  readonly children?: ReactNode;
  readonly footer?: ReactNode;
};

const listClass = cn(
  lineCornersClass,
  '@pane/screen:overflow-clip @pane/screen:rounded-xl @pane/screen:border @pane/screen:shadow-xs',
);
const headingClass = 'py-1.5 text-xs font-semibold';

export function EventGroup({
  groupName,
  count,
  tone = EventGroupTone.PLAIN,
  headingLevel,
  children,
  footer,
}: EventGroupInputs) {
  const headingId = useId();
  return (
    <section aria-labelledby={headingId} data-event-group-tone={tone}>
      <EventGroupHeading
        id={headingId}
        groupName={groupName}
        count={count}
        headingLevel={headingLevel}
      />
      {Children.toArray(children).length > 0 && (
        <ul data-event-group-list="" className={cn(listClass, CLASS_OF_TONE[tone])}>
          {children}
        </ul>
      )}
      {footer}
    </section>
  );
}

export function EventGroupHeading({
  groupName,
  count,
  headingLevel = 2,
  id,
}: EventGroupHeadingInputs) {
  const Heading = headingLevel === 2 ? 'h2' : 'h3';
  const countText = eventGroupCountTextOf(count);
  return (
    <Heading id={id} className={cn(eventColumnInsetClass, headingClass, 'text-ink-soft')}>
      {groupName}
      {countText !== null && (
        <>
          {/* Makes a pause between the name and the count. */}
          <span className="sr-only">、</span>
          <span className="ml-1.5 font-medium text-ink-faint tabular-nums">{countText}</span>
        </>
      )}
    </Heading>
  );
}

export type EventGroupLoadingInputs = { readonly label: string; readonly lineCount: number };

export function EventGroupLoading({ label, lineCount }: EventGroupLoadingInputs) {
  return (
    <div role="status" aria-label={label}>
      <div aria-hidden="true" className={headingClass}>
        &nbsp;
      </div>
      <ul className={cn(listClass, CLASS_OF_TONE[EventGroupTone.PLAIN])}>
        {Array.from({ length: lineCount }, (_, position) => (
          // biome-ignore lint/suspicious/noArrayIndexKey: the lines are all alike
          <EventLineSkeleton key={position} />
        ))}
      </ul>
    </div>
  );
}

/** Holds the table of an event group. */
export function EventGroupTableSurface({ children }: { readonly children: ReactNode }) {
  return (
    <div
      data-event-group-table-surface=""
      className={cn(
        'bg-white px-4 @min-[802px]/screen:px-0',
        listClass,
        '@pane/screen:border-line',
      )}
    >
      {children}
    </div>
  );
}

const CLASS_OF_TONE: Readonly<Record<EventGroupTone, string>> = {
  [EventGroupTone.ATTENTION]: 'border-y border-warning-line bg-warning-ground',
  [EventGroupTone.PLAIN]: 'border-line bg-white',
};
