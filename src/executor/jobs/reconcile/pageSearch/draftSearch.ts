import {
  PageState,
  type PageToReconcile,
} from '#executor/jobs/ownListingSearch/pageLookupSelection.ts';
import {
  type DraftList,
  type DraftOrigin,
  DraftOriginKind,
  type DraftSeen,
} from '#executor/jobs/shared/reconcileRecords.ts';

export type DraftSearchTargets = {
  readonly shouldReadDraftList: boolean;
  /** Pages that left the selling list, and may be among the drafts. */
  readonly soughtExternalItemIds: readonly string[];
};

export type DraftSearchProgress = {
  readonly targets: DraftSearchTargets;
  readonly draftList: DraftList | null;
  /** What the drafts opened in this search were made from, by URL id. */
  readonly openedOrigins: ReadonlyMap<string, DraftOrigin>;
  readonly isStoppedByFailure: boolean;
};

export enum DraftSearchStepKind {
  READ_DRAFT_LIST = 'READ_DRAFT_LIST',
  OPEN_DRAFT = 'OPEN_DRAFT',
  FINISH = 'FINISH',
}

export type DraftSearchStep =
  | { readonly kind: DraftSearchStepKind.READ_DRAFT_LIST }
  | { readonly kind: DraftSearchStepKind.FINISH }
  | { readonly kind: DraftSearchStepKind.OPEN_DRAFT; readonly draftUrlId: string };

export type DraftSearchOutcome = {
  readonly listingsInDrafts: readonly {
    readonly externalItemId: string;
    readonly title: string;
  }[];
  /** Nobody knows whether these are among the drafts. */
  readonly externalItemIdsNotChecked: readonly string[];
  readonly areAllDraftsIdentified: boolean;
};

export function decideDraftSearchTargets({
  externalItemIdsInSellingList,
  hasDraftListBeenRead,
  pagesToReconcile,
}: {
  readonly pagesToReconcile: readonly PageToReconcile[];
  readonly externalItemIdsInSellingList: ReadonlySet<string>;
  readonly hasDraftListBeenRead: boolean;
}): DraftSearchTargets {
  const soughtExternalItemIds = pagesToReconcile
    .filter(
      ({ externalItemId, state }) =>
        state !== PageState.ENDED && !externalItemIdsInSellingList.has(externalItemId),
    )
    .map(({ externalItemId }) => externalItemId);
  return {
    shouldReadDraftList: soughtExternalItemIds.length > 0 || !hasDraftListBeenRead,
    soughtExternalItemIds,
  };
}

export function startDraftSearch(targets: DraftSearchTargets): DraftSearchProgress {
  return { targets, draftList: null, openedOrigins: new Map(), isStoppedByFailure: false };
}

export function progressAfterDraftListRead(
  progress: DraftSearchProgress,
  draftList: DraftList,
): DraftSearchProgress {
  return { ...progress, draftList };
}

export function progressAfterDraftOpened(
  progress: DraftSearchProgress,
  draftUrlId: string,
  origin: DraftOrigin,
): DraftSearchProgress {
  const openedOrigins = new Map([...progress.openedOrigins, [draftUrlId, origin]]);
  return { ...progress, openedOrigins };
}

export function progressAfterFailure(progress: DraftSearchProgress): DraftSearchProgress {
  return { ...progress, isStoppedByFailure: true };
}

/** Opens drafts until every sought item is found; each step is one call of the marketplace. */
export function decideNextDraftSearchStep(
  progress: DraftSearchProgress,
  { maxDraftOpeningsPerRound }: { readonly maxDraftOpeningsPerRound: number },
): DraftSearchStep {
  const { draftList, isStoppedByFailure, openedOrigins, targets } = progress;
  if (!targets.shouldReadDraftList || isStoppedByFailure) {
    return { kind: DraftSearchStepKind.FINISH };
  }
  if (!draftList) return { kind: DraftSearchStepKind.READ_DRAFT_LIST };

  const unidentified = unidentifiedDraftsOf(progress);
  const draftToOpen =
    unidentified.find(({ isNewSinceLastReading }) => isNewSinceLastReading) ?? unidentified[0];
  return draftToOpen &&
    soughtItemIdsNotFoundOf(progress).length > 0 &&
    openedOrigins.size < maxDraftOpeningsPerRound
    ? { kind: DraftSearchStepKind.OPEN_DRAFT, draftUrlId: draftToOpen.draftUrlId }
    : { kind: DraftSearchStepKind.FINISH };
}

export function draftSearchOutcomeOf(progress: DraftSearchProgress): DraftSearchOutcome {
  const areAllDraftsIdentified =
    progress.draftList?.isWholeList === true &&
    !progress.isStoppedByFailure &&
    unidentifiedDraftsOf(progress).length === 0;
  return {
    listingsInDrafts: listingsInDraftsOf(progress),
    externalItemIdsNotChecked: areAllDraftsIdentified ? [] : soughtItemIdsNotFoundOf(progress),
    areAllDraftsIdentified,
  };
}

function listingsInDraftsOf(progress: DraftSearchProgress): DraftSearchOutcome['listingsInDrafts'] {
  const titleByItemId = new Map<string, string>();
  for (const draft of progress.draftList?.draftsSeen ?? []) {
    const origin = originOf(progress, draft);
    if (origin?.kind !== DraftOriginKind.ORIGINAL_LISTING) continue;
    if (!titleByItemId.has(origin.externalItemId)) {
      titleByItemId.set(origin.externalItemId, draft.title);
    }
  }
  return [...titleByItemId].map(([externalItemId, title]) => ({ externalItemId, title }));
}

function soughtItemIdsNotFoundOf(progress: DraftSearchProgress): readonly string[] {
  const foundItemIds = new Set(
    listingsInDraftsOf(progress).map(({ externalItemId }) => externalItemId),
  );
  return progress.targets.soughtExternalItemIds.filter((itemId) => !foundItemIds.has(itemId));
}

function unidentifiedDraftsOf(progress: DraftSearchProgress): readonly DraftSeen[] {
  return (progress.draftList?.draftsSeen ?? []).filter((draft) => !originOf(progress, draft));
}

function originOf({ openedOrigins }: DraftSearchProgress, draft: DraftSeen): DraftOrigin | null {
  return openedOrigins.get(draft.draftUrlId) ?? draft.knownOrigin;
}
