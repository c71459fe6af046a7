import { memo, type ReactNode, useCallback, useMemo, useRef, useState } from 'react';
import {
  CardTableBoxLook,
  CardTableDensity,
  CardTableForm,
  CardTableItemLook,
  CardTablePlace,
  CardTableYielding,
} from '#screens/catalogue/lists/cardTablePolicy.ts';
import type { ReportedPlatformLogins } from '#screens/catalogue/platformLogins/reportedPlatformLogins.ts';
import type { NamedPlatform } from '#screens/catalogue/platforms/platformNames.ts';
import type { AccountPlatform } from '#screens/catalogue/product/attentionLines.ts';
import type { ProductSteppingOrder } from '#screens/catalogue/product/productStepping.ts';
import type {
  ProductListPageContent,
  ProductRow,
} from '#screens/catalogue/productList/productListPage.ts';
import type { ProductListQuery } from '#screens/catalogue/productList/productListQuery.ts';
import { cn } from '#screens/kit/basics/cn.ts';
import { CardTable } from '#screens/kit/tables/CardTable.tsx';
import type { CardTableColumn, CardTableSelection } from '#screens/kit/tables/cardTableInputs.ts';
import type {
  ProductActionColumn,
  ProductListContext,
  SelectionColumn,
} from '../reading/productListExtension.ts';
import { productListPageNavigationOf } from '../state/productListPaging.ts';
import { SELECT_PAGE_CARD_LABEL } from '../state/productListWords.ts';
import type { ViewedPlaceKeeping } from '../state/viewedListPlace.ts';
import type { CellSurroundings } from './ProductCells.tsx';
import { ProductListEmptyState } from './ProductListEmptyState.tsx';
import { isPinToggleShown } from './pinSending.ts';
import { loginRequiredPlatformCodesOf } from './platformMarks.ts';
import { productListColumnsOf } from './productListColumns.tsx';
import { useListBoxHeight } from './useListBoxHeight.ts';
import type { PinToggling } from './useProductPinToggling.ts';
import { useViewedListPlaceKept } from './useViewedListPlace.ts';

type ProductListTableInputs = {
  readonly pageContent: ProductListPageContent;
  /** The conditions with which the page was read. */
  readonly listConditions: ProductListQuery['conditions'];
  readonly productSteppingOrder: ProductSteppingOrder;
  readonly selectedPlatforms: readonly NamedPlatform[];
  readonly platformsForNaming: readonly NamedPlatform[];
  readonly accountPlatforms: readonly AccountPlatform[];
  readonly reportedLoginByPlatformCode: ReportedPlatformLogins;
  readonly isPlatformPriceEnabled: boolean;
  readonly isPlatformPriceShown: boolean;
  readonly pinToggling: PinToggling;
  readonly context: ProductListContext;
  readonly selectionColumn: SelectionColumn | null;
  readonly productActionColumn: ProductActionColumn | null;
  readonly viewedPlaceKeeping: ViewedPlaceKeeping | null;
  readonly now: Date;
  readonly onConditionsCleared: () => void;
  readonly onListFormChange: (form: CardTableForm) => void;
};

/** Is drawn again only for what it shows: not while the seller types a search. */
export const ProductListTable = memo(function ProductListTable({
  pageContent,
  listConditions,
  productSteppingOrder,
  selectedPlatforms,
  platformsForNaming,
  accountPlatforms,
  reportedLoginByPlatformCode,
  isPlatformPriceEnabled,
  isPlatformPriceShown,
  pinToggling,
  context,
  selectionColumn,
  productActionColumn,
  viewedPlaceKeeping,
  now,
  onConditionsCleared,
  onListFormChange,
}: ProductListTableInputs) {
  const { priceColumnPlatformCode, products, sellerAttentions, totalCount } = pageContent;
  const { isSelecting: isPhoneSelecting } = context.phoneSelection;
  const hasPins = isPinToggleShown(listConditions.tab) && !isPhoneSelecting;

  const surroundings = useMemo<CellSurroundings>(
    () => ({
      selectedPlatforms,
      platformsForNaming,
      accountPlatforms,
      loginRequiredPlatformCodes: loginRequiredPlatformCodesOf(
        sellerAttentions,
        accountPlatforms,
        reportedLoginByPlatformCode,
      ),
      priceDisplay: { isPlatformPriceEnabled, isPlatformPriceShown, priceColumnPlatformCode },
      now,
    }),
    [
      selectedPlatforms,
      platformsForNaming,
      accountPlatforms,
      sellerAttentions,
      reportedLoginByPlatformCode,
      isPlatformPriceEnabled,
      isPlatformPriceShown,
      priceColumnPlatformCode,
      now,
    ],
  );
  const ownColumns = useMemo(
    () =>
      productListColumnsOf({
        surroundings,
        pinToggling: hasPins ? pinToggling : null,
        productSteppingOrder,
        isPhoneSelecting,
      }),
    [surroundings, hasPins, pinToggling, productSteppingOrder, isPhoneSelecting],
  );
  const columns = useMemo(
    () =>
      productActionColumn
        ? [
            // The action column's buttons need the room of both columns that can yield.
            ...ownColumns.map((column) =>
              column.yielding ? { ...column, yielding: CardTableYielding.FIRST } : column,
            ),
            actionTableColumnOf(productActionColumn, context),
          ]
        : ownColumns,
    [ownColumns, productActionColumn, context],
  );
  const rowCellOf = useCallback(
    (product: ProductRow, rowPosition: number) =>
      selectionColumn && (
        <selectionColumn.RowCell context={context} product={product} rowPosition={rowPosition} />
      ),
    [selectionColumn, context],
  );
  const hasSeveralPages = productListPageNavigationOf(0, totalCount).pageCount >= 2;
  return (
    <Box
      columns={columns}
      products={products}
      selection={
        selectionColumn && {
          headCell: <selectionColumn.HeaderCell context={context} />,
          cardLabel: SELECT_PAGE_CARD_LABEL,
          isHeadShownInCard: isPhoneSelecting && hasSeveralPages,
          rowCellOf,
          cellClassName: cn(
            isPhoneSelecting &&
              '[&_[role=checkbox]]:size-6 [&_[role=checkbox]]:rounded-full [&_[role=checkbox]]:shadow-sm',
          ),
        }
      }
      viewedPlaceKeeping={viewedPlaceKeeping}
      onListFormChange={onListFormChange}
      emptyContent={
        <ProductListEmptyState
          listConditions={listConditions}
          onConditionsCleared={onConditionsCleared}
        />
      }
    />
  );
});

