import { type ComponentType, memo, type ReactNode, useMemo } from 'react';
import { createPortal } from 'react-dom';
import type { CardTableForm } from '#screens/catalogue/lists/cardTablePolicy.ts';
import type { ReportedPlatformLogins } from '#screens/catalogue/platformLogins/reportedPlatformLogins.ts';
import type { AccountPlatform } from '#screens/catalogue/product/attentionLines.ts';
import { productSteppingOrderOfListPage } from '#screens/catalogue/product/productStepping.ts';
import {
  type ProductListScreenChange,
  ProductListScreenChangeKind,
} from '#screens/catalogue/productList/productListScreenState.ts';
import { ScreenNoticeLine } from '#screens/kit/notices/ScreenNoticeLine.tsx';
import { SYSTEM_CLOCK } from '#shared/systemClock.ts';
import { ProductListPageNavigation } from './ProductListPageNavigation.tsx';
import {
  type ProductListContext,
  type ProductListExtension,
  productActionColumnOf,
  selectionColumnOf,
} from './reading/productListExtension.ts';
import type { ReadListPage } from './reading/useProductListReading.ts';
import type { ViewedPlaceKeeping } from './state/viewedListPlace.ts';
import { ProductListTable } from './table/ProductListTable.tsx';
import { useProductPinToggling } from './table/useProductPinToggling.ts';

/** Where the extensions draw into the search line. Null while it has no such place. */
export type SearchLinePlaces = {
  readonly besideFilters: HTMLElement | null;
  readonly lineEnd: HTMLElement | null;
};

type ProductListBodyInputs = {
  readonly context: ProductListContext;
  readonly lastRead: ReadListPage;
  /** Where the page begins that the seller has gone to, read or not. */
  readonly offset: number;
  readonly listReadingNumber: number;
  readonly extensions: readonly ProductListExtension[];
  readonly searchLinePlaces: SearchLinePlaces;
  readonly accountPlatforms: readonly AccountPlatform[];
  readonly reportedLogins: ReportedPlatformLogins;
  readonly isPlatformPriceShown: boolean;
  readonly viewedPlaceKeeping: ViewedPlaceKeeping | null;
  readonly applyChange: (change: ProductListScreenChange) => void;
  readonly onListFormChange: (form: CardTableForm) => void;
};

/** The list and everything that extensions add to it. Not drawn again while the seller types a search. */
export const ProductListBody = memo(function ProductListBody(inputs: ProductListBodyInputs) {
  const { context, extensions } = inputs;
  return extensions.reduceRight<ReactNode>(
    (children, { ListProvider, extensionName }) =>
      ListProvider ? (
        <ListProvider key={extensionName} context={context}>
          {children}
        </ListProvider>
      ) : (
        children
      ),
    <ListWithExtensions {...inputs} />,
  );
});

function ListWithExtensions({
  context,
  lastRead,
  offset,
  listReadingNumber,
  extensions,
  searchLinePlaces,
  accountPlatforms,
  reportedLogins,
  isPlatformPriceShown,
  viewedPlaceKeeping,
  applyChange,
  onListFormChange,
}: ProductListBodyInputs) {
  const { pinFailureNotice, pinToggling } = useProductPinToggling(context, listReadingNumber);
  const { clock = SYSTEM_CLOCK } = context.ports;
  // biome-ignore lint/correctness/useExhaustiveDependencies: the page shows the time at which it was read
  const now = useMemo(() => clock.now(), [clock, lastRead]);
  const productSteppingOrder = useMemo(
    () =>
      productSteppingOrderOfListPage({
        productIds: lastRead.content.products.map((product) => product.productId),
        offset: lastRead.offset,
        totalCount: lastRead.content.totalCount,
        query: lastRead.query,
      }),
    [lastRead],
  );
  const clearConditions = useMemo(
    () => () => applyChange({ kind: ProductListScreenChangeKind.CLEAR_FILTER_CONDITIONS }),
    [applyChange],
  );
  const partsOf = (part: ExtensionPartName) => (
    <ExtensionParts part={part} extensions={extensions} context={context} />
  );
  return (
    <>
      {searchLinePlaces.besideFilters &&
        createPortal(partsOf('SearchLineControls'), searchLinePlaces.besideFilters)}
      {searchLinePlaces.lineEnd &&
        createPortal(partsOf('SearchLineEndControls'), searchLinePlaces.lineEnd)}
      {partsOf('BandBelowFilters')}
      {pinFailureNotice && <ScreenNoticeLine notice={pinFailureNotice} />}
      {/* What stands below the table takes its room from it. */}
      <div className="flex flex-col gap-2 max-md:grow">
        <ProductListTable
          pageContent={lastRead.content}
          listConditions={lastRead.query.conditions}
          productSteppingOrder={productSteppingOrder}
          selectedPlatforms={context.selectedPlatforms}
          platformsForNaming={context.platformsForNaming}
          accountPlatforms={accountPlatforms}
          reportedLoginByPlatformCode={reportedLogins}
          isPlatformPriceEnabled={context.isPlatformPriceEnabled}
          isPlatformPriceShown={isPlatformPriceShown}
          pinToggling={pinToggling}
          context={context}
          selectionColumn={selectionColumnOf(extensions)}
          productActionColumn={productActionColumnOf(extensions, context)}
          viewedPlaceKeeping={viewedPlaceKeeping}
          now={now}
          onConditionsCleared={clearConditions}
          onListFormChange={onListFormChange}
        />
        <ProductListPageNavigation
          offset={offset}
          totalCount={lastRead.content.totalCount}
          applyChange={applyChange}
        />
        {partsOf('BandAtPageEnd')}
      </div>
      {partsOf('Windows')}
    </>
  );
}

type ExtensionPartName =
  'SearchLineControls' | 'SearchLineEndControls' | 'BandBelowFilters' | 'BandAtPageEnd' | 'Windows';

function ExtensionParts({
  part,
  extensions,
  context,
}: {
  readonly part: ExtensionPartName;
  readonly extensions: readonly ProductListExtension[];
  readonly context: ProductListContext;
}) {
  return extensions.map((extension) => {
    const Part: ComponentType<{ readonly context: ProductListContext }> | undefined =
      extension[part];
    return Part && <Part key={extension.extensionName} context={context} />;
  });
}
