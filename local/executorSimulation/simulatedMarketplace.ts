import type { SettlementPeriod } from '#executor/jobs/adapterPorts/settlementPorts.ts';
import { TaskKind } from '#executor/jobs/shared/taskSendingJobs.ts';
import { japanDayOf } from '#shared/japanDay.ts';
import {
  type ListingShown,
  ListingState,
  type MarketplaceAnswer,
  type MarketplaceRequest,
  MarketplaceRequestKind,
  type MessageShown,
  type SettlementShown,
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

type Message = MessageShown & { readonly isShownFrom: number };

const LIST_DELAY_MILLISECONDS = 8 * 60_000;
const REPEATED_TASK_REFUSED_MILLISECONDS = 30 * 60_000;
const PAYMENT_DELAY_MILLISECONDS = 10 * 60_000;

export class SimulatedMarketplace {
  readonly platformCode: string;
  readonly #time: SimulatedTime;
  readonly #random: SeededRandom;
  readonly #invariants: Invariants;
  readonly #listings = new Map<string, Listing>();
  readonly #messages: Message[] = [];
  readonly #requestsInFlight = new Map<string, number>();
  isLoggedOut = false;
  isLimitingRate = false;
  /** It may have done what it was asked for. */
  isBreakingDown = false;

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

  hasMessage(text: string): boolean {
    return this.#messages.some((message) => message.text === text);
  }

  /** Each sale is paid a while later. */
  settlementsAt(moment: number, period: SettlementPeriod): readonly SettlementShown[] {
    return this.listings.flatMap(({ externalItemId, soldAt }) => {
      if (soldAt === null || soldAt > moment) return [];
      const soldOn = japanDayOf(new Date(soldAt));
      const isPaid = soldAt + PAYMENT_DELAY_MILLISECONDS <= moment;
      return soldOn >= period.periodFrom && soldOn <= period.periodTo
        ? [{ settlementId: `payment of ${externalItemId}`, soldOn, isPaid }]
        : [];
    });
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
    if (!this.isBreakingDown) return this.#do(request);
    if (this.#random.happens(0.5)) this.#do(request);
    return { httpStatus: 503, listings: [] };
  }

  #do(request: MarketplaceRequest): MarketplaceAnswer {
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
      case MarketplaceRequestKind.SEND_MESSAGE:
        return this.#takeMessage(request);
      case MarketplaceRequestKind.READ_MESSAGES: {
        const messages = this.#messages.filter((one) => one.isShownFrom <= this.#time.now());
        return { httpStatus: 200, listings: [], messages };
      }
      case MarketplaceRequestKind.READ_SETTLEMENTS: {
        const settlements = this.settlementsAt(this.#time.now(), request.period);
        return { httpStatus: 200, listings: [], settlements };
      }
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

    const listing: Listing = {
      externalItemId: `${this.platformCode}-${this.#listings.size + 1}`,
      title,
      price,
      state: ListingState.OPEN,
      listingTaskId,
      createdAt: now,
      listedAt: now,
      isListedFrom: now + this.#listDelay(),
      soldAt: null,
    };
    this.#listings.set(listing.externalItemId, listing);
    return { httpStatus: 200, listings: [listing] };
  }

  #takeMessage({
    taskKind,
    text,
  }: Extract<MarketplaceRequest, { readonly text: string }>): MarketplaceAnswer {
    const isRepeated = this.hasMessage(text);
    // Its token is the same each time.
    if (isRepeated && taskKind === TaskKind.BUNDLE_ACCEPT_TASK) {
      return { httpStatus: 409, listings: [] };
    }
    this.#invariants.hold(!isRepeated, () => `${text} is sent twice to ${this.platformCode}`);
    const sentAt = this.#time.now();
    const delay = taskKind === TaskKind.COMMENT_TASK ? this.#listDelay() : 0;
    this.#messages.push({ text, sentAt, isShownFrom: sentAt + delay });
    return { httpStatus: 200, listings: [] };
  }

  #listDelay(): number {
    return this.#random.happens(0.5) ? 0 : this.#random.between(0, LIST_DELAY_MILLISECONDS);
  }

  #show(isShown: (listing: Listing) => boolean): MarketplaceAnswer {
    return { httpStatus: 200, listings: this.listings.filter(isShown) };
  }

  #change(externalItemId: string, change: Partial<Listing>): void {
    const listing = this.#listings.get(externalItemId);
    if (listing) this.#listings.set(externalItemId, { ...listing, ...change });
  }
}
