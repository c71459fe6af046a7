import {
  choosePagesWithMismatch,
  mismatchPageCaptionOf,
} from '#screens/catalogue/product/listingQueries.ts';
import type { ListingSetting } from '#screens/catalogue/product/productDetail.ts';
import { fieldLabelClass } from '#screens/kit/basics/controlClasses.ts';
import { InfoHint } from '#screens/kit/overlays/InfoHint.tsx';
import {
  ProductScreenFocusKind,
  productScreenAnchorIdOf,
} from '#screens/navigation/screenPaths/productScreenPath.ts';
import { itemNamesNotReflectedOf } from '../facts/itemsNotReflected.ts';
import { MismatchSectionPanel } from '../linkedListings/MismatchSectionPanel.tsx';
import { relistOfferOf } from '../linkedListings/relisting.ts';
import type { ProductSectionProps } from '../ports/productSectionProps.ts';

type PageMismatchInputs = Pick<
  ProductSectionProps<
    | 'serverPort'
    | 'mismatchResolutionServerPort'
    | 'listingFieldOptionsPort'
    | 'listingFieldChoicesPort'
  >,
  'ports' | 'readingNumber' | 'account' | 'onChanged'
> & {
  readonly platformCode: string;
  /** The marketplace's name. */
  readonly displayName: string;
  readonly listingSetting: Pick<ListingSetting, 'listingPages' | 'listingFields'>;
};

/** What the items on the marketplace show otherwise than Selvio. */
export function PageMismatchSection({
  ports,
  platformCode,
  displayName,
  listingSetting: { listingPages, listingFields },
  ...record
}: PageMismatchInputs) {
  if (listingPages.length === 0) return null;
  const pages = choosePagesWithMismatch(listingPages);
  const anchorId = productScreenAnchorIdOf({
    kind: ProductScreenFocusKind.MISMATCH_SECTION,
    platformCode,
  });
  return (
    // The screen scrolls here also when the mismatch has been settled by then. Empty, it takes no room among the others.
    <div id={anchorId} className="flex scroll-mt-4 flex-col gap-3 empty:-mb-4">
      {pages.map((page) => {
        const caption = mismatchPageCaptionOf(page, pages.length);
        return (
          <div key={page.listingPageId} className="flex flex-col gap-1">
            {caption !== null && <p className={fieldLabelClass}>{caption}</p>}
            <MismatchSectionPanel
              {...record}
              listingPageId={page.listingPageId}
              platformCode={platformCode}
              platformName={displayName}
              priceMismatch={page.priceMismatch}
              listingFieldMismatch={page.listingFieldMismatch}
              serverPort={ports.mismatchResolutionServerPort}
              listingFields={listingFields}
              valueNamePorts={ports}
            />
          </div>
        );
      })}
    </div>
  );
}

/** What the marketplace refuses to change on an open listing. */
export function NotReflectedNotice({
  ports: { productDetailServerPort },
  product: { relistOffers },
  platformCode,
  listingSetting,
}: Pick<ProductSectionProps<'productDetailServerPort'>, 'ports' | 'product'> & {
  readonly platformCode: string;
  readonly listingSetting: Pick<ListingSetting, 'listingPages'>;
}) {
  const names = itemNamesNotReflectedOf({ ...listingSetting, platformCode }).join('・');
  if (names === '') return null;
  const isRelistable =
    productDetailServerPort !== undefined &&
    relistOfferOf(relistOffers, platformCode)?.isRelistable === true;
  return (
    <p className="text-xs text-warning">
      未反映: {names}
      <InfoHint label="未反映" className="ml-1">
        このフリマは、出品中の商品の{names}
        の変更を受け付けません。Selvio の内容と出品が違うままになります。
        {isRelistable && '「再出品して反映する」で、新しい出品として反映できます。'}
      </InfoHint>
    </p>
  );
}
