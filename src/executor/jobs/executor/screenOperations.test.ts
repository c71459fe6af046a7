import { expect, test, vi } from 'vitest';
import type { QueuedJob } from '#executor/jobs/queue/jobKinds.ts';
import { createEmptyJobQueue } from '#executor/jobs/queue/jobQueue.ts';
import {
  ListingVariationsReadingRefusal,
  MarketResearchForScreenRefusal,
  PageLookupForScreenRefusal,
} from '#executor/jobs/screenServices/screenCallRefusals.ts';
import { SettlementImportTrigger } from '#executor/jobs/settlementImport/settlementImportPlan.ts';
import { SnapshotRefreshRun } from '#executor/jobs/snapshotRefresh/snapshotRefreshRun.ts';
import {
  PlatformResponseMeaning,
  type PlatformTriage,
} from '#executor/platformSessions/triage/platformTriage.ts';
import { LoginStatus, LoginWindowCheckVerdict } from '../shared/loginStatePolicy.ts';
import { ScreenPlatformCallScene } from '../shared/screenPlatformCallFailure.ts';
import { ConfirmedAccounts } from './confirmedAccounts.ts';
import { ScreenOperationsOfExecutor, type ScreenOperationsPorts } from './screenOperations.ts';

const LOGGED_OUT: PlatformTriage = {
  meaning: PlatformResponseMeaning.AUTHENTICATION,
  errorNumber: 'E-PLATFORM-1',
  platformErrorCode: null,
  platformMessage: 'ログインしてください',
};
const LISTING = { externalItemId: 'm1', urlId: null };
const FOUND = { isSucceeded: true, succeededValue: [] };
const PAGE = { listingDetails: { title: '皿' } };
const RESEARCH = {
  platformCode: 'FULL',
  photo: { photoBase64: '', contentType: 'image/jpeg' },
  productCondition: null,
};

/** Account 3 is of a marketplace with every reading, account 4 of one with none. */
function openExecutor() {
  const readListingVariations = vi.fn(async () => ({ isSucceeded: false, triage: LOGGED_OUT }));
  const lookUpPage = vi.fn(async () => ({ isSucceeded: true, succeededValue: PAGE }));
  const reportLoginEvidence = vi.fn();
  const registerPlatformFailureText = vi.fn(async () => {});
  const logins = { loggedIn: [] as string[], beingChecked: [] as string[] };
  const state = { isRunning: true, hasLoginCheck: true, jobs: [] as readonly QueuedJob[] };
  const loginStates = {
    registerLoginOperationCompleted: vi.fn(),
    registerLoginWindowOpened: vi.fn(),
    registerLogoutFromPlatform: vi.fn(),
    registerLogoutStarted: vi.fn(),
  };
  const loginChecks = {
    bringLoginCheckForwardRequestedByUser: vi.fn(),
    receiveLoginStatus: vi.fn(),
    requestCheckForLoginWindow: vi.fn(async () => LoginWindowCheckVerdict.CONFIRMED),
  };
  const requestConfirmationNow = vi.fn();
  const awaitAccount = vi.fn();
  const confirmAnew = vi.fn(async () => {});
  const confirmed = new ConfirmedAccounts({
    loginStateOf: () => null,
    isLoginCheckOverdue: () => false,
    isLoginAboutToChange: () => false,
  });
  confirmed.replace([
    { platformAccountId: '3', platformCode: 'FULL', externalAccountId: 'a' },
    { platformAccountId: '4', platformCode: 'BARE', externalAccountId: null },
  ]);
  const ports = {
    confirmationBringingForward: { confirmAnew, requestConfirmationNow },
    accounts: {
      platformCodeOf: (accountId: string) => ({ 3: 'FULL', 4: 'BARE', 5: 'GONE' })[accountId],
      listLoggedInAccountIds: () => logins.loggedIn,
      listLoginBeingCheckedAccountIds: () => logins.beingChecked,
      isConfirmed: confirmed.isConfirmed,
      awaitAccount,
    },
    platformAdapters: new Map<string, unknown>([
      [
        'FULL',
        {
          listingVariationsReading: { readListingVariations },
          reconcileReading: { lookUpPage },
          listingIdentifierPageReading: null,
          marketResearch: { maxPhotoLongEdge: 640, researchSoldListings: async () => FOUND },
          brandListReading: { readPlatformBrands: async () => FOUND },
        },
      ],
      ['BARE', { listingVariationsReading: null, reconcileReading: null, marketResearch: null }],
    ]),
    loginEvidence: { reportLoginEvidence },
    platformFailureTexts: { registerPlatformFailureText },
    jobQueue: {
      current: () => ({ ...createEmptyJobQueue(), waitingJobs: state.jobs }),
      addJobs: (jobs: readonly QueuedJob[]) => {
        state.jobs = [...state.jobs, ...jobs];
      },
    },
    loginStates: {
      ...loginStates,
      loginStateOf: () => ({ loginStatus: LoginStatus.LOGGED_IN }),
    },
    loginChecks,
    intervalJobs: { hasLoginCheckOf: () => state.hasLoginCheck },
    declaredPlatformCodes: new Set(['FULL']),
    declaredSalesLists: [],
    isRunning: () => state.isRunning,
  } as unknown as ScreenOperationsPorts; // what these operations ask for
  const issueSnapshotRefreshId = vi.fn(() => 'round');
  const snapshotRefreshRun = new SnapshotRefreshRun({
    ...ports,
    clock: { now: () => new Date(0) },
    listingSnapshotServer: { replaceListingSnapshots: vi.fn() },
    snapshotRefreshIds: { issueSnapshotRefreshId },
  });
  const readLoggedIn = vi.fn(async () => logins.loggedIn);
  const runners = {
    snapshotRefreshRun,
    platformMessages: { readInboxViews: readLoggedIn },
    settlementImportRun: { requestSettlementImportNow: readLoggedIn },
  } as unknown as ScreenOperationsPorts['runners']; // what these operations ask for
  const operations = new ScreenOperationsOfExecutor({ ...ports, runners });
  return {
    awaitAccount,
    confirmAnew,
    issueSnapshotRefreshId,
    loginChecks,
    loginStates,
    logins,
    lookUpPage,
    operations,
    readListingVariations,
    registerPlatformFailureText,
    reportLoginEvidence,
    requestConfirmationNow,
    state,
  };
}

