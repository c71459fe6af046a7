import {
  type ListingOnMarketplace,
  ListingState,
  TradeProgress,
} from '#local/marketplaces/marketplaceRecords.ts';
import { bulkOperationsOf } from '#local/selvioServer/bulkOperations/startBulkOperation.ts';
import { importRequestsOf } from '#local/selvioServer/imports/importRequests.ts';
import {
  type ListingPage,
  type ListingSetting,
  type PlatformCode,
  platformCode,
  variationIdsOn,
} from '#local/selvioServer/listings/listing.ts';
import { unmetConditionsOf } from '#local/selvioServer/listings/listSwitches.ts';
import { fieldMismatchesOf, priceMismatchesOf } from '#local/selvioServer/listings/mismatches.ts';
import { finalPriceOf, pageContentOf } from '#local/selvioServer/listings/pageContent.ts';
import { pageSyncsOf } from '#local/selvioServer/listings/pageSync.ts';
import { PLATFORMS } from '#local/selvioServer/masters/platforms.ts';
import { bundleRequestsOf } from '#local/selvioServer/messages/bundleRequests.ts';
import { commentTasksOf } from '#local/selvioServer/messages/commentTasks.ts';
import { purchaseGreetingTasksOf } from '#local/selvioServer/messages/purchaseGreetingTasks.ts';
import type { Product } from '#local/selvioServer/products/product.ts';
import { saleIntakesOf } from '#local/selvioServer/sales/saleIntakes.ts';
import { piecesOf } from '#local/selvioServer/sales/soldPieces.ts';
import { findPageOfTrade, tradesOfPage } from '#local/selvioServer/sales/tradeLookup.ts';
import { sellerSettingsOf } from '#local/selvioServer/seller/sellerSettings.ts';
import { quantityOnPageOf } from '#local/selvioServer/stock/quantityOnPage.ts';
import { GREETING, type LivingShop } from './livingShop.ts';
import type { WrittenComment } from './seller.ts';
import type { StockLedger } from './stockLedger.ts';

type PagePlace = {
  readonly product: Product;
  readonly setting: ListingSetting;
  readonly page: ListingPage;
};

/** All in which the marketplaces' records and Selvio's differ, once nothing is under way any more. */
export function compareRecords(
  shop: LivingShop,
  stock: StockLedger,
  comments: readonly WrittenComment[],
  typedPrices: ReadonlyMap<number, number>,
): readonly string[] {
  const places = new Map(
    shop.seller.products.flatMap((product) =>
      product.listingSettings.flatMap((setting) =>
        setting.pages.map((page) => [page.externalItemId, { product, setting, page }] as const),
      ),
    ),
  );
  return [
    ...platformCode.options.flatMap((code) => [
      ...differencesOnSale(shop, code, places),
      ...differencesInSales(shop, code, places),
    ]),
    ...comments.flatMap((comment) => differencesOfComment(shop, comment)),
    ...differencesInStock(shop, stock),
    ...differencesInPrices(shop, typedPrices),
    ...shop.seller.products.flatMap((product) => whatWaitsOf(shop, product)),
    ...whatElseWaits(shop),
  ];
}

const isOnSale = ({ state, variants }: ListingOnMarketplace): boolean =>
  state === ListingState.OPEN && variants.some(({ quantity }) => quantity > 0);

