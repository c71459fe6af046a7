import { beforeEach, expect, test, vi } from 'vitest';
import { AppMetricKind } from '#executor/jobs/appMetrics/appMetric.ts';
import { AppSessionEndKind } from '#executor/jobs/appMetrics/appSessionShape.ts';
import { ReconcileListKind } from '#executor/jobs/shared/reconcileRecords.ts';
import { ScreenPlatformCallScene } from '#executor/jobs/shared/screenPlatformCallFailure.ts';
import type { ServerExchange } from '#shared/serverClient/selvioServerClient.ts';
import { SelvioAppMetricsServer } from './appMetricsServer.ts';
import { SelvioConfirmationServer } from './confirmationServer.ts';
import { SelvioExecutorSettingsServer } from './executorSettingsServer.ts';
import { SelvioLoginReportServer } from './loginReportServer.ts';
import { SelvioOperatingDeviceSignalServer } from './operatingDeviceSignalServer.ts';
import { SelvioPlatformFailureTextServer } from './platformFailureTextServer.ts';
import { SelvioPlatformOperatingDeviceServer } from './platformOperatingDeviceServer.ts';

const REFUSED = { answer: 'REFUSED', refusal_reason: 'X', error_number: 'E-X-1' };
const SKIPPED = { answer: 'SKIPPED' };

let exchange: ServerExchange;
let sentBodies: unknown[];

const parts = {
  serverClient: {
    send: async (_method: string, _path: string, body: unknown) => {
      sentBodies.push(body);
      return exchange;
    },
  },
};

beforeEach(() => {
  sentBodies = [];
});

const answerWith = (httpStatus: number, answerBody: unknown) => {
  exchange = { isReached: true, httpStatus, answerBody };
};

const CALLS = {
  switchDevice: () =>
    new SelvioPlatformOperatingDeviceServer(parts).switchPlatformOperatingDevice({
      deviceId: 'pc-1',
      deviceName: 'Mac（pc-1）',
      shouldTakeOver: false,
    }),
  registerContact: () => new SelvioOperatingDeviceSignalServer(parts).registerDeviceContact('pc-1'),
} satisfies Record<string, () => Promise<unknown>>;

test.each<[keyof typeof CALLS, number, unknown, unknown]>([
  ['switchDevice', 200, null, 'SWITCHED'],
  ['switchDevice', 409, REFUSED, 'OTHER_DEVICE_OPERATING'],
  ['switchDevice', 503, null, 'NOT_DELIVERED'],
  ['registerContact', 200, null, { kind: 'REGISTERED' }],
  [
    'registerContact',
    409,
    { ...REFUSED, operating_device_name: null },
    { kind: 'NOT_OPERATING_DEVICE', operatingDeviceName: null },
  ],
  ['registerContact', 401, null, { kind: 'NOT_DELIVERED' }],
])('%s answered %i %j', async (name, httpStatus, answerBody, expected) => {
  answerWith(httpStatus, answerBody);
  expect(await CALLS[name]()).toEqual(expected);
});

test.each<[keyof typeof CALLS, number, unknown]>([
  ['switchDevice', 409, SKIPPED],
  ['switchDevice', 404, null],
  ['registerContact', 409, SKIPPED],
  ['registerContact', 409, REFUSED],
])('%s fails when answered %i %j, which nobody agreed on', async (name, httpStatus, answerBody) => {
  answerWith(httpStatus, answerBody);
  await expect(CALLS[name]()).rejects.toThrow('E-SERVERPORT-001');
});

const CONFIRMATION = {
  unread_notification_count: 2,
  notification_version: 'n2',
  product_list_version: 'p1',
  next_confirmation_allowed_at: '2026-04-01T00:01:00Z',
  confirmation_received_at: '2026-04-01T00:00:00Z',
  claimable_task_counts: [
    { platform_account_id: 3, task_kind: 'LISTING_TASK', claimable_count: 1 },
  ],
  platform_accounts: [
    { platform_account_id: 3, platform_code: 'MERCARI', external_account_id: null },
  ],
  reconcile_jobs: [
    {
      platform_account_id: 3,
      list_kind: 'DRAFTS',
      read_started_at: '2026-04-01T09:00:00+09:00',
      next_page_position: null,
    },
  ],
};

