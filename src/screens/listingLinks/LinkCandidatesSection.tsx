import { namedPlatformsWithDeclaredOf } from '#screens/catalogue/platforms/platformNames.ts';
import type { ProductDetail } from '#screens/catalogue/product/productDetail.ts';
import { useScreenDeclaredPlatforms } from '#screens/navigation/declaredPlatformNames.tsx';
import type { IdLinkingPorts } from '#screens/server/imports/importStartPorts.ts';
import { LinkCandidatesPanel } from './LinkCandidatesPanel.tsx';
import {
  OtherProductListingsFold,
  type OtherProductListingsInputs,
} from './OtherProductListingsFold.tsx';

type LinkCandidatesInputs = {
  readonly ports: OtherProductListingsInputs['ports'] & {
    readonly idLinkingPorts?: IdLinkingPorts;
  };
  readonly product: ProductDetail;
  readonly onChanged: () => Promise<void>;
};

/** The listings that the seller can link to a product. */
export function LinkCandidatesSection({ ports, product, onChanged }: LinkCandidatesInputs) {
  const declaredPlatforms = useScreenDeclaredPlatforms();
  const { bundlePage, detailPlatforms, productId } = product;
  return (
    ports.idLinkingPorts &&
    // A bundle has no pieces of its own that another listing could sell.
    !bundlePage && (
      <LinkCandidatesPanel
        // The next product's candidates are read once the seller comes to them again.
        key={productId}
        ports={ports.idLinkingPorts}
        product={product}
        platforms={namedPlatformsWithDeclaredOf(detailPlatforms ?? [], declaredPlatforms)}
        traits={detailPlatforms ?? null}
        renderAfterCandidates={(searchedText) => (
          <OtherProductListingsFold
            ports={ports}
            product={product}
            search={searchedText}
            onChanged={onChanged}
          />
        )}
      />
    )
  );
}