function differencesOnSale(
  shop: LivingShop,
  code: PlatformCode,
  places: ReadonlyMap<string, PagePlace>,
): readonly string[] {
  const openIdsByVariation = new Map<number, string[]>();
  const differences = shop.marketplaces.state
    .accountOf(code)
    .records.listings.filter(isOnSale)
    .flatMap((listing) => {
      const { externalItemId, title } = listing;
      const place = places.get(externalItemId);
      if (!place) {
        const isByHand = shop.listedByHand.some(({ itemId }) => itemId === externalItemId);
        return isByHand ? [] : [`${code} ${externalItemId} "${title}" is unknown to Selvio`];
      }
      for (const variationId of variationIdsOn(place.page)) {
        const openIds = openIdsByVariation.get(variationId) ?? [];
        openIdsByVariation.set(variationId, [...openIds, externalItemId]);
      }
      return differencesOfOpenPage(shop, listing, place).map(
        (difference) => `${code} ${externalItemId} "${title}" ${difference}`,
      );
    });
  const listedTwice = [...openIdsByVariation]
    .filter(([, openIds]) => openIds.length > 1)
    .map(([variationId, openIds]) => `${variationId} is listed twice: ${openIds.join(', ')}`);
  return [...differences, ...listedTwice];
}

function differencesOfOpenPage(
  { seller }: LivingShop,
  listing: ListingOnMarketplace,
  { page, product, setting }: PagePlace,
): readonly string[] {
  const settings = sellerSettingsOf(seller);
  const { changesOnlyPriceWhileOpen, hasQuantity, hasVariants } = PLATFORMS[setting.platformCode];
  const ofVariations = page.listedVariations.flatMap(({ externalVariantId, variationId }) => {
    const variant = hasVariants
      ? listing.variants.find((one) => one.externalVariantId === externalVariantId)
      : listing.variants[0];
    if (!variant || variant.quantity === 0) return [];
    const stock = product.variations.find((one) => one.variationId === variationId)?.stock ?? 0;
    const price = finalPriceOf(product, setting, variationId, settings);
    const quantity = quantityOnPageOf(product, setting, variationId);
    return [
      ...(stock === 0 ? [`is on sale, though ${variationId} is sold out`] : []),
      ...(variant.price === price ? [] : [`costs ${variant.price} in place of ${price}`]),
      ...(hasQuantity && stock > 0 && variant.quantity !== quantity
        ? [`offers ${variant.quantity} in place of ${quantity}`]
        : []),
    ];
  });
  const wanted = pageContentOf(product, setting, variationIdsOn(page), settings).title;
  const hasMismatch =
    priceMismatchesOf(product, setting, page, settings).length > 0 ||
    fieldMismatchesOf(setting, page, settings).length > 0;
  return [
    ...(page.state === 'OPEN' ? [] : [`is on sale, though ${page.state} ${page.stopCause}`]),
    ...ofVariations,
    // Nobody but Selvio has changed anything.
    ...(hasMismatch ? ['is held, since Selvio takes its own change for somebody else’s'] : []),
    ...(changesOnlyPriceWhileOpen || wanted === listing.title ? [] : [`should read "${wanted}"`]),
  ];
}

function differencesInSales(
  shop: LivingShop,
  code: PlatformCode,
  places: ReadonlyMap<string, PagePlace>,
): readonly string[] {
  const { trades } = shop.marketplaces.state.accountOf(code).records;
  const known = shop.seller.products.flatMap((product) =>
    product.trades.flatMap((trade) => {
      const place = findPageOfTrade(shop.seller, { product, trade });
      return place?.setting.platformCode === code ? [{ page: place.page, trade }] : [];
    }),
  );
  const ofMarketplace = trades
    .filter(({ externalItemId }) => places.has(externalItemId))
    .flatMap((sale) => {
      const { externalItemId, externalSaleId, progress } = sale;
      const others = trades.filter((one) => one !== sale && one.externalItemId === externalItemId);
      const taken = known.filter(
        ({ page, trade }) =>
          saleIdOf(trade.externalSaleId) === externalSaleId ||
          (!PLATFORMS[code].hasQuantity &&
            trade.externalSaleId === null &&
            page?.externalItemId === externalItemId &&
            // What came back from a cancelled sale may be sold there once more.
            !others.some((one) => isNearer(one.orderedAt, sale.orderedAt, trade.soldAt))),
      );
      const [first] = taken;
      const isCancelled = progress === TradeProgress.CANCELLED;
      const greetingCount = sale.messages.filter(({ body }) => body === GREETING).length;
      const found = [
        ...(first || isCancelled ? [] : ['is missing']),
        ...(taken.length > 1 ? ['is there twice'] : []),
        // The list of an auction house tells nothing of a trade's end.
        ...(first && code !== 'YAHOO_AUCTION' && first.trade.tradeState !== progress
          ? [`is ${progress}, for Selvio ${first.trade.tradeState}`]
          : []),
        ...(first && first.trade.soldPrice !== sale.soldPrice
          ? [`brought ${sale.soldPrice}, for Selvio ${first.trade.soldPrice}`]
          : []),
        ...(greetingCount > 1 ? [`was greeted ${greetingCount} times`] : []),
      ];
      return found.map((difference) => `${code} sale of ${externalItemId} ${difference}`);
    });
  const invented = known
    .map(({ trade }) => saleIdOf(trade.externalSaleId))
    .filter((id) => id && !trades.some(({ externalSaleId }) => externalSaleId === id))
    .map((id) => `${code} sale ${id} is known to Selvio alone`);
  return [...ofMarketplace, ...invented];
}

