import {
  type ImportDetail,
  type ImportDetailReadingPort,
  type ImportedListingDetails,
  ImportedListingState,
  type ListingToImport,
} from '#executor/jobs/adapterPorts/importPorts.ts';
import type { PlatformCallOutcome } from '#executor/jobs/adapterPorts/platformCallOutcome.ts';
import type { PlatformSession } from '#executor/platformSessions/sessions/platformSession.ts';
import { callMercari } from '#executor/platforms/mercari/requests/mercariCall.ts';
import {
  mercariItemDetailRequest,
  mercariListingDetailRequest,
} from '#executor/platforms/mercari/requests/mercariRequests.ts';
import { readMercariImportedListingDetails } from './mercariImportedListing.ts';
import { importedListingStateOfMercariItem, readMercariItem } from './mercariItemReading.ts';

type ItemState = {
  readonly listingState: NonNullable<ReturnType<typeof importedListingStateOfMercariItem>>;
  readonly price: number | null;
};

export class MercariImportDetailReading implements ImportDetailReadingPort {
  readonly #session: PlatformSession;

  constructor(session: PlatformSession) {
    this.#session = session;
  }

  async readImportDetail(listing: ListingToImport): Promise<PlatformCallOutcome<ImportDetail>> {
    const itemState = await this.#readItemState(listing);
    if (!itemState.isSucceeded) return itemState;
    const { listingState, price } = itemState.succeededValue;
    if (
      listingState === ImportedListingState.TRADING ||
      listingState === ImportedListingState.SOLD
    ) {
      return { isSucceeded: true, succeededValue: { listingState } };
    }
    const details = await this.#readListingDetails(listing, price);
    return details.isSucceeded
      ? {
          isSucceeded: true,
          succeededValue: { listingState, listingDetails: details.succeededValue },
        }
      : details;
  }

  /** A cancelled item has no state to import; the table of known answers names it as gone. */
  #readItemState({ externalItemId }: ListingToImport): Promise<PlatformCallOutcome<ItemState>> {
    return callMercari(this.#session, mercariItemDetailRequest(externalItemId), (body) => {
      const item = readMercariItem(body);
      const listingState = item && importedListingStateOfMercariItem(item);
      return item && listingState && { listingState, price: item.price };
    });
  }

  #readListingDetails(
    { externalItemId, shouldReadPrice }: ListingToImport,
    price: number | null,
  ): Promise<PlatformCallOutcome<ImportedListingDetails>> {
    return callMercari(this.#session, mercariListingDetailRequest(externalItemId), (body) =>
      readMercariImportedListingDetails(body, shouldReadPrice ? price : null),
    );
  }
}
