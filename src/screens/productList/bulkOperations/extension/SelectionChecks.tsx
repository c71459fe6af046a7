import { memo, type RefObject, useCallback } from 'react';
import { Checkbox } from '#screens/kit/basics/Checkbox.tsx';
import { useLatestValue } from '#screens/kit/conditions/useLatestValue.ts';
import type {
  ProductListContext,
  SelectionColumn,
} from '#screens/productList/reading/productListExtension.ts';
import {
  isProductCheckEditable,
  isProductChecked,
  isSelectionCheckShown,
  pageCheckStateOf,
  togglePageCheck,
  toggleProductCheck,
} from '#screens/productList/state/bulkSelection.ts';
import { NAMELESS_PRODUCT_TEXT } from '../texts/bulkOperationTexts.ts';
import { useSelectionBandFacts, useSelectionHolding } from './BulkOperationProvider.tsx';

export function PageCheck({
  context,
  controlRef,
}: {
  readonly context: ProductListContext;
  readonly controlRef?: RefObject<HTMLButtonElement | null>;
}) {
  const { changeSelection, selection } = useSelectionHolding();
  const pageProductIds = pageProductIdsOf(context);
  return (
    <Checkbox
      ref={controlRef}
      aria-label="このページの商品を全部選ぶ"
      checked={pageCheckStateOf(selection, pageProductIds)}
      disabled={
        context.isPageOutdated || !isProductCheckEditable(selection) || pageProductIds.length === 0
      }
      onCheckedChange={() => changeSelection((before) => togglePageCheck(before, pageProductIds))}
    />
  );
}

export const ProductCheck: SelectionColumn['RowCell'] = ({ context, product }) => {
  const { changeSelection, selection } = useSelectionHolding();
  const latestContext = useLatestValue(context);
  const toggle = useCallback(
    (productId: number, isRangeExtended: boolean) =>
      changeSelection((before) =>
        toggleProductCheck(before, {
          productId,
          isRangeExtended,
          pageProductIds: pageProductIdsOf(latestContext.current),
        }),
      ),
    [changeSelection, latestContext],
  );
  const isShown = isSelectionCheckShown(useSelectionBandFacts(context));
  return (
    isShown && (
      <Check
        productId={product.productId}
        productName={product.name || NAMELESS_PRODUCT_TEXT}
        isChecked={isProductChecked(selection, product.productId)}
        isEditable={!context.isPageOutdated && isProductCheckEditable(selection)}
        onToggle={toggle}
      />
    )
  );
};

/** Only the boxes that change are drawn again, of up to a hundred. */
const Check = memo(function Check({
  productId,
  productName,
  isChecked,
  isEditable,
  onToggle,
}: {
  readonly productId: number;
  readonly productName: string;
  readonly isChecked: boolean;
  readonly isEditable: boolean;
  readonly onToggle: (productId: number, isRangeExtended: boolean) => void;
}) {
  return (
    <Checkbox
      aria-label={`${productName}を選ぶ`}
      checked={isChecked}
      disabled={!isEditable}
      // With the shift key, the browser would also mark the range of rows as text.
      onMouseDown={(event) => event.shiftKey && event.preventDefault()}
      onClick={(event) => onToggle(productId, event.shiftKey)}
    />
  );
});

function pageProductIdsOf({ pageContent }: ProductListContext): readonly number[] {
  return pageContent.products.map(({ productId }) => productId);
}
