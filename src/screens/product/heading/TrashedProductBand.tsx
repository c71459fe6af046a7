import { findListingTaskOf, isUnended } from '#screens/catalogue/product/listingQueries.ts';
import {
  PRODUCT_RESTORED_TEXT,
  TRASHED_PRODUCT_BADGE_LABEL,
  trashedProductGuideOf,
} from '#screens/catalogue/product/trashedProductGuide.ts';
import { cn } from '#screens/kit/basics/cn.ts';
import { phraseWrappingTextClass, surfaceClass } from '#screens/kit/basics/controlClasses.ts';
import { StatusBadge } from '#screens/kit/conditions/StatusBadge.tsx';
import { ScreenNoticeLine } from '#screens/kit/notices/ScreenNoticeLine.tsx';
import type { ProductSectionProps } from '../ports/productSectionProps.ts';
import { NOT_YET_RESTORED, useProductRestoring } from './ProductRestoringProvider.tsx';

/** Says what a product in the trash can't do, and after the restoring what comes next. */
export function TrashedProductBand({
  ports,
  product,
}: Pick<ProductSectionProps<'productDetailServerPort'>, 'ports' | 'product'>) {
  const { isRestored, failureNotice } = useProductRestoring()?.outcome ?? NOT_YET_RESTORED;
  const isListed = product.listingSettings.some(
    (setting) => findListingTaskOf(setting) || setting.listingPages.some(isUnended),
  );
  const guide = trashedProductGuideOf(product, ports.productDetailServerPort !== undefined);
  // A restored product may be back in the trash.
  const isListingNext = isRestored && !guide && !isListed;
  if (!guide && !isListingNext && !failureNotice) return null;
  return (
    <div className={cn(surfaceClass, 'flex flex-col gap-1 px-4 py-2.5 text-sm')}>
      {guide && (
        <div className="flex flex-wrap items-center gap-x-2 gap-y-1">
          <StatusBadge label={TRASHED_PRODUCT_BADGE_LABEL} tone="neutral" />
          <p className={cn('min-w-0', phraseWrappingTextClass)}>{guide.guideText}</p>
        </div>
      )}
      {failureNotice && <ScreenNoticeLine notice={failureNotice} />}
      {isListingNext && (
        <p role="status" className={phraseWrappingTextClass}>
          {PRODUCT_RESTORED_TEXT}
        </p>
      )}
    </div>
  );
}
