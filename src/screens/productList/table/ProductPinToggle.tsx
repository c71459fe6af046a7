import { PinIcon } from 'lucide-react';
import { useSyncExternalStore } from 'react';
import { productNameOnScreenOf } from '#screens/catalogue/product/productName.ts';
import type { ProductRow } from '#screens/catalogue/productList/productListPage.ts';
import { buttonQuietClass } from '#screens/kit/basics/buttonClasses.ts';
import { cn } from '#screens/kit/basics/cn.ts';
import { pinToggleNameOf, shownPinOf } from './pinSending.ts';
import type { PinToggling } from './useProductPinToggling.ts';

/** Keeps a product at the top of the list. */
export function ProductPinToggle({
  product,
  pinToggling,
  isOnPhoto = false,
}: {
  readonly product: ProductRow;
  readonly pinToggling: PinToggling;
  readonly isOnPhoto?: boolean;
}) {
  const entry = useSyncExternalStore(pinToggling.listenForChange, () =>
    pinToggling.sending().get(product.productId),
  );
  const { isPinned, isSending } = shownPinOf(product, entry);
  return (
    <button
      type="button"
      aria-label={pinToggleNameOf(productNameOnScreenOf(product.name), isPinned)}
      aria-pressed={isPinned}
      disabled={isSending}
      data-touch-hit-area=""
      onClick={() => void pinToggling.togglePin(product)}
      className={cn(
        buttonQuietClass,
        'size-7 min-h-0! min-w-0! shrink-0 p-0',
        isPinned ? 'text-accent' : 'text-mark',
        isOnPhoto &&
          'absolute right-1 bottom-1 z-1 rounded-full border border-line bg-white shadow-xs',
      )}
    >
      <PinIcon aria-hidden="true" className={cn(isPinned && 'fill-current')} />
    </button>
  );
}
