import type { ProductListExtension } from '#screens/productList/reading/productListExtension.ts';
import { BulkOperationProvider, offeredChoicesOf } from './BulkOperationProvider.tsx';
import { BulkOperationWindows } from './BulkOperationWindows.tsx';
import {
  BandAtPageEnd,
  BandBelowFilters,
  SearchLineControls,
  SearchLineEndControls,
  SelectionHeadCell,
} from './SelectionBands.tsx';
import { ProductCheck } from './SelectionChecks.tsx';

/** The seller selects products of the list, and changes them all at once. */
export const BULK_OPERATION_EXTENSION: ProductListExtension = {
  extensionName: 'bulk-operation',
  ListProvider: BulkOperationProvider,
  BandBelowFilters,
  SearchLineControls,
  SearchLineEndControls,
  selectionColumn: {
    HeaderCell: SelectionHeadCell,
    RowCell: ProductCheck,
    isOfferedIn: (context) => offeredChoicesOf(context).length > 0,
  },
  BandAtPageEnd,
  Windows: BulkOperationWindows,
};
