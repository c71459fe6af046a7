import type { PageSyncPort } from '#executor/jobs/adapterPorts/pageSyncPort.ts';
import type { PlatformCallOutcome } from '#executor/jobs/adapterPorts/platformCallOutcome.ts';
import { PageObservationKind } from '#executor/jobs/shared/pageObservationKind.ts';
import {
  ContentItem,
  DesiredPageAction,
  type PageSyncSendingPlan,
  type PageToSync,
  type VariationReading,
} from '#executor/jobs/shared/pageSyncRecords.ts';
import { PlatformResponseMeaning } from '#executor/platformSessions/triage/platformTriage.ts';
import {
  type ListingShown,
  ListingState,
  type MarketplaceRequest,
  MarketplaceRequestKind,
} from './executorPorts.ts';
import { hasPagesWithStock } from './platformAccounts.ts';
import { triageFor } from './simulatedTriage.ts';

export const OBSERVATION_BY_STATE = {
  [ListingState.OPEN]: PageObservationKind.OPEN,
  [ListingState.ENDED]: PageObservationKind.ABSENT,
  [ListingState.SOLD]: PageObservationKind.SOLD,
} as const;

type PageSyncRequests = {
  readonly ask: (
    request: MarketplaceRequest,
  ) => Promise<PlatformCallOutcome<readonly ListingShown[]>>;
  readonly readPage: (externalItemId: string) => Promise<PlatformCallOutcome<ListingShown>>;
};

/** What an adapter does to pages that are open. */
export function pageSyncPortOf(
  platformCode: string,
  { ask, readPage }: PageSyncRequests,
): PageSyncPort {
  const readingsOf = (
    { listedVariations }: PageToSync,
    { price, variants }: ListingShown,
  ): readonly VariationReading[] =>
    listedVariations.map(({ externalVariantId, variationId }) => ({
      variationId,
      quantity: hasPagesWithStock(platformCode)
        ? (variants.find((one) => one.externalVariantId === externalVariantId)?.quantity ?? 0)
        : null,
      price,
    }));
  const changeCounts = new Map<string, number>();

  return {
    readPageBeforeSending: async (page) => {
      const read = await readPage(page.externalItemId);
      if (!read.isSucceeded) return read;
      const { changeCount, sales, state } = read.succeededValue;
      const isToSellAgain =
        state === ListingState.ENDED &&
        hasPagesWithStock(platformCode) &&
        page.pageSyncToSend.desiredPageAction !== DesiredPageAction.END;
      if (state !== ListingState.OPEN && !isToSellAgain) {
        const { ALREADY_GONE, ALREADY_SOLD } = PlatformResponseMeaning;
        const meaning = state === ListingState.SOLD ? ALREADY_SOLD : ALREADY_GONE;
        return { isSucceeded: false, triage: triageFor(meaning) };
      }
      changeCounts.set(page.externalItemId, changeCount);
      const taken = page.pageSyncToSend.tradesAppliedToStock.map((one) => one.externalSaleId);
      const quantitiesInOrders = page.listedVariations.map((listed) => ({
        variationId: listed.variationId,
        quantity: sales
          .filter(
            ({ cancelledAt, externalVariantId, saleId }) =>
              externalVariantId === listed.externalVariantId &&
              cancelledAt === null &&
              !taken.includes(saleId),
          )
          .reduce((sum, { quantity }) => sum + quantity, 0),
      }));
      return {
        isSucceeded: true,
        succeededValue: {
          variationReadings: readingsOf(page, read.succeededValue),
          quantitiesInOrdersNotYetApplied: quantitiesInOrders.filter((one) => one.quantity > 0),
          observedListingFields: null,
        },
      };
    },
    sendPageSync: async (page, plan) => {
      const { externalItemId } = page;
      const sent = await ask(
        plan.pageOperationToSend === DesiredPageAction.END
          ? { kind: MarketplaceRequestKind.END_PAGE, externalItemId }
          : {
              kind: MarketplaceRequestKind.CHANGE_PAGE,
              externalItemId,
              changeCount: hasPagesWithStock(platformCode)
                ? (changeCounts.get(externalItemId) ?? 0)
                : null,
              price: priceIn(plan),
              quantities: plan.quantitiesToSend.flatMap(({ quantity, variationId }) => {
                const listed = page.listedVariations.find((one) => one.variationId === variationId);
                const externalVariantId = listed?.externalVariantId;
                return externalVariantId ? [{ externalVariantId, quantity }] : [];
              }),
            },
      );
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
    rereadPage: async (page) => {
      const read = await readPage(page.externalItemId);
      if (!read.isSucceeded) return { isRead: false, triage: read.triage };
      return {
        isRead: true,
        variationReadings: readingsOf(page, read.succeededValue),
        observationKind: OBSERVATION_BY_STATE[read.succeededValue.state],
      };
    },
    checkPage: async ({ externalItemId }) => {
      const read = await readPage(externalItemId);
      return read.isSucceeded
        ? { isRead: true, observationKind: OBSERVATION_BY_STATE[read.succeededValue.state] }
        : { isRead: false, triage: read.triage };
    },
  };
}

const priceIn = ({ contentToSendOnPage }: PageSyncSendingPlan): number | null =>
  contentToSendOnPage?.variations
    .flatMap(({ itemValues }) => itemValues)
    .find((value) => value.item === ContentItem.PRICE)?.price ?? null;
