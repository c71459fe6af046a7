import { ProductListTab } from '#screens/catalogue/productList/productListConditions.ts';
import { ProductListScreenChangeKind } from '#screens/catalogue/productList/productListScreenState.ts';
import { ScrollingTabs } from '#screens/kit/layouts/ScrollingTabs.tsx';
import { PRODUCT_LIST_SEARCH_WORDS, PRODUCT_LIST_TABS } from '../state/productListWords.ts';
import { type FilterFields, productListScrollingTabsOf } from './filterFieldFacts.ts';

export function ProductListTabs({
  state,
  counts,
  applyChange,
  panelId,
  isInHeadLine = false,
}: Pick<FilterFields, 'state' | 'counts' | 'applyChange'> & {
  /** The id of the list below. */
  readonly panelId: string;
  /** Otherwise the strip stays at the top while the seller scrolls. */
  readonly isInHeadLine?: boolean;
}) {
  return (
    <ScrollingTabs
      tablistLabel={PRODUCT_LIST_SEARCH_WORDS.tablist}
      tabs={productListScrollingTabsOf(PRODUCT_LIST_TABS, counts)}
      selectedTabName={state.tab}
      onTabSelect={(tabName) => {
        const tab = Object.values(ProductListTab).find((one) => one === tabName);
        if (tab) applyChange({ kind: ProductListScreenChangeKind.TAB, tab });
      }}
      isPinnedToTop={!isInHeadLine}
      isFullBleed={!isInHeadLine}
      panelId={panelId}
    />
  );
}
