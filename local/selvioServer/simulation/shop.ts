import { setImmediate } from 'node:timers/promises';
import type { SeededRandom } from '#local/executorSimulation/seededRandom.ts';
import { SimulatedTime } from '#local/executorSimulation/simulatedTime.ts';
import type { PlatformCode } from '../listings/listing.ts';
import type { Product } from '../products/product.ts';
import { platformAccountsOf } from '../seller/platformAccounts.ts';
import { InMemoryServer, type PressAnswer } from './inMemoryServer.ts';
import { type Listing, Marketplace, type Order, type OrderState } from './marketplace.ts';

const MINUTE = 60_000;

export type Account = {
  readonly platformAccountId: string;
  readonly platformCode: PlatformCode;
  readonly externalAccountId: string;
};

export type PcOfShop = {
  readonly deviceId: string;
  readonly becomeMainPc: () => Promise<void>;
  readonly lookWithin: (milliseconds: number) => void;
  isAsleep: boolean;
};

/** A seller's goods, the marketplaces that show them, and the server and PC between these. */
export class Shop {
  readonly time = new SimulatedTime();
  readonly clock = { now: () => new Date(this.time.now()) };
  readonly server = new InMemoryServer(this.clock.now);
  readonly random: SeededRandom;
  readonly marketplaces: readonly Marketplace[];
  /** They look for work by themselves, too. */
  readonly pcs: PcOfShop[] = [];
  readonly areAuctionsCrossListed: boolean;
  returnCount = 0;
  /** They wait for the seller to list them again. */
  readonly missedVariationIds = new Set<number>();
  /** Another product stands for their pieces. */
  readonly absorbedProductIds = new Set<number>();
  /** What was to be listed there is so no more: the seller was told. */
  readonly codesGivenUp = new Set<PlatformCode>();
  /** The first thing that went wrong. */
  broken: string | null = null;
  readonly #tell: ((line: string) => void) | undefined;
  readonly #begunAt = this.time.now();
  /** What truly lies there, by variation. */
  readonly #pieces = new Map<number, number>();
  readonly #piecesChangedAt = new Map<number, number>();
  readonly #troubles = new Set<() => void>();
  #calmSince = 0;
  #lastId = 0;

  constructor(
    random: SeededRandom,
    platformCodes: readonly PlatformCode[],
    tell?: (line: string) => void,
  ) {
    this.random = random;
    this.areAuctionsCrossListed = random.happens(0.3);
    this.#tell = tell;
    this.marketplaces = platformCodes.map((code) => new Marketplace(code, this.clock.now));
  }

  /** With which somebody is logged in. */
  get accountsInUse(): readonly Account[] {
    return platformAccountsOf(this.server.seller).accounts.flatMap(
      ({ externalAccountId, platformAccountId, platformCode, releaseCause }) =>
        releaseCause === null && externalAccountId !== null
          ? [{ platformAccountId: String(platformAccountId), platformCode, externalAccountId }]
          : [],
    );
  }

  marketplaceOf(platformCode: PlatformCode): Marketplace {
    const marketplace = this.marketplaces.find((one) => one.platformCode === platformCode);
    if (!marketplace) throw new Error(`Nothing is sold on ${platformCode}.`);
    return marketplace;
  }

  productWith(variationId: number): Product {
    const product = this.server.seller.products.find(({ variations }) =>
      variations.some((one) => one.variationId === variationId),
    );
    if (!product) throw new Error(`No product has the variation ${variationId}.`);
    return product;
  }

  soldVariationOf(externalItemId: string): number {
    const order = this.marketplaces
      .flatMap(({ orders }) => orders)
      .findLast(({ listing }) => listing.externalItemId === externalItemId);
    if (!order) throw new Error(`Nobody has bought ${externalItemId}.`);
    return order.variant.variationId;
  }

  /** What lies there, each once. */
  get products(): readonly Product[] {
    return this.server.seller.products.filter(
      ({ bundleComponents, productId }) =>
        bundleComponents === null && !this.absorbedProductIds.has(productId),
    );
  }