const isNearer = (one: Date, other: Date, soldAt: string): boolean =>
  Math.abs(one.getTime() - Date.parse(soldAt)) < Math.abs(other.getTime() - Date.parse(soldAt));

/** The marketplace's own, without what its lists write around it. */
const saleIdOf = (externalSaleId: string | null): string | undefined =>
  externalSaleId?.replace(/^order_|-/g, '');

function differencesOfComment(
  shop: LivingShop,
  { body, code, itemId }: WrittenComment,
): readonly string[] {
  const listing = shop.marketplaces.state.accountOf(code).listingOf(itemId);
  const count = listing?.comments.filter((one) => one.body === body).length ?? 0;
  const isRight = count === 1 || (count === 0 && listing?.state !== ListingState.OPEN);
  return isRight ? [] : [`${code} ${itemId} has the comment "${body}" ${count} times`];
}

/** The stock has to be what was put in, less what sales hold. */
function differencesInStock({ seller }: LivingShop, ledger: StockLedger): readonly string[] {
  const held = new Map<number, number>();
  for (const product of seller.products) {
    for (const trade of product.trades) {
      // What a cancelled sale held is in stock again, belongs to another sale, or was written off.
      if (trade.cancellation && trade.cancellation.stockReturnState !== 'PENDING') continue;
      for (const { quantity, variationId } of piecesOf(product, trade)) {
        const missing = trade.shortages
          .filter((one) => one.variationId === variationId)
          .reduce((sum, one) => sum + one.quantity, 0);
        held.set(variationId, (held.get(variationId) ?? 0) + quantity - missing);
      }
    }
  }
  return seller.products
    .filter(({ bundleComponents }) => !bundleComponents)
    .flatMap(({ name, variations }) =>
      variations.flatMap(({ stock, variationId }) => {
        const putIn = ledger.putInOf(variationId);
        if (putIn === null) return [];
        const left = putIn - (held.get(variationId) ?? 0);
        return stock === left ? [] : [`"${name}" ${variationId} has ${stock} pieces, not ${left}`];
      }),
    );
}

function differencesInPrices(
  { seller }: LivingShop,
  typedPrices: ReadonlyMap<number, number>,
): readonly string[] {
  return seller.products.flatMap(({ basePrice, name, productId }) => {
    const typed = typedPrices.get(productId) ?? basePrice;
    return basePrice === typed ? [] : [`"${name}" costs ${basePrice}, and ${typed} was typed`];
  });
}

