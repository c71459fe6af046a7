import {
  type ImportedListingDetails,
  ImportedListingState,
} from '#executor/jobs/adapterPorts/importPorts.ts';
import { TokenRefreshMeans } from '#executor/jobs/adapterPorts/loginCheckPort.ts';
import type { PlatformAdapter } from '#executor/jobs/adapterPorts/platformAdapterPorts.ts';
import type { PlatformCallOutcome } from '#executor/jobs/adapterPorts/platformCallOutcome.ts';
import {
  PlatformOperationUnitKind,
  runInPlatformOperationUnit,
} from '#executor/jobs/adapterPorts/platformOperationUnitPort.ts';
import { SaleReadingKind } from '#executor/jobs/adapterPorts/salePorts.ts';
import { type SoldListing, TradeState } from '#executor/jobs/marketplaceLists/salesListRecords.ts';
import { ListingStateInSellingList } from '#executor/jobs/marketplaceLists/sellingListSteps.ts';
import { CategoryInferenceKind } from '#executor/jobs/shared/categoryInferenceKinds.ts';
import { pointListedTimeOf } from '#executor/jobs/shared/listingSearchWindow.ts';
import { ListingTaskSendingOutcomeKind } from '#executor/jobs/shared/listingTaskRecords.ts';
import { LoginCheckOutcomeKind } from '#executor/jobs/shared/loginStatePolicy.ts';
import { PageObservationKind } from '#executor/jobs/shared/pageObservationKind.ts';
import { ReconcileListKind, SHIPPING_NOT_READ } from '#executor/jobs/shared/reconcileRecords.ts';
import type { PlatformRequestPacing } from '#executor/platformSessions/pacing/platformRequestPacing.ts';
import { PlatformResponseMeaning } from '#executor/platformSessions/triage/platformTriage.ts';
import {
  type ExecutorPorts,
  type ListingShown,
  ListingState,
  type MarketplaceAnswer,
  type MarketplaceRequest,
  MarketplaceRequestKind,
  type SaleInList,
  type SettlementShown,
} from './executorPorts.ts';
import { hasPagesWithStock } from './platformAccounts.ts';
import { messagePortsOf } from './simulatedMessagePorts.ts';
import { OBSERVATION_BY_STATE, pageSyncPortOf } from './simulatedPageSync.ts';
import { triageFor, triageOf, UNSENT } from './simulatedTriage.ts';

const REPEATED_TASK_REFUSED_MILLISECONDS = 30 * 60_000;
/** Of a large shop. */
const SELLING_LIST_PAGES = 100;

type SimulatedAdapterParts = {
  readonly ports: ExecutorPorts;
  readonly pacing: PlatformRequestPacing;
};

