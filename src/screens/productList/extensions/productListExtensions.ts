import { BULK_OPERATION_EXTENSION } from '../bulkOperations/extension/bulkOperationExtension.tsx';
import type { ProductListExtension } from '../reading/productListExtension.ts';
import { TRASHED_PRODUCT_ACTIONS_EXTENSION } from './trashedProductActionsExtension.tsx';

/** The first one that offers a column wins, and stands outermost. */
export const PRODUCT_LIST_EXTENSIONS: readonly ProductListExtension[] = [
  BULK_OPERATION_EXTENSION,
  TRASHED_PRODUCT_ACTIONS_EXTENSION,
];
