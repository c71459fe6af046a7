import type { ProductDetail } from '#screens/catalogue/product/productDetail.ts';
import { cn } from '#screens/kit/basics/cn.ts';
import { surfaceClass } from '#screens/kit/basics/controlClasses.ts';
import { StatusBadge } from '#screens/kit/conditions/StatusBadge.tsx';
import {
  DRAFT_PRODUCT_LABEL,
  draftProductBandViewOf,
  IS_DRAFT_PRODUCT_INPUT_AUTO_SAVED,
} from '../facts/draftProduct.ts';

/** Tells how far a draft is from being listed. */
export function DraftProductBand({
  product,
  isContentAutoSavedWhileDraft = IS_DRAFT_PRODUCT_INPUT_AUTO_SAVED,
}: {
  readonly product: ProductDetail;
  readonly isContentAutoSavedWhileDraft?: boolean;
}) {
  const view = draftProductBandViewOf({ product, isContentAutoSavedWhileDraft });
  if (view === null) return null;
  return (
    <section
      aria-label={DRAFT_PRODUCT_LABEL}
      data-draft-phase={view.phase}
      className={cn(surfaceClass, 'flex flex-wrap items-center gap-x-2 gap-y-1 px-4 py-2.5')}
    >
      <p role="status" className="text-sm font-medium">
        {view.text}
      </p>
      {view.autoSaveText && <p className="text-xs text-ink-faint">{view.autoSaveText}</p>}
    </section>
  );
}

export function DraftProductBadge() {
  return <StatusBadge label={DRAFT_PRODUCT_LABEL} tone="strong" />;
}
