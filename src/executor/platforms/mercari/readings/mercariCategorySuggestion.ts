import type { PlatformCallOutcome } from '#executor/jobs/adapterPorts/platformCallOutcome.ts';
import type {
  CategoryCandidates,
  ImageCategoryInferencePort,
} from '#executor/jobs/adapterPorts/researchPorts.ts';
import { CategoryInferenceKind } from '#executor/jobs/shared/categoryInferenceKinds.ts';
import type { ImageToSend } from '#executor/jobs/shared/listingTaskRecords.ts';
import type { PlatformSession } from '#executor/platformSessions/sessions/platformSession.ts';
import { MercariImageSending } from '#executor/platforms/mercari/listing/mercariImageSending.ts';
import { callMercari } from '#executor/platforms/mercari/requests/mercariCall.ts';
import {
  MercariEndpoint,
  mercariJsonReadingRequest,
} from '#executor/platforms/mercari/requests/mercariRequests.ts';
import {
  mercariCategorySuggestionRequestBody,
  readMercariCategoryInferenceCandidates,
} from './mercariSuggestedCategories.ts';

/** Gives a new random UUID at every call. */
export type MercariListingSessionIds = { readonly issueListingSessionId: () => string };

export class MercariCategorySuggestion implements ImageCategoryInferencePort {
  readonly inferenceKind = CategoryInferenceKind.IMAGE;
  readonly maxImagesToTry = 3;
  readonly #session: PlatformSession;
  readonly #listingSessionIds: MercariListingSessionIds;

  constructor(session: PlatformSession, listingSessionIds: MercariListingSessionIds) {
    this.#session = session;
    this.#listingSessionIds = listingSessionIds;
  }

  async inferCategoriesFromImage(
    photo: ImageToSend,
  ): Promise<PlatformCallOutcome<CategoryCandidates>> {
    const sentPhoto = await new MercariImageSending(this.#session).sendImage(photo);
    if (!sentPhoto.isSucceeded) return sentPhoto;
    const request = mercariJsonReadingRequest(
      MercariEndpoint.LISTING_SUGGESTIONS,
      mercariCategorySuggestionRequestBody(
        sentPhoto.succeededValue.imageReferenceOnPlatform,
        this.#listingSessionIds.issueListingSessionId(),
      ),
    );
    return callMercari(this.#session, request, readMercariCategoryInferenceCandidates);
  }
}