/** One record for all marketplaces, which asks the simulated one at its pace. */
export function simulatedAdapterOf(
  platformCode: string,
  { pacing, ports }: SimulatedAdapterParts,
): PlatformAdapter {
  const askWhole = async (
    request: MarketplaceRequest,
    isStillToSend: () => Promise<boolean> = async () => true,
  ): Promise<PlatformCallOutcome<MarketplaceAnswer>> => {
    const answer = await pacing.sendPaced<MarketplaceAnswer | typeof UNSENT | null>({
      platformCode,
      send: async () =>
        (await isStillToSend()) ? ports.marketplace.send(platformCode, request) : UNSENT,
      httpStatusOfAnswer: (one) => (one === null || one === UNSENT ? null : one.httpStatus),
      answerWhileHeld: UNSENT,
    });
    return answer !== null && answer !== UNSENT && answer.httpStatus === 200
      ? { isSucceeded: true, succeededValue: answer }
      : { isSucceeded: false, triage: triageOf(answer) };
  };
  const ask = async (
    ...request: Parameters<typeof askWhole>
  ): Promise<PlatformCallOutcome<readonly ListingShown[]>> => {
    const answer = await askWhole(...request);
    return answer.isSucceeded
      ? { isSucceeded: true, succeededValue: answer.succeededValue.listings }
      : answer;
  };
  const readPage = async (externalItemId: string): Promise<PlatformCallOutcome<ListingShown>> => {
    const page = await ask({ kind: MarketplaceRequestKind.READ_PAGE, externalItemId });
    if (!page.isSucceeded) return page;
    const [listing] = page.succeededValue;
    if (!listing)
      return { isSucceeded: false, triage: triageFor(PlatformResponseMeaning.ALREADY_GONE) };
    return { isSucceeded: true, succeededValue: listing };
  };
  const readOwnListings = () => ask({ kind: MarketplaceRequestKind.READ_OWN_LISTINGS });
  // Its list of what is on sale names the photos. No marketplace's list of sales does.
  const hasListsWithPhotos = platformCode === 'YAHOO_FURIMA';
  const seenOf = ({ externalItemId, listedAt, photoIds, title }: ListingShown) => ({
    externalItemId,
    title,
    listedTimeRange: pointListedTimeOf(new Date(listedAt)),
    imageReferencesOnPlatform: hasListsWithPhotos ? photoIds : null,
  });

  const adapter: Partial<PlatformAdapter> = {
    platformCode,
    ...messagePortsOf(askWhole),
    settlementSourceReading: {
      readSettlementSource: async ({ period }) => {
        const sourceSettlements: SettlementShown[] = [];
        for (let pageNumber = 1; ; pageNumber += 1) {
          const kind = MarketplaceRequestKind.READ_SETTLEMENTS;
          const answer = await askWhole({ kind, period, pageNumber });
          if (!answer.isSucceeded) return answer;
          const { hasMoreSettlements, settlements = [] } = answer.succeededValue;
          sourceSettlements.push(...settlements);
          if (!hasMoreSettlements) break;
        }
        return {
          isSucceeded: true,
          succeededValue: {
            sourceBodySha256: '0'.repeat(64),
            readPeriod: period,
            sourceSettlements,
          },
        };
      },
    },
    settlementOrderedDateReading: null,
    imageSending: {
      sendImage: async ({ displayOrder }) => {
        const sent = await askWhole({ kind: MarketplaceRequestKind.UPLOAD_IMAGE });
        if (!sent.isSucceeded) return sent;
        const imageReferenceOnPlatform = sent.succeededValue.uploadedPhotoId ?? '';
        return { isSucceeded: true, succeededValue: { imageReferenceOnPlatform, displayOrder } };
      },
    },
    listingCreation: {
      createListing: async ({ isStillToCreate, listingTaskId, sentImages, title, variants }) => {
        const created = await ask(
          {
            kind: MarketplaceRequestKind.CREATE_LISTING,
            listingTaskId,
            title,
            price: variants[0]?.price ?? 0,
            variants: variants.map(({ quantity, variationId }) => ({
              name: variationId,
              quantity,
            })),
            photoIds: sentImages.map((image) => image.imageReferenceOnPlatform),
          },
          isStillToCreate,
        );
        const [listing] = created.isSucceeded ? created.succeededValue : [];
        return listing
          ? {
              kind: ListingTaskSendingOutcomeKind.LISTING_CREATED,
              externalItemId: listing.externalItemId,
              urlId: null,
              listedVariantsOnPlatform: listing.variants.map(({ externalVariantId, name }) => ({
                variationId: name,
                externalVariantId,
              })),
            }
          : {
              kind: ListingTaskSendingOutcomeKind.CREATION_REQUEST_NOT_SUCCEEDED,
              responseTriage: created.isSucceeded
                ? triageFor(PlatformResponseMeaning.UNKNOWN)
                : created.triage,
              receivedWarning: null,
            };
      },
    },
    duplicateSubmissionRefusal:
      platformCode === 'MERCARI'
        ? {
            confirmedRefusalWindowMilliseconds: REPEATED_TASK_REFUSED_MILLISECONDS,
            isSubmissionTokenKeptAcrossClaims: true,
            isRefusedForSameTitleAsLastListing: false,
            isRefusedOnlyForOwnSubmission: true,
            submissionTokenOf: () => null,
          }
        : null,
    isSentImageReferenceKeptOnListing: hasListsWithPhotos,
    isImageMarkKeptOnListing: false,
    listingFieldMasterCheck: null,
    listedTimeReading: null,
    listedImageMarkReading: null,
    crossListingMarkReading: null,
    listingIdentifierPageReading: null,
    categoryInference: {
      inferenceKind: CategoryInferenceKind.TITLE,
      inferCategoriesFromTitle: async () => {
        const answer = await askWhole({ kind: MarketplaceRequestKind.INFER_CATEGORY });
        if (!answer.isSucceeded) return answer;
        const candidates = { inferredCategoryIds: ['1'], candidateBrandIds: [null] };
        return { isSucceeded: true, succeededValue: candidates };
      },
    },
    requiredListingFields: [],
    ownListingReading: {
      readOwnListingsSince: async () => {
        const listings = await readOwnListings();
        return listings.isSucceeded
          ? {
              isSucceeded: true,
              succeededValue: {
                listingsSeen: listings.succeededValue.map((one) => ({
                  ...seenOf(one),
                  urlId: null,
                })),
                isReadPastBoundary: true,
              },
            }
          : listings;
      },
    },
    sellingListPageReading: {
      pageLimit: SELLING_LIST_PAGES,
      readSellingListPage: async (pagePosition) => {
        const listings = await readOwnListings();
        if (!listings.isSucceeded) return listings;
        const pageNumber = Number(pagePosition ?? 1);
        const listing = {
          externalItemId: `listed by hand ${pageNumber}`,
          title: '商品',
          price: 1000,
          firstImageUrl: null,
          platformListedAt: null,
          listingState: ListingStateInSellingList.OPEN,
        };
        const nextPagePosition = pageNumber < SELLING_LIST_PAGES ? String(pageNumber + 1) : null;
        return {
          isSucceeded: true,
          succeededValue: { listingsSeen: [listing], nextPagePosition, totalListingCount: null },
        };
      },
    },
    salesListPageReading: {
      readSalesListPage: async (_salesList, pagePosition) => {
        const afterCount = Number(pagePosition ?? 0);
        const page = await askWhole({ kind: MarketplaceRequestKind.READ_SALES_LIST, afterCount });
        if (!page.isSucceeded) return page;
        const { nextAfterCount = null, sales = [] } = page.succeededValue.salesList ?? {};
        const pageContent = {
          soldListings: sales.map((sale) => soldListingOf(platformCode, sale)),
          emptyMessageShown: sales.length === 0,
        };
        const nextPagePosition = nextAfterCount === null ? null : String(nextAfterCount);
        return { isSucceeded: true, succeededValue: { pageContent, nextPagePosition } };
      },
    },
    saleConfirmationLookup: {
      lookUpSale: async ({ externalItemId }) => {
        const page = await readPage(externalItemId);
        if (!page.isSucceeded) return { isRead: false, triage: page.triage };
        const { sales, state } = page.succeededValue;
        const sale = sales.at(-1);
        return {
          isRead: true,
          // The buyer's order came to nothing, and the marketplace has put the item back on sale.
          saleReading:
            sale && state !== ListingState.OPEN
              ? {
                  kind: SaleReadingKind.SOLD,
                  externalSaleId: null,
                  isTradeCancelled: sale.cancelledAt !== null,
                }
              : { kind: SaleReadingKind.NOT_SOLD, isListingOpen: state === ListingState.OPEN },
        };
      },
    },
    importDetailReading: {
      readImportDetail: async ({ externalItemId }) => {
        const page = await readPage(externalItemId);
        if (!page.isSucceeded) return page;
        const { price, title } = page.succeededValue;
        const listingDetails: ImportedListingDetails = {
          title,
          price,
          description: null,
          imageUrls: [],
          condition: null,
          shipping: SHIPPING_NOT_READ,
          listingFields: {},
          variations: null,
          quantity: null,
          urlId: null,
          numericItemId: null,
          auctionResubmit: null,
        };
        const listingState = ImportedListingState.OPEN;
        return { isSucceeded: true, succeededValue: { listingState, listingDetails } };
      },
    },
    listingVariationsReading: {
      readListingVariations: async ({ externalItemId }) => {
        const page = await readPage(externalItemId);
        if (!page.isSucceeded) return page;
        const variations = page.succeededValue.variants.map(
          ({ externalVariantId, name, quantity }) => ({
            externalVariationId: externalVariantId,
            variationName: name,
            quantity,
          }),
        );
        return { isSucceeded: true, succeededValue: variations };
      },
    },
    pageSync: pageSyncPortOf(platformCode, { ask, readPage }),
    loginCheck: {
      tokenRefreshMeans: TokenRefreshMeans.NONE,
      refreshToken: async () => ({
        isSucceeded: false,
        triage: triageFor(PlatformResponseMeaning.UNKNOWN),
      }),
      checkLogin: async () => {
        const login = await runInPlatformOperationUnit(
          pacing,
          { platformCode, unitKind: PlatformOperationUnitKind.LOGIN_CHECK },
          () => askWhole({ kind: MarketplaceRequestKind.CHECK_LOGIN }),
        );
        if (!login.isSucceeded) return { kind: LoginCheckOutcomeKind.FAILED, triage: login.triage };
        const { externalAccountId = platformCode } = login.succeededValue;
        return {
          kind: LoginCheckOutcomeKind.CONFIRMED,
          sessionAccount: { externalAccountId, displayName: externalAccountId },
        };
      },
    },
    reconcileReading: {
      listPageReadings: {
        [ReconcileListKind.SELLING]: {
          readReconcileListPage: async () => {
            const listings = await readOwnListings();
            if (!listings.isSucceeded) return listings;
            const listingsSeen = listings.succeededValue.map((one) => ({
              ...seenOf(one),
              observationKind: PageObservationKind.OPEN,
              observedPrices: observedPricesOf(one),
              reactionIndicators: null,
              expiryTimeClue: null,
            }));
            return { isSucceeded: true, succeededValue: { listingsSeen, nextPagePosition: null } };
          },
        },
        [ReconcileListKind.DRAFTS]: null,
      },
      closedListCleanup: null,
      watchedTradeReading: null,
      lookUpPage: async ({ externalItemId }) => {
        const page = await readPage(externalItemId);
        if (!page.isSucceeded) return page;
        return {
          isSucceeded: true,
          succeededValue: {
            pageState: { observationKind: observationKindOf(platformCode, page.succeededValue) },
            observedPrices: observedPricesOf(page.succeededValue),
            expiryTimeClue: null,
            crossListingMark: null,
            observedListingFields: null,
            observedShipping: SHIPPING_NOT_READ,
          },
        };
      },
    },
  };
  return adapter as PlatformAdapter; // nothing in the simulation asks for the rest
}

