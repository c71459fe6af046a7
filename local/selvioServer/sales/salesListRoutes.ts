import { z } from 'zod';
import { finishImportOfSold } from '../imports/finishImport.ts';
import type { ListingPage } from '../listings/listing.ts';
import { findPageOfItem } from '../listings/listingLookup.ts';
import type { ListingSurroundings } from '../listings/listSwitches.ts';
import { isListOfDoneTrades } from '../masters/declarationRoutes.ts';
import { type Route, route } from '../route.ts';
import { skipped } from '../routeAnswer.ts';
import { platformAccountOf } from '../seller/platformAccounts.ts';
import type { SellerState } from '../sellerState.ts';
import {
  detectSale,
  findSaleIntake,
  forgetSaleIntake,
  soldVariationIdOf,
  tradeOf,
} from './saleIntakes.ts';
import {
  failureKind,
  listKind,
  type ReadProgress,
  readProgressesOf,
  readProgressRecord,
} from './salesListProgresses.ts';
import { forgetQuantity } from './sellFromPage.ts';
import { returnMissingPieces } from './soldPieces.ts';
import { takeTradeState } from './takeTradeState.ts';
import { tradeRecord } from './trade.ts';
import { tradesOfPage } from './tradeLookup.ts';

const stopReason = z.enum(['REACHED_BOUNDARY', 'IRREGULAR_PAGE_LIMIT', 'FIRST_PAGE_ONLY']);

const soldListing = z.strictObject({
  id_in_sales_list: z.string(),
  update_marker: z
    .strictObject({ timestamp: z.iso.datetime(), order_status: z.string().nullable() })
    .nullable(),
  external_sale_ids: z.array(z.string()),
  external_item_id: z.string(),
  external_variant_id: z.string(),
  quantity: z.int().min(1),
  sold_price: z.number().nullable(),
  trade_state: tradeRecord.shape.tradeState.unwrap(),
  url_id: z.string().nullable(),
  listed_at: z.iso.datetime().nullable(),
});

type SoldListing = z.infer<typeof soldListing>;

const listFields = { platform_account_id: z.int(), list_kind: listKind };

export const salesListRoutes: readonly Route[] = [
  route(
    'POST api/sales-list-read-progresses/accept-page/',
    {
      body: {
        ...listFields,
        read_started_at: z.iso.datetime().nullable(),
        next_page_position: z.string().nullable(),
        sold_listings: z.array(soldListing),
        empty_message_shown: z.boolean(),
      },
      answer: {
        should_stop_reading: z.boolean(),
        stop_reason: stopReason.nullable(),
        read_started_at: z.iso.datetime().nullable(),
      },
    },
    ({ body, ...surroundings }) => {
      const { now, seller } = surroundings;
      const progress = progressOf(seller, body);
      if (body.read_started_at === null) progress.readStartedAt = now.toISOString();
      else if (body.read_started_at !== progress.readStartedAt) throw skipped();
      const readStartedAt = progress.readStartedAt ?? now.toISOString();
      const { finishedReadStartedAt, seenSales } = progress;
      let isAllKnown = body.sold_listings.length > 0;
      const ordersBySale = Map.groupBy(
        body.sold_listings,
        (sold) => `${sold.id_in_sales_list} ${sold.external_variant_id}`,
      );
      for (const [sale, orders] of ordersBySale) {
        const seen = seenSales[sale];
        const { earlierEndAt, isNews, sold, ...latest } = latestOrderOf(orders, seen);
        const isKnown = seen !== undefined && !isNews;
        // An order that was left out counts once Selvio knows its listing, and that it came after the import.
        if (isKnown && !seen.isLeftOut) seen.externalSaleId = latest.externalSaleId;
        else {
          const wasLeftOut = earlierEndAt === 0 && isLeftOut(seller, body, sale);
          if (earlierEndAt > 0) {
            endToldTrade(surroundings, progress, sold.external_item_id, earlierEndAt);
          }
          const isTaken = takeSoldListing(surroundings, progress, sold, {
            hasChanged: !isKnown,
            wasLeftOut,
          });
          seenSales[sale] = { ...latest, readStartedAt, isLeftOut: !isTaken };
        }
        // A reading that broke off may have left older sales unread behind those that it saw.
        isAllKnown &&=
          isKnown && finishedReadStartedAt !== null && seen.readStartedAt <= finishedReadStartedAt;
      }
      return {
        should_stop_reading: isAllKnown,
        stop_reason: isAllKnown ? ('REACHED_BOUNDARY' as const) : null,
        read_started_at: readStartedAt,
      };
    },
  ),

  route(
    'POST api/sales-list-read-progresses/finish-read/',
    {
      body: {
        ...listFields,
        read_started_at: z.iso.datetime(),
        stop_reason: stopReason.nullable(),
      },
    },
    ({ body, seller }) => {
      const progress = progressOf(seller, body);
      if (body.read_started_at !== progress.readStartedAt) throw skipped();
      progress.finishedReadStartedAt = progress.readStartedAt;
      progress.readStartedAt = null;
      progress.lastFailureKind = null;
      progress.failureCount = 0;
      return {};
    },
  ),

  route(
    'POST api/sales-list-read-progresses/register-failure/',
    {
      body: {
        ...listFields,
        failure_kind: failureKind,
        read_started_at: z.iso.datetime().nullable(),
      },
    },
    ({ body, now, seller }) => {
      const progress = progressOf(seller, body);
      const isOfOther =
        body.read_started_at !== null && body.read_started_at !== progress.readStartedAt;
      if (isOfOther) throw skipped();
      progress.readStartedAt = null;
      progress.lastFailureKind = body.failure_kind;
      progress.lastFailedAt = now.toISOString();
      progress.failureCount += 1;
      return {};
    },
  ),
];

