import type { Product } from '../products/product.ts';
import { sellerSettingsOf } from '../seller/sellerSettings.ts';
import type { SellerState } from '../sellerState.ts';
import { type ListingPage, type ListingSetting, variationIdsOn } from './listing.ts';
import { hasUnendedPage } from './listSwitches.ts';
import { pageContentOf, shownContentOf } from './pageContent.ts';

type Place = { readonly product: Product; readonly setting: ListingSetting };

/**
 * The page belongs to another product from now on, and sells its stock. What it says stays as it is until
 * that product changes. A sync under way is no longer heard.
 */
export function movePage(
  seller: SellerState,
  { page, setting: source }: { readonly page: ListingPage; readonly setting: ListingSetting },
  target: Place,
  variationIdOf: (listedVariationId: number) => number,
): void {
  const listedVariations = page.listedVariations.map((one) => ({
    ...one,
    variationId: variationIdOf(one.listedVariationId),
  }));
  const moved: ListingPage = { ...page, listedVariations, claim: null, contentIssue: null };
  const onPage = variationIdsOn(moved);
  const listedSwitches = target.setting.switches.filter((one) => onPage.includes(one.variationId));
  const isSecond =
    page.state !== 'ENDED' && listedSwitches.some((one) => hasUnendedPage(target.setting, one));
  const newIdOf = (variationId: number) =>
    listedVariations[page.listedVariations.findIndex((one) => one.variationId === variationId)]
      ?.variationId ?? variationId;

  const content = pageContentOf(target.product, target.setting, onPage, sellerSettingsOf(seller));
  const shown = shownContentOf(target.product, target.setting, content);
  const { lastSent } = page;
  source.pages = source.pages.filter(({ listingPageId }) => listingPageId !== page.listingPageId);
  target.setting.pages.push({
    ...moved,
    endingCause: isSecond ? 'DUPLICATE' : page.endingCause,
    lastSent: lastSent && {
      ...shown,
      variations: lastSent.variations.map((one) => ({
        ...one,
        variationId: newIdOf(one.variationId),
      })),
    },
    observed: {
      fields: null,
      prices: page.observed.prices.map((one) => ({
        ...one,
        variationId: newIdOf(one.variationId),
      })),
    },
  });
  for (const one of listedSwitches) one.isOn = true;
}
