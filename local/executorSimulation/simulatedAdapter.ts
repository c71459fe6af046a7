import { TokenRefreshMeans } from '#executor/jobs/adapterPorts/loginCheckPort.ts';
import type { PlatformAdapter } from '#executor/jobs/adapterPorts/platformAdapterPorts.ts';
import type { PlatformCallOutcome } from '#executor/jobs/adapterPorts/platformCallOutcome.ts';
import { SaleReadingKind } from '#executor/jobs/adapterPorts/salePorts.ts';
import { TradeState } from '#executor/jobs/marketplaceLists/salesListRecords.ts';
import { pointListedTimeOf } from '#executor/jobs/shared/listingSearchWindow.ts';
import { ListingTaskSendingOutcomeKind } from '#executor/jobs/shared/listingTaskRecords.ts';
import { LoginCheckOutcomeKind } from '#executor/jobs/shared/loginStatePolicy.ts';
import { PageObservationKind } from '#executor/jobs/shared/pageObservationKind.ts';
import { ContentItem, DesiredPageAction } from '#executor/jobs/shared/pageSyncRecords.ts';
import { ReconcileListKind, SHIPPING_NOT_READ } from '#executor/jobs/shared/reconcileRecords.ts';
import { PlatformErrorNumber } from '#executor/platformSessions/errors/platformErrorNumber.ts';
import type { PlatformRequestPacing } from '#executor/platformSessions/pacing/platformRequestPacing.ts';
import {
  PlatformResponseMeaning,
  type PlatformTriage,
} from '#executor/platformSessions/triage/platformTriage.ts';
import {
  type ExecutorPorts,
  type ListingShown,
  ListingState,
  type MarketplaceAnswer,
  type MarketplaceRequest,
  MarketplaceRequestKind,
} from './executorPorts.ts';
import { messagePortsOf } from './simulatedMessagePorts.ts';

const UNSENT = 'UNSENT';
const REPEATED_TASK_REFUSED_MILLISECONDS = 30 * 60_000;

const OBSERVATION_BY_STATE = {
  [ListingState.OPEN]: PageObservationKind.OPEN,
  [ListingState.ENDED]: PageObservationKind.ABSENT,
  [ListingState.SOLD]: PageObservationKind.SOLD,
} as const;

type SimulatedAdapterParts = {
  readonly ports: ExecutorPorts;
  readonly pacing: PlatformRequestPacing;
  /** The server is told what the page last looked like. */
  readonly onPageSeen: (listing: ListingShown) => void;
};

