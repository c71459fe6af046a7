import type { SeededRandom } from '#local/executorSimulation/seededRandom.ts';
import {
  askQuestion,
  buyListing,
  cancelTrade,
  completeTrade,
  writeTradeMessage,
} from '#local/marketplaces/marketplaceDeeds.ts';
import { ListingState, TradeProgress } from '#local/marketplaces/marketplaceRecords.ts';
import { askForBundle } from '#local/marketplaces/mercari/mercariBundles.ts';
import { type PlatformCode, platformCode } from '#local/selvioServer/listings/listing.ts';
import type { LivingShop } from './livingShop.ts';
import type { StockLedger } from './stockLedger.ts';

const BUNDLE_PRICE = 1500;

export type Tell = (text: string) => void;

/** People who have never heard of Selvio. */
export class Buyers {
  readonly #shop: LivingShop;
  readonly #stock: StockLedger;
  readonly #random: SeededRandom;
  readonly #tell: Tell;
  #messageCount = 0;

  constructor(shop: LivingShop, stock: StockLedger, random: SeededRandom, tell: Tell) {
    this.#shop = shop;
    this.#stock = stock;
    this.#random = random;
    this.#tell = tell;
  }

  doSomething(): void {
    const deed = this.#random.pick([
      () => this.buy(),
      () => this.buy(),
      () => this.buy(2),
      () => this.#ask(),
      () => this.#write(),
      () => this.#complete(),
      () => this.#cancel(),
      () => this.#askForBundle(),
    ]);
    deed();
  }

  /** More than one buyer may take the same piece, each on another marketplace. */
  buy(buyerCount = 1): void {
    const { name, variations } = this.#random.pick(this.#shop.seller.products);
    const { variationId } = this.#random.pick(variations);
    const offers = [...this.#stock.offersOf(variationId)];
    for (let count = 0; count < buyerCount && offers.length > 0; count += 1) {
      const offer = this.#random.pick(offers);
      offers.splice(offers.indexOf(offer), 1);
      const { code, externalVariantId, itemId } = offer;
      this.#tell(`buys "${name}" ${variationId} on ${code} ${itemId}`);
      buyListing(this.#momentAt(code), itemId, { externalVariantId });
      this.#stock.takeOne(variationId);
    }
  }

  #ask(): void {
    const code = this.#random.pick(platformCode.options);
    const open = this.#openListings(code);
    if (open.length === 0) return;
    const text = `値下げはできますか？ ${++this.#messageCount}`;
    askQuestion(this.#momentAt(code), this.#random.pick(open).externalItemId, text);
  }

  #write(): void {
    const trade = this.#runningTrade();
    if (!trade) return;
    const text = `いつごろ届きますか？ ${++this.#messageCount}`;
    writeTradeMessage(this.#momentAt(trade.code), trade.externalSaleId, text);
  }

  #complete(): void {
    const trade = this.#runningTrade();
    if (trade) completeTrade(this.#momentAt(trade.code), trade.externalSaleId);
  }

  #cancel(): void {
    const trade = this.#random.happens(0.4) ? this.#runningTrade() : null;
    if (!trade) return;
    this.#tell(`cancels ${trade.code} ${trade.externalSaleId}`);
    cancelTrade(this.#momentAt(trade.code), trade.externalSaleId);
  }

  #askForBundle(): void {
    const open = this.#openListings('MERCARI').filter(
      ({ content }) => !content.bundleRequests && !content.bundleRequestId,
    );
    if (open.length < 2) return;
    const itemIds = [this.#random.pick(open), this.#random.pick(open)].map(
      ({ externalItemId }) => externalItemId,
    );
    if (new Set(itemIds).size < itemIds.length) return;
    this.#tell(`asks for a bundle of ${itemIds.join(' and ')}`);
    askForBundle(this.#momentAt('MERCARI'), itemIds, BUNDLE_PRICE);
  }

  #openListings(code: PlatformCode) {
    const { listings } = this.#shop.marketplaces.state.accountOf(code).records;
    return listings.filter(({ state }) => state === ListingState.OPEN);
  }

  #runningTrade(): { readonly code: PlatformCode; readonly externalSaleId: string } | null {
    const code = this.#random.pick(platformCode.options);
    const { trades } = this.#shop.marketplaces.state.accountOf(code).records;
    const running = trades.filter(({ progress }) => progress === TradeProgress.IN_PROGRESS);
    if (running.length === 0) return null;
    return { code, externalSaleId: this.#random.pick(running).externalSaleId };
  }

  #momentAt(code: PlatformCode) {
    const { marketplaces, time } = this.#shop;
    return { account: marketplaces.state.accountOf(code), now: time.now() };
  }
}
