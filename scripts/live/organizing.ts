import { platformCode } from '#local/selvioServer/listings/listing.ts';
import { startListing } from '#local/selvioServer/listings/startListing.ts';
import { PLATFORMS } from '#local/selvioServer/masters/platforms.ts';
import { type Product, variationsInUse } from '#local/selvioServer/products/product.ts';
import { sellerOf } from '#local/selvioServer/sellerState.ts';
import type { SellersMeans } from './seller.ts';

const MINUTE = 60_000;

/** Changes what the products are, while they are on sale. */
export class Organizing {
  readonly #means: SellersMeans;
  #count = 0;

  constructor(means: SellersMeans) {
    this.#means = means;
  }

  async doSomething(): Promise<void> {
    const deed = this.#means.random.pick([
      () => this.#addVariation(),
      () => this.#deleteVariation(),
      () => this.#trashOrRestore(),
      () => this.#copy(),
      () => this.#linkPageToAnother(),
      () => this.#relist(),
      () => this.#planListing(),
      () => this.#changeApparentStock(),
    ]);
    await deed();
  }

  async #addVariation(): Promise<void> {
    const product = this.#anyProduct();
    // A shop takes several variations only with names.
    if (product.variations.some(({ name }) => name === null)) return;
    const number = ++this.#count;
    const stock = this.#means.random.between(1, 2);
    this.#means.tell(`adds variation 色 ${number} to "${product.name}"`);
    const answer = await this.#means.requests.post(
      `api/products/${product.productId}/variations/`,
      {
        name: `色 ${number}`,
        stock,
        sku_code: null,
        jan_code: null,
        chosen_listing_switches: product.listingSettings.map((one) => ({
          listing_setting_id: one.listingSettingId,
          is_on: true,
        })),
        variation_price: null,
        platform_prices: [],
      },
    );
    // Looked up on the server, which may have added the variation although its answer got lost.
    for (const { name, variationId } of this.#productOf(product.productId)?.variations ?? []) {
      const isNew = this.#means.stock.putInOf(variationId) === null;
      if (answer?.httpStatus !== 409 && name === `色 ${number}` && isNew) {
        this.#means.stock.putInNew(variationId, stock);
      }
    }
  }

  async #deleteVariation(): Promise<void> {
    const product = this.#anyProduct();
    const [first, second] = variationsInUse(product);
    if (!first || !second) return;
    this.#means.tell(`deletes variation ${first.variationId} of "${product.name}"`);
    const path = `api/variations/${first.variationId}/delete/`;
    const asked = await this.#means.requests.post(path, {
      confirmed_product_deleting_page_count: null,
    });
    if (asked?.httpStatus !== 409) return;
    const count = asked.body.product_deleting_page_count ?? 0;
    await this.#means.requests.post(path, { confirmed_product_deleting_page_count: count });
  }

  async #trashOrRestore(): Promise<void> {
    const trashed = this.#means.shop.seller.products.filter((one) => one.isTrashed);
    if (trashed.length > 3) {
      const { name, productId } = this.#means.random.pick(trashed);
      this.#means.tell(`restores "${name}"`);
      await this.#means.requests.post(`api/products/${productId}/restore/`, {});
      this.#list(productId, null);
      return;
    }
    const { name, productId } = this.#anyProduct();
    this.#means.tell(`trashes "${name}"`);
    await this.#means.requests.post(`api/products/${productId}/trash/`, {
      is_page_ending_confirmed: true,
    });
  }

  async #copy(): Promise<void> {
    const { name, productId } = this.#anyProduct();
    this.#means.tell(`copies "${name}"`);
    const before = this.#means.shop.seller.products.map((one) => one.productId);
    await this.#means.requests.post('api/products/copy-listing/', {
      source_product_id: productId,
      creating_request_id: `copy ${++this.#count}`,
    });
    for (const copy of this.#means.shop.seller.products) {
      if (before.includes(copy.productId) || copy.bundleComponents) continue;
      for (const { stock, variationId } of copy.variations) {
        this.#means.stock.putInNew(variationId, stock);
      }
      await this.#means.requests.post(`api/products/${copy.productId}/edit-content/`, {
        product: { name: `写し ${this.#count}` },
        is_code_clearing_confirmed: true,
      });
      this.#list(copy.productId, null);
    }
  }

  async #linkPageToAnother(): Promise<void> {
    const source = this.#anyProduct();
    const target = this.#anyProduct();
    if (source === target) return;
    const setting = this.#means.random.pick(source.listingSettings);
    const page = setting.pages.find(({ state }) => state !== 'ENDED') ?? setting.pages.at(-1);
    const targets = variationsInUse(target);
    if (!page || page.listedVariations.length > targets.length) return;
    this.#means.tell(
      `links ${setting.platformCode} ${page.externalItemId} of "${source.name}" to "${target.name}"`,
    );
    await this.#means.requests.post(`api/listing-pages/${page.listingPageId}/relink/`, {
      link_target_product_id: target.productId,
      link_targets: page.listedVariations.map((one, index) => ({
        listed_variation_id: one.listedVariationId,
        seen_variation_id: one.variationId,
        variation_id: targets[index]?.variationId,
      })),
      zero_stock_choices: targets.map(({ variationId }) => ({
        variation_id: variationId,
        choice: 'END_WITH_ZERO_STOCK',
        entered_stock: null,
      })),
      is_page_ending_confirmed: true,
      should_turn_off_source_listing_switches: this.#means.random.happens(0.5),
      is_duplicate_product_merge: false,
      device_id: null,
    });
    // A page that has moved says what it said before until its new product changes.
    await this.#means.requests.post(`api/products/${target.productId}/edit-content/`, {
      product: { name: `${target.name.split('・')[0]}・紐付け ${++this.#count}` },
      is_code_clearing_confirmed: true,
    });
  }

  async #relist(): Promise<void> {
    const { name, productId } = this.#anyProduct();
    const code = this.#means.random.pick(
      platformCode.options.filter((one) => !PLATFORMS[one].hasQuantity),
    );
    this.#means.tell(`relists "${name}" on ${code}`);
    await this.#means.requests.post(`api/products/${productId}/start-relisting/`, {
      platform_code: code,
      creating_request_id: `relist ${++this.#count}`,
      is_drawback_confirmed: true,
    });
  }

  async #planListing(): Promise<void> {
    const { name, productId } = this.#anyProduct();
    const minutes = this.#means.random.between(5, 60);
    this.#means.tell(`plans to list "${name}" in ${minutes} minutes`);
    const scheduledAt = new Date(this.#means.shop.time.now().getTime() + minutes * MINUTE);
    this.#list(productId, scheduledAt.toISOString());
  }

  async #changeApparentStock(): Promise<void> {
    const { name, variations } = this.#anyProduct();
    const { variationId } = this.#means.random.pick(variations);
    const quantity = this.#means.random.pick([null, 1, 2]);
    this.#means.tell(`shows ${quantity} of "${name}" ${variationId}`);
    await this.#means.requests.post(`api/variations/${variationId}/change-apparent-stock/`, {
      apparent_stock_quantity: quantity,
      is_page_ending_confirmed: true,
    });
  }

  #list(productId: number, scheduledAt: string | null): void {
    const { server, time } = this.#means.shop;
    server.change((state) => {
      const seller = sellerOf(state);
      const product = seller.products.find((one) => one.productId === productId);
      if (!product || product.isTrashed) return;
      for (const { platformCode: code } of product.listingSettings) {
        startListing({ now: time.now(), seller, state }, product, code, scheduledAt);
      }
    });
  }

  #productOf(productId: number): Product | undefined {
    return this.#means.shop.seller.products.find((one) => one.productId === productId);
  }

  #anyProduct(): Product {
    return this.#means.random.pick(
      this.#means.shop.seller.products.filter(
        ({ bundleComponents, isDeleted, isTrashed }) =>
          !bundleComponents && !isTrashed && !isDeleted,
      ),
    );
  }
}