/** A page with stock stays there without a piece. */
const observationKindOf = (platformCode: string, { state }: ListingShown) =>
  state === ListingState.ENDED && hasPagesWithStock(platformCode)
    ? PageObservationKind.STOPPED
    : OBSERVATION_BY_STATE[state];

/** Each list tells something else of when and what was sold. */
const soldListingOf = (platformCode: string, sale: SaleInList): SoldListing => ({
  idInSalesList: sale.saleId,
  updateMarker:
    platformCode === 'RAKUMA'
      ? null
      : { timestamp: inWholeSeconds(sale.cancelledAt ?? sale.soldAt), orderStatus: null },
  externalSaleIds: [sale.saleId],
  externalItemId: sale.externalItemId,
  externalVariantId: sale.externalVariantId,
  quantity: sale.quantity,
  soldPrice: sale.price,
  tradeState: sale.cancelledAt === null ? TradeState.IN_PROGRESS : TradeState.CANCELLED,
  urlId: null,
  listedAt: LISTS_WITHOUT_LISTED_TIME.includes(platformCode) ? null : new Date(sale.listedAt),
  ...(platformCode.startsWith('YAHOO') && { title: sale.title }),
});

const LISTS_WITHOUT_LISTED_TIME = ['MERCARI_SHOPS', 'YAHOO_AUCTION'];

const inWholeSeconds = (milliseconds: number): Date =>
  new Date(Math.floor(milliseconds / 1000) * 1000);

const observedPricesOf = ({ price, variants }: ListingShown) =>
  variants.map(({ externalVariantId }) => ({ externalVariantId, price }));