test('a confirmation tells what there is to do', async () => {
  const server = new SelvioConfirmationServer(parts);
  answerWith(200, CONFIRMATION);
  expect(await server.confirm({ requestedReconcileLists: [] })).toEqual({
    isDelivered: true,
    answer: {
      unreadNotificationCount: 2,
      notificationVersion: 'n2',
      productListVersion: 'p1',
      nextConfirmationAllowedAt: new Date('2026-04-01T00:01:00Z'),
      confirmationReceivedAt: new Date('2026-04-01T00:00:00Z'),
      claimableTaskCounts: [
        { platformAccountId: '3', taskKind: 'LISTING_TASK', claimableCount: 1 },
      ],
      platformAccounts: [
        { platformAccountId: '3', platformCode: 'MERCARI', externalAccountId: null },
      ],
      reconcileJobs: [
        {
          platformAccountId: '3',
          reconcileListKind: 'DRAFTS',
          readStartedAt: '2026-04-01T09:00:00+09:00',
        },
      ],
    },
  });
  const drafts = { platformAccountId: '3', reconcileListKind: ReconcileListKind.DRAFTS };
  await server.confirm({ requestedReconcileLists: [drafts] });
  expect(sentBodies).toEqual([
    null,
    { requested_reconcile_lists: [{ platform_account_id: 3, list_kind: 'DRAFTS' }] },
  ]);
});

test.each([
  { unread_notification_count: null },
  { notification_version: null },
  { next_confirmation_allowed_at: 'soon' },
  { platform_accounts: [{ platform_account_id: 4 }, ...CONFIRMATION.platform_accounts] },
  { reconcile_jobs: [{ ...CONFIRMATION.reconcile_jobs[0], list_kind: 'ARCHIVE' }] },
])('a confirmation with %j still tells what there is to do', async (fields) => {
  const log = vi.spyOn(console, 'error').mockImplementation(() => {});
  answerWith(200, { ...CONFIRMATION, ...fields });
  const confirmation = new SelvioConfirmationServer(parts).confirm({ requestedReconcileLists: [] });
  expect(await confirmation).toMatchObject({
    answer: {
      claimableTaskCounts: [{ taskKind: 'LISTING_TASK' }],
      platformAccounts: [{ platformAccountId: '3' }],
    },
  });
  expect(log).toHaveBeenCalledOnce();
  log.mockRestore();
});

test('the declarations of the marketplaces say whether an inference needs a login', async () => {
  const server = new SelvioExecutorSettingsServer(parts);
  const platform = { platform_code: 'RAKUMA', inbox_list_kinds_to_read: ['NOTICE'] };
  answerWith(200, {
    platforms: [{ ...platform, requires_login_for_category_inference: null }],
  });
  expect(await server.readPlatformDeclarations()).toEqual({
    isDelivered: true,
    answer: [
      {
        platformCode: 'RAKUMA',
        requiresLoginForCategoryInference: null,
        inboxListKindsToRead: ['NOTICE'],
      },
    ],
  });
});

test('new words of the server leave what this version knows', async () => {
  const log = vi.spyOn(console, 'error').mockImplementation(() => {});
  const count = { platform_account_id: 3, claimable_count: 1 };
  answerWith(200, {
    ...CONFIRMATION,
    claimable_task_counts: [
      { ...count, task_kind: 'REVIEW_TASK' },
      { ...count, task_kind: 'PAGE_SYNC_TASK' },
    ],
  });
  const confirmation = new SelvioConfirmationServer(parts).confirm({ requestedReconcileLists: [] });
  expect(await confirmation).toMatchObject({
    answer: { claimableTaskCounts: [{ taskKind: 'PAGE_SYNC_TASK' }] },
  });
  const settings = new SelvioExecutorSettingsServer(parts);
  answerWith(200, {
    sales_list_specs: [
      { platform_code: 'NEW_MARKET', list_kind: 'ORDERS' },
      { platform_code: 'MERCARI', list_kind: 'ACTIVE' },
    ],
  });
  expect(await settings.readSalesListSpecs()).toMatchObject({
    answer: [{ platformCode: 'MERCARI' }],
  });
  answerWith(200, {
    platforms: [
      {
        platform_code: 'RAKUMA',
        inbox_list_kinds_to_read: ['REVIEW', 'NOTICE'],
        requires_login_for_category_inference: null,
      },
    ],
  });
  expect(await settings.readPlatformDeclarations()).toMatchObject({
    answer: [{ inboxListKindsToRead: ['NOTICE'] }],
  });
  log.mockRestore();
});

