import { sendImagesInOrder } from '#executor/jobs/adapterPorts/adapterPortHelpers.ts';
import type { ImageSendingPort } from '#executor/jobs/adapterPorts/listingPorts.ts';
import type { PageSyncPort } from '#executor/jobs/adapterPorts/pageSyncPort.ts';
import type { PlatformCallOutcome } from '#executor/jobs/adapterPorts/platformCallOutcome.ts';
import { SalesListKind } from '#executor/jobs/marketplaceLists/salesListRecords.ts';
import { imagesToSendOnPageOf } from '#executor/jobs/pageSync/pageSyncImages.ts';
import type { ImageToSend } from '#executor/jobs/shared/listingTaskRecords.ts';
import { PageObservationKind } from '#executor/jobs/shared/pageObservationKind.ts';
import {
  DesiredPageAction,
  type PageReadingBeforeSending,
  type PageSyncSendingPlan,
  type PageToSync,
  type VariationReading,
} from '#executor/jobs/shared/pageSyncRecords.ts';
import type {
  AddedVariation,
  PageCheckOutcome,
  PageRereadOutcome,
  PageSyncSendingOutcome,
} from '#executor/jobs/shared/pageSyncReport.ts';
import type { PlatformSession } from '#executor/platformSessions/sessions/platformSession.ts';
import {
  PlatformResponseMeaning,
  type PlatformTriage,
} from '#executor/platformSessions/triage/platformTriage.ts';
import { MercariShopsAdapterErrorNumber } from '#executor/platforms/mercariShops/errors/mercariShopsAdapterErrorNumber.ts';
import { listingFieldsReadFromProduct } from '#executor/platforms/mercariShops/readings/shopsImportReadings.ts';
import {
  hasNewOrderOfProduct,
  quantityInOrdersNotYetAppliedOf,
  readOrdersPage,
  type ShopsOrdersPage,
} from '#executor/platforms/mercariShops/readings/shopsOrderReaders.ts';
import {
  readProductDeleted,
  readProductSnapshot,
  readProductVersion,
  readUpdatedProductId,
  readUpdatedVariants,
  type ShopsProductSnapshot,
  type ShopsProductVersion,
} from '#executor/platforms/mercariShops/readings/shopsProductReaders.ts';
import {
  readAttributesToSend,
  readShopsProduct,
} from '#executor/platforms/mercariShops/readings/shopsProductRequests.ts';
import { callMercariShops } from '#executor/platforms/mercariShops/requests/mercariShopsCall.ts';
import {
  editProductPageRequest,
  productDeletionRequest,
  productUpdateRequest,
  shopOrdersRequest,
} from '#executor/platforms/mercariShops/requests/mercariShopsRequests.ts';
import { CallerMistakeError } from '#shared/errors/numberedError.ts';
import {
  addedVariationsOf,
  isProductDeletionOf,
  isProductUpdateReflected,
  type ShopsProductUpdate,
  shopsProductUpdateOf,
} from './mercariShopsPageUpdate.ts';
import {
  isAttributeSelectionOnPage,
  listingFieldsOnCategoryChange,
  type ShopsContentToSend,
  shopsContentToSendOf,
} from './shopsContentToSend.ts';
import type { VariantAttributeToSend } from './shopsProductToCreate.ts';
import {
  matchListedVariations,
  unchangedPriceOf,
  variationIdsGoneFrom,
} from './shopsProductToResend.ts';

type ProductReading = {
  readonly snapshot: ShopsProductSnapshot;
  /** Only the first page: an order that comes in meanwhile stands on it. */
  readonly activeOrders: ShopsOrdersPage;
};

const NO_ORDERS: ShopsOrdersPage = { orders: [], nextCursor: null };

const OBSERVATION_KINDS: ReadonlyMap<
  string,
  PageObservationKind.OPEN | PageObservationKind.STOPPED
> = new Map([
  ['STATUS_OPENED', PageObservationKind.OPEN],
  ['STATUS_UNOPENED', PageObservationKind.STOPPED],
]);

const UPDATE_NOT_REFLECTED: PlatformTriage = {
  meaning: PlatformResponseMeaning.VERSION_CHANGED,
  errorNumber: MercariShopsAdapterErrorNumber.SHOPS_PRODUCT_UPDATE_NOT_REFLECTED.number,
  platformErrorCode: null,
  platformMessage: null,
};

export class MercariShopsPageSync implements PageSyncPort {
  readonly #session: PlatformSession;
  readonly #clock: { readonly now: () => Date };
  readonly #imageSending: ImageSendingPort;
  /** What the job planned with. Each reading serves one sending, which changes the product. */
  readonly #readingsBeforeSending = new Map<string, ProductReading>();
  /** Kept until a sending succeeds: after a refusal the job sends what is left of the same plan. */
  readonly #ordersPlannedWith = new Map<string, ShopsOrdersPage>();

