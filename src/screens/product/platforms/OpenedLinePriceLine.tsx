import { hasClosingTime } from '#screens/catalogue/product/listingClosingNotices.ts';
import { isLeftToBids } from '#screens/catalogue/product/listingsLeftToBids.ts';
import type { ListingSetting } from '#screens/catalogue/product/productDetail.ts';
import { cn } from '#screens/kit/basics/cn.ts';
import { useSummaryLineFrameLook } from '#screens/kit/summaryLines/summaryLineFrameLook.tsx';
import { platformLinePriceAnchorIdOf } from '#screens/navigation/screenPaths/productScreenPath.ts';
import { useSellerSettingsReading } from '../fields/SellerSettingsReadingProvider.tsx';
import type { ProductSectionProps } from '../ports/productSectionProps.ts';
import { PlatformLinePriceFields } from '../prices/PlatformLinePriceFields.tsx';
import { PlatformPriceSettingLink } from '../prices/PlatformPriceSettingLink.tsx';
import { PlatformLinePriceLook, platformLinePriceOf } from '../prices/platformLinePrice.ts';
import { OPENED_LINE_PRICE_LABEL } from './openedLine.ts';

type OpenedLinePriceInputs = Pick<
  ProductSectionProps<'productDetailServerPort'>,
  'ports' | 'product' | 'readingNumber' | 'account'
> & {
  readonly listingSetting: ListingSetting;
  /** The marketplace's name. */
  readonly displayName: string;
};

/** A line among the listing fields of an opened marketplace. */
export function OpenedLinePriceLine({
  ports: { productDetailServerPort: serverPort },
  product,
  listingSetting,
  displayName,
  ...record
}: OpenedLinePriceInputs) {
  const { lineItemClass, unpressableLineClass } = useSummaryLineFrameLook();
  const sellerSettingsReading = useSellerSettingsReading();
  const { platformCode } = listingSetting;
  const { look, fields, readOnlyText } = platformLinePriceOf({
    listingSetting,
    product,
    sellerSettingsReading,
  });
  const hasFields = look === PlatformLinePriceLook.PRICE_FIELDS;
  return (
    <li
      id={hasFields ? platformLinePriceAnchorIdOf(platformCode) : undefined}
      className={cn(lineItemClass, 'scroll-mt-4')}
    >
      <div className={cn(unpressableLineClass, 'flex-wrap gap-y-1')}>
        {/* The label stands beside the first of several fields: amid ten it would be out of sight. */}
        <span className={cn('w-35 shrink-0', fields.length > 1 && 'self-start pt-7')}>
          {OPENED_LINE_PRICE_LABEL}
        </span>
        <div className={cn('min-w-0 flex-1', hasFields && 'max-w-xl basis-56')}>
          {hasFields && serverPort ? (
            <PlatformLinePriceFields
              {...record}
              product={product}
              fields={fields}
              platformName={displayName}
              serverPort={serverPort}
            />
          ) : (
            <span className="text-ink-faint tabular-nums">{readOnlyText}</span>
          )}
        </div>
        {hasClosingTime(platformCode) && (
          <p className="basis-full text-xs text-ink-soft">
            {isLeftToBids(listingSetting, product)
              ? '今の出品の価格は入札で決まります。'
              : 'この価格の即決で出品し、最初の買い手に売れます。'}
          </p>
        )}
        {look === PlatformLinePriceLook.PLATFORM_PRICE_SETTING_LINK && (
          <div className="basis-full">
            <PlatformPriceSettingLink productId={product.productId} platformCode={platformCode} />
          </div>
        )}
      </div>
    </li>
  );
}
