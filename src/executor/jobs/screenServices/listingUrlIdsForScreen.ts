import type {
  ListingIdentifiers,
  SellingListPageReadingPort,
} from '#executor/jobs/adapterPorts/importPorts.ts';
import type { PlatformAdapter } from '#executor/jobs/adapterPorts/platformAdapterPorts.ts';
import { readSellingListUntilSeen } from '#executor/jobs/adapterPorts/sellingListReading.ts';
import { SellingListIncompleteReason } from '#executor/jobs/marketplaceLists/sellingListSteps.ts';
import type { AccountView } from '#executor/jobs/ports/jobPorts.ts';
import type { PlatformTriage } from '#executor/platformSessions/triage/platformTriage.ts';

export enum ListingUrlIdForScreenKind {
  IN_SELLING_LIST = 'IN_SELLING_LIST',
  /** The marketplace's page addresses hold the item id itself. */
  URL_ID_NOT_KEPT_APART = 'URL_ID_NOT_KEPT_APART',
  ACCOUNT_NOT_CONFIRMED = 'ACCOUNT_NOT_CONFIRMED',
  NOT_IN_SELLING_LIST = 'NOT_IN_SELLING_LIST',
  SELLING_LIST_NOT_READ_TO_END = 'SELLING_LIST_NOT_READ_TO_END',
  PAGE_NOT_READ = 'PAGE_NOT_READ',
}

export type ListingUrlIdForScreen =
  | { readonly kind: ListingUrlIdForScreenKind.IN_SELLING_LIST; readonly urlId: string }
  | {
      readonly kind:
        | ListingUrlIdForScreenKind.URL_ID_NOT_KEPT_APART
        | ListingUrlIdForScreenKind.ACCOUNT_NOT_CONFIRMED
        | ListingUrlIdForScreenKind.NOT_IN_SELLING_LIST;
    }
  | {
      readonly kind: ListingUrlIdForScreenKind.SELLING_LIST_NOT_READ_TO_END;
      readonly incompleteReason: Exclude<
        SellingListIncompleteReason,
        SellingListIncompleteReason.PAGE_NOT_READ
      >;
    }
  | { readonly kind: ListingUrlIdForScreenKind.PAGE_NOT_READ; readonly triage: PlatformTriage };

type ListingOnAccount = { readonly platformAccountId: string; readonly externalItemId: string };

type ListingUrlIdPorts = {
  readonly platformAdapters: ReadonlyMap<
    string,
    Pick<PlatformAdapter, 'listingIdentifierPageReading'>
  >;
  readonly accounts: Pick<AccountView, 'platformCodeOf'>;
  readonly reportPageNotRead: (platformCode: string, triage: PlatformTriage) => void;
};

/** Finds the id in a listing's page address. Equal questions share one reading. */
export class ListingUrlIdsForScreen {
  readonly #ports: ListingUrlIdPorts;
  readonly #readingByIdentity = new Map<string, Promise<ListingUrlIdForScreen>>();

  constructor(ports: ListingUrlIdPorts) {
    this.#ports = ports;
  }

  async readListingUrlId(
    listing: ListingOnAccount & { readonly platformCode: string },
  ): Promise<ListingUrlIdForScreen> {
    const { accounts, platformAdapters } = this.#ports;
    if (platformAdapters.get(listing.platformCode)?.listingIdentifierPageReading === null) {
      return { kind: ListingUrlIdForScreenKind.URL_ID_NOT_KEPT_APART };
    }
    const platformCode = accounts.platformCodeOf(listing.platformAccountId);
    const adapter = platformCode === undefined ? undefined : platformAdapters.get(platformCode);
    if (platformCode === undefined || !adapter) {
      return { kind: ListingUrlIdForScreenKind.ACCOUNT_NOT_CONFIRMED };
    }
    const pageReading = adapter.listingIdentifierPageReading;
    if (!pageReading) return { kind: ListingUrlIdForScreenKind.URL_ID_NOT_KEPT_APART };

    const identity = urlIdReadingIdentityOf(listing);
    const inProgress = this.#readingByIdentity.get(identity);
    if (inProgress) return inProgress;
    const reading = this.#read(platformCode, pageReading, listing.externalItemId).finally(() =>
      this.#readingByIdentity.delete(identity),
    );
    this.#readingByIdentity.set(identity, reading);
    return reading;
  }

  async #read(
    platformCode: string,
    pageReading: SellingListPageReadingPort<ListingIdentifiers>,
    externalItemId: string,
  ): Promise<ListingUrlIdForScreen> {
    const urlId = listingUrlIdOutcomeOfSellingList(
      await readSellingListUntilSeen(
        pageReading,
        (listing) => listing.externalItemId === externalItemId,
      ),
    );
    if (urlId.kind === ListingUrlIdForScreenKind.PAGE_NOT_READ) {
      this.#ports.reportPageNotRead(platformCode, urlId.triage);
    }
    return urlId;
  }
}

export function listingUrlIdOutcomeOfSellingList(
  outcome: Awaited<ReturnType<typeof readSellingListUntilSeen<ListingIdentifiers>>>,
): ListingUrlIdForScreen {
  if (outcome.isSeen) {
    return {
      kind: ListingUrlIdForScreenKind.IN_SELLING_LIST,
      urlId: outcome.listingSeen.urlId,
    };
  }
  const { reading } = outcome;
  if (reading.isReadToEnd) return { kind: ListingUrlIdForScreenKind.NOT_IN_SELLING_LIST };
  return reading.incompleteReason === SellingListIncompleteReason.PAGE_NOT_READ
    ? { kind: ListingUrlIdForScreenKind.PAGE_NOT_READ, triage: reading.triage }
    : {
        kind: ListingUrlIdForScreenKind.SELLING_LIST_NOT_READ_TO_END,
        incompleteReason: reading.incompleteReason,
      };
}

export function urlIdReadingIdentityOf({
  externalItemId,
  platformAccountId,
}: ListingOnAccount): string {
  return `${platformAccountId}:${externalItemId}`;
}