/** While the first page is read. */
export function ProductListLoadingTable({
  selectedPlatforms,
}: {
  readonly selectedPlatforms: readonly NamedPlatform[];
}) {
  const columns = useMemo(
    () =>
      productListColumnsOf({
        surroundings: {
          selectedPlatforms,
          platformsForNaming: selectedPlatforms,
          accountPlatforms: [],
          loginRequiredPlatformCodes: new Set(),
          priceDisplay: {
            isPlatformPriceEnabled: false,
            isPlatformPriceShown: false,
            priceColumnPlatformCode: null,
          },
          now: new Date(0),
        },
        pinToggling: null,
        productSteppingOrder: null,
        isPhoneSelecting: false,
      }),
    [selectedPlatforms],
  );
  return <Box columns={columns} products={[]} isLoading />;
}

function Box({
  columns,
  products,
  selection = null,
  viewedPlaceKeeping = null,
  onListFormChange,
  isLoading,
  emptyContent,
}: {
  readonly columns: readonly CardTableColumn<ProductRow>[];
  readonly products: readonly ProductRow[];
  readonly selection?: CardTableSelection<ProductRow> | null;
  readonly viewedPlaceKeeping?: ViewedPlaceKeeping | null;
  readonly onListFormChange?: (form: CardTableForm) => void;
  readonly isLoading?: boolean;
  readonly emptyContent?: ReactNode;
}) {
  const listBox = useRef<HTMLDivElement>(null);
  const [form, setForm] = useState(CardTableForm.TABLE);
  const height = useListBoxHeight(listBox);
  const productIdsOnPage = useMemo(() => products.map((one) => one.productId), [products]);
  useViewedListPlaceKept(listBox, height !== null, {
    productIdsOnPage,
    keeping: viewedPlaceKeeping,
  });
  return (
    <CardTable
      subjects={products}
      subjectIdentityOf={identityOf}
      columns={columns}
      selection={selection}
      itemLook={CardTableItemLook.LINED_WITH_PHOTO}
      density={CardTableDensity.COMPACT}
      box={{ look: CardTableBoxLook.FRAMED, ref: listBox, scrollHeight: height ?? undefined }}
      isLoading={isLoading}
      emptyContent={emptyContent}
      onFormChange={(changedForm) => {
        setForm(changedForm);
        onListFormChange?.(changedForm);
      }}
      className={cn(
        form === CardTableForm.TABLE && hiddenUnderSelectionBandClass,
        // Without products the columns have no widths yet.
        isLoading && '[&>thead]:invisible',
        form === CardTableForm.TABLE && !isLoading && products.length === 0 && hiddenEmptyHeadClass,
      )}
      headClassName={cn(form === CardTableForm.TABLE && stickyHeadClass)}
    />
  );
}

const stickyHeadClass = 'sticky top-0 z-1 bg-white has-[[data-selection-band=selecting]]:z-2';

/** A selection may lay its operations over the whole head row. */
const hiddenUnderSelectionBandClass =
  '[&>thead>tr:has([data-selection-band=selecting])>:not(:has([data-selection-band]))]:text-transparent';

/** Over an empty list a head says nothing, unless products of other pages are selected. */
const hiddenEmptyHeadClass = '[&>thead:not(:has([data-selection-band=selecting]))]:hidden';

function identityOf({ productId }: ProductRow): string {
  return String(productId);
}

function actionTableColumnOf(
  { heading, RowCell }: ProductActionColumn,
  context: ProductListContext,
): CardTableColumn<ProductRow> {
  return {
    columnName: 'productActions',
    heading,
    cardLabel: heading,
    place: CardTablePlace.ACTIONS,
    valueOf: (product) => <RowCell context={context} product={product} />,
  };
}
