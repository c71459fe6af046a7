import type {
  ListingInSellingList,
  SellingListPage,
  SellingListPageReadingPort,
} from '#executor/jobs/adapterPorts/importPorts.ts';
import type { PlatformCallOutcome } from '#executor/jobs/adapterPorts/platformCallOutcome.ts';
import type { PlatformSession } from '#executor/platformSessions/sessions/platformSession.ts';
import { MercariImportReadingErrorNumber } from '#executor/platforms/mercari/errors/mercariImportReadingErrorNumber.ts';
import { callMercari } from '#executor/platforms/mercari/requests/mercariCall.ts';
import {
  MercariEndpoint,
  mercariProfileRequest,
  mercariReadingRequest,
} from '#executor/platforms/mercari/requests/mercariRequests.ts';
import { readMercariSessionAccount } from '#executor/platforms/mercari/requests/mercariSessionAccount.ts';
import { CallerMistakeError } from '#shared/errors/numberedError.ts';
import { readMercariSellingListPageForImport } from './mercariListPages.ts';
import {
  type MercariListPosition,
  mercariListPositionOf,
  mercariSellingListQuery,
} from './mercariListPositions.ts';

export const MERCARI_SELLING_LIST_PAGE_LIMIT = 100;

/** Reads the seller's open and stopped listings, each page in the caller's own way. */
export class MercariSellingListFetching<Page> {
  readonly #session: PlatformSession;
  readonly #readPage: (body: unknown, sellerId: string) => Page | null;

  constructor(
    session: PlatformSession,
    readPage: (body: unknown, sellerId: string) => Page | null,
  ) {
    this.#session = session;
    this.#readPage = readPage;
  }

  /** Only the profile tells whose list it is; later pages carry the seller in their position. */
  async readFirstPage(): Promise<PlatformCallOutcome<Page>> {
    const profile = await callMercari(
      this.#session,
      mercariProfileRequest(),
      readMercariSessionAccount,
    );
    if (!profile.isSucceeded) return profile;
    const { externalAccountId } = profile.succeededValue;
    return this.readListPage({ sellerId: externalAccountId, maxPagerId: null });
  }

  async readListPage(position: MercariListPosition): Promise<PlatformCallOutcome<Page>> {
    const request = mercariReadingRequest(
      MercariEndpoint.OWN_LISTINGS,
      mercariSellingListQuery(position),
    );
    return callMercari(this.#session, request, (body) => this.#readPage(body, position.sellerId));
  }
}

export class MercariSellingListPageReading implements SellingListPageReadingPort {
  readonly pageLimit = MERCARI_SELLING_LIST_PAGE_LIMIT;
  readonly #fetching: MercariSellingListFetching<SellingListPage<ListingInSellingList>>;

  constructor(session: PlatformSession) {
    this.#fetching = new MercariSellingListFetching(session, readMercariSellingListPageForImport);
  }

  async readSellingListPage(
    nextPagePosition: string | null,
  ): Promise<PlatformCallOutcome<SellingListPage<ListingInSellingList>>> {
    if (nextPagePosition === null) return this.#fetching.readFirstPage();
    const position = mercariListPositionOf(nextPagePosition);
    if (position) return this.#fetching.readListPage(position);
    throw new CallerMistakeError(MercariImportReadingErrorNumber.SELLING_LIST_POSITION_MALFORMED, {
      nextPagePosition,
    });
  }
}
