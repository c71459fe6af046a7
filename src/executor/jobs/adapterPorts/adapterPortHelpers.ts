import { ReconcileErrorNumber } from '#executor/jobs/errors/reconcileErrorNumber.ts';
import {
  type SalesListReadFailureKind,
  salesListReadFailureKindOf,
} from '#executor/jobs/marketplaceLists/salesListPageDecision.ts';
import type { SalesListPageContent } from '#executor/jobs/marketplaceLists/salesListRecords.ts';
import { CallerMistakeError } from '#shared/errors/numberedError.ts';
import type { ImageToSend, SentImage } from '../shared/listingTaskRecords.ts';
import {
  type LookedUpPage,
  type PageLookupOutcome,
  PageLookupOutcomeKind,
  ReconcileListKind,
} from '../shared/reconcileRecords.ts';
import type { ImageSendingPort } from './listingPorts.ts';
import type { MarketplacePorts } from './platformAdapterPorts.ts';
import type { PlatformCallOutcome } from './platformCallOutcome.ts';
import type {
  DraftSearchPort,
  ReconcileListPageReadingPort,
  ReconcileReadingPort,
} from './reconcilePorts.ts';
import type { CategoryCandidates } from './researchPorts.ts';

/** Stops at the first image that the marketplace doesn't take. */
export async function sendImagesInOrder(
  imageSending: ImageSendingPort,
  images: readonly ImageToSend[],
): Promise<PlatformCallOutcome<readonly SentImage[]>> {
  const sentImages: SentImage[] = [];
  for (const image of images) {
    const outcome = await imageSending.sendImage(image);
    if (!outcome.isSucceeded) return outcome;
    sentImages.push(outcome.succeededValue);
  }
  return { isSucceeded: true, succeededValue: sentImages };
}

type SalesListPageRead = {
  readonly pageContent: SalesListPageContent;
  readonly nextPagePosition: string | null;
};

export type SalesListPageReading =
  | (SalesListPageRead & { readonly isRead: true })
  | { readonly isRead: false; readonly failureKind: SalesListReadFailureKind };

export function salesListPageReadingOf(
  outcome: PlatformCallOutcome<SalesListPageRead>,
): SalesListPageReading {
  return outcome.isSucceeded
    ? { isRead: true, ...outcome.succeededValue }
    : { isRead: false, failureKind: salesListReadFailureKindOf(outcome.triage) };
}

/** The lists that tell the states of pages. The list of closed listings is only cleaned up. */
export function declaredObservedReconcileListKindsOf({
  listPageReadings,
}: ReconcileReadingPort): readonly ReconcileListKind[] {
  return ([ReconcileListKind.SELLING, ReconcileListKind.DRAFTS] as const).filter(
    (listKind) => listPageReadings[listKind] !== null,
  );
}

export function declaredReconcileListKindsOf(
  reconcileReading: ReconcileReadingPort,
): readonly ReconcileListKind[] {
  return [
    ...declaredObservedReconcileListKindsOf(reconcileReading),
    ...(reconcileReading.closedListCleanup ? [ReconcileListKind.CLOSED_UNSOLD] : []),
  ];
}

export function reconcileListPageReadingOf(
  reconcileReading: ReconcileReadingPort,
  listKind: ReconcileListKind,
): ReconcileListPageReadingPort | null {
  if (listKind !== ReconcileListKind.SELLING) throw undeclaredList(reconcileReading, listKind);
  return reconcileReading.listPageReadings.SELLING;
}

export function draftSearchPortOf(reconcileReading: ReconcileReadingPort): DraftSearchPort {
  const draftSearch = reconcileReading.listPageReadings.DRAFTS;
  if (!draftSearch) throw undeclaredList(reconcileReading, ReconcileListKind.DRAFTS);
  return draftSearch;
}

export function pageLookupOutcomeOf(outcome: PlatformCallOutcome<LookedUpPage>): PageLookupOutcome {
  return outcome.isSucceeded
    ? {
        kind: PageLookupOutcomeKind.STATE_READ,
        observationKind: outcome.succeededValue.pageState.observationKind,
      }
    : {
        kind: PageLookupOutcomeKind.STATE_NOT_READ,
        responseMeaning: outcome.triage.meaning,
      };
}

export function candidatesWithoutBrandIdsOf(
  inferredCategoryIds: readonly string[] | null,
): CategoryCandidates | null {
  return inferredCategoryIds && { inferredCategoryIds, candidateBrandIds: [] };
}

/** True for a marketplace whose page addresses don't hold the item id. */
export function isUrlNumberKeptApartFromItemIdOf({
  listingIdentifierPageReading,
}: Pick<MarketplacePorts, 'listingIdentifierPageReading'>): boolean {
  return listingIdentifierPageReading !== null;
}

export function undeclaredList(
  reconcileReading: ReconcileReadingPort,
  listKind: ReconcileListKind,
): CallerMistakeError {
  return new CallerMistakeError(ReconcileErrorNumber.UNDECLARED_RECONCILE_LIST_REQUESTED, {
    listKind,
    declaredListKinds: declaredReconcileListKindsOf(reconcileReading).join('・'),
  });
}
