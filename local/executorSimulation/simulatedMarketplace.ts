import type { SettlementPeriod } from '#executor/jobs/adapterPorts/settlementPorts.ts';
import { LISTING_CREATION_HOLD_MILLISECONDS_AFTER_LISTING_LIMITS } from '#executor/jobs/listingTasks/accountListingLimit.ts';
import { TaskKind } from '#executor/jobs/shared/taskSendingJobs.ts';
import { japanDayOf } from '#shared/japanDay.ts';
import {
  type ListingShown,
  ListingState,
  type MarketplaceAnswer,
  type MarketplaceRequest,
  MarketplaceRequestKind,
  type MessageShown,
  type SaleInList,
  type SellingRequest,
  type SettlementShown,
} from './executorPorts.ts';
import type { Invariants } from './invariants.ts';
import { firstAccountIdOf, hasPagesWithStock, PLATFORM_ACCOUNTS } from './platformAccounts.ts';
import type { SeededRandom } from './seededRandom.ts';
import type { SimulatedTime } from './simulatedTime.ts';

type Listing = ListingShown & {
  readonly listingTaskId: string;
  readonly platformAccountId: string | null;
  readonly createdAt: number;
  /** Lists show it from then on. Its own page is there at once. */
  readonly isListedFrom: number;
};

type Message = MessageShown & { readonly isShownFrom: number };

const LIST_DELAY_MILLISECONDS = 8 * 60_000;
const REPEATED_TASK_REFUSED_MILLISECONDS = 30 * 60_000;
const PAYMENT_DELAY_MILLISECONDS = 10 * 60_000;
const SALES_LIST_PAGE_SIZE = 1;
const LISTING_LIMIT_REACHED = 403;
const [SHORTEST_LISTING_HOLD = 0] = LISTING_CREATION_HOLD_MILLISECONDS_AFTER_LISTING_LIMITS;

export class SimulatedMarketplace {
  readonly platformCode: string;
  readonly #time: SimulatedTime;
  readonly #random: SeededRandom;
  readonly #invariants: Invariants;
  readonly #listings = new Map<string, Listing>();
  readonly #messages: Message[] = [];
  readonly #requestsInFlight = new Map<string, number>();
  readonly #listingLimitToldTo = new Map<string, { accountId: string | null; toldAt: number }>();
  readonly #accountIdMeantBy: (request: SellingRequest) => string | undefined;
  readonly #accountIdByDeviceId = new Map<string, string | null>();
  #photoCount = 0;
  isLoggedOut = false;
  isLimitingRate = false;
  /** The account has listed as much as it may. */
  isLimitingListings = false;
  /** Nobody gets anything done. */
  isClosed = false;
  /** Requests fail, though what they asked for may be done. */
  isBreakingDown = false;
  /** An old shop has many months of them. */
  settlementPageCount = 1;
  /** Of one request only. */
  nextRefusal: {
    readonly kind: MarketplaceRequestKind;
    readonly httpStatus: number;
    readonly onRefused: () => void;
  } | null = null;

  constructor(
    platformCode: string,
    world: {
      readonly time: SimulatedTime;
      readonly random: SeededRandom;
      readonly invariants: Invariants;
      readonly accountIdMeantBy: (request: SellingRequest) => string | undefined;
    },
  ) {
    this.platformCode = platformCode;
    this.#time = world.time;
    this.#random = world.random;
    this.#invariants = world.invariants;
    this.#accountIdMeantBy = world.accountIdMeantBy;
  }

