import type { SeededRandom } from '#local/executorSimulation/seededRandom.ts';
import { bulkOperationsOf } from '#local/selvioServer/bulkOperations/startBulkOperation.ts';
import { addListingSetting } from '#local/selvioServer/listings/addListingSetting.ts';
import { type PlatformCode, platformCode } from '#local/selvioServer/listings/listing.ts';
import { startListing } from '#local/selvioServer/listings/startListing.ts';
import { withdraw } from '#local/selvioServer/listings/withdraw.ts';
import { sendComment } from '#local/selvioServer/messages/commentTasks.ts';
import { variationsInUse } from '#local/selvioServer/products/product.ts';
import { accountInUseOf } from '#local/selvioServer/seller/platformAccounts.ts';
import { sellerOf } from '#local/selvioServer/sellerState.ts';
import { putProduct, USUAL_LISTING_FIELDS } from '#local/selvioServer/startContent/putProduct.ts';
import { changeStock } from '#local/selvioServer/stock/changeStock.ts';
import type { Tell } from './buyers.ts';
import type { LivingShop } from './livingShop.ts';
import type { SellersRequests } from './sellersRequests.ts';
import type { StockLedger } from './stockLedger.ts';

type Surroundings = Parameters<typeof startListing>[0];
type Product = Parameters<typeof startListing>[1];

export type WrittenComment = {
  readonly code: PlatformCode;
  readonly itemId: string;
  readonly body: string;
};

/** What a seller's deeds and answers need. */
export type SellersMeans = {
  readonly shop: LivingShop;
  readonly stock: StockLedger;
  readonly random: SeededRandom;
  readonly requests: SellersRequests;
  /** By product: what was typed last, as long as no bulk change has begun since. */
  readonly typedPrices: Map<number, number>;
  readonly tell: Tell;
};

/** Changes products all day, as the screens would. */
export class Seller {
  readonly comments: WrittenComment[] = [];
  readonly #means: SellersMeans;
  readonly #importedIds = new Set<string>();
  #count = 0;

  constructor(means: SellersMeans) {
    this.#means = means;
  }

