import type { PlatformCallOutcome } from '#executor/jobs/adapterPorts/platformCallOutcome.ts';
import type {
  MarketResearchPort,
  ResearchedSoldListing,
} from '#executor/jobs/adapterPorts/researchPorts.ts';
import type { PlatformSession } from '#executor/platformSessions/sessions/platformSession.ts';
import { callMercari } from '#executor/platforms/mercari/requests/mercariCall.ts';
import {
  MercariEndpoint,
  mercariJsonReadingRequest,
} from '#executor/platforms/mercari/requests/mercariRequests.ts';
import type { MercariListingSessionIds } from './mercariCategorySuggestion.ts';
import {
  MERCARI_IMAGE_SEARCH_MAX_PHOTO_LONG_EDGE,
  mercariImageSearchRequestBody,
  readMercariSoldListings,
} from './mercariImageSearch.ts';

export class MercariMarketResearch implements MarketResearchPort {
  readonly maxPhotoLongEdge = MERCARI_IMAGE_SEARCH_MAX_PHOTO_LONG_EDGE;
  readonly #session: PlatformSession;
  readonly #searchSessionIds: MercariListingSessionIds;

  constructor(session: PlatformSession, searchSessionIds: MercariListingSessionIds) {
    this.#session = session;
    this.#searchSessionIds = searchSessionIds;
  }

  async researchSoldListings(
    { photoBase64 }: { readonly photoBase64: string },
    productCondition: string | null,
  ): Promise<PlatformCallOutcome<readonly ResearchedSoldListing[]>> {
    const searchSessionId = this.#searchSessionIds.issueListingSessionId().replaceAll('-', '');
    const request = mercariJsonReadingRequest(
      MercariEndpoint.IMAGE_SEARCH,
      mercariImageSearchRequestBody(photoBase64, productCondition, searchSessionId),
    );
    return callMercari(this.#session, request, readMercariSoldListings);
  }
}
