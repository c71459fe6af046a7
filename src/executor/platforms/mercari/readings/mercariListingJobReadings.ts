import type { OwnListingReadingPort } from '#executor/jobs/adapterPorts/listingPorts.ts';
import type { PlatformCallOutcome } from '#executor/jobs/adapterPorts/platformCallOutcome.ts';
import {
  type SaleConfirmationLookupPort,
  type SaleLookupOutcome,
  type SaleReading,
  SaleReadingKind,
  type SalesListPageReadingPort,
} from '#executor/jobs/adapterPorts/salePorts.ts';
import {
  SalesListKind,
  type SalesListSpec,
} from '#executor/jobs/marketplaceLists/salesListRecords.ts';
import type { ListingSeen, OwnListingsRead } from '#executor/jobs/shared/listingSearchWindow.ts';
import type { PlatformSession } from '#executor/platformSessions/sessions/platformSession.ts';
import { PlatformResponseMeaning } from '#executor/platformSessions/triage/platformTriage.ts';
import { callMercari } from '#executor/platforms/mercari/requests/mercariCall.ts';
import {
  MERCARI_PLATFORM_CODE,
  MercariEndpoint,
  mercariItemDetailRequest,
  mercariProfileRequest,
  mercariReadingRequest,
} from '#executor/platforms/mercari/requests/mercariRequests.ts';
import { readMercariSessionAccount } from '#executor/platforms/mercari/requests/mercariSessionAccount.ts';
import { readMercariItem, saleReadingOfMercariItem } from './mercariItemReading.ts';
import { readMercariSalesListPage, readMercariSellingListPage } from './mercariListPages.ts';
import {
  decodeMercariSalesListPosition,
  type MercariListPosition,
  mercariSalesListQuery,
  mercariSellingListQuery,
} from './mercariListPositions.ts';

const OWN_LISTINGS_PAGE_LIMIT = 100;

export class MercariSalesListPageReading implements SalesListPageReadingPort {
  readonly #session: PlatformSession;

  constructor(session: PlatformSession) {
    this.#session = session;
  }

  async readSalesListPage(
    { salesListSpec }: { readonly salesListSpec: SalesListSpec },
    pagePosition: string | null,
  ): ReturnType<SalesListPageReadingPort['readSalesListPage']> {
    const position =
      pagePosition === null
        ? await readFirstPagePosition(this.#session)
        : succeeded(decodeMercariSalesListPosition(pagePosition));
    if (!position.isSucceeded) return position;
    const request = mercariReadingRequest(
      MercariEndpoint.OWN_LISTINGS,
      mercariSalesListQuery(salesListSpec.listKind, position.succeededValue),
    );
    return callMercari(this.#session, request, (body) =>
      readMercariSalesListPage(body, position.succeededValue.sellerId),
    );
  }
}

export class MercariOwnListingReading implements OwnListingReadingPort {
  readonly #session: PlatformSession;

  constructor(session: PlatformSession) {
    this.#session = session;
  }

  async readOwnListingsSince(boundary: Date): Promise<PlatformCallOutcome<OwnListingsRead>> {
    const firstPosition = await readFirstPagePosition(this.#session);
    if (!firstPosition.isSucceeded) return firstPosition;
    let position = firstPosition.succeededValue;
    const listingsSeen: ListingSeen[] = [];
    for (let pageNumber = 1; pageNumber <= OWN_LISTINGS_PAGE_LIMIT; pageNumber += 1) {
      const request = mercariReadingRequest(
        MercariEndpoint.OWN_LISTINGS,
        mercariSellingListQuery(position),
      );
      const page = await callMercari(this.#session, request, (body) =>
        readMercariSellingListPage(body, boundary),
      );
      if (!page.isSucceeded) return page;
      const { isReadPastBoundary, nextMaxPagerId } = page.succeededValue;
      listingsSeen.push(...page.succeededValue.listingsSeen);
      if (isReadPastBoundary || nextMaxPagerId === null) {
        return succeeded({ listingsSeen, isReadPastBoundary: true });
      }
      position = { ...position, maxPagerId: nextMaxPagerId };
    }
    return succeeded({ listingsSeen, isReadPastBoundary: false });
  }
}

export class MercariSaleConfirmationLookup implements SaleConfirmationLookupPort {
  readonly #session: PlatformSession;

  constructor(session: PlatformSession) {
    this.#session = session;
  }

  async lookUpSale({
    externalItemId,
  }: {
    readonly externalItemId: string;
  }): Promise<SaleLookupOutcome> {
    const request = mercariItemDetailRequest(externalItemId);
    const item = await callMercari(this.#session, request, readMercariItem);
    if (item.isSucceeded) {
      return { isRead: true, saleReading: saleReadingOfMercariItem(item.succeededValue) };
    }
    const { triage } = item;
    const isRefused = triage.meaning === PlatformResponseMeaning.PLATFORM_ERROR;
    return isRefused && (await this.#isInTrade(externalItemId))
      ? { isRead: true, saleReading: SOLD_WITHOUT_SALE_ID }
      : { isRead: false, triage };
  }

  /** Mercari may refuse to show single items for hours, while its lists go on. */
  async #isInTrade(externalItemId: string): Promise<boolean> {
    const reading = new MercariSalesListPageReading(this.#session);
    const trading = await reading.readSalesListPage({ salesListSpec: SALES_IN_PROGRESS }, null);
    return (
      trading.isSucceeded &&
      trading.succeededValue.pageContent.soldListings.some(
        (sold) => sold.externalItemId === externalItemId,
      )
    );
  }
}

const SALES_IN_PROGRESS: SalesListSpec = {
  platformCode: MERCARI_PLATFORM_CODE,
  listKind: SalesListKind.ACTIVE,
};

const SOLD_WITHOUT_SALE_ID: SaleReading = {
  kind: SaleReadingKind.SOLD,
  externalSaleId: null,
  isTradeCancelled: false,
};

/** Only the profile tells whose list is to be read. */
async function readFirstPagePosition(
  session: PlatformSession,
): Promise<PlatformCallOutcome<MercariListPosition>> {
  const profile = await callMercari(session, mercariProfileRequest(), readMercariSessionAccount);
  if (!profile.isSucceeded) return profile;
  return succeeded({ sellerId: profile.succeededValue.externalAccountId, maxPagerId: null });
}

function succeeded<Value>(succeededValue: Value): {
  readonly isSucceeded: true;
  readonly succeededValue: Value;
} {
  return { isSucceeded: true, succeededValue };
}