test('a listing is read only on a confirmed account whose marketplace can tell', async () => {
  const { lookUpPage, operations, readListingVariations } = openExecutor();
  const refused = (refusal: string) => ({ isCalled: false, refusal });
  expect(await operations.readListingVariations('9', LISTING)).toEqual(
    refused(ListingVariationsReadingRefusal.ACCOUNT_NOT_CONFIRMED),
  );
  expect(await operations.readListingVariations('4', LISTING)).toEqual(
    refused(ListingVariationsReadingRefusal.VARIATIONS_READING_ABSENT),
  );
  expect(await operations.lookUpListingForScreen('9', 'm1')).toEqual(
    refused(PageLookupForScreenRefusal.ACCOUNT_NOT_CONFIRMED),
  );
  expect(await operations.lookUpListingForScreen('4', 'm1')).toEqual(
    refused(PageLookupForScreenRefusal.PAGE_LOOKUP_ABSENT),
  );
  await expect(operations.lookUpListingForScreen('5', 'm1')).rejects.toMatchObject({
    errorNumber: 'E-JOB-902',
  });
  expect(readListingVariations).not.toHaveBeenCalled();
  expect(lookUpPage).not.toHaveBeenCalled();

  expect(await operations.lookUpListingForScreen('3', 'm1')).toEqual({
    isCalled: true,
    platformCallOutcome: { isSucceeded: true, succeededValue: PAGE },
  });
  expect(lookUpPage).toHaveBeenCalledExactlyOnceWith(LISTING);
});

test('a failed reading is answered, and tells of the login that ran out', async () => {
  const { operations, registerPlatformFailureText, reportLoginEvidence } = openExecutor();
  expect(await operations.readListingVariations('3', LISTING)).toEqual({
    isCalled: true,
    platformCallOutcome: { isSucceeded: false, triage: LOGGED_OUT },
  });
  expect(reportLoginEvidence).toHaveBeenCalledOnce();
  expect(registerPlatformFailureText).toHaveBeenCalledExactlyOnceWith(
    expect.objectContaining({
      scene: ScreenPlatformCallScene.LISTING_VARIATIONS_READING,
      platformCode: 'FULL',
    }),
  );
});

test('market research says why it cannot ask', async () => {
  const { logins, operations } = openExecutor();
  const refusalOn = async (platformCode: string) => {
    return operations.researchMarketForScreen({ ...RESEARCH, platformCode });
  };
  const { LOGIN_BEING_CHECKED, MARKET_RESEARCH_ABSENT, PLATFORM_NOT_LOGGED_IN } =
    MarketResearchForScreenRefusal;
  expect(await refusalOn('UNKNOWN')).toMatchObject({ refusal: MARKET_RESEARCH_ABSENT });
  expect(await refusalOn('FULL')).toMatchObject({ refusal: PLATFORM_NOT_LOGGED_IN });
  logins.beingChecked = ['3'];
  expect(await refusalOn('FULL')).toMatchObject({ refusal: LOGIN_BEING_CHECKED });
});

