import { TradeProgress } from '#local/marketplaces/marketplaceRecords.ts';
import { bulkOperationsOf } from '#local/selvioServer/bulkOperations/startBulkOperation.ts';
import {
  type ListingSetting,
  type ListingTask,
  platformCode,
} from '#local/selvioServer/listings/listing.ts';
import { needsSettingReasonsOf } from '#local/selvioServer/listings/needsSettings.ts';
import { startListing } from '#local/selvioServer/listings/startListing.ts';
import { bundleRequestsOf } from '#local/selvioServer/messages/bundleRequests.ts';
import { notificationsOf } from '#local/selvioServer/notifications/notify.ts';
import type { Product } from '#local/selvioServer/products/product.ts';
import { questionAfter } from '#local/selvioServer/sales/saleCancellations.ts';
import { saleIntakesOf } from '#local/selvioServer/sales/saleIntakes.ts';
import { piecesOf, shortageOf } from '#local/selvioServer/sales/soldPieces.ts';
import type { Trade } from '#local/selvioServer/sales/trade.ts';
import { platformAccountsOf } from '#local/selvioServer/seller/platformAccounts.ts';
import { sellerSettingsOf } from '#local/selvioServer/seller/sellerSettings.ts';
import { sellerOf } from '#local/selvioServer/sellerState.ts';
import { USUAL_LISTING_FIELDS } from '#local/selvioServer/startContent/putProduct.ts';
import type { LivingShop } from './livingShop.ts';
import { isWaitingToBeListed } from './recordComparison.ts';
import type { SellersMeans } from './seller.ts';

/** Answers whatever Selvio asks, as the seller who can see the marketplaces. */
export class SellersAnswers {
  readonly #means: SellersMeans;
  /** How often Selvio has asked whether something is listed. */
  uncertainListingCount = 0;
  /** How often there was no such listing. */
  unlistedCount = 0;

  constructor(means: SellersMeans) {
    this.#means = means;
  }

