import { ListingState, TradeProgress } from '#local/marketplaces/marketplaceRecords.ts';
import {
  type ListingPage,
  type ListingSetting,
  type PlatformCode,
  platformCode,
} from '#local/selvioServer/listings/listing.ts';
import { priceMismatchesOf } from '#local/selvioServer/listings/mismatches.ts';
import { PLATFORMS } from '#local/selvioServer/masters/platforms.ts';
import type { Product } from '#local/selvioServer/products/product.ts';
import { sellerSettingsOf } from '#local/selvioServer/seller/sellerSettings.ts';
import { sellerOf } from '#local/selvioServer/sellerState.ts';
import { changeStock } from '#local/selvioServer/stock/changeStock.ts';
import type { SellersMeans } from './seller.ts';

type OpenPage = {
  readonly code: PlatformCode;
  readonly page: ListingPage;
  readonly product: Product;
};

/** What the seller does on the marketplaces' own pages, past Selvio. */
export class SellersOwnHand {
  readonly #means: SellersMeans;
  readonly #pricesSet = new Set<number>();

  constructor(means: SellersMeans) {
    this.#means = means;
  }

  doSomething(): void {
    const deed = this.#means.random.pick([
      () => this.#addPieceToShop(),
      () => this.#changePrice(),
      () => this.#endListing(),
    ]);
    deed();
  }

  async answerPriceQuestions(): Promise<void> {
    const { random, requests, shop, tell } = this.#means;
    const settings = sellerSettingsOf(shop.seller);
    for (const product of shop.seller.products) {
      for (const { page, setting } of pagesOf(product)) {
        const mismatches = priceMismatchesOf(product, setting, page, settings);
        // Only the seller sets prices here. Any other mismatch is a mistake, left for the comparison of records.
        const isOwn = mismatches.some(({ observedPrice }) => this.#pricesSet.has(observedPrice));
        if (!isOwn || page.state === 'ENDED' || product.isTrashed) continue;
        const isKept = random.happens(0.5);
        tell(`${isKept ? 'keeps' : 'takes back'} the price of ${page.externalItemId}`);
        await requests.post(`api/listing-pages/${page.listingPageId}/resolve-price-mismatch/`, {
          choice: isKept ? 'COPY_PLATFORM_PRICE' : 'REVERT_TO_SELVIO_PRICE',
          observed_prices: mismatches.map(({ observedPrice, variationId }) => ({
            variation_id: variationId,
            observed_price: observedPrice,
          })),
          copy_destination: isKept ? 'PLATFORM_PRICE' : null,
          is_warned_content_sending_confirmed: true,
          is_origin_price_change_confirmed: false,
        });
      }
    }
  }

  /** The seller has one more piece, and enters it both on the marketplace and in Selvio. */
  #addPieceToShop(): void {
    const found = this.#anyOpenPage(({ code }) => PLATFORMS[code].hasQuantity);
    if (!found) return;
    const { code, page, product } = found;
    const listed = this.#means.random.pick(page.listedVariations);
    const variation = product.variations.find((one) => one.variationId === listed.variationId);
    if (!variation || variation.isDeleted || variation.stock === 0) return;
    // With an apparent stock, the page shows no more than that, however many pieces there are.
    if (variation.apparentStock !== null) return;
    const { stock, variationId } = variation;
    this.#means.tell(
      `puts a piece of "${product.name}" ${variationId} onto ${page.externalItemId}`,
    );
    const account = this.#means.shop.marketplaces.state.accountOf(code);
    const variants = account.listingOf(page.externalItemId)?.variants ?? [];
    account.changeListing(page.externalItemId, {
      variants: variants.map((one) =>
        one.externalVariantId === listed.externalVariantId
          ? { ...one, quantity: one.quantity + 1 }
          : one,
      ),
      updatedAt: this.#means.shop.time.now(),
    });
    this.#means.shop.server.change((state) => {
      const changed = sellerOf(state).products.find((one) => one.productId === product.productId);
      if (changed) changeStock(changed, variationId, stock + 1);
    });
    this.#means.stock.putIn(variationId, 1);
  }

  #changePrice(): void {
    const found = this.#anyOpenPage(
      ({ code }) => !PLATFORMS[code].hasVariants && !PLATFORMS[code].changesOnlyPriceWhileOpen,
    );
    if (!found) return;
    const { code, page } = found;
    const price = 5001 + this.#pricesSet.size;
    this.#pricesSet.add(price);
    this.#means.tell(`sets ${page.externalItemId} to ${price} on ${code}`);
    const account = this.#means.shop.marketplaces.state.accountOf(code);
    const variants = account.listingOf(page.externalItemId)?.variants ?? [];
    account.changeListing(page.externalItemId, {
      variants: variants.map((one) => ({ ...one, price })),
      updatedAt: this.#means.shop.time.now(),
    });
  }

  #endListing(): void {
    const found = this.#anyOpenPage(() => true);
    if (!found) return;
    const { code, page } = found;
    this.#means.tell(`ends ${page.externalItemId} on ${code}`);
    const now = this.#means.shop.time.now();
    const account = this.#means.shop.marketplaces.state.accountOf(code);
    const ended = { state: ListingState.ENDED, updatedAt: now, endedAt: now };
    account.changeListing(page.externalItemId, ended);
  }

  /** A page on sale that is in no bundle request, and from which no buyer awaits a piece. */
  #anyOpenPage(isMeant: (one: OpenPage) => boolean): OpenPage | undefined {
    const { random, shop } = this.#means;
    const code = random.pick(platformCode.options);
    const { listings, trades } = shop.marketplaces.state.accountOf(code).records;
    const isFree = (itemId: string) =>
      listings.some(
        ({ content, externalItemId, state }) =>
          externalItemId === itemId &&
          state === ListingState.OPEN &&
          !content.bundleRequests &&
          !content.bundleRequestId,
      ) &&
      !trades.some(
        ({ externalItemId, progress }) =>
          externalItemId === itemId && progress === TradeProgress.IN_PROGRESS,
      );
    const found = shop.seller.products.flatMap((product) =>
      product.isTrashed
        ? []
        : pagesOf(product)
            .filter(
              ({ page, setting }) => setting.platformCode === code && isFree(page.externalItemId),
            )
            .map(({ page }) => ({ code, page, product })),
    );
    const meant = found.filter(isMeant);
    return meant.length > 0 ? random.pick(meant) : undefined;
  }
}

function pagesOf({
  listingSettings,
}: Product): readonly { readonly page: ListingPage; readonly setting: ListingSetting }[] {
  return listingSettings.flatMap((setting) => setting.pages.map((page) => ({ page, setting })));
}
