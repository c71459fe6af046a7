import type { ReactNode } from 'react';
import { appliedFilterConditionsOf } from '#screens/catalogue/productList/appliedFilterConditions.ts';
import { ProductListScreenChangeKind } from '#screens/catalogue/productList/productListScreenState.ts';
import { SearchField } from '#screens/kit/basics/SearchField.tsx';
import { useIsPhoneWidth } from '#screens/kit/conditions/widthConditions.tsx';
import { FilterContainer } from '#screens/kit/layouts/FilterContainer.tsx';
import { filterResultLabelOf } from '../state/productListTexts.ts';
import { PRODUCT_LIST_SEARCH_WORDS as WORDS } from '../state/productListWords.ts';
import { type FilterFields, filterFactsOf } from './filterFieldFacts.ts';
import { ProductListFilterGroups } from './ProductListFilterGroups.tsx';
import { ListedPlatformPicker, SortPicker } from './ProductListPickers.tsx';

type SearchAndFiltersInputs = FilterFields & {
  /** Null before a page was read. */
  readonly totalCount: number | null;
  /** After the button that opens the filters. */
  readonly lineEnd: ReactNode;
};

/** The search line. At phone width the pickers stand under the tabs instead. */
export function ProductListSearchAndFilters({
  totalCount,
  lineEnd,
  ...fields
}: SearchAndFiltersInputs) {
  const isPhoneWidth = useIsPhoneWidth();
  const { applyChange, state } = fields;
  return (
    <FilterContainer
      opensFieldsInWindowOnWideScreen
      searchField={
        <div className="flex flex-wrap items-center gap-2">
          <ProductSearch state={state} applyChange={applyChange} />
          {!isPhoneWidth && (
            <>
              <ListedPlatformPicker {...fields} totalCount={totalCount} />
              <SortPicker {...fields} />
            </>
          )}
        </div>
      }
      filterFields={<ProductListFilterGroups {...fields} />}
      appliedConditionCount={appliedFilterConditionsOf(state, filterFactsOf(fields)).length}
      openingLabel={WORDS.filterOpening}
      sheetTitle={WORDS.filterSheetTitle}
      clearing={{
        label: WORDS.clearAllConditions,
        onClear: () => applyChange({ kind: ProductListScreenChangeKind.CLEAR_FILTER_CONDITIONS }),
      }}
      resultLabel={filterResultLabelOf(totalCount)}
      phoneLineEnd={lineEnd}
    />
  );
}

/** Searches on Enter. Emptied, it ends the search at once. */
function ProductSearch({ state, applyChange }: Pick<FilterFields, 'state' | 'applyChange'>) {
  const isPhoneWidth = useIsPhoneWidth();
  return (
    <search className="min-w-0 flex-1 basis-40">
      <form
        onSubmit={(event) => {
          event.preventDefault();
          applyChange({ kind: ProductListScreenChangeKind.SEARCH_COMMIT });
        }}
      >
        <SearchField
          label={WORDS.searchField}
          placeholder={isPhoneWidth ? WORDS.searchField : WORDS.searchFieldHint}
          enterKeyHint="search"
          text={state.searchInput}
          onTextChange={(searchInput) =>
            applyChange({ kind: ProductListScreenChangeKind.SEARCH_INPUT, searchInput })
          }
          clearLabel={WORDS.clearSearchText}
        />
      </form>
    </search>
  );
}