function whatWaitsOf({ marketplaces, seller }: LivingShop, product: Product): readonly string[] {
  const settings = sellerSettingsOf(seller);
  const syncs = pageSyncsOf(product, settings)
    .filter(({ ending, page }) => !(ending && isKeptForBuyer(seller, page)))
    .map(({ action, page, side }) => `${side} ${action} of ${page.externalItemId} waits`);
  const ofSettings = product.listingSettings.flatMap((setting) => {
    const { pages, platformCode: code, switches, tasks } = setting;
    const tasksLeft = tasks.map(
      ({ failure, listingTaskId, state }) =>
        `listing task ${listingTaskId} on ${code} is ${state} ${failure?.errorNumber ?? ''}`,
    );
    const unlisted = switches
      .filter((one) => isWaitingToBeListed(seller, product, setting, one))
      .map(({ variationId }) => `${variationId} is to be on sale on ${code}, and nobody lists it`);
    const gone = pages.flatMap(({ contentIssue, externalItemId, state }) => {
      const listing = marketplaces.state.accountOf(code).listingOf(externalItemId);
      const isMissing = state === 'OPEN' && !(listing && isOnSale(listing));
      return [
        ...(contentIssue && state !== 'ENDED'
          ? [`${code} ${externalItemId} has a content issue`]
          : []),
        ...(isMissing ? [`${code} ${externalItemId} is on sale for Selvio alone`] : []),
      ];
    });
    return [...tasksLeft, ...unlisted, ...gone];
  });
  return [...syncs, ...ofSettings].map((difference) => `"${product.name}": ${difference}`);
}

/** Whether a stopped page only waits for its buyer to get the piece. The marketplace deletes it then. */
function isKeptForBuyer(seller: LivingShop['seller'], page: ListingPage): boolean {
  return (
    page.state === 'PAUSED' &&
    tradesOfPage(seller, page).some(({ trade }) => trade.tradeState === 'IN_PROGRESS')
  );
}

/** Whether a variation could be on sale here, and has neither a page nor a task. */
export function isWaitingToBeListed(
  seller: LivingShop['seller'],
  product: Product,
  setting: ListingSetting,
  ownSwitch: ListingSetting['switches'][number],
): boolean {
  const { listingSwitchId, variationId } = ownSwitch;
  return (
    !setting.pages.some(
      (page) => page.state !== 'ENDED' && variationIdsOn(page).includes(variationId),
    ) &&
    !setting.tasks.some((task) => task.listingSwitchIds.includes(listingSwitchId)) &&
    unmetConditionsOf(seller, product, setting, ownSwitch).length === 0
  );
}

function whatElseWaits({ marketplaces, seller }: LivingShop): readonly string[] {
  // Comments that came too late, to a listing that has ended, don't count: the seller is told of them.
  const commentTasks = commentTasksOf(seller).tasks.filter(
    ({ externalItemId, state }) =>
      state === 'WAITING' ||
      marketplaces.state.accountOf('MERCARI').listingOf(externalItemId)?.state ===
        ListingState.OPEN,
  );
  const bundleRequests = bundleRequestsOf(seller).requests.filter(
    ({ state }) => state !== 'BUNDLED' && state !== 'DECLINED',
  );
  const bulkOperations = bulkOperationsOf(seller).operations.filter(({ items }) =>
    items.some(({ outcome }) => outcome === 'PENDING'),
  );
  const importRequests = importRequestsOf(seller).requests.filter(
    ({ state }) => state === 'WAITING',
  );
  return [
    ...saleIntakesOf(seller).intakes.map((one) => `sale of ${one.externalItemId} is ${one.state}`),
    ...commentTasks.map((one) => `comment "${one.body}" is ${one.state}`),
    ...purchaseGreetingTasksOf(seller).tasks.map((one) => `greeting of sale ${one.saleId} waits`),
    ...bundleRequests.map((one) => `bundle request ${one.bundleRequestId} is ${one.state}`),
    ...bulkOperations.map((one) => `bulk operation ${one.bulkOperationId} waits`),
    ...importRequests.map((one) => `import request ${one.importRequestId} waits`),
  ];
}