/** One record for all marketplaces, which asks the simulated one at its pace. */
export function simulatedAdapterOf(
  platformCode: string,
  { onPageSeen, pacing, ports }: SimulatedAdapterParts,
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
    onPageSeen(listing);
    return { isSucceeded: true, succeededValue: listing };
  };
  const readOwnListings = () => ask({ kind: MarketplaceRequestKind.READ_OWN_LISTINGS });
  const seenOf = ({ externalItemId, listedAt, title }: ListingShown) => ({
    externalItemId,
    title,
    listedTimeRange: pointListedTimeOf(new Date(listedAt)),
    imageReferencesOnPlatform: null,
  });

  const adapter: Partial<PlatformAdapter> = {
    platformCode,
    ...messagePortsOf(askWhole),
    settlementSourceReading: {
      readSettlementSource: async ({ period }) => {
        const answer = await askWhole({ kind: MarketplaceRequestKind.READ_SETTLEMENTS, period });
        if (!answer.isSucceeded) return answer;
        return {
          isSucceeded: true,
          succeededValue: {
            sourceBodySha256: '0'.repeat(64),
            readPeriod: period,
            sourceSettlements: answer.succeededValue.settlements ?? [],
          },
        };
      },
    },
    settlementOrderedDateReading: null,
    imageSending: {
      sendImage: async ({ displayOrder }) => {
        const sent = await ask({ kind: MarketplaceRequestKind.UPLOAD_IMAGE });
        return sent.isSucceeded
          ? {
              isSucceeded: true,
              succeededValue: { imageReferenceOnPlatform: `image ${displayOrder}`, displayOrder },
            }
          : sent;
      },
    },
    listingCreation: {
      createListing: async ({ isStillToCreate, listingTaskId, title, variants: [variant] }) => {
        const created = await ask(
          {
            kind: MarketplaceRequestKind.CREATE_LISTING,
            listingTaskId,
            title,
            price: variant?.price ?? 0,
          },
          isStillToCreate,
        );
        const [listing] = created.isSucceeded ? created.succeededValue : [];
        return listing
          ? {
              kind: ListingTaskSendingOutcomeKind.LISTING_CREATED,
              externalItemId: listing.externalItemId,
              urlId: null,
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
    isSentImageReferenceKeptOnListing: false,
    isImageMarkKeptOnListing: false,
    listingFieldMasterCheck: null,
    listedTimeReading: null,
    listedImageMarkReading: null,
    crossListingMarkReading: null,
    listingIdentifierPageReading: null,
    categoryInference: null,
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
    salesListPageReading: {
      readSalesListPage: async () => {
        const sold = await ask({ kind: MarketplaceRequestKind.READ_SALES_LIST });
        if (!sold.isSucceeded) return sold;
        const soldListings = sold.succeededValue.map(({ externalItemId, listedAt, price }) => ({
          idInSalesList: externalItemId,
          updateMarker: null,
          externalSaleIds: [`trade of ${externalItemId}`],
          externalItemId,
          externalVariantId: externalItemId,
          quantity: 1,
          soldPrice: price,
          tradeState: TradeState.IN_PROGRESS,
          urlId: null,
          listedAt: new Date(listedAt),
        }));
        const pageContent = { soldListings, emptyMessageShown: soldListings.length === 0 };
        return { isSucceeded: true, succeededValue: { pageContent, nextPagePosition: null } };
      },
    },
    saleConfirmationLookup: {
      lookUpSale: async ({ externalItemId }) => {
        const page = await readPage(externalItemId);
        if (!page.isSucceeded) return { isRead: false, triage: page.triage };
        const { state } = page.succeededValue;
        return {
          isRead: true,
          saleReading:
            state === ListingState.SOLD
              ? { kind: SaleReadingKind.SOLD, externalSaleId: null, isTradeCancelled: false }
              : { kind: SaleReadingKind.NOT_SOLD, isListingOpen: state === ListingState.OPEN },
        };
      },
    },
    pageSync: {
      readPageBeforeSending: async ({ externalItemId }) => {
        const page = await readPage(externalItemId);
        if (!page.isSucceeded) return page;
        const { price, state } = page.succeededValue;
        if (state !== ListingState.OPEN) {
          const { ALREADY_GONE, ALREADY_SOLD } = PlatformResponseMeaning;
          const meaning = state === ListingState.SOLD ? ALREADY_SOLD : ALREADY_GONE;
          return { isSucceeded: false, triage: triageFor(meaning) };
        }
        return {
          isSucceeded: true,
          succeededValue: {
            variationReadings: [{ variationId: '1', quantity: null, price }],
            quantitiesInOrdersNotYetApplied: [],
            observedListingFields: null,
          },
        };
      },
      sendPageSync: async ({ externalItemId }, plan) => {
        const price = plan.contentToSendOnPage?.variations
          .flatMap(({ itemValues }) => itemValues)
          .find((value) => value.item === ContentItem.PRICE)?.price;
        const sent =
          plan.pageOperationToSend === DesiredPageAction.END || price === undefined
            ? await ask({ kind: MarketplaceRequestKind.END_PAGE, externalItemId })
            : await ask({ kind: MarketplaceRequestKind.CHANGE_PRICE, externalItemId, price });
        return sent.isSucceeded
          ? { isSent: true, addedVariations: [] }
          : {
              isSent: false,
              triage: sent.triage,
              failedSendingSides: plan.sendingSides,
              receivedWarning: null,
              pageOperationSentBeforeFailure: null,
            };
      },
      rereadPage: async ({ externalItemId }) => {
        const page = await readPage(externalItemId);
        if (!page.isSucceeded) return { isRead: false, triage: page.triage };
        const { price, state } = page.succeededValue;
        return {
          isRead: true,
          variationReadings: [{ variationId: '1', quantity: null, price }],
          observationKind: OBSERVATION_BY_STATE[state],
        };
      },
      checkPage: async ({ externalItemId }) => {
        const page = await readPage(externalItemId);
        return page.isSucceeded
          ? { isRead: true, observationKind: OBSERVATION_BY_STATE[page.succeededValue.state] }
          : { isRead: false, triage: page.triage };
      },
    },
    loginCheck: {
      tokenRefreshMeans: TokenRefreshMeans.NONE,
      refreshToken: async () => ({
        isSucceeded: false,
        triage: triageFor(PlatformResponseMeaning.UNKNOWN),
      }),
      checkLogin: async () => {
        const login = await ask({ kind: MarketplaceRequestKind.CHECK_LOGIN });
        return login.isSucceeded
          ? {
              kind: LoginCheckOutcomeKind.CONFIRMED,
              sessionAccount: { externalAccountId: platformCode, displayName: platformCode },
            }
          : { kind: LoginCheckOutcomeKind.FAILED, triage: login.triage };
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
              observedPrices: [],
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
            pageState: { observationKind: OBSERVATION_BY_STATE[page.succeededValue.state] },
            observedPrices: [],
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

function triageOf(answer: MarketplaceAnswer | typeof UNSENT | null): PlatformTriage {
  if (answer === UNSENT) {
    const { number } = PlatformErrorNumber.NO_LONGER_TO_SEND;
    return { ...triageFor(PlatformResponseMeaning.NETWORK), errorNumber: number };
  }
  if (answer === null) return triageFor(PlatformResponseMeaning.NETWORK);
  const { httpStatus } = answer;
  switch (httpStatus) {
    case 401:
      return triageFor(PlatformResponseMeaning.AUTHENTICATION);
    case 409:
      return triageFor(PlatformResponseMeaning.DUPLICATE_SUBMISSION_REFUSED);
    case 429:
      return triageFor(PlatformResponseMeaning.RATE_LIMITED);
    default:
      return {
        ...triageFor(PlatformResponseMeaning.UNKNOWN),
        exchangeClue: { endpoint: 'any', httpStatus },
      };
  }
}

function triageFor(meaning: PlatformResponseMeaning): PlatformTriage {
  const errorNumber = `E-SIMULATION-${meaning}`;
  return { meaning, errorNumber, platformErrorCode: null, platformMessage: null };
}
