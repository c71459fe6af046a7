import { randomInt } from 'node:crypto';
import { DEMO_ACCOUNT, MARKETPLACE_OWNERS, type MarketplaceOwner } from './demoAccount.ts';

export enum ListingState {
  OPEN = 'OPEN',
  /** Taken off by the seller, who can resume it. */
  STOPPED = 'STOPPED',
  SOLD = 'SOLD',
  /** Gone for good. */
  ENDED = 'ENDED',
}

export enum TradeProgress {
  IN_PROGRESS = 'IN_PROGRESS',
  COMPLETED = 'COMPLETED',
  CANCELLED = 'CANCELLED',
}

export type VariantOnMarketplace = {
  readonly externalVariantId: string;
  readonly name: string | null;
  /** Yen. */
  readonly price: number;
  readonly quantity: number;
};

export type CommentOnMarketplace = {
  readonly externalCommentId: string;
  readonly body: string;
  readonly isWrittenBySeller: boolean;
  readonly writerName: string;
  readonly postedAt: Date;
};

/** One form for all marketplaces; only `content` is the marketplace's own. */
export type ListingOnMarketplace = {
  readonly externalItemId: string;
  /** The id in the page's address, where that is another one. */
  readonly urlId: string | null;
  readonly title: string;
  /** One where the marketplace has no variations. */
  readonly variants: readonly VariantOnMarketplace[];
  readonly state: ListingState;
  readonly listedAt: Date;
  readonly updatedAt: Date;
  readonly endedAt: Date | null;
  readonly comments: readonly CommentOnMarketplace[];
  readonly content: Readonly<Record<string, unknown>>;
  /** What the marketplace tells a second submission of the same listing by. */
  readonly submissionToken: string | null;
};

export type MessageOnMarketplace = {
  readonly externalMessageId: string;
  readonly body: string;
  readonly isSentBySeller: boolean;
  readonly sentAt: Date;
};

export type TradeOnMarketplace = {
  readonly externalSaleId: string;
  readonly externalItemId: string;
  readonly externalVariantId: string;
  readonly quantity: number;
  readonly soldPrice: number;
  readonly progress: TradeProgress;
  readonly orderedAt: Date;
  readonly updatedAt: Date;
  readonly buyerName: string;
  readonly messages: readonly MessageOnMarketplace[];
};

export type SettlementOnMarketplace = {
  readonly externalSettlementId: string;
  readonly externalSaleId: string;
  readonly settledAt: Date;
  readonly gross: number;
  readonly fee: number;
  readonly shipping: number;
};

export type SellerRecords = {
  /** Latest first. */
  readonly listings: readonly ListingOnMarketplace[];
  readonly trades: readonly TradeOnMarketplace[];
  readonly settlements: readonly SettlementOnMarketplace[];
};

const NO_RECORDS: SellerRecords = { listings: [], trades: [], settlements: [] };

/**
 * What one marketplace knows of the seller who has logged in there last. Rules and deeds replace the
 * records as a whole.
 */
export class SellerAccount {
  readonly #onChange: () => void;
  #owner: MarketplaceOwner = DEMO_ACCOUNT;
  readonly #recordsByAccountId = new Map<string, SellerRecords>();

  constructor(onChange: () => void) {
    this.#onChange = onChange;
  }

  get accountId(): string {
    return this.#owner.accountId;
  }

  get displayName(): string {
    return this.#owner.displayName;
  }

  get records(): SellerRecords {
    return this.#recordsByAccountId.get(this.accountId) ?? NO_RECORDS;
  }

  set records(records: SellerRecords) {
    this.#recordsByAccountId.set(this.accountId, records);
    this.#onChange();
  }

  /** The records of all sellers, for the next run. */
  get recordsByAccountId(): ReadonlyMap<string, SellerRecords> {
    return this.#recordsByAccountId;
  }

  /** The others' records stay until they come back. */
  turnTo(owner: MarketplaceOwner): void {
    this.#owner = owner;
    this.#onChange();
  }

  /** As an earlier run left it. */
  restore(accountId: string, recordsByAccountId: Readonly<Record<string, SellerRecords>>): void {
    for (const [id, records] of Object.entries(recordsByAccountId)) {
      this.#recordsByAccountId.set(id, records);
    }
    this.turnTo(MARKETPLACE_OWNERS.find((one) => one.accountId === accountId) ?? DEMO_ACCOUNT);
  }

  listingOf(externalItemIdOrUrlId: string): ListingOnMarketplace | undefined {
    return this.records.listings.find(
      ({ externalItemId, urlId }) =>
        externalItemId === externalItemIdOrUrlId || urlId === externalItemIdOrUrlId,
    );
  }

  addListing(listing: ListingOnMarketplace): void {
    this.records = { ...this.records, listings: [listing, ...this.records.listings] };
  }

  changeListing(externalItemId: string, change: Partial<ListingOnMarketplace>): void {
    const listings = this.records.listings.map((listing) =>
      listing.externalItemId === externalItemId ? { ...listing, ...change } : listing,
    );
    this.records = { ...this.records, listings };
  }

  addTrade(trade: TradeOnMarketplace): void {
    this.records = { ...this.records, trades: [trade, ...this.records.trades] };
  }

  changeTrade(externalSaleId: string, change: Partial<TradeOnMarketplace>): void {
    const trades = this.records.trades.map((trade) =>
      trade.externalSaleId === externalSaleId ? { ...trade, ...change } : trade,
    );
    this.records = { ...this.records, trades };
  }
}

/** Ids that look like a marketplace's own. */
export function newDigits(length: number): string {
  return `${randomInt(1, 10)}${Array.from({ length: length - 1 }, () => randomInt(10)).join('')}`;
}