  constructor(
    session: PlatformSession,
    clock: { readonly now: () => Date },
    imageSending: ImageSendingPort,
  ) {
    this.#session = session;
    this.#clock = clock;
    this.#imageSending = imageSending;
  }

  async readPageBeforeSending(
    page: PageToSync,
  ): Promise<PlatformCallOutcome<PageReadingBeforeSending>> {
    this.#readingsBeforeSending.delete(page.externalItemId);
    const reading = await this.#readProductAndOrders(page);
    if (!reading.isSucceeded) return reading;
    const { activeOrders, snapshot } = reading.succeededValue;
    this.#readingsBeforeSending.set(page.externalItemId, reading.succeededValue);
    this.#ordersPlannedWith.set(page.externalItemId, activeOrders);
    const quantitiesInOrders = matchListedVariations(page, snapshot).map(
      ({ variant, variationId }) => ({
        variationId,
        quantity: quantityInOrdersNotYetAppliedOf(
          activeOrders,
          page.externalItemId,
          variant.variantId,
          page.pageSyncToSend.tradesAppliedToStock,
        ),
      }),
    );
    return {
      isSucceeded: true,
      succeededValue: {
        variationReadings: variationReadingsOf(page, snapshot),
        quantitiesInOrdersNotYetApplied: quantitiesInOrders.filter(({ quantity }) => quantity > 0),
        observedListingFields: listingFieldsReadFromProduct(snapshot),
        variationIdsGone: variationIdsGoneFrom(page, snapshot),
      },
    };
  }