/** Whether the order was left out before, also while it still stood in the list of open trades. */
function isLeftOut(
  seller: SellerState,
  { list_kind, platform_account_id }: z.infer<z.ZodObject<typeof listFields>>,
  sale: string,
): boolean {
  return readProgressesOf(seller).progresses.some(
    (one) =>
      one.platformAccountId === platform_account_id &&
      (one.listKind === 'ACTIVE' || one.listKind === list_kind) &&
      one.seenSales[sale]?.isLeftOut,
  );
}

/** Orders whose pieces were gone before the listing was imported, also those that the seller has put aside. */
export function ordersBeforeImportOf(
  seller: SellerState,
  platformAccountId: number,
  { listedVariations, quantityReadAt }: ListingPage,
) {
  const ordersBefore = readProgressesOf(seller)
    .progresses.filter((one) => one.platformAccountId === platformAccountId)
    .flatMap(({ seenSales }) => Object.entries(seenSales))
    .filter(([, { changedAt }]) => changedAt < Date.parse(quantityReadAt ?? ''));
  return listedVariations.flatMap(({ externalVariantId, piecesForEarlierOrders }) =>
    ordersBefore
      .filter(([sale]) => sale.endsWith(` ${externalVariantId}`))
      // An order that was left out may still take a piece that the listing came with.
      .filter(([, { isLeftOut }]) => !isLeftOut || !piecesForEarlierOrders)
      .map(([, { externalSaleId }]) => ({ externalSaleId, externalVariantId })),
  );
}

function progressOf(
  seller: SellerState,
  { list_kind, platform_account_id }: z.infer<z.ZodObject<typeof listFields>>,
): ReadProgress {
  platformAccountOf(seller, platform_account_id);
  const { progresses } = readProgressesOf(seller);
  const find = () =>
    progresses.find(
      (one) => one.platformAccountId === platform_account_id && one.listKind === list_kind,
    );
  if (!find()) {
    const added = { platformAccountId: platform_account_id, listKind: list_kind };
    progresses.push(readProgressRecord.parse(added));
  }
  const progress = find();
  if (!progress) throw new Error('The progress was not kept.');
  return progress;
}

function changeTimeOf({ update_marker }: SoldListing): number {
  return update_marker ? Date.parse(update_marker.timestamp) : 0;
}

/** Some lists name the item only, and go on telling of its cancelled orders beside the next one. */
function latestOrderOf(
  orders: readonly SoldListing[],
  seen: ReadProgress['seenSales'][string] | undefined,
) {
  const sold = orders.reduce((one, other) => (isLater(other, one) ? other : one));
  const shown = JSON.stringify([sold.update_marker, sold.trade_state, sold.quantity]);
  // An auction may go to its next bidder. One without a winner names no order.
  const [externalSaleId = seen?.externalSaleId ?? null] = sold.external_sale_ids;
  const isNextOrder = (seen?.externalSaleId ?? externalSaleId) !== externalSaleId;
  const changedAt = changeTimeOf(sold);
  const isOfEarlierOrder = changedAt > 0 && changedAt < (seen?.changedAt ?? 0);
  const endsSinceSeen = orders
    .filter((one) => one !== sold && one.trade_state === 'CANCELLED')
    .map(changeTimeOf)
    .filter((endedAt) => endedAt > (seen?.changedAt ?? 0));
  return {
    sold,
    shown,
    externalSaleId,
    changedAt,
    isNews: !isOfEarlierOrder && (isNextOrder || seen?.shown !== shown),
    /** When the order before this one had surely ended. 0 where the list tells of none. */
    earlierEndAt: isNextOrder ? Number.POSITIVE_INFINITY : Math.max(0, ...endsSinceSeen),
  };
}

