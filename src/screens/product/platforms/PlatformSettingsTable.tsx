import { platformNameOf } from '#screens/catalogue/platforms/platformNames.ts';
import type { ProductDetail } from '#screens/catalogue/product/productDetail.ts';
import { ExpandableLineTable } from '#screens/kit/layouts/ExpandableLineTable.tsx';
import { useScreenDeclaredPlatforms } from '#screens/navigation/declaredPlatformNames.tsx';
import type { ProductSectionProps } from '../ports/productSectionProps.ts';
import { usePlatformSettingsLineMarks } from './DestinationPlatformMark.tsx';
import { PlatformListingCard } from './PlatformListingCard.tsx';
import { usePlatformSettingsOpening } from './usePlatformSettingsOpening.ts';

type PlatformSettingsTableInputs = Pick<
  ProductSectionProps,
  'ports' | 'readingNumber' | 'account' | 'onChanged' | 'onProductReread'
> & {
  /** Null while it isn't read. */
  readonly product: ProductDetail | null;
  /** In the order shown. */
  readonly placements: readonly { readonly platformCode: string }[];
  /** Only these marketplaces are shown. */
  readonly listingPlatformCodes: readonly string[];
};

/** How the product is offered on each marketplace. */
export function PlatformSettingsTable({
  placements,
  listingPlatformCodes,
  ...inputs
}: PlatformSettingsTableInputs) {
  const { product } = inputs;
  const declaredPlatforms = useScreenDeclaredPlatforms();
  const shownPlacements = placements.filter(({ platformCode }) =>
    listingPlatformCodes.includes(platformCode),
  );
  const marks = usePlatformSettingsLineMarks(
    inputs,
    shownPlacements.map(({ platformCode }) => platformCode),
  );
  const { openPlatformCodes, changeOpen } = usePlatformSettingsOpening(shownPlacements, product);
  return (
    // Without a marketplace, the heading would stand over nothing.
    <div className="not-has-[details]:hidden">
      <ExpandableLineTable
        heading="フリマごとの設定"
        columnNames={['フリマ', 'カテゴリ', '配送方法', '価格']}
      >
        {shownPlacements.map(({ platformCode }) => (
          <PlatformListingCard
            key={platformCode}
            {...inputs}
            platformCode={platformCode}
            displayName={platformNameOf(platformCode, [], declaredPlatforms)}
            isOpen={openPlatformCodes.includes(platformCode)}
            onOpenChange={(isOpen) => changeOpen(platformCode, isOpen)}
            platformMark={marks.get(platformCode) ?? null}
          />
        ))}
      </ExpandableLineTable>
    </div>
  );
}
