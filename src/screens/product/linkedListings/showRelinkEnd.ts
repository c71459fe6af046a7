import { toast } from 'sonner';
import type { CustomerNotice } from '#screens/catalogue/serverAnswers/failureNotice.ts';
import { RELINK_TEXTS } from '#screens/listingLinks/linkedListingTexts.ts';
import {
  type RelinkEnd,
  shouldOpenLinkTargetAfterRelink,
} from '#screens/listingLinks/listingPageRelinking.ts';

/** Tells how a relinking ended, and goes where the listing went when nothing is left to see here. */
export function showRelinkEnd(
  relinkEnd: RelinkEnd,
  {
    productName,
    platformName,
    openProduct,
    onChanged,
    onNotice,
  }: {
    /** Of the product that the listing was linked to. */
    readonly productName: string;
    readonly platformName: string;
    /** Null when the seller has left the screen, and where there is no way to another one. */
    readonly openProduct: ((productId: number) => void) | null;
    readonly onChanged: () => Promise<void>;
    readonly onNotice: (notice: CustomerNotice | null) => void;
  },
): void {
  void onChanged();
  if (!relinkEnd.isRelinked) {
    onNotice(relinkEnd.notice);
    return;
  }
  const { isSourceProductTrashed, linkTargetProduct } = relinkEnd;
  onNotice(null);
  toast.success(
    RELINK_TEXTS.relinkedOf(platformName, linkTargetProduct.name) +
      (isSourceProductTrashed ? RELINK_TEXTS.sourceTrashedOf(productName) : ''),
  );
  if (shouldOpenLinkTargetAfterRelink(isSourceProductTrashed, openProduct !== null)) {
    openProduct?.(linkTargetProduct.productId);
  }
}
