import { ArrowUpDownIcon, XIcon } from 'lucide-react';
import { platformsInSellerOrder } from '#screens/catalogue/platforms/platformNames.ts';
import { ProductListScreenChangeKind } from '#screens/catalogue/productList/productListScreenState.ts';
import { buttonLinkClass, buttonPillClass } from '#screens/kit/basics/buttonClasses.ts';
import { cn } from '#screens/kit/basics/cn.ts';
import { PulldownChoiceButton } from '#screens/kit/choiceFields/PulldownChoiceButton.tsx';
import { RoomKept } from '#screens/kit/layouts/RoomKept.tsx';
import {
  appliedFilterConditionLabelOf,
  appliedFilterRemovalNameOf,
} from '../state/productListTexts.ts';
import {
  NEWEST_SORT_CHOICE_ID,
  PRODUCT_LIST_SEARCH_WORDS as WORDS,
} from '../state/productListWords.ts';
import {
  appliedFilterTagConditionsOf,
  type FilterFields,
  filterFactsOf,
  pickedListedPlatformCodeOf,
} from './filterFieldFacts.ts';
import { SORT_CHOICES, sortChoiceIdOf, sortOfChoiceId } from './sortChoices.ts';

const scrollingLineClass =
  'flex items-center gap-2 overflow-x-auto px-px py-1 [scrollbar-width:none] *:shrink-0';

type ListedPlatformPickerInputs = FilterFields & {
  /** Null before a page was read. */
  readonly totalCount: number | null;
};

/** Limits the list to what is listed on one marketplace. */
export function ListedPlatformPicker({ totalCount, ...fields }: ListedPlatformPickerInputs) {
  const { applyChange, selectedPlatforms, state } = fields;
  if (selectedPlatforms.length === 0) {
    return totalCount === null ? <RoomKept className="w-34" /> : null;
  }
  return (
    <PulldownChoiceButton
      name={WORDS.platformPickerName}
      accessibleName={WORDS.platformPickerAccessibleName}
      unsetValue=""
      value={pickedListedPlatformCodeOf(state, filterFactsOf(fields)) ?? ''}
      choices={[
        { value: '', label: WORDS.allPlatforms },
        ...platformsInSellerOrder(selectedPlatforms).map((platform) => ({
          value: platform.platformCode,
          label: platform.platformName,
        })),
      ]}
      onValueChange={(platformCode) =>
        applyChange({
          kind: ProductListScreenChangeKind.LISTED_PLATFORM_PICK,
          platformCode: platformCode || null,
        })
      }
    />
  );
}

export function SortPicker({
  state,
  applyChange,
  isNamed = true,
}: Pick<FilterFields, 'state' | 'applyChange'> & { readonly isNamed?: boolean }) {
  return (
    <PulldownChoiceButton
      name={isNamed ? WORDS.sortLine : undefined}
      accessibleName={WORDS.sortPickerAccessibleName}
      leading={<ArrowUpDownIcon aria-hidden="true" className="size-4 shrink-0 text-mark" />}
      unsetValue={NEWEST_SORT_CHOICE_ID}
      value={sortChoiceIdOf(state.sort)}
      choices={SORT_CHOICES}
      onValueChange={(choiceId) =>
        applyChange({ kind: ProductListScreenChangeKind.SORT, sort: sortOfChoiceId(choiceId) })
      }
    />
  );
}

/** At phone width, under the tabs. */
export function ProductListTopPickersLine({ totalCount, ...fields }: ListedPlatformPickerInputs) {
  return (
    // biome-ignore lint/a11y/useSemanticElements: no fields of a form
    <div role="group" aria-label={WORDS.topPickersLabel} className={scrollingLineClass}>
      <ListedPlatformPicker {...fields} totalCount={totalCount} />
      <SortPicker {...fields} isNamed={false} />
      <AppliedFilterTags {...fields} className="flex items-center gap-2" />
    </div>
  );
}

/** On a wide window, under the search line. */
export function ProductListAppliedFilterTags(fields: FilterFields) {
  return <AppliedFilterTags {...fields} className={scrollingLineClass} />;
}

function AppliedFilterTags({
  className,
  ...fields
}: FilterFields & { readonly className: string }) {
  const { applyChange, selectedPlatforms, state } = fields;
  const conditions = appliedFilterTagConditionsOf(state, filterFactsOf(fields));
  if (conditions.length === 0) return null;
  return (
    // biome-ignore lint/a11y/useSemanticElements: no fields of a form
    <div role="group" aria-label={WORDS.appliedConditionsLabel} className={className}>
      {conditions.map((condition) => {
        const label = appliedFilterConditionLabelOf(condition, selectedPlatforms);
        return (
          <button
            key={label}
            type="button"
            aria-label={appliedFilterRemovalNameOf(label)}
            data-touch-hit-area=""
            onClick={() =>
              applyChange({ kind: ProductListScreenChangeKind.REMOVE_FILTER_CONDITION, condition })
            }
            className={cn(buttonPillClass, 'relative bg-accent-ground')}
          >
            <span className="min-w-0 truncate">{label}</span>
            <XIcon aria-hidden="true" className="size-3.5 shrink-0" />
          </button>
        );
      })}
      <button
        type="button"
        onClick={() => applyChange({ kind: ProductListScreenChangeKind.CLEAR_FILTER_CONDITIONS })}
        className={cn(buttonLinkClass, 'text-xs')}
      >
        {WORDS.clearAllTags}
      </button>
    </div>
  );
}
