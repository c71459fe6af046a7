import {
  type ProductListScreenChange,
  ProductListScreenChangeKind,
} from '#screens/catalogue/productList/productListScreenState.ts';
import { useIsPhoneWidth } from '#screens/kit/conditions/widthConditions.tsx';
import { PageNavigation } from '#screens/kit/layouts/PageNavigation.tsx';
import { productListPageNavigationOf } from './state/productListPaging.ts';

export function ProductListPageNavigation({
  offset,
  totalCount,
  applyChange,
}: {
  readonly offset: number;
  readonly totalCount: number;
  readonly applyChange: (change: ProductListScreenChange) => void;
}) {
  const isPhoneWidth = useIsPhoneWidth();
  if (totalCount === 0) return null;
  const paging = productListPageNavigationOf(offset, totalCount);
  const { firstPosition, lastPosition, pageCount, pageNumber } = paging;
  const stepTo = (nextOffset: number | null) =>
    nextOffset === null
      ? null
      : () => applyChange({ kind: ProductListScreenChangeKind.PAGE, offset: nextOffset });
  return (
    <PageNavigation
      navigationLabel="ページ送り"
      positionText={`${totalCount} 件中 ${firstPosition}〜${lastPosition} 件（${pageNumber} / ${pageCount} ページ）`}
      previous={{ label: '前へ', onStep: stepTo(paging.previousOffset) }}
      next={{ label: '次へ', onStep: stepTo(paging.nextOffset) }}
      isCompact={!isPhoneWidth}
    />
  );
}