test('a reported login comes back with what the server made of it', async () => {
  answerWith(200, {
    login_report_outcomes: [
      {
        platform_code: 'RAKUMA',
        external_account_id: 'r-1',
        outcome: 'OTHER_ACCOUNT_IN_USE',
        in_use_display_name: '花子の店',
      },
    ],
  });
  const login = { platformCode: 'RAKUMA', externalAccountId: 'r-1' };
  expect(await new SelvioLoginReportServer(parts).reportLogins([login])).toEqual({
    isDelivered: true,
    outcomes: [
      {
        ...login,
        outcomeKind: 'OTHER_ACCOUNT_IN_USE',
        inUseDisplayName: '花子の店',
      },
    ],
  });
});

const AGGREGATE = {
  aggregatedFrom: '2026-04-01T00:00:00.000Z',
  aggregatedUntil: '2026-04-01T00:15:00.000Z',
  countedMetrics: [
    {
      metricKind: AppMetricKind.UNEXPECTED_JOB_FAILURE,
      platformCode: null,
      outcomeKind: 'TypeError',
      errorNumber: null,
      occurrenceCount: 2,
    },
  ],
};

test.each([
  [200, null, 'SENT'],
  [200, { dropped: true }, 'DROPPED'],
  [404, null, 'FAILED'],
  [409, SKIPPED, 'FAILED'],
])('metrics answered %i %j are %s', async (httpStatus, answerBody, outcome) => {
  answerWith(httpStatus, answerBody);
  const server = new SelvioAppMetricsServer(parts);
  expect(await server.sendAppMetricsAggregate(AGGREGATE)).toBe(outcome);
});

test('the crash of an earlier run goes to the server with the metrics', async () => {
  answerWith(200, null);
  await new SelvioAppMetricsServer(parts).sendAppMetricsAggregate({
    ...AGGREGATE,
    appSession: {
      start: {
        sessionId: 's-1',
        deviceId: 'pc-1',
        operatingSystem: 'darwin',
        operatingSystemVersion: '25.1',
        startedAt: '2026-03-31T00:00:00.000Z',
      },
      ending: { endedAt: '2026-03-31T01:00:00.000Z', endKind: AppSessionEndKind.CRASH },
      heartbeat: null,
      appEvents: [],
    },
  });
  expect(sentBodies).toEqual([
    {
      aggregated_from: AGGREGATE.aggregatedFrom,
      aggregated_until: AGGREGATE.aggregatedUntil,
      counted_metrics: [
        {
          metric_kind: 'UNEXPECTED_JOB_FAILURE',
          platform_code: null,
          outcome_kind: 'TypeError',
          error_number: null,
          occurrence_count: 2,
        },
      ],
      app_session: {
        session_id: 's-1',
        device_id: 'pc-1',
        operating_system: 'darwin',
        operating_system_version: '25.1',
        started_at: '2026-03-31T00:00:00.000Z',
        ended_at: '2026-03-31T01:00:00.000Z',
        end_kind: 'CRASH',
        heartbeat: null,
        app_events: [],
      },
    },
  ]);
});

test('a failure text that cannot be sent troubles nobody', async () => {
  const serverClient = { send: () => Promise.reject(new Error('No network.')) };
  await new SelvioPlatformFailureTextServer({ serverClient }).registerPlatformFailureText({
    scene: ScreenPlatformCallScene.MARKET_RESEARCH,
    platformCode: 'RAKUMA',
    errorNumber: 'E-RAKUMA-1',
    platformErrorCode: '7',
    platformMessage: null,
  });
});