  pickProduct(): Product {
    return this.random.pick(this.products);
  }

  pickOrder(state: OrderState): Order | null {
    const orders = this.marketplaces
      .flatMap((one) => one.orders)
      .filter((one) => one.state === state && one.listing.parts.length === 0);
    return orders.length > 0 ? this.random.pick(orders) : null;
  }

  somePlatformCodes(): readonly PlatformCode[] {
    const codes = this.marketplaces.map(({ platformCode }) => platformCode);
    const some = codes.filter(() => this.random.happens(0.5));
    return some.length > 0 ? some : [this.random.pick(codes)];
  }

  piecesOf(variationId: number): number {
    return this.#pieces.get(variationId) ?? 0;
  }

  addPieces(variationId: number, count: number): void {
    this.#pieces.set(variationId, this.piecesOf(variationId) + count);
    this.#piecesChangedAt.set(variationId, this.time.now());
  }

  /** Whether Selvio could have learnt by now how many there are. */
  isKnownFor(milliseconds: number, variationId: number): boolean {
    if (this.#troubles.size > 0) return false;
    const changedAt = this.#piecesChangedAt.get(variationId) ?? 0;
    return this.time.now() - Math.max(changedAt, this.#calmSince) > milliseconds;
  }

  /** By a buyer. The sale no longer counts. */
  takeBack(variationId: number, count: number): void {
    this.addPieces(variationId, count);
    this.returnCount += 1;
  }

  /** What keeps Selvio from its work ends after a while, and in any case before the quiet begins. */
  troubleFor(minutes: number, end: () => void): void {
    const endOnce = () => {
      if (!this.#troubles.delete(endOnce)) return;
      end();
      this.#calmSince = this.time.now();
      for (const pc of this.pcs) pc.lookWithin(0);
    };
    this.#troubles.add(endOnce);
    this.time.runAfter(minutes * MINUTE, endOnce);
  }

  endTroubles(): void {
    for (const end of this.#troubles) end();
  }

  newId(): string {
    this.#lastId += 1;
    return `press ${this.#lastId}`;
  }

  press(apiPath: string, body: object = {}): PressAnswer {
    return this.server.press(apiPath, body);
  }

  /** Says yes when Selvio asks whether products are to be deleted on a marketplace. */
  pressSurely(apiPath: string, body: object = {}): PressAnswer {
    const askedFor = (count: unknown) =>
      this.press(apiPath, { ...body, confirmed_product_deleting_page_count: count });
    const { fields, ...answer } = askedFor(null);
    const { product_deleting_page_count: count } = fields;
    return count === undefined ? { ...answer, fields } : askedFor(count);
  }

  isLoggedInto(code: PlatformCode): boolean {
    return this.accountsInUse.some((one) => one.platformCode === code);
  }

  accountIdOn(code: PlatformCode): number {
    return Number(this.accountsInUse.find((one) => one.platformCode === code)?.platformAccountId);
  }

  isKnownToSelvio({ externalItemId }: Listing): boolean {
    return this.server.seller.products.some(({ listingSettings }) =>
      listingSettings.some(({ pages }) =>
        pages.some((page) => page.externalItemId === externalItemId),
      ),
    );
  }

  tell(what: string): void {
    const minutes = (this.time.now() - this.#begunAt) / MINUTE;
    this.#tell?.(`${minutes.toFixed(1).padStart(6)} min  ${what}`);
  }

  break(what: string): void {
    this.broken ??= what;
  }

  /** Of the simulation or the server itself. */
  fail(failure: unknown): void {
    this.break(failure instanceof Error ? (failure.stack ?? failure.message) : String(failure));
  }

  async pass(minutes: number): Promise<void> {
    let isOver = false;
    this.time.runAfter(minutes * MINUTE, () => {
      isOver = true;
    });
    while (!isOver && this.broken === null) {
      try {
        this.time.runNext();
      } catch (failure) {
        this.fail(failure);
      }
      await setImmediate(); // what the PC has begun goes on until it waits for the clock
    }
  }
}
