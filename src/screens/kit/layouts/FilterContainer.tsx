import { SlidersHorizontalIcon } from 'lucide-react';
import { createContext, type ReactNode, useContext, useState } from 'react';
import {
  FilterPlacement,
  filterPlacementOf,
  isAppliedConditionCountShown,
  isConditionClearingAvailable,
} from '#screens/catalogue/lists/filterPlacementPolicy.ts';
import { buttonSecondaryClass, buttonSizeClass } from '#screens/kit/basics/buttonClasses.ts';
import { cn } from '#screens/kit/basics/cn.ts';
import { useIsPhoneWidth } from '#screens/kit/conditions/widthConditions.tsx';
import { ScreenWindow } from '#screens/kit/windows/ScreenWindow.tsx';
import { WindowActionRow } from '#screens/kit/windows/WindowActionRow.tsx';
import {
  windowPrimaryButtonClass,
  windowSecondaryButtonClass,
} from '#screens/kit/windows/windowLooks.ts';

type ConditionsWindowInputs = {
  readonly filterFields: ReactNode;
  readonly appliedConditionCount: number;
  /** Labels the button that opens the conditions. */
  readonly openingLabel: string;
  readonly sheetTitle: string;
  readonly clearing: { readonly label: string; readonly onClear: () => void };
  /** Labels the button that closes the conditions, such as the number of results. */
  readonly resultLabel: string;
};

export type FilterContainerInputs = ConditionsWindowInputs & {
  readonly searchField: ReactNode;
  /** Choices that filter at once, such as a sort order. Only a band shows them. */
  readonly instantChoices?: ReactNode;
  /** Ends the search line when the conditions stand in a window. */
  readonly phoneLineEnd?: ReactNode;
  /** Stands under the search line when the conditions stand in a window. */
  readonly appliedConditionTags?: ReactNode;
  readonly hasBandVerticalPadding?: boolean;
  readonly opensFieldsInWindowOnWideScreen?: boolean;
};

/** A button with these classes shows only its mark while the search line is short of room. */
export const markOnlyInTightSearchLineClass = {
  frame:
    '@min-[63.25rem]/search-line:@max-[73.75rem]/search-line:size-9 @min-[63.25rem]/search-line:@max-[73.75rem]/search-line:p-0',
  word: '@min-[63.25rem]/search-line:@max-[73.75rem]/search-line:sr-only',
} as const;

/** The search and the conditions above a list: in a band, or behind a button that opens a window. */
export function FilterContainer({
  searchField,
  instantChoices,
  phoneLineEnd,
  appliedConditionTags,
  hasBandVerticalPadding = true,
  opensFieldsInWindowOnWideScreen,
  ...conditions
}: FilterContainerInputs) {
  const placement = filterPlacementOf(useIsPhoneWidth(), opensFieldsInWindowOnWideScreen);
  const isBand = placement === FilterPlacement.BAND;
  return (
    <EnclosingPlacement value={placement}>
      <div
        data-filter-container={placement}
        data-applied-condition-count={conditions.appliedConditionCount}
        className={cn(
          isBand && instantChoices && '@container/search-line',
          isBand && hasBandVerticalPadding && 'py-2',
        )}
      >
        <div
          className={cn(
            'flex items-center gap-2',
            isBand && 'flex-wrap @min-[63.25rem]/search-line:flex-nowrap',
          )}
        >
          {/* One place in both placements, so that a search being typed outlives a change of width. */}
          {searchField && (
            <div className={isBand ? 'contents' : 'min-w-0 flex-1'}>{searchField}</div>
          )}
          {isBand ? (
            <>
              {instantChoices && (
                <div
                  data-instant-choices=""
                  className="order-last flex basis-full flex-wrap items-center gap-2 @min-[63.25rem]/search-line:order-none @min-[63.25rem]/search-line:basis-auto @min-[63.25rem]/search-line:flex-nowrap"
                >
                  {instantChoices}
                </div>
              )}
              {conditions.filterFields}
            </>
          ) : (
            <>
              <ConditionsWindow {...conditions} />
              {phoneLineEnd}
            </>
          )}
        </div>
        {!isBand && appliedConditionTags}
      </div>
    </EnclosingPlacement>
  );
}

/** Where the enclosing filter container has its conditions; outside of any, in a band. */
export function useFilterPlacement(): FilterPlacement {
  return useContext(EnclosingPlacement);
}

const EnclosingPlacement = createContext(FilterPlacement.BAND);

/** The fields filter by themselves; the window has nothing to apply. */
function ConditionsWindow({
  filterFields,
  appliedConditionCount,
  openingLabel,
  sheetTitle,
  clearing,
  resultLabel,
}: ConditionsWindowInputs) {
  const [isOpen, setIsOpen] = useState(false);
  return (
    <>
      <button
        type="button"
        aria-haspopup="dialog"
        onClick={() => setIsOpen(true)}
        className={cn(buttonSecondaryClass, buttonSizeClass.small, 'shrink-0')}
      >
        <SlidersHorizontalIcon aria-hidden="true" />
        {openingLabel}
        {isAppliedConditionCountShown(appliedConditionCount) && (
          <span className="flex h-4.5 min-w-4.5 items-center justify-center rounded-full bg-accent px-1 text-2xs text-white tabular-nums">
            {appliedConditionCount}
          </span>
        )}
      </button>
      <ScreenWindow
        isOpen={isOpen}
        onOpenChange={setIsOpen}
        title={sheetTitle}
        showsCloseMark
        centerWindowClassName="max-w-[28rem]"
      >
        <div data-filter-sheet-fields="" className="flex flex-col gap-4">
          {filterFields}
        </div>
        <WindowActionRow>
          <button
            type="button"
            className={windowSecondaryButtonClass}
            disabled={!isConditionClearingAvailable(appliedConditionCount)}
            onClick={clearing.onClear}
          >
            {clearing.label}
          </button>
          <button
            type="button"
            className={windowPrimaryButtonClass}
            onClick={() => setIsOpen(false)}
          >
            {resultLabel}
          </button>
        </WindowActionRow>
      </ScreenWindow>
    </>
  );
}