test('a second refresh of an account joins the first, and a lost job is not shown as reading', () => {
  const { issueSnapshotRefreshId, operations, state } = openExecutor();
  expect(operations.readSnapshotRefreshStatus('3')).toBeUndefined();
  operations.requestSnapshotRefresh('3');
  operations.requestSnapshotRefresh('3');
  expect(state.jobs.map(({ jobIdentity }) => jobIdentity)).toEqual(['SNAPSHOT_REFRESH:3']);
  expect(issueSnapshotRefreshId).toHaveBeenCalledOnce();
  expect(operations.readSnapshotRefreshStatus('3')).toEqual({ kind: 'READING' });
  state.jobs = [];
  expect(operations.readSnapshotRefreshStatus('3')).toMatchObject({
    kind: 'SKIPPED',
    skippedReason: 'JOB_LEFT_QUEUE',
  });
});

test.each([
  { accountId: '4', told: 'that it was chosen' },
  { accountId: '9', told: 'nothing' },
])(
  'a refresh for an account that was added a moment ago has the server asked for it, which had told $told',
  ({ accountId }) => {
    const { awaitAccount, operations, requestConfirmationNow } = openExecutor();
    operations.requestSnapshotRefresh('3');
    expect(requestConfirmationNow).not.toHaveBeenCalled();
    operations.requestSnapshotRefresh(accountId);
    expect(awaitAccount).toHaveBeenCalledExactlyOnceWith(accountId);
    expect(requestConfirmationNow).toHaveBeenCalledOnce();
  },
);

const { ACCOUNTING_SCREEN_OPENED } = SettlementImportTrigger;

test.each<
  [what: string, ask: (operations: ScreenOperationsOfExecutor) => Promise<unknown>, answer: object]
>([
  ['messages', (one) => one.readPlatformInboxViews(), ['3']],
  ['settlements', (one) => one.requestSettlementImportNow(ACCOUNTING_SCREEN_OPENED), ['3']],
  ['market research', (one) => one.researchMarketForScreen(RESEARCH), { isCalled: true }],
  ['brands', (one) => one.readPlatformBrandsForScreen('FULL'), { isCalled: true }],
])('%s come also from an account that was added a moment ago', async (_what, ask, answer) => {
  const { confirmAnew, logins, operations } = openExecutor();
  confirmAnew.mockImplementation(async () => {
    logins.loggedIn = ['3'];
  });
  expect(await ask(operations)).toMatchObject(answer);
  await ask(operations);
  expect(confirmAnew).toHaveBeenCalledOnce();
});

test('a login window waits for the check of a marketplace chosen a moment ago, and for none that never comes', async () => {
  const { loginChecks, operations, state } = openExecutor();
  const { CONFIRMED, UNDETERMINED } = LoginWindowCheckVerdict;
  state.hasLoginCheck = false;
  expect(await operations.requestLoginCheckForLoginWindow('FULL')).toBe(CONFIRMED);
  expect(await operations.requestLoginCheckForLoginWindow('UNDECLARED')).toBe(UNDETERMINED);
  state.isRunning = false;
  expect(await operations.requestLoginCheckForLoginWindow('FULL')).toBe(UNDETERMINED);
  expect(loginChecks.requestCheckForLoginWindow).toHaveBeenCalledOnce();
});

test('the login of a marketplace chosen a moment ago waits for no periodic confirmation', async () => {
  const { operations, requestConfirmationNow, state } = openExecutor();
  operations.registerLoginOperationCompleted('FULL');
  expect(requestConfirmationNow).not.toHaveBeenCalled();
  state.hasLoginCheck = false;
  operations.registerLoginOperationCompleted('FULL');
  await operations.requestLoginCheckForLoginWindow('FULL');
  expect(requestConfirmationNow).toHaveBeenCalledTimes(2);
});

test('a login that ends while another PC is the main one is noted, and checked by the start', () => {
  const { loginChecks, loginStates, operations, requestConfirmationNow, state } = openExecutor();
  Object.assign(state, { hasLoginCheck: false, isRunning: false });
  operations.registerLoginOperationCompleted('FULL');
  expect(loginStates.registerLoginOperationCompleted).toHaveBeenCalledOnce();
  expect(loginChecks.bringLoginCheckForwardRequestedByUser).not.toHaveBeenCalled();
  expect(requestConfirmationNow).not.toHaveBeenCalled();
});

test('logins and logouts reach the login states of declared marketplaces alone', () => {
  const { loginChecks, loginStates, operations } = openExecutor();
  for (const platformCode of ['FULL', 'UNDECLARED']) {
    operations.registerLoginWindowOpened(platformCode);
    operations.registerLoginOperationCompleted(platformCode);
    operations.registerLogoutStarted(platformCode);
    operations.registerLogoutFromPlatform(platformCode);
  }
  const { bringLoginCheckForwardRequestedByUser, receiveLoginStatus } = loginChecks;
  for (const told of [
    ...Object.values(loginStates),
    bringLoginCheckForwardRequestedByUser,
    receiveLoginStatus,
  ]) {
    expect(told).toHaveBeenCalledExactlyOnceWith('FULL');
  }
});
