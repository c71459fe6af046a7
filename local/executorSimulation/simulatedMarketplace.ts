import {
  type ListingShown,
  ListingState,
  type MarketplaceAnswer,
  type MarketplaceRequest,
  MarketplaceRequestKind,
} from './executorPorts.ts';
import type { Invariants } from './invariants.ts';
import type { SeededRandom } from './seededRandom.ts';
import type { SimulatedTime } from './simulatedTime.ts';

type Listing = ListingShown & {
  readonly listingTaskId: string;
  readonly createdAt: number;
  /** Lists show it from then on. Its own page is there at once. */
  readonly isListedFrom: number;
  readonly soldAt: number | null;
};

const LIST_DELAY_MILLISECONDS = 8 * 60_000;
const REPEATED_TASK_REFUSED_MILLISECONDS = 30 * 60_000;

export class SimulatedMarketplace {
  readonly platformCode: string;
  readonly #time: SimulatedTime;
  readonly #random: SeededRandom;
  readonly #invariants: Invariants;
  readonly #listings = new Map<string, Listing>();
  readonly #requestsInFlight = new Map<string, number>();
  isLoggedOut = false;
  isLimitingRate = false;

  constructor(
    platformCode: string,
    world: {
      readonly time: SimulatedTime;
      readonly random: SeededRandom;
      readonly invariants: Invariants;
    },
  ) {
    this.platformCode = platformCode;
    this.#time = world.time;
    this.#random = world.random;
    this.#invariants = world.invariants;
  }

  get listings(): readonly Listing[] {
    return [...this.#listings.values()];
  }

  listingOf(externalItemId: string): Listing | undefined {
    return this.#listings.get(externalItemId);
  }

  sell(externalItemId: string): void {
    this.#change(externalItemId, { state: ListingState.SOLD, soldAt: this.#time.now() });
  }

  /** Around a request, as the PC sees it: an answer that it gave up on is over. */
  countRequest(deviceId: string, change: 1 | -1): void {
    const inFlight = (this.#requestsInFlight.get(deviceId) ?? 0) + change;
    this.#requestsInFlight.set(deviceId, inFlight);
    this.#invariants.hold(
      inFlight <= 1,
      () => `${deviceId} asks ${this.platformCode} twice at once`,
    );
  }

  forgetRequestsOf(deviceId: string): void {
    this.#requestsInFlight.delete(deviceId);
  }

  answer(request: MarketplaceRequest): MarketplaceAnswer {
    if (this.isLimitingRate) return { httpStatus: 429, listings: [] };
    if (this.isLoggedOut) return { httpStatus: 401, listings: [] };
    switch (request.kind) {
      case MarketplaceRequestKind.CHECK_LOGIN:
      case MarketplaceRequestKind.UPLOAD_IMAGE:
        return { httpStatus: 200, listings: [] };
      case MarketplaceRequestKind.CREATE_LISTING:
        return this.#create(request);
      case MarketplaceRequestKind.READ_OWN_LISTINGS:
        return this.#show(
          ({ isListedFrom, state }) =>
            state === ListingState.OPEN && isListedFrom <= this.#time.now(),
        );
      case MarketplaceRequestKind.READ_SALES_LIST:
        return this.#show(({ state }) => state === ListingState.SOLD);
      case MarketplaceRequestKind.READ_PAGE:
        break;
      case MarketplaceRequestKind.END_PAGE:
        if (this.listingOf(request.externalItemId)?.state === ListingState.OPEN) {
          this.#change(request.externalItemId, { state: ListingState.ENDED });
        }
        break;
      case MarketplaceRequestKind.CHANGE_PRICE:
        this.#change(request.externalItemId, { price: request.price });
        break;
    }
    const listing = this.listingOf(request.externalItemId);
    return { httpStatus: 200, listings: listing ? [listing] : [] };
  }

  #create({
    listingTaskId,
    price,
    title,
  }: Extract<MarketplaceRequest, { readonly title: string }>): MarketplaceAnswer {
    const now = this.#time.now();
    const earlier = this.listings.find((listing) => listing.listingTaskId === listingTaskId);
    const isRepeated =
      earlier !== undefined && now - earlier.createdAt < REPEATED_TASK_REFUSED_MILLISECONDS;
    if (isRepeated && this.platformCode === 'MERCARI') return { httpStatus: 409, listings: [] };
    this.#invariants.hold(
      !earlier,
      () => `listing task ${listingTaskId} has two listings on ${this.platformCode}`,
    );

    const listDelay = this.#random.happens(0.5)
      ? 0
      : this.#random.between(0, LIST_DELAY_MILLISECONDS);
    const listing: Listing = {
      externalItemId: `${this.platformCode}-${this.#listings.size + 1}`,
      title,
      price,
      state: ListingState.OPEN,
      listingTaskId,
      createdAt: now,
      listedAt: now,
      isListedFrom: now + listDelay,
      soldAt: null,
    };
    this.#listings.set(listing.externalItemId, listing);
    return { httpStatus: 200, listings: [listing] };
  }

  #show(isShown: (listing: Listing) => boolean): MarketplaceAnswer {
    return { httpStatus: 200, listings: this.listings.filter(isShown) };
  }

  #change(externalItemId: string, change: Partial<Listing>): void {
    const listing = this.#listings.get(externalItemId);
    if (listing) this.#listings.set(externalItemId, { ...listing, ...change });
  }
}
