import type {
  ImageSendingPort,
  ListingCreationPort,
} from '#executor/jobs/adapterPorts/listingPorts.ts';
import type { PlatformCallOutcome } from '#executor/jobs/adapterPorts/platformCallOutcome.ts';
import {
  type ImageToSend,
  type ListingCreationOutcome,
  ListingTaskSendingOutcomeKind,
  type ListingToCreate,
  type SentImage,
} from '#executor/jobs/shared/listingTaskRecords.ts';
import type { PlatformSession } from '#executor/platformSessions/sessions/platformSession.ts';
import { triageUnreadSuccessfulResponse } from '#executor/platformSessions/triage/changedResponseTriage.ts';
import { CreationInputsForResending } from '#executor/platforms/creationInputsForResending.ts';
import {
  readCreatedImageAssetId,
  readCreatedProductDraftId,
  readCreatedProductId,
  type ShopsVariant,
} from '#executor/platforms/mercariShops/readings/shopsProductReaders.ts';
import {
  readAttributesToSend,
  readShopId,
  readShopsProduct,
} from '#executor/platforms/mercariShops/readings/shopsProductRequests.ts';
import { callMercariShops } from '#executor/platforms/mercariShops/requests/mercariShopsCall.ts';
import {
  idempotencySeedOfListingTask,
  imageAssetRequest,
} from '#executor/platforms/mercariShops/requests/mercariShopsRequestFrame.ts';
import {
  productCreationRequest,
  productDraftRequest,
} from '#executor/platforms/mercariShops/requests/mercariShopsRequests.ts';
import {
  type CreationReferences,
  type ShopsProductToCreate,
  shopsProductToCreateOf,
} from './shopsProductToCreate.ts';

export const CONFIRMED_REFUSAL_WINDOW_MILLISECONDS = 120_000;

export class MercariShopsImageSending implements ImageSendingPort {
  readonly #session: PlatformSession;

  constructor(session: PlatformSession) {
    this.#session = session;
  }

  sendImage(image: ImageToSend): Promise<PlatformCallOutcome<SentImage>> {
    return callMercariShops(this.#session, imageAssetRequest(image), (bodyText) => {
      const imageReferenceOnPlatform = readCreatedImageAssetId(bodyText);
      return imageReferenceOnPlatform === null
        ? null
        : { imageReferenceOnPlatform, displayOrder: image.displayOrder };
    });
  }
}

export class MercariShopsListingCreation implements ListingCreationPort {
  readonly isSentTitleKeptBeforeCreationRequest = false;
  readonly #session: PlatformSession;
  readonly #clock: { readonly now: () => Date };
  readonly #referencesForResending = new CreationInputsForResending<CreationReferences>(
    CONFIRMED_REFUSAL_WINDOW_MILLISECONDS,
  );

  constructor(session: PlatformSession, clock: { readonly now: () => Date }) {
    this.#session = session;
    this.#clock = clock;
  }

  async createListing(listing: ListingToCreate): Promise<ListingCreationOutcome> {
    const product = shopsProductToCreateOf(listing);
    const references = await this.#referencesOf(listing, product);
    if (!references.isSucceeded) {
      return {
        kind: ListingTaskSendingOutcomeKind.NOT_SUCCEEDED_BEFORE_CREATION_REQUEST,
        responseTriage: references.triage,
      };
    }
    const created = await this.#createProduct(listing, product, references.succeededValue);
    if (!created.isSucceeded) {
      return {
        kind: ListingTaskSendingOutcomeKind.CREATION_REQUEST_NOT_SUCCEEDED,
        responseTriage: created.triage,
        receivedWarning: null,
      };
    }
    this.#referencesForResending.forget(listing.listingTaskId);
    return {
      kind: ListingTaskSendingOutcomeKind.LISTING_CREATED,
      urlId: null,
      ...created.succeededValue,
    };
  }

  async #referencesOf(
    listing: ListingToCreate,
    product: ShopsProductToCreate,
  ): Promise<PlatformCallOutcome<CreationReferences>> {
    const remembered = this.#referencesForResending.inputForResending(listing, this.#clock.now());
    if (remembered) return { isSucceeded: true, succeededValue: remembered };
    const shopId = await readShopId(this.#session);
    if (!shopId.isSucceeded) return shopId;
    const attributes = await readAttributesToSend(this.#session, listing.listingFields);
    if (!attributes.isSucceeded) return attributes;
    const draftId = await callMercariShops(
      this.#session,
      productDraftRequest(
        product,
        shopId.succeededValue,
        attributes.succeededValue,
        this.#clock.now().getTime(),
      ),
      readCreatedProductDraftId,
    );
    if (!draftId.isSucceeded) return draftId;
    const references: CreationReferences = {
      shopId: shopId.succeededValue,
      attributesToSend: attributes.succeededValue,
      productDraftId: draftId.succeededValue,
    };
    this.#referencesForResending.remember(listing, references, this.#clock.now());
    return { isSucceeded: true, succeededValue: references };
  }

  /** A product whose variants can't be told apart counts as one that may have been created. */
  async #createProduct(
    listing: ListingToCreate,
    product: ShopsProductToCreate,
    references: CreationReferences,
  ) {
    const request = {
      ...productCreationRequest(
        product,
        references,
        idempotencySeedOfListingTask(listing.listingTaskId),
      ),
      isStillToSend: listing.isStillToCreate,
    };
    const created = await callMercariShops(this.#session, request, (bodyText, response) => {
      const externalItemId = readCreatedProductId(bodyText);
      return externalItemId === null ? null : { externalItemId, response };
    });
    if (!created.isSucceeded) return created;
    const { externalItemId, response } = created.succeededValue;
    const snapshot = await readShopsProduct(this.#session, externalItemId);
    const listedVariantsOnPlatform =
      snapshot.isSucceeded && listedVariantsOf(listing, snapshot.succeededValue.variants);
    if (!listedVariantsOnPlatform) {
      const triage = triageUnreadSuccessfulResponse(request, response);
      return { isSucceeded: false, triage } as const;
    }
    return {
      isSucceeded: true,
      succeededValue: { externalItemId, listedVariantsOnPlatform },
    } as const;
  }
}

/** Null unless each variation has a variant of its own. */
function listedVariantsOf(
  { variants }: Pick<ListingToCreate, 'variants'>,
  shopsVariants: readonly ShopsVariant[],
) {
  const listedVariants = variants.flatMap(({ variationId, variationName }) => {
    const [variant, ...others] = shopsVariants.filter(
      ({ variantName }) => variantName === (variationName ?? ''),
    );
    return variant && others.length === 0
      ? [{ variationId, externalVariantId: variant.variantId }]
      : [];
  });
  const variantIds = new Set(listedVariants.map(({ externalVariantId }) => externalVariantId));
  return variantIds.size === variants.length ? listedVariants : null;
}