  async answerAll(): Promise<void> {
    await this.#answerAfterCancelledSales();
    await this.#goOnWithBulkOperations();
    await this.#settleSales();
    await this.#fillDoubleSales();
    await this.#answerBundleRequests();
    await this.#settleUncertainListings();
    this.#listWhatIsMissing();
    for (const { platformAccountId } of platformAccountsOf(this.#means.shop.seller).accounts) {
      for (const operation_kind of ['LISTING_TASK', 'REJECTED_CONTENT']) {
        const path = `api/platform-accounts/${platformAccountId}/retry-failures/`;
        await this.#means.requests.post(path, { operation_kind });
      }
    }
  }

  async #answerAfterCancelledSales(): Promise<void> {
    for (const product of this.#means.shop.seller.products) {
      for (const trade of product.trades) {
        const question = questionAfter(product, trade);
        if (question === 'NONE' || !trade.cancellation) continue;
        const isBack = this.#means.random.happens(0.7);
        this.#means.tell(`${question} "${product.name}": ${isBack}`);
        const { saleCancellationId } = trade.cancellation;
        const path = `api/sale-cancellations/${saleCancellationId}/answer-stock-return/`;
        const switches = product.listingSettings.flatMap((setting) => setting.switches);
        await this.#means.requests.post(path, {
          stock_return_choice:
            question === 'ASK_WHETHER_TO_RELIST' ? null : isBack ? 'RETURN_STOCK' : 'KEEP_STOCK',
          return_destination_variation_id: null,
          listing_switch_ids_to_list: switches
            .filter(({ variationId }) => isBack && variationId === trade.variationId)
            .map(({ listingSwitchId }) => listingSwitchId),
          component_return_destinations: [],
        });
        if (question !== 'ASK_WHETHER_TO_RELIST') this.#writeOffWhatIsKept(product, trade);
        this.#means.stock.countAnew();
      }
    }
  }

  /** Goes by the server's record: it may have taken the seller's choice although its answer got lost. */
  #writeOffWhatIsKept(product: Product, { saleId }: Trade): void {
    const trade = this.#means.shop.seller.products
      .flatMap(({ trades }) => trades)
      .find((one) => one.saleId === saleId);
    if (trade?.cancellation?.stockReturnState !== 'KEPT') return;
    for (const { quantity, variationId } of piecesOf(product, trade)) {
      this.#means.stock.putIn(variationId, -quantity);
    }
  }

  async #goOnWithBulkOperations(): Promise<void> {
    for (const { bulkOperationId, items } of bulkOperationsOf(this.#means.shop.seller).operations) {
      if (items.every(({ outcome }) => outcome !== 'PENDING')) continue;
      await this.#means.requests.post(`api/bulk-operations/${bulkOperationId}/resume-answer/`, {
        answer: 'CONTINUE_SENDING',
        answering_device_id: null,
      });
    }
  }

  async #settleSales(): Promise<void> {
    for (const { externalItemId, saleIntakeId, state } of saleIntakesOf(this.#means.shop.seller)
      .intakes) {
      if (state !== 'UNCONFIRMED') continue;
      const isSold = platformCode.options.some((code) =>
        this.#means.shop.marketplaces.state
          .accountOf(code)
          .records.trades.some(
            (one) =>
              one.externalItemId === externalItemId && one.progress !== TradeProgress.CANCELLED,
          ),
      );
      this.#means.tell(`${externalItemId} was ${isSold ? '' : 'not '}sold`);
      const path = `api/sale-intakes/${saleIntakeId}`;
      if (isSold) await this.#means.requests.post(`${path}/treat-as-sold/`, { variation_id: null });
      else await this.#means.requests.post(`${path}/ignore/`, { ignore_cause: 'DECLARED_UNSOLD' });
    }
  }

  /** Settles double sales with pieces that nobody had counted. Until then none of the buyers is greeted. */
  async #fillDoubleSales(): Promise<void> {
    const { requests, shop, stock, tell } = this.#means;
    for (const notification of notificationsOf(shop.seller).notifications) {
      const { kind, notificationId, variationId } = notification;
      const shortage = variationId === null ? 0 : shortageOf(shop.seller, variationId);
      if (kind !== 'DOUBLE_SALE' || variationId === null || shortage === 0) continue;
      tell(`finds ${shortage} more of ${variationId}`);
      const uncountedBefore = uncountedPiecesOf(shop.seller, variationId);
      await requests.post(`api/notifications/${notificationId}/acknowledge-double-sale/`, {
        unresolved_shortage_seen_by_seller: shortage,
      });
      // Counted on the server, which may have taken the pieces although its answer got lost.
      stock.putIn(variationId, uncountedPiecesOf(shop.seller, variationId) - uncountedBefore);
    }
  }

  /** What can't be sold together is declined. */
  async #answerBundleRequests(): Promise<void> {
    for (const { bundleRequestId, state } of bundleRequestsOf(this.#means.shop.seller).requests) {
      const path = `api/bundle-requests/${bundleRequestId}`;
      if (state === 'UNCERTAIN') {
        const isMade = this.#means.shop
          .unknownListings()
          .some(({ content }) => content.bundleRequestId);
        if (!isMade) await this.#means.requests.post(`${path}/decline/`, {});
      }
      if (state !== 'AWAITING_REPLY' && state !== 'FAILED') continue;
      const answer =
        state === 'AWAITING_REPLY' &&
        (await this.#means.requests.post(`${path}/accept/`, { chosen_shipping_values: null }));
      if (answer === false || answer?.httpStatus === 409) {
        await this.#means.requests.post(`${path}/decline/`, {});
      }
    }
  }

  /**
   * Pieces that came again are listed when the seller says so, and some listings wait for what only the seller
   * can fill in. The product list names both.
   */
  #listWhatIsMissing(): void {
    const { server, time } = this.#means.shop;
    server.change((state) => {
      const seller = sellerOf(state);
      const settings = sellerSettingsOf(seller);
      for (const product of seller.products) {
        for (const setting of product.listingSettings) {
          const isMissing = setting.switches.some((one) =>
            isWaitingToBeListed(seller, product, setting, one),
          );
          if (!isMissing && setting.tasks.length === 0) continue;
          if (needsSettingReasonsOf(product, setting, settings).length > 0) {
            this.#means.tell(`fills in "${product.name}" for ${setting.platformCode}`);
            setting.listingFields = {
              ...setting.listingFields,
              ...USUAL_LISTING_FIELDS[setting.platformCode],
            };
          }
          if (!isMissing) continue;
          this.#means.tell(`lists "${product.name}" on ${setting.platformCode} again`);
          startListing({ now: time.now(), seller, state }, product, setting.platformCode, null);
        }
      }
    });
  }

  async #settleUncertainListings(): Promise<void> {
    for (const product of this.#means.shop.seller.products) {
      for (const setting of product.listingSettings) {
        for (const task of setting.tasks) {
          if (task.state === 'UNCERTAIN') await this.#settleUncertain(product, setting, task);
        }
      }
    }
  }

  async #settleUncertain(
    product: Product,
    setting: ListingSetting,
    task: ListingTask,
  ): Promise<void> {
    const switches = setting.switches.filter(({ listingSwitchId }) =>
      task.listingSwitchIds.includes(listingSwitchId),
    );
    const names = product.variations
      .filter(({ variationId }) => switches.some((one) => one.variationId === variationId))
      .map(({ name }) => name ?? '');
    const [ownName = ''] = product.name.split('・');
    const listing = this.#means.shop
      .unknownListings()
      .find(
        ({ code, title }) =>
          code === setting.platformCode &&
          (title === ownName ||
            title.startsWith(`${ownName}・`) ||
            title.startsWith(`${ownName} `)) &&
          (names.length > 1 || title.includes(names[0] ?? '')),
      );
    this.#means.tell(
      `"${product.name}" on ${setting.platformCode}: ${listing?.externalItemId ?? 'not there'}`,
    );
    this.uncertainListingCount += 1;
    if (!listing) this.unlistedCount += 1;
    await this.#means.requests.post(`api/listing-tasks/${task.listingTaskId}/resolve-uncertain/`, {
      resolution_choice: listing ? 'LINK_LISTING' : 'RELIST',
      is_relist_confirmed: !listing,
      listing_to_link: listing
        ? {
            external_item_id: listing.externalItemId,
            url_id: listing.urlId,
            listed_variations: switches.map(({ listingSwitchId }, index) => ({
              listing_switch_id: listingSwitchId,
              external_variant_id: listing.variants[index]?.externalVariantId ?? null,
            })),
          }
        : null,
    });
  }
}

const uncountedPiecesOf = ({ products }: LivingShop['seller'], variationId: number): number =>
  products
    .flatMap(({ trades }) => trades.flatMap(({ uncountedPieces }) => uncountedPieces))
    .filter((one) => one.variationId === variationId)
    .reduce((total, { quantity }) => total + quantity, 0);
