import { expect, test } from 'vitest';
import {
  type DraftList,
  type DraftOrigin,
  DraftOriginKind,
  type DraftSeen,
} from '#executor/jobs/shared/reconcileRecords.ts';
import {
  DraftSearchStepKind,
  decideNextDraftSearchStep,
  draftSearchOutcomeOf,
  progressAfterDraftListRead,
  progressAfterDraftOpened,
  progressAfterFailure,
  startDraftSearch,
} from './draftSearch.ts';

const originalOf = (externalItemId: string): DraftOrigin => ({
  kind: DraftOriginKind.ORIGINAL_LISTING,
  externalItemId,
});
const draft = (draftUrlId: string, changes: Partial<DraftSeen> = {}): DraftSeen => ({
  draftUrlId,
  title: draftUrlId,
  knownOrigin: null,
  isNewSinceLastReading: false,
  ...changes,
});

/** Every draft that is opened turns out to be the listing of the same name. */
function search(
  soughtExternalItemIds: readonly string[],
  draftList: DraftList,
  { failsAtDraft = '', maxDraftOpeningsPerRound = 9, shouldReadDraftList = true } = {},
) {
  const steps: string[] = [];
  let progress = startDraftSearch({ shouldReadDraftList, soughtExternalItemIds });
  for (;;) {
    const step = decideNextDraftSearchStep(progress, { maxDraftOpeningsPerRound });
    if (step.kind === DraftSearchStepKind.FINISH) {
      return { steps, ...draftSearchOutcomeOf(progress) };
    }
    if (step.kind === DraftSearchStepKind.READ_DRAFT_LIST) {
      steps.push('list');
      progress = progressAfterDraftListRead(progress, draftList);
      continue;
    }
    steps.push(step.draftUrlId);
    progress =
      step.draftUrlId === failsAtDraft
        ? progressAfterFailure(progress)
        : progressAfterDraftOpened(progress, step.draftUrlId, originalOf(step.draftUrlId));
  }
}

test('new drafts are opened first, until every sought item is found', () => {
  const draftsSeen = [
    draft('known', { knownOrigin: originalOf('k') }),
    draft('known again', { knownOrigin: originalOf('k') }),
    draft('old'),
    draft('a', { isNewSinceLastReading: true }),
  ];
  expect(search(['k', 'a'], { draftsSeen, isWholeList: true })).toEqual({
    steps: ['list', 'a'],
    listingsInDrafts: [
      { externalItemId: 'k', title: 'known' },
      { externalItemId: 'a', title: 'a' },
    ],
    externalItemIdsNotChecked: [],
    areAllDraftsIdentified: false,
  });
});

const unopened = [draft('a'), draft('b')];
test.each([
  { name: 'all drafts were opened', limits: {}, notChecked: [], areAllDraftsIdentified: true },
  { name: 'the limit was reached', limits: { maxDraftOpeningsPerRound: 1 } },
  { name: 'a draft did not open', limits: { failsAtDraft: 'b' } },
  { name: 'the list may be cut', isWholeList: false },
  { name: 'the list was not read', limits: { shouldReadDraftList: false } },
])('a sought item is surely not among the drafts only if all are known: $name', (wanted) => {
  const { isWholeList = true, limits, notChecked = ['sought'] } = wanted;
  const outcome = search(['sought'], { draftsSeen: unopened, isWholeList }, limits);
  expect(outcome).toMatchObject({
    externalItemIdsNotChecked: notChecked,
    areAllDraftsIdentified: wanted.areAllDraftsIdentified ?? false,
  });
});