/** Nobody buys an item before its last order was cancelled. */
function isLater(one: SoldListing, other: SoldListing): boolean {
  const difference = changeTimeOf(one) - changeTimeOf(other);
  return difference > 0 || (difference === 0 && other.trade_state === 'CANCELLED');
}

/** Ends a trade whose cancellation the seller told before the list did: the next order is another sale. */
function endToldTrade(
  surroundings: ListingSurroundings,
  { platformAccountId }: ReadProgress,
  externalItemId: string,
  lastEndAt: number,
): void {
  const { seller } = surroundings;
  const place = findPageOfItem(seller, platformAccountId, externalItemId);
  const told =
    place && tradesOfPage(seller, place.page).findLast(({ trade }) => trade.cancellation);
  if (told && lastEndAt > Date.parse(told.trade.soldAt)) {
    takeTradeState(surroundings, told, 'CANCELLED');
  }
}

/**
 * A new sale counts, and the trade of a known one may have come to its end. False for one from before Selvio
 * knew the marketplace: a shop's listing came with the pieces that such orders had left. Lists go on telling
 * of them as they are shipped.
 */
function takeSoldListing(
  surroundings: ListingSurroundings,
  { finishedReadStartedAt, listKind: kind, platformAccountId }: ReadProgress,
  sold: SoldListing,
  { hasChanged, wasLeftOut }: { readonly hasChanged: boolean; readonly wasLeftOut: boolean },
): boolean {
  const { now, seller } = surroundings;
  // The list tells the price of one piece.
  const soldPrice = sold.sold_price && Math.round(sold.sold_price * sold.quantity);
  const externalSaleId = sold.external_sale_ids[0] ?? null;
  const { platformCode } = platformAccountOf(seller, platformAccountId);
  const isDone = sold.trade_state === 'IN_PROGRESS' && isListOfDoneTrades(platformCode, kind);
  const tradeState = isDone ? 'COMPLETED' : sold.trade_state;
  const sale = {
    platformAccountId,
    externalItemId: sold.external_item_id,
    externalSaleId,
    externalVariantId: sold.external_variant_id,
  };
  const place = findPageOfItem(seller, platformAccountId, sold.external_item_id);
  const known = place && tradeOf(seller, place, sale);
  if (known) {
    const { trade } = known;
    // An auction may have gone to its next bidder.
    trade.externalSaleId = externalSaleId ?? trade.externalSaleId;
    // Whoever saw only the page took the price on it, and a buyer may have paid another one.
    trade.soldPrice = soldPrice ?? trade.soldPrice;
    takeTradeState(surroundings, known, tradeState);
    return true;
  }
  // The list tells state and price only once, and the seller may answer much later.
  const intake = findSaleIntake(seller, sale);
  if (intake) Object.assign(intake, { tradeState, soldPrice: soldPrice ?? intake.soldPrice });
  const variationId = place && soldVariationIdOf(place, sale.externalVariantId);
  if (tradeState === 'CANCELLED' || tradeState === 'EXPIRED') {
    // Nobody has counted the cancelled order, but the marketplace may lack its pieces since.
    if (variationId) forgetQuantity(place.page, variationId);
    if (place && (!intake || intake.state === 'WAITING')) {
      place.page.isOrderCancelled = true;
      if (intake) forgetSaleIntake(seller, intake);
    }
    return true;
  }
  const soldAt = sold.update_marker?.timestamp ?? now.toISOString();
  const isOld = wasLeftOut || finishedReadStartedAt === null;
  const isBeforeImport = !place || soldAt < (place.page.quantityReadAt ?? '');
  // An order that has changed since it was left out was still open then.
  const wasOpen = tradeState === 'IN_PROGRESS' || (wasLeftOut && hasChanged);
  const listed = place?.page.listedVariations.find((one) => one.variationId === variationId);
  if (isOld && isBeforeImport && !(wasOpen && listed?.piecesForEarlierOrders)) return false;
  if (place && variationId && isBeforeImport && !intake) {
    returnMissingPieces(seller, place.page, { variationId, quantity: sold.quantity });
  }
  detectSale(surroundings, {
    ...sale,
    urlId: sold.url_id,
    detectedVia: 'SALES_LIST',
    quantity: sold.quantity,
    soldPrice,
    soldAt,
    tradeState,
  });
  if (!place) finishImportOfSold(surroundings, sale);
  return true;
}
