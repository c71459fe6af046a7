import type { ComponentType, ReactNode } from 'react';
import type { CardTableForm } from '#screens/catalogue/lists/cardTablePolicy.ts';
import type { NamedPlatform } from '#screens/catalogue/platforms/platformNames.ts';
import type {
  ProductListCounts,
  ProductListPageContent,
  ProductRow,
} from '#screens/catalogue/productList/productListPage.ts';
import type { ProductListQuery } from '#screens/catalogue/productList/productListQuery.ts';
import type {
  SelectedPlatformInSettings,
  SellerSettings,
} from '#screens/catalogue/settings/sellerSettings.ts';
import type { BulkSelection } from '../state/bulkSelection.ts';
import type { ProductListScreenPorts } from './productListScreenPorts.ts';

/** What the page hands to every part of every extension. There is none before a page was read. */
export type ProductListContext = {
  readonly ports: ProductListScreenPorts;
  /** What the seller has chosen now; the page on show may still be an earlier one. */
  readonly productListQuery: ProductListQuery;
  readonly pageContent: ProductListPageContent;
  /** The page on show was read for other conditions. Nothing is to be done with its products. */
  readonly isPageOutdated: boolean;
  /** The products that another screen had selected when it opened the list. */
  readonly selectionOnOpening: BulkSelection;
  readonly offset: number;
  readonly counts: ProductListCounts | null;
  /** Null until they are read; the three below are empty or false then. */
  readonly sellerSettings: SellerSettings | null;
  readonly selectedPlatforms: readonly SelectedPlatformInSettings[];
  readonly platformsForNaming: readonly NamedPlatform[];
  readonly isPlatformPriceEnabled: boolean;
  readonly reloadProductList: () => void;
  readonly phoneSelection: PhoneSelection;
  readonly listForm: CardTableForm;
};

/** On a phone the seller first starts selecting, and then presses products. */
export type PhoneSelection = {
  readonly isSelecting: boolean;
  /** Whoever keeps a selection empties it when this number grows. */
  readonly finishedRound: number;
  readonly finishSelecting: () => void;
  readonly startSelecting?: () => void;
};

type ContextPart = ComponentType<{ readonly context: ProductListContext }>;

/** What another part of the application adds to the list. */
export type ProductListExtension = {
  /** Unique among the extensions. */
  readonly extensionName: string;
  /** Stands around the whole list, and keeps the extension's state for its other parts. */
  readonly ListProvider?: ComponentType<{
    readonly context: ProductListContext;
    readonly children: ReactNode;
  }>;
  /** Stands in the search line of a wide window, as `SearchLineEndControls` does. */
  readonly SearchLineControls?: ContextPart;
  readonly SearchLineEndControls?: ContextPart;
  readonly BandBelowFilters?: ContextPart;
  readonly BandAtPageEnd?: ContextPart;
  readonly Windows?: ContextPart;
  readonly selectionColumn?: SelectionColumn;
  readonly productActionColumn?: ProductActionColumn;
};

export type SelectionColumn = {
  readonly HeaderCell: ContextPart;
  readonly RowCell: ComponentType<{
    readonly context: ProductListContext;
    readonly product: ProductRow;
    /** On the page, from 0. */
    readonly rowPosition: number;
  }>;
  /** Whether the seller can start selecting on a phone. */
  readonly isOfferedIn?: (context: Omit<ProductListContext, 'listForm'>) => boolean;
};

export type ProductActionColumn = {
  readonly heading: string;
  readonly isShownIn: (context: ProductListContext) => boolean;
  readonly RowCell: ComponentType<{
    readonly context: ProductListContext;
    readonly product: ProductRow;
  }>;
};

/** The list has one selection column and one action column; the first extension that has one wins. */
export function selectionColumnOf(
  extensions: readonly ProductListExtension[],
): SelectionColumn | null {
  return extensions.find((one) => one.selectionColumn)?.selectionColumn ?? null;
}

export function productActionColumnOf(
  extensions: readonly ProductListExtension[],
  context: ProductListContext,
): ProductActionColumn | null {
  const shown = extensions.find((one) => one.productActionColumn?.isShownIn(context));
  return shown?.productActionColumn ?? null;
}

export function isPhoneSelectionOfferedIn(
  extensions: readonly ProductListExtension[],
  context: Omit<ProductListContext, 'listForm'>,
): boolean {
  return selectionColumnOf(extensions)?.isOfferedIn?.(context) ?? false;
}