  async sendPageSync(
    page: PageToSync,
    plan: PageSyncSendingPlan,
    images: readonly ImageToSend[],
  ): Promise<PageSyncSendingOutcome> {
    const { externalItemId } = page;
    if (plan.pageOperationToSend === DesiredPageAction.RESUME) {
      throw new CallerMistakeError(MercariShopsAdapterErrorNumber.SHOPS_PAGE_RESUME_NOT_AVAILABLE, {
        externalItemId,
      });
    }
    const sending = isProductDeletionOf(page, plan)
      ? await this.#deleteProduct(page)
      : await this.#updateProduct(
          page,
          plan,
          shopsContentToSendOf(plan),
          imagesToSendOnPageOf(plan, images) ?? [],
        );
    if (!sending.isSucceeded) {
      return {
        isSent: false,
        triage: sending.triage,
        failedSendingSides: plan.sendingSides,
        receivedWarning: null,
        pageOperationSentBeforeFailure: null,
      };
    }
    this.#ordersPlannedWith.delete(externalItemId);
    return { isSent: true, addedVariations: sending.succeededValue };
  }

  async rereadPage(page: PageToSync): Promise<PageRereadOutcome> {
    const product = await readShopsProduct(this.#session, page.externalItemId);
    return product.isSucceeded
      ? { isRead: true, variationReadings: variationReadingsOf(page, product.succeededValue) }
      : { isRead: false, triage: product.triage };
  }

  async checkPage({ externalItemId }: PageToSync): Promise<PageCheckOutcome> {
    const request = editProductPageRequest(externalItemId);
    const observation = await callMercariShops(this.#session, request, (bodyText) => {
      const product = readProductSnapshot(bodyText);
      return (product && OBSERVATION_KINDS.get(product.statusId)) ?? null;
    });
    if (observation.isSucceeded) {
      return { isRead: true, observationKind: observation.succeededValue };
    }
    return observation.triage.meaning === PlatformResponseMeaning.ALREADY_GONE
      ? { isRead: true, observationKind: PageObservationKind.ABSENT }
      : { isRead: false, triage: observation.triage };
  }

  async #readProductAndOrders({
    externalItemId,
    pageSyncToSend,
  }: PageToSync): Promise<PlatformCallOutcome<ProductReading>> {
    const product = await readShopsProduct(this.#session, externalItemId);
    if (!product.isSucceeded) return product;
    const snapshot = product.succeededValue;
    // Whatever was bought meanwhile, an ending leaves nothing on sale.
    if (pageSyncToSend.desiredPageAction === DesiredPageAction.END) {
      return { isSucceeded: true, succeededValue: { snapshot, activeOrders: NO_ORDERS } };
    }
    const request = shopOrdersRequest(snapshot.shopId, SalesListKind.ACTIVE, null);
    const orders = await callMercariShops(this.#session, request, readOrdersPage);
    if (!orders.isSucceeded) return orders;
    return { isSucceeded: true, succeededValue: { snapshot, activeOrders: orders.succeededValue } };
  }

  #takeReadingBeforeSending({ externalItemId }: PageToSync): ProductReading | undefined {
    const reading = this.#readingsBeforeSending.get(externalItemId);
    this.#readingsBeforeSending.delete(externalItemId);
    return reading;
  }

  async #deleteProduct(page: PageToSync): Promise<PlatformCallOutcome<readonly AddedVariation[]>> {
    const readBefore = this.#takeReadingBeforeSending(page)?.snapshot;
    const product: PlatformCallOutcome<ShopsProductVersion> = readBefore
      ? { isSucceeded: true, succeededValue: readBefore }
      : await callMercariShops(
          this.#session,
          editProductPageRequest(page.externalItemId),
          readProductVersion,
        );
    if (!product.isSucceeded) return product;
    const deletion = await callMercariShops(
      this.#session,
      productDeletionRequest(product.succeededValue, this.#clock.now().getTime()),
      readProductDeleted,
    );
    if (!deletion.isSucceeded) return deletion;
    // A product that can still be read was not deleted, whatever the answer said.
    const remaining = await callMercariShops<never>(
      this.#session,
      editProductPageRequest(page.externalItemId),
      () => null,
    );
    const isGone =
      !remaining.isSucceeded && remaining.triage.meaning === PlatformResponseMeaning.ALREADY_GONE;
    return isGone ? { isSucceeded: true, succeededValue: [] } : remaining;
  }

  async #updateProduct(
    page: PageToSync,
    plan: PageSyncSendingPlan,
    content: ShopsContentToSend,
    images: readonly ImageToSend[],
  ): Promise<PlatformCallOutcome<readonly AddedVariation[]>> {
    const readBefore = this.#takeReadingBeforeSending(page);
    const before: PlatformCallOutcome<ProductReading> = readBefore
      ? { isSucceeded: true, succeededValue: readBefore }
      : await this.#readProductAndOrders(page);
    if (!before.isSucceeded) return before;
    const { activeOrders, snapshot } = before.succeededValue;
    // The plan's quantities would put up for sale again what was bought since.
    const ordersPlannedWith = this.#ordersPlannedWith.get(page.externalItemId) ?? activeOrders;
    if (hasNewOrderOfProduct(ordersPlannedWith, activeOrders, page.externalItemId)) {
      return { isSucceeded: false, triage: UPDATE_NOT_REFLECTED };
    }
    const attributes = await this.#rebuildAttributes(content, snapshot);
    if (!attributes.isSucceeded) return attributes;
    const sentImages = await sendImagesInOrder(this.#imageSending, images);
    if (!sentImages.isSucceeded) return sentImages;
    const assetIds = sentImages.succeededValue.map(
      ({ imageReferenceOnPlatform }) => imageReferenceOnPlatform,
    );
    const productFields = {
      ...content.productFields,
      ...(assetIds.length > 0 && { assetIds }),
    };
    const update = shopsProductUpdateOf(
      page,
      plan,
      snapshot,
      { ...content, productFields },
      attributes.succeededValue,
    );
    const added = await this.#sendUpdate(update, plan.isStillToSend);
    if (!added.isSucceeded) return added;

    const after = await this.#readProductAndOrders(page);
    if (!after.isSucceeded) return after;
    const isReflected =
      isProductUpdateReflected(update, added.succeededValue, after.succeededValue.snapshot) &&
      !hasNewOrderOfProduct(activeOrders, after.succeededValue.activeOrders, page.externalItemId);
    return isReflected ? added : { isSucceeded: false, triage: UPDATE_NOT_REFLECTED };
  }

  /** Null leaves each variant its own attributes. */
  async #rebuildAttributes(
    { listingFields }: ShopsContentToSend,
    snapshot: ShopsProductSnapshot,
  ): Promise<PlatformCallOutcome<readonly VariantAttributeToSend[] | null>> {
    const fieldsToSend = listingFields && listingFieldsOnCategoryChange(listingFields, snapshot);
    return !fieldsToSend || isAttributeSelectionOnPage(fieldsToSend, snapshot)
      ? { isSucceeded: true, succeededValue: null }
      : readAttributesToSend(this.#session, fieldsToSend);
  }

  #sendUpdate(
    update: ShopsProductUpdate,
    isStillToSend: PageSyncSendingPlan['isStillToSend'],
  ): Promise<PlatformCallOutcome<readonly AddedVariation[]>> {
    const request = productUpdateRequest(update.productUpdateInput, this.#clock.now().getTime());
    return callMercariShops(this.#session, { ...request, isStillToSend }, (bodyText) => {
      if (update.variationsAddedAsNew.length === 0) {
        return readUpdatedProductId(bodyText) === null ? null : update.variationsAlreadyOnPage;
      }
      const updatedVariants = readUpdatedVariants(bodyText);
      return updatedVariants && addedVariationsOf(update, updatedVariants);
    });
  }
}

function variationReadingsOf(
  page: PageToSync,
  snapshot: ShopsProductSnapshot,
): readonly VariationReading[] {
  const price = unchangedPriceOf(snapshot);
  return matchListedVariations(page, snapshot).map(({ variant, variationId }) => ({
    variationId,
    quantity: variant.quantity,
    price,
  }));
}
