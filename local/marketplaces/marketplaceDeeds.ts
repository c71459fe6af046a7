import {
  ListingState,
  newDigits,
  type SellerAccount,
  type TradeOnMarketplace,
  TradeProgress,
} from './marketplaceRecords.ts';

/** What others do on a marketplace. Each deed works on all of them. */
type Moment = { readonly account: SellerAccount; readonly now: Date };

/** Buys one piece; what has no piece left is sold out. */
export function buyListing(
  { account, now }: Moment,
  externalItemId: string,
  { externalVariantId, quantity = 1 }: { externalVariantId?: string; quantity?: number } = {},
): TradeOnMarketplace {
  const listing = account.listingOf(externalItemId);
  const variant = listing?.variants.find(
    (one) => externalVariantId === undefined || one.externalVariantId === externalVariantId,
  );
  if (!listing || !variant) throw new Error(`no listing ${externalItemId} to buy`);
  if (listing.state !== ListingState.OPEN || variant.quantity < quantity) {
    throw new Error(`${externalItemId} is not on sale: ${listing.state}`);
  }
  const variants = listing.variants.map((one) =>
    one === variant ? { ...one, quantity: one.quantity - quantity } : one,
  );
  const isSoldOut = variants.every((one) => one.quantity === 0);
  account.changeListing(listing.externalItemId, {
    variants,
    updatedAt: now,
    ...(isSoldOut && { state: ListingState.SOLD, endedAt: now }),
  });
  const trade: TradeOnMarketplace = {
    externalSaleId: newDigits(10),
    externalItemId: listing.externalItemId,
    externalVariantId: variant.externalVariantId,
    quantity,
    soldPrice: variant.price * quantity,
    progress: TradeProgress.IN_PROGRESS,
    orderedAt: now,
    updatedAt: now,
    buyerName: 'はなこ',
    messages: [],
  };
  account.addTrade(trade);
  return trade;
}

/** Under the listing, where everybody reads it. */
export function askQuestion({ account, now }: Moment, externalItemId: string, body: string): void {
  const listing = account.listingOf(externalItemId);
  if (!listing) throw new Error(`no listing ${externalItemId} to ask about`);
  const comment = {
    externalCommentId: newDigits(9),
    body,
    isWrittenBySeller: false,
    writerName: 'たろう',
    postedAt: now,
  };
  account.changeListing(listing.externalItemId, { comments: [...listing.comments, comment] });
}

/** From the buyer of a trade. */
export function writeTradeMessage(
  { account, now }: Moment,
  externalSaleId: string,
  body: string,
): void {
  const { messages } = tradeOf(account, externalSaleId);
  const message = {
    externalMessageId: newDigits(9),
    body,
    isSentBySeller: false,
    sentAt: now,
  };
  account.changeTrade(externalSaleId, { messages: [...messages, message], updatedAt: now });
}

export function cancelTrade({ account, now }: Moment, externalSaleId: string): void {
  tradeOf(account, externalSaleId);
  account.changeTrade(externalSaleId, { progress: TradeProgress.CANCELLED, updatedAt: now });
}

/** The buyer has received the goods, and the marketplace pays the seller out. */
export function completeTrade({ account, now }: Moment, externalSaleId: string): void {
  const { soldPrice } = tradeOf(account, externalSaleId);
  account.changeTrade(externalSaleId, { progress: TradeProgress.COMPLETED, updatedAt: now });
  const settlement = {
    externalSettlementId: newDigits(10),
    externalSaleId,
    settledAt: now,
    gross: soldPrice,
    fee: Math.floor(soldPrice / 10),
    shipping: 210,
  };
  const { records } = account;
  account.records = { ...records, settlements: [settlement, ...records.settlements] };
}

function tradeOf({ records }: SellerAccount, externalSaleId: string): TradeOnMarketplace {
  const trade = records.trades.find((one) => one.externalSaleId === externalSaleId);
  if (!trade) throw new Error(`no trade ${externalSaleId}`);
  return trade;
}