  async doSomething(): Promise<void> {
    const deed = this.#means.random.pick([
      () => this.#changePrice(),
      () => this.#changeText(),
      () => this.#correctStock(),
      () => this.#restock(),
      () => this.#listNewProduct(),
      () => this.#withdrawOrListAgain(),
      () => this.#comment(),
      () => this.#changePricesInBulk(),
      () => this.#addPiecesInBulk(),
      () => this.#importOne(),
    ]);
    await deed();
  }

  async #changePrice({ productId } = this.#anyProduct()): Promise<void> {
    const price = 1000 + 10 * this.#means.random.between(0, 299);
    await this.#means.requests.post(`api/products/${productId}/edit-content/`, {
      base_price: price,
      is_code_clearing_confirmed: true,
    });
    // Looked up on the server, which may have taken the price although its answer got lost.
    const product = this.#ownProducts().find((one) => one.productId === productId);
    if (product?.basePrice === price) this.#means.typedPrices.set(productId, price);
  }

  async #changeText(): Promise<void> {
    const { name, productId } = this.#anyProduct();
    const number = ++this.#count;
    await this.#means.requests.post(`api/products/${productId}/edit-content/`, {
      product: { name: `${name.split('・')[0]}・改 ${number}`, description: `説明 ${number}` },
      is_code_clearing_confirmed: true,
    });
  }

  #correctStock(): void {
    const { productId, variations } = this.#anyProduct();
    const { variationId } = this.#means.random.pick(variations);
    this.#changeStock(productId, variationId, this.#means.random.between(0, 4));
  }

  #restock(): void {
    const soldOut = this.#ownProducts().filter(({ variations }) =>
      variations.some(({ stock }) => stock === 0),
    );
    if (soldOut.length === 0) return;
    const { productId, variations } = this.#means.random.pick(soldOut);
    const variation = variations.find(({ stock }) => stock === 0);
    if (variation)
      this.#changeStock(productId, variation.variationId, this.#means.random.between(1, 4));
  }

  #listNewProduct(): void {
    const { photoPath, server, time } = this.#means.shop;
    server.change((state) => {
      const seller = sellerOf(state);
      const names = this.#means.random.pick([[null], [null], ['S', 'L']]);
      const product = putProduct(state, {
        name: `新商品 ${++this.#count}`,
        basePrice: 1200,
        photoPath,
        createdAt: time.now().toISOString(),
        variations: names.map((name) => ({
          ...(name !== null && { name }),
          stock: this.#means.random.between(1, 2),
        })),
      });
      for (const { stock, variationId } of product.variations) {
        this.#means.stock.putInNew(variationId, stock);
      }
      for (const code of platformCode.options) {
        const setting = addListingSetting({ seller, state }, product, code);
        setting.listingFields = { ...USUAL_LISTING_FIELDS[code] };
        startListing({ now: time.now(), seller, state }, product, code, null);
      }
      this.#means.tell(`lists "${product.name}"`);
    });
  }

  #withdrawOrListAgain(): void {
    const code = this.#means.random.pick(platformCode.options);
    this.#change(this.#anyProduct().productId, (surroundings, product) => {
      const setting = product.listingSettings.find((one) => one.platformCode === code);
      if (!setting) return;
      const isOn = setting.switches.some((one) => one.isOn);
      this.#means.tell(`${isOn ? 'withdraws' : 'lists again'} "${product.name}" on ${code}`);
      const switchIds = setting.switches.map((one) => one.listingSwitchId);
      if (isOn) withdraw(product, switchIds);
      else startListing(surroundings, product, code, null);
    });
  }

  #comment(): void {
    const code = 'MERCARI';
    const body = `ご質問ありがとうございます ${++this.#count}`;
    this.#change(this.#anyProduct().productId, (surroundings, product) => {
      const setting = product.listingSettings.find((one) => one.platformCode === code);
      const page = setting?.pages.find((one) => one.state === 'OPEN');
      if (!setting || !page) return;
      sendComment(surroundings, { page, setting }, body);
      this.comments.push({ code, itemId: page.externalItemId, body });
    });
  }

  async #changePricesInBulk(): Promise<void> {
    const products = await this.#startBulkOperation('SET_PRICE', {
      base_price_change: {
        kind: 'ADJUST',
        amount: null,
        adjustment: {
          kind: 'YEN',
          adjustment_value: this.#means.random.pick(['50', '-50', '100']),
        },
      },
      platform_price_changes: {},
    });
    // While the bulk change is on its way, the seller may set another price for one of the products.
    if (this.#means.random.happens(0.5)) await this.#changePrice(this.#means.random.pick(products));
  }

  async #addPiecesInBulk(): Promise<void> {
    const before = bulkOperationsOf(this.#means.shop.seller).operations;
    await this.#startBulkOperation('SET_STOCK', {
      stock_change_method: 'INCREASE_BY',
      stock_quantity: 1,
      page_ending_confirmed: true,
    });
    // Looked up on the server, which may have started the operation although its answer got lost.
    const started = bulkOperationsOf(this.#means.shop.seller).operations.filter(
      ({ bulkOperationId }) => !before.some((one) => one.bulkOperationId === bulkOperationId),
    );
    for (const { outcome, productId } of started.flatMap(({ items }) => items)) {
      const product = this.#means.shop.seller.products.find((one) => one.productId === productId);
      const [variation] = product ? variationsInUse(product) : [];
      if (outcome === 'DONE' && variation) this.#means.stock.putIn(variation.variationId, 1);
    }
  }

  async #importOne(): Promise<void> {
    // No auctions: their page tells no price, and nobody has looked at the selling list yet.
    const listing = this.#means.shop.listedByHand.find(
      ({ code, itemId }) => code !== 'YAHOO_AUCTION' && !this.#importedIds.has(itemId),
    );
    if (!listing) return;
    const { code, itemId } = listing;
    this.#importedIds.add(itemId);
    this.#means.tell(`imports ${code} ${itemId}`);
    const importRequest = {
      platform_account_id: accountInUseOf(this.#means.shop.seller, code)?.platformAccountId,
      external_item_id: itemId,
      link_target_product_id: null,
      link_variations: [],
      assigned_external_variant_id: null,
    };
    await this.#means.requests.post('api/bulk-operations/import/', {
      creating_request_id: `import ${++this.#count}`,
      device_id: null,
      import_items: [
        {
          import_requests: [importRequest],
          source_listing: null,
          is_new_product_confirmed: true,
          zero_stock_link_answers: [],
          is_previously_linked_listing_confirmed: false,
        },
      ],
    });
  }

  #ownProducts() {
    return this.#means.shop.seller.products.filter(({ bundleComponents }) => !bundleComponents);
  }

  #anyProduct() {
    return this.#means.random.pick(this.#ownProducts());
  }

  #changeStock(productId: number, variationId: number, wanted: number): void {
    this.#change(productId, (surroundings, product) => {
      const before = product.variations.find((one) => one.variationId === variationId)?.stock ?? 0;
      this.#means.tell(`stock of "${product.name}" ${variationId} from ${before} to ${wanted}`);
      changeStock(product, variationId, wanted);
      this.#means.stock.putIn(variationId, wanted - before);
      if (wanted === 0 || before > 0) return;
      for (const { platformCode: code, switches } of product.listingSettings) {
        if (switches.every(({ isOn }) => isOn)) startListing(surroundings, product, code, null);
      }
    });
  }

  #change(productId: number, step: (surroundings: Surroundings, product: Product) => void): void {
    this.#means.shop.server.change((state) => {
      const seller = sellerOf(state);
      const product = seller.products.find((one) => one.productId === productId);
      if (product) step({ now: this.#means.shop.time.now(), seller, state }, product);
    });
  }

  async #startBulkOperation(kind: string, parameters: object): Promise<readonly Product[]> {
    // Many pages keep the marketplaces busy for a while.
    const count = this.#means.random.pick([5, 5, 5, 30]);
    this.#means.tell(`bulk ${kind} of ${count}`);
    const products = Array.from({ length: count }, () => this.#anyProduct());
    const productIds = products.map(({ productId }) => productId);
    if (kind === 'SET_PRICE') for (const id of productIds) this.#means.typedPrices.delete(id);
    await this.#means.requests.post('api/bulk-operations/', {
      creating_request_id: `bulk ${++this.#count}`,
      operation_kind: kind,
      operation_parameters: parameters,
      product_list_query: { tab: 'ALL' },
      selected_product_ids: [...new Set(productIds)],
    });
    return products;
  }
}
