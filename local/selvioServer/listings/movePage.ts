import type { Product } from '../products/product.ts';
import { type SellerSettings, sellerSettingsOf } from '../seller/sellerSettings.ts';
import type { SellerState } from '../sellerState.ts';
import { type ListingPage, type ListingSetting, variationIdsOn } from './listing.ts';
import { dropTasksOfPage } from './listingTasks.ts';
import { hasFirstPage } from './listSwitches.ts';
import { observePrices } from './mismatches.ts';
import { dropOwnTexts } from './ownTexts.ts';
import { finalPriceOf, pageContentOf, shownContentOf } from './pageContent.ts';
import { turnOn } from './withdraw.ts';

type Place = { readonly product: Product; readonly setting: ListingSetting };

/**
 * Before a page moves to the product that turned out to be the same item: what it says otherwise than that
 * product becomes the product's own title and price on this marketplace. Both have one variation.
 */
export function keepTitleAndPrice(
  seller: SellerState,
  { page, product, setting }: Place & { readonly page: ListingPage },
  target: Place,
): void {
  const settings = sellerSettingsOf(seller);
  const shown = pageContentOf(product, setting, variationIdsOn(page), settings);
  const [ownSwitch] = target.setting.switches;
  const [variation] = shown.variations;
  if (!ownSwitch || !variation) return;
  const { variationId } = ownSwitch;
  // A change that is still on its way to the page reaches it.
  const { contentHash } = shownContentOf(product, setting, shown);
  if (page.lastSent && page.lastSent.contentHash !== contentHash) page.lastSent.contentHash = '';
  if (
    shown.title !== pageContentOf(target.product, target.setting, [variationId], settings).title
  ) {
    target.setting.titleOverride = shown.title;
  }
  if (variation.price !== finalPriceOf(target.product, target.setting, variationId, settings)) {
    ownSwitch.platformPrice = variation.price;
  }
}

/**
 * Whether a corrected link takes the price back that the wrong product gave the listing: it is at the product again
 * whose price it had.
 */
export function isPriceTakenBack(
  { page, setting }: Place & { readonly page: ListingPage },
  target: Product,
  { isPlatformPriceEnabled }: SellerSettings,
): boolean {
  const onPage = variationIdsOn(page);
  const hasOwnPrice = setting.switches.some(
    ({ platformPrice, variationId }) => platformPrice !== null && onPage.includes(variationId),
  );
  return (
    page.leftProductId === target.productId &&
    page.contentAfterMove === 'REPLACED' &&
    !(isPlatformPriceEnabled && hasOwnPrice)
  );
}

/**
 * After a page has moved to a product that costs something else, the seller is asked which price holds, as after
 * an import. Else the page would get the other one with the next change.
 */
export function askAboutPrice(
  seller: SellerState,
  { product, setting }: Place,
  page: ListingPage,
  now: Date,
): void {
  const hasPrice = page.state !== 'ENDED' && !page.isForBidsAlone;
  if (!hasPrice || !page.lastSent) return;
  const settings = sellerSettingsOf(seller);
  // What somebody has changed there since the last sending is what buyers pay.
  const shown = page.lastSent.variations.flatMap(({ price: sentPrice, variationId }) => {
    const seen = page.observed.prices.find((one) => one.variationId === variationId);
    const price = seen?.price ?? sentPrice;
    return price === null ? [] : [{ price, variationId }];
  });
  page.pricesGivenOut = [];
  page.lastSent.variations = page.lastSent.variations.map((one) => ({
    ...one,
    price: finalPriceOf(product, setting, one.variationId, settings),
  }));
  observePrices(product, setting, page, settings, shown, now);
  page.linkedPrices = [...page.observed.prices];
}

/**
 * The page belongs to another product from now on, and sells its stock, unless it was withdrawn. What it says
 * stays as it is until that product changes, unless it came from a wrong link and got that product's texts and
 * photos: buyers would pay for something else. What the product lacks there, such as a category, comes with the
 * page. A sync under way is no longer heard.
 */
export function movePage(
  seller: SellerState,
  { page, product, setting: source }: Place & { readonly page: ListingPage },
  target: Place,
  variationIdOf: (listedVariationId: number) => number,
): ListingPage {
  const listedVariations = page.listedVariations.map((one) => ({
    ...one,
    variationId: variationIdOf(one.listedVariationId),
  }));
  // What was given out without a report may stand there, too.
  const isOutdated =
    page.contentAfterMove !== null &&
    (page.contentAfterMove !== 'KEPT' || page.pricesGivenOut.length > 0);
  const moved: ListingPage = {
    ...page,
    listedVariations,
    claim: null,
    contentIssue: null,
    contentAfterMove: isOutdated ? 'OUTDATED' : 'KEPT',
    leftProductId: page.leftProductId === target.product.productId ? null : product.productId,
    linkedTexts: null,
  };
  const onPage = variationIdsOn(moved);
  const listedSwitches = target.setting.switches.filter((one) => onPage.includes(one.variationId));
  const isSecond =
    page.state !== 'ENDED' && listedSwitches.some((one) => hasFirstPage(target.setting, one));
  // What was to take its place stays behind.
  moved.endingCause = isSecond ? 'DUPLICATE' : null;
  const withNewIds = <Known extends { readonly variationId: number }>(known: readonly Known[]) =>
    known.map((one) => {
      const place = page.listedVariations.findIndex((it) => it.variationId === one.variationId);
      return { ...one, variationId: listedVariations[place]?.variationId ?? one.variationId };
    });

  target.setting.listingFields = { ...source.listingFields, ...target.setting.listingFields };
  const content = pageContentOf(target.product, target.setting, onPage, sellerSettingsOf(seller));
  const shown = shownContentOf(target.product, target.setting, content);
  const { lastSent } = page;
  if (source !== target.setting) dropOwnTexts({ page, product, setting: source });
  source.pages = source.pages.filter(({ listingPageId }) => listingPageId !== page.listingPageId);
  const placed: ListingPage = {
    ...moved,
    lastSent: lastSent && {
      ...shown,
      contentHash: isOutdated ? '' : lastSent.contentHash && shown.contentHash,
      variations: withNewIds(lastSent.variations),
    },
    linkedPrices: withNewIds(page.linkedPrices),
    pricesGivenOut: withNewIds(page.pricesGivenOut),
    quantitiesGivenOut: withNewIds(page.quantitiesGivenOut),
    observed: { fields: null, prices: withNewIds(page.observed.prices) },
  };
  target.setting.pages.push(placed);
  if (page.state === 'ENDED') return placed;
  const soldIds = variationIdsOn(page);
  const isWithdrawn =
    page.endingCause === 'WITHDRAWN' ||
    !source.switches.some((one) => one.isOn && soldIds.includes(one.variationId));
  if (!isWithdrawn) listedSwitches.forEach(turnOn);
  dropTasksOfPage(target.setting, moved);
  return placed;
}