  get listings(): readonly Listing[] {
    return [...this.#listings.values()];
  }

  listingOf(externalItemId: string): Listing | undefined {
    return this.#listings.get(externalItemId);
  }

  /** Null for one that Selvio doesn't know. */
  logIn(deviceId: string, platformAccountId: string | null): void {
    this.#accountIdByDeviceId.set(deviceId, platformAccountId);
  }

  loggedInAccountIdOn(deviceId: string): string | null {
    const accountId = this.#accountIdByDeviceId.get(deviceId);
    return accountId === undefined ? firstAccountIdOf(this.platformCode) : accountId;
  }

  hasMessage(text: string): boolean {
    return this.#messages.some((message) => message.text === text);
  }

  /** Each sale is shown a while later, and then paid. */
  settlementsAt(
    moment: number,
    period: SettlementPeriod,
    platformAccountId: string | null,
  ): readonly SettlementShown[] {
    return this.#salesOf(platformAccountId).flatMap(({ cancelledAt, saleId, soldAt }) => {
      if (soldAt + LIST_DELAY_MILLISECONDS > moment || cancelledAt !== null) return [];
      const soldOn = japanDayOf(new Date(soldAt));
      const isPaid = soldAt + PAYMENT_DELAY_MILLISECONDS <= moment;
      return soldOn >= period.periodFrom && soldOn <= period.periodTo
        ? [{ settlementId: `payment of ${saleId}`, soldOn, isPaid }]
        : [];
    });
  }

  /** Gives the id of the sale. */
  sell(externalItemId: string, externalVariantId: string, quantity = 1): string {
    const { sales = [], variants = [] } = this.listingOf(externalItemId) ?? {};
    const saleId = `sale ${sales.length + 1} of ${externalItemId}`;
    const soldAt = this.#time.now();
    const sale = { saleId, externalVariantId, quantity, soldAt, cancelledAt: null };
    this.#change(externalItemId, {
      sales: [...sales, sale],
      variants: variants.map((one) =>
        one.externalVariantId === externalVariantId
          ? { ...one, quantity: one.quantity - quantity }
          : one,
      ),
      ...(!hasPagesWithStock(this.platformCode) && { state: ListingState.SOLD }),
    });
    return saleId;
  }

  /** The buyer's order has come to nothing, and the page sells its piece again. */
  putBackOnSale(externalItemId: string): void {
    const { sales = [], variants = [] } = this.listingOf(externalItemId) ?? {};
    this.cancelSale(externalItemId, sales.at(-1)?.saleId ?? '');
    this.#change(externalItemId, {
      state: ListingState.OPEN,
      variants: variants.map((one) => ({ ...one, quantity: 1 })),
      isListedFrom: this.#time.now() + this.#listDelay(),
    });
  }

  /** What was on the page doesn't come back by itself. */
  cancelSale(externalItemId: string, saleId: string): void {
    const { sales = [], state } = this.listingOf(externalItemId) ?? {};
    if (!sales.some((one) => one.saleId === saleId && one.cancelledAt === null)) return;
    this.#change(externalItemId, {
      sales: sales.map((one) =>
        one.saleId === saleId ? { ...one, cancelledAt: this.#time.now() } : one,
      ),
      ...(state === ListingState.SOLD && { state: ListingState.ENDED }),
    });
  }

  /** A request lasts as long as the PC waits: one that it gave up on is over. */
  beginRequest(deviceId: string, { kind }: MarketplaceRequest): void {
    const inFlight = (this.#requestsInFlight.get(deviceId) ?? 0) + 1;
    this.#requestsInFlight.set(deviceId, inFlight);
    this.#invariants.hold(
      inFlight <= 1,
      () => `${deviceId} asks ${this.platformCode} twice at once`,
    );
    const told = this.#listingLimitToldTo.get(deviceId);
    this.#invariants.hold(
      kind !== MarketplaceRequestKind.CREATE_LISTING ||
        told?.accountId !== this.loggedInAccountIdOn(deviceId) ||
        this.#time.now() - told.toldAt >= SHORTEST_LISTING_HOLD,
      () => `${deviceId} lists on ${this.platformCode}, which has told it to stop`,
    );
  }

  endRequest(deviceId: string, answer: MarketplaceAnswer | null): void {
    this.#requestsInFlight.set(deviceId, (this.#requestsInFlight.get(deviceId) ?? 0) - 1);
    if (answer?.httpStatus === LISTING_LIMIT_REACHED) {
      const accountId = this.loggedInAccountIdOn(deviceId);
      this.#listingLimitToldTo.set(deviceId, { accountId, toldAt: this.#time.now() });
    }
  }

  /** For a PC that starts anew: no earlier request is under way, and it remembers no listing limit. */
  forgetRequestsOf(deviceId: string): void {
    this.#requestsInFlight.delete(deviceId);
    this.forgetListingLimitOf(deviceId);
  }

  forgetListingLimitOf(deviceId: string): void {
    this.#listingLimitToldTo.delete(deviceId);
  }

  answer(request: MarketplaceRequest, accountId: string | null): MarketplaceAnswer {
    if (this.isClosed) return { httpStatus: 503, listings: [] };
    if (this.isLimitingRate) return { httpStatus: 429, listings: [] };
    if (this.isLoggedOut) return { httpStatus: 401, listings: [] };
    if (this.nextRefusal?.kind === request.kind) {
      const { httpStatus, onRefused } = this.nextRefusal;
      this.nextRefusal = null;
      onRefused();
      return { httpStatus, listings: [] };
    }
    if (!this.isBreakingDown) return this.#do(request, accountId);
    if (this.#random.happens(0.5)) this.#do(request, accountId);
    return { httpStatus: 503, listings: [] };
  }

  #do(request: MarketplaceRequest, accountId: string | null): MarketplaceAnswer {
    switch (request.kind) {
      case MarketplaceRequestKind.CHECK_LOGIN: {
        const account = PLATFORM_ACCOUNTS.find((one) => one.platformAccountId === accountId);
        const externalAccountId = account?.externalAccountId ?? `another on ${this.platformCode}`;
        return { httpStatus: 200, listings: [], externalAccountId };
      }
      case MarketplaceRequestKind.INFER_CATEGORY:
        return { httpStatus: 200, listings: [] };
      case MarketplaceRequestKind.UPLOAD_IMAGE:
        this.#photoCount += 1;
        return { httpStatus: 200, listings: [], uploadedPhotoId: `photo ${this.#photoCount}` };
      case MarketplaceRequestKind.CREATE_LISTING:
        this.#checkAccount(request, accountId);
        return this.#create(request, accountId);
      case MarketplaceRequestKind.READ_OWN_LISTINGS: {
        const listings = this.listings.filter(
          ({ isListedFrom, platformAccountId, state }) =>
            platformAccountId === accountId &&
            state === ListingState.OPEN &&
            isListedFrom <= this.#time.now(),
        );
        return { httpStatus: 200, listings };
      }
      case MarketplaceRequestKind.READ_SALES_LIST:
        return this.#showSales(request.afterCount, accountId);
      case MarketplaceRequestKind.SEND_MESSAGE:
        this.#checkAccount(request, accountId);
        return this.#takeMessage(request);
      case MarketplaceRequestKind.READ_MESSAGES: {
        const messages = this.#messages.filter((one) => one.isShownFrom <= this.#time.now());
        return { httpStatus: 200, listings: [], messages };
      }
      case MarketplaceRequestKind.READ_SETTLEMENTS: {
        const { pageNumber, period } = request;
        const hasMoreSettlements = pageNumber < this.settlementPageCount;
        // All settlements stand on the last page.
        const settlements = hasMoreSettlements
          ? []
          : this.settlementsAt(this.#time.now(), period, accountId);
        return { httpStatus: 200, listings: [], settlements, hasMoreSettlements };
      }
      case MarketplaceRequestKind.READ_PAGE:
        break;
      case MarketplaceRequestKind.END_PAGE:
        if (!this.#isOwn(request, accountId)) return { httpStatus: 404, listings: [] };
        this.#endPage(request.externalItemId);
        break;
      case MarketplaceRequestKind.CHANGE_PAGE:
        if (!this.#isOwn(request, accountId)) return { httpStatus: 404, listings: [] };
        if (!this.#changeOpenPage(request)) return { httpStatus: 412, listings: [] };
    }
    const listing = this.listingOf(request.externalItemId);
    return { httpStatus: 200, listings: listing ? [listing] : [] };
  }

  #checkAccount(request: SellingRequest, accountId: string | null): void {
    this.#invariants.hold(
      this.#accountIdMeantBy(request) === accountId,
      () => `${request.kind} from another account on ${this.platformCode}`,
    );
  }

  #isOwn({ externalItemId }: { readonly externalItemId: string }, accountId: string | null) {
    return this.listingOf(externalItemId)?.platformAccountId === accountId;
  }

  #create(
    {
      listingTaskId,
      photoIds,
      price,
      title,
      variants,
    }: Extract<MarketplaceRequest, { readonly title: string }>,
    platformAccountId: string | null,
  ): MarketplaceAnswer {
    const now = this.#time.now();
    const earlier = this.listings.find((listing) => listing.listingTaskId === listingTaskId);
    const isRepeated =
      earlier !== undefined && now - earlier.createdAt < REPEATED_TASK_REFUSED_MILLISECONDS;
    if (isRepeated && this.platformCode === 'MERCARI') return { httpStatus: 409, listings: [] };
    if (this.isLimitingListings) return { httpStatus: LISTING_LIMIT_REACHED, listings: [] };
    this.#invariants.hold(
      !earlier,
      () => `listing task ${listingTaskId} has two listings on ${this.platformCode}`,
    );

    const externalItemId = `${this.platformCode}-${this.#listings.size + 1}`;
    const listing: Listing = {
      externalItemId,
      title,
      price,
      state: ListingState.OPEN,
      variants: variants.map((one, index) => ({
        ...one,
        externalVariantId: `${externalItemId}/${index + 1}`,
      })),
      sales: [],
      changeCount: 0,
      photoIds,
      listingTaskId,
      platformAccountId,
      createdAt: now,
      listedAt: Math.floor(now / 1000) * 1000,
      isListedFrom: now + this.#listDelay(),
    };
    this.#listings.set(externalItemId, listing);
    return { httpStatus: 200, listings: [listing] };
  }

  #endPage(externalItemId: string): void {
    const listing = this.listingOf(externalItemId);
    if (listing?.state !== ListingState.OPEN) return;
    const variants = listing.variants.map((one) => ({ ...one, quantity: 0 }));
    this.#change(externalItemId, { state: ListingState.ENDED, variants });
  }

  /**
   * False for a change that was planned with an older page. An ended page with stock sells again when it gets
   * pieces.
   */
  #changeOpenPage({
    changeCount,
    externalItemId,
    price,
    quantities,
  }: Extract<MarketplaceRequest, { readonly changeCount: unknown }>): boolean {
    const listing = this.listingOf(externalItemId);
    const isPlannedBefore = changeCount !== null && changeCount !== listing?.changeCount;
    const isThere =
      listing?.state === ListingState.OPEN ||
      (listing?.state === ListingState.ENDED && hasPagesWithStock(this.platformCode));
    if (!isThere || isPlannedBefore) return false;
    this.#change(externalItemId, {
      state: ListingState.OPEN,
      price: price ?? listing.price,
      variants: listing.variants.map((one) => ({
        ...one,
        ...quantities.find(({ externalVariantId }) => externalVariantId === one.externalVariantId),
      })),
    });
    return true;
  }

  #takeMessage({
    taskKind,
    text,
  }: Extract<MarketplaceRequest, { readonly text: string }>): MarketplaceAnswer {
    const isRepeated = this.hasMessage(text);
    // An accept carries the same token each time, so the marketplace refuses the second one.
    if (isRepeated && taskKind === TaskKind.BUNDLE_ACCEPT_TASK) {
      return { httpStatus: 409, listings: [] };
    }
    this.#invariants.hold(!isRepeated, () => `${text} is sent twice to ${this.platformCode}`);
    const sentAt = this.#time.now();
    const delay = taskKind === TaskKind.COMMENT_TASK ? this.#listDelay() : 0;
    this.#messages.push({ text, sentAt, isShownFrom: sentAt + delay });
    return { httpStatus: 200, listings: [] };
  }

  #salesOf(accountId: string | null): readonly SaleInList[] {
    return this.listings
      .filter(({ platformAccountId }) => platformAccountId === accountId)
      .flatMap(({ externalItemId, listedAt, price, sales, title }) =>
        sales.map((sale) => ({ ...sale, externalItemId, listedAt, price, title })),
      );
  }

  #showSales(afterCount: number, accountId: string | null): MarketplaceAnswer {
    const changedAt = ({ cancelledAt, soldAt }: SaleInList): number => cancelledAt ?? soldAt;
    const sales = this.#salesOf(accountId).toSorted(
      (one, other) => changedAt(other) - changedAt(one),
    );
    const nextAfterCount = afterCount + SALES_LIST_PAGE_SIZE;
    const salesList = {
      sales: sales.slice(afterCount, nextAfterCount),
      nextAfterCount: nextAfterCount < sales.length ? nextAfterCount : null,
    };
    return { httpStatus: 200, listings: [], salesList };
  }

  #listDelay(): number {
    return this.#random.happens(0.5) ? 0 : this.#random.between(0, LIST_DELAY_MILLISECONDS);
  }

  #change(externalItemId: string, change: Partial<Listing>): void {
    const listing = this.#listings.get(externalItemId);
    if (!listing) return;
    const changeCount = listing.changeCount + 1;
    this.#listings.set(externalItemId, { ...listing, ...change, changeCount });
  }
}
