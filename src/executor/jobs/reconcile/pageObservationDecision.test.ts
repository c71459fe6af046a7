import { expect, test } from 'vitest';
import { PlatformResponseMeaning } from '#executor/platformSessions/triage/platformTriage.ts';
import { PageObservationKind } from '../shared/pageObservationKind.ts';
import { type PageLookupOutcome, PageLookupOutcomeKind } from '../shared/reconcileRecords.ts';
import { decidePageObservationToReport } from './pageObservationDecision.ts';

const sold: PageLookupOutcome = {
  kind: PageLookupOutcomeKind.STATE_READ,
  observationKind: PageObservationKind.SOLD,
};
const failed = (responseMeaning: PlatformResponseMeaning): PageLookupOutcome => ({
  kind: PageLookupOutcomeKind.STATE_NOT_READ,
  responseMeaning,
});
const gone = failed(PlatformResponseMeaning.ALREADY_GONE);
const loginAsked = failed(PlatformResponseMeaning.AUTHENTICATION);
const listed = { listedObservationKind: PageObservationKind.OPEN };

test.each([
  { page: { ...listed, lookupOutcome: sold }, decided: 'SOLD' },
  { page: { ...listed, lookupOutcome: sold }, isLoggedIn: false, decided: 'ACCOUNT_LOGGED_OUT' },
  { page: { ...listed, lookupOutcome: gone }, decided: 'OPEN' },
  { page: { ...listed, lookupOutcome: loginAsked }, decided: 'OPEN', isEvidence: true },
  { page: { lookupOutcome: gone }, decided: 'ABSENT' },
  { page: { lookupOutcome: gone }, isReadToEnd: false, decided: 'LIST_NOT_READ_TO_END' },
  { page: { lookupOutcome: loginAsked }, decided: 'AUTHENTICATION_FAILED', isEvidence: true },
  {
    page: { lookupOutcome: failed(PlatformResponseMeaning.RATE_LIMITED) },
    decided: 'LOOKUP_UNDETERMINED',
  },
  { page: {}, decided: 'NOT_LOOKED_UP' },
])('$page is told as $decided', (wanted) => {
  const { isEvidence = false, isLoggedIn = true, isReadToEnd = true, page } = wanted;
  const decision = decidePageObservationToReport(page, {
    isAccountLoggedIn: isLoggedIn,
    isListReadToEnd: isReadToEnd,
  });
  expect({ ...decision }).toMatchObject({ isLoginFailureEvidence: isEvidence });
  expect(Object.values(decision)).toContain(wanted.decided);
});
