import type { SoldSale } from '#screens/catalogue/sales/saleRecords.ts';
import {
  routeStateWithTradeFromSale,
  SALE_RETURN_LABEL,
  type TradeFromSale,
} from '#screens/catalogue/trades/soldSaleVocabulary.ts';
import { buttonSecondaryClass, buttonSizeClass } from '#screens/kit/basics/buttonClasses.ts';
import { cn } from '#screens/kit/basics/cn.ts';
import { LinkConfirmingLeaving } from '#screens/navigation/leaving/LinkConfirmingLeaving.tsx';
import { productScreenPathOf } from '#screens/navigation/screenPaths/productScreenPath.ts';
import { PLATFORM_MESSAGES_SCREEN_PATH_IN_FRAME } from '#screens/navigation/screenPaths/screenPaths.ts';
import { OPEN_PRODUCT_LABEL } from './saleAttentions.ts';
import type { SoldSaleView } from './soldSales.ts';

const actionClass = cn(buttonSecondaryClass, buttonSizeClass.small);

export function SoldSaleDetails({
  view: { sale, detailLines },
  tradeFromSale,
  onReturn,
}: {
  readonly view: SoldSaleView;
  /** Null when Selvio can't show its messages. */
  readonly tradeFromSale: TradeFromSale | null;
  readonly onReturn: (sale: SoldSale) => void;
}) {
  return (
    <div className="mt-2 flex flex-col gap-3 text-sm font-normal">
      <dl className="grid grid-cols-[auto_minmax(0,1fr)] gap-x-4 gap-y-1">
        {detailLines.map(({ label, shownText }) => (
          <div key={label} className="contents">
            <dt className="text-xs leading-5 text-ink-faint">{label}</dt>
            <dd className="leading-5 wrap-anywhere tabular-nums">{shownText}</dd>
          </div>
        ))}
      </dl>
      <div className="flex flex-wrap gap-2">
        <LinkConfirmingLeaving to={productScreenPathOf(sale.productId)} className={actionClass}>
          {OPEN_PRODUCT_LABEL}
        </LinkConfirmingLeaving>
        {tradeFromSale && (
          <LinkConfirmingLeaving
            to={PLATFORM_MESSAGES_SCREEN_PATH_IN_FRAME}
            state={routeStateWithTradeFromSale(tradeFromSale)}
            className={actionClass}
          >
            取引メッセージを書く
          </LinkConfirmingLeaving>
        )}
        {sale.canRegisterReturn && (
          <button type="button" onClick={() => onReturn(sale)} className={actionClass}>
            {SALE_RETURN_LABEL}
          </button>
        )}
      </div>
    </div>
  );
}
