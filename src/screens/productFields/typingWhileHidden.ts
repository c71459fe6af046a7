import { toast } from 'sonner';
import * as z from 'zod/mini';
import type { SavingAccount } from '#screens/catalogue/saving/savingAccount.ts';
import { sellerTabStorage } from '#screens/session/selvioLogin/sellerStorage.ts';
import { parsedJsonOf } from '#shared/parsedJson.ts';
import type { Removal } from '#shared/windowBridge/bridgeRecords.ts';

const STORAGE_NAME = 'selvio.typingWhileHidden';

const typedProduct = z.object({ productId: z.number(), productName: z.string() });

type TypedProduct = z.infer<typeof typedProduct>;

/**
 * What may be half typed isn't sent while the seller looks at another application. A phone is often put away
 * like that by somebody who takes the price for saved, and may drop the page meanwhile: both are told.
 */
export function followTypingWhileHidden(
  account: Pick<SavingAccount, 'hasUnsavedText' | 'listenForChange'>,
  productNow: () => TypedProduct,
): Removal {
  const followVisibility = () => {
    if (document.visibilityState === 'hidden') {
      if (account.hasUnsavedText()) keepTypedProduct(productNow());
    } else if (takeTypedProduct() && matchMedia('(pointer: coarse)').matches) {
      toast.info('入力中の内容は、まだ保存していません', {
        id: STORAGE_NAME,
        duration: Number.POSITIVE_INFINITY,
      });
    }
  };
  const stopListening = account.listenForChange(() => {
    if (account.hasUnsavedText()) return;
    takeTypedProduct();
    toast.dismiss(STORAGE_NAME);
  });
  document.addEventListener('visibilitychange', followVisibility);
  return () => {
    stopListening();
    document.removeEventListener('visibilitychange', followVisibility);
    // Leaving the product saves it, or tells why not.
    toast.dismiss(STORAGE_NAME);
  };
}

/** The product into which something was typed when the page was dropped. */
export function takeTypedProduct(): TypedProduct | null {
  const text = sellerTabStorage.getItem(STORAGE_NAME);
  if (text !== null) sellerTabStorage.removeItem(STORAGE_NAME);
  return typedProduct.safeParse(parsedJsonOf(text)).data ?? null;
}

function keepTypedProduct(product: TypedProduct): void {
  try {
    sellerTabStorage.setItem(STORAGE_NAME, JSON.stringify(product));
  } catch {
    // A full storage keeps nothing that could be told.
  }
}
