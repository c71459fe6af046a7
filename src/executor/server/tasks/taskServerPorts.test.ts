import { beforeEach, expect, test, vi } from 'vitest';
import { ImportedListingState } from '#executor/jobs/adapterPorts/importPorts.ts';
import {
  BundleAcceptReleaseReason,
  BundleAcceptResultKind,
} from '#executor/jobs/bundleAccept/bundleAcceptPolicy.ts';
import {
  CommentTaskPurpose,
  CommentTaskReleaseReason,
  CommentTaskReportKind,
} from '#executor/jobs/commentTask/commentTaskPolicy.ts';
import {
  ImportDetailsReportKind,
  type ImportedImage,
} from '#executor/jobs/importDetails/importDetailsPolicy.ts';
import { JobKind } from '#executor/jobs/queue/jobKinds.ts';
import {
  ExternalSaleIdSource,
  SaleDetectionRoute,
  SaleIntakeConfirmationReportKind,
} from '#executor/jobs/saleIntake/saleIntakeConfirmationPolicy.ts';
import { type ClaimedTask, TaskClaimAnswerKind } from '#executor/jobs/shared/claimedTaskPolicy.ts';
import { ListingTaskReportKind } from '#executor/jobs/shared/listingTaskRecords.ts';
import { PageObservationKind } from '#executor/jobs/shared/pageObservationKind.ts';
import { PageSyncReportKind } from '#executor/jobs/shared/pageSyncReport.ts';
import { TaskKind } from '#executor/jobs/shared/taskSendingJobs.ts';
import type { FormPart } from '#shared/serverClient/httpSending.ts';
import type { ServerExchange } from '#shared/serverClient/selvioServerClient.ts';
import { SelvioBundleAcceptTaskServer } from './bundleAcceptTaskServer.ts';
import { SelvioCommentTaskServer } from './commentTaskServer.ts';
import { SelvioImportRequestServer } from './importRequestServer.ts';
import { SelvioListingReportServer } from './listingReportServer.ts';
import { SelvioListingTaskServer } from './listingTaskServer.ts';
import { SelvioPageSyncTaskServer } from './pageSyncTaskServer.ts';
import { SelvioPurchaseGreetingTaskServer } from './purchaseGreetingTaskServer.ts';
import { SelvioSaleIntakeServer } from './saleIntakeServer.ts';

const CLAIMED_AT = new Date('2026-04-01T00:00:00Z');
const SKIPPED = { answer: 'SKIPPED' };
const REFUSED = { answer: 'REFUSED', refusal_reason: 'X', error_number: 'E-TASK-1' };
const FAILURE = { errorNumber: 'E-1', platformMessage: null };

let now = CLAIMED_AT;
let exchange: ServerExchange;
let sent: { path: string; body: unknown }[];

const parts = {
  deviceId: 'pc-1',
  clock: { now: () => now },
  serverClient: {
    send: async (_method: string, path: string, body: unknown) => {
      now = new Date('2026-04-01T00:00:50Z');
      sent.push({ path, body: JSON.parse(JSON.stringify(body)) });
      return exchange;
    },
    sendForm: async (path: string, body: readonly FormPart[]) => {
      sent.push({ path, body });
      return exchange;
    },
  },
};

beforeEach(() => {
  now = CLAIMED_AT;
  sent = [];
  answerWith(200, {});
  vi.spyOn(console, 'error')
    .mockClear()
    .mockImplementation(() => {});
});

const answerWith = (httpStatus: number, answerBody: unknown) => {
  exchange = { isReached: true, httpStatus, answerBody };
};

const taskOf = (taskKind: TaskKind): ClaimedTask => ({
  taskKind,
  taskId: '57',
  platformAccountId: '3',
  claimId: 'c-1',
  leaseDurationSeconds: 120,
  leaseRequestSentAt: CLAIMED_AT,
  hasCalledPlatform: false,
  isLeaseRenewalRefused: false,
});

const claimFields = { claim_id: 'c-1', lease_duration_seconds: 120, platform_account_id: 3 };

const commentTask = {
  ...claimFields,
  comment_task_id: 57,
  purpose: 'SEND',
  claimed_at: '2026-04-01T09:00:00+09:00',
  external_item_id: 'm1',
  url_id: 'm1',
  body: 'ありがとうございます',
};

test('a claimed task counts its lease from before the claim was sent', async () => {
  answerWith(200, { claimed_comment_task: commentTask });
  expect(await new SelvioCommentTaskServer(parts).claimCommentTask('3')).toEqual({
    kind: 'CLAIMED',
    claimedTasks: [
      {
        claimedTask: taskOf(TaskKind.COMMENT_TASK),
        purpose: 'SEND',
        claimedAt: CLAIMED_AT,
        commentToSend: { page: { externalItemId: 'm1', urlId: null }, body: commentTask.body },
      },
    ],
  });
  expect(sent).toEqual([
    { path: 'api/comment-tasks/claim/', body: { platform_account_id: 3, device_id: 'pc-1' } },
  ]);
});

test.each([
  [200, { claimed_comment_task: null }, { kind: 'CLAIMED', claimedTasks: [] }],
  [409, REFUSED, { kind: 'REFUSED', errorNumber: 'E-TASK-1' }],
  [503, null, { kind: 'NOT_DELIVERED' }],
])('a claim answered %i %j', async (httpStatus, answerBody, expected) => {
  answerWith(httpStatus, answerBody);
  expect(await new SelvioCommentTaskServer(parts).claimCommentTask('3')).toEqual(expected);
});

test.each([
  [200, {}],
  [200, { claimed_comment_task: { ...commentTask, url_id: null } }],
  [409, SKIPPED],
  [404, null],
])('a claim answered %i %j is a fault of ours', async (httpStatus, answerBody) => {
  answerWith(httpStatus, answerBody);
  const claim = new SelvioCommentTaskServer(parts).claimCommentTask('3');
  await expect(claim).rejects.toThrow('E-SERVERPORT-001');
});

const listingTask = {
  ...claimFields,
  listing_task_id: 57,
  platform_code: 'mercari',
  claimed_at: '2026-04-01T09:00:00.123456+09:00',
  product_id: 8,
  images_to_send: [{ path: 'a.jpg' }],
  content_to_send: {
    variants: [
      {
        variation_id: 10,
        listing_switch_id: 11,
        variation_name: null,
        price: null,
        quantity: 1,
        sku_code: null,
        jan_code: null,
      },
    ],
    title: null,
    description: null,
    image_paths: ['a.jpg'],
    condition: null,
    listing_fields: {},
    shipping_payer: 'SELLER',
    shipping_duration: 'WITHIN_1_2_DAYS',
    shipping_origin_prefecture: '東京都',
  },
  is_warning_accepted: false,
  is_unattended_listing: true,
  should_accept_platform_warnings: false,
  consented_warning_kind_code: null,
  platform_is_cross_listing_source: false,
};

test('a listing task keeps the text of its claim time', async () => {
  answerWith(200, { claimed_listing_task: listingTask });
  expect(await new SelvioListingTaskServer(parts).claimListingTask('3')).toMatchObject({
    claimedTasks: [
      {
        claimedTask: { taskKind: 'LISTING_TASK', taskId: '57' },
        claimedAt: '2026-04-01T09:00:00.123456+09:00',
        productId: '8',
        contentToSend: { variants: [{ variationId: '10', listingSwitchId: 11 }] },
      },
    ],
  });
});

test('a listing task that can’t be read keeps none after it from being listed', async () => {
  answerWith(200, { claimed_listing_task: listingTask });
  const claimed_listing_task = { ...listingTask, product_id: null };
  vi.spyOn(parts.serverClient, 'send').mockResolvedValueOnce({
    isReached: true,
    httpStatus: 200,
    answerBody: { claimed_listing_task },
  });
  expect(await new SelvioListingTaskServer(parts).claimListingTask('3')).toMatchObject({
    claimedTasks: [{ productId: '8' }],
  });
  expect(console.error).toHaveBeenCalledOnce();
});

const variation = {
  variation_id: 10,
  is_kept_on_page: true,
  desired_quantity: 0,
  quantity_change: 'LOWER',
  is_raise_allowed: false,
  last_sent_price: 500,
  price_to_send: null,
  is_listed_on_page: true,
  external_variant_id: 'v1',
};

const pageContent = {
  title: '帽子',
  description: null,
  image_paths: null,
  condition: null,
  listing_fields: null,
  shipping_payer: null,
  shipping_duration: null,
  shipping_origin_prefecture: null,
  variations: [],
  items_not_reflected: ['TITLE'],
  items_sent_to_platform: [],
  content_hash: 'h',
  listing_field_names_kept_from_open_page: [],
};

const pageSyncAnswerOf = (changes: { variation?: object; content?: object }) => ({
  claimed_page_sync_tasks: [
    {
      ...claimFields,
      page_sync_task_id: 57,
      page_sync_to_send: {
        desired_page_action: 'KEEP',
        is_lower_only: false,
        variations: [
          { ...variation, ...changes.variation },
          { ...variation, variation_id: 12, is_listed_on_page: false, external_variant_id: null },
        ],
        content_to_send: { ...pageContent, ...changes.content },
        is_warning_accepted: false,
        should_accept_platform_warnings: false,
        consented_warning_kind_code: null,
        should_delete_product: false,
        last_sent_listing_fields: {},
        trades_applied_to_stock: [],
      },
      listing_page: { external_item_id: 'm1', url_id: 'u1', product_id: 8 },
    },
  ],
});

const { PAGE_SYNC_TASKS_PROTECT, PAGE_SYNC_TASKS_SELL } = JobKind;

const claimPageSyncs = (
  jobKind: typeof PAGE_SYNC_TASKS_PROTECT | typeof PAGE_SYNC_TASKS_SELL = PAGE_SYNC_TASKS_PROTECT,
) =>
  new SelvioPageSyncTaskServer(parts).claimPageSyncTasks({
    platformAccountId: '3',
    jobKind,
    loggedInAccountIds: ['3', '4'],
  });

test('a page sync knows which variations are on the page', async () => {
  answerWith(200, pageSyncAnswerOf({}));
  expect(await claimPageSyncs()).toMatchObject({
    kind: 'CLAIMED',
    claimedTasks: [
      {
        claimedTask: taskOf(TaskKind.PAGE_SYNC_TASK),
        pageSyncToSend: {
          variations: [{ quantityChange: 'LOWER' }, { variationId: '12' }],
          contentToSend: { title: '帽子', shipping: null, itemsNotReflected: ['TITLE'] },
        },
        listingPage: {
          urlId: 'u1',
          listedVariations: [{ variationId: '10', externalVariantId: 'v1' }],
        },
      },
    ],
  });
  expect(sent[0]?.body).toEqual({
    platform_account_id: 3,
    job_kind: 'PAGE_SYNC_TASKS_PROTECT',
    logged_in_platform_account_ids: [3, 4],
    device_id: 'pc-1',
  });
});

test.each([
  [PAGE_SYNC_TASKS_PROTECT, { variation: { quantity_change: 'MORE' } }, ['帽子']],
  // What lowers the stock goes out without its content.
  [PAGE_SYNC_TASKS_PROTECT, { content: { shipping_payer: 'SELLER' } }, [undefined, '帽子']],
  [PAGE_SYNC_TASKS_PROTECT, { content: { items_not_reflected: ['COLOR'] } }, [undefined, '帽子']],
  [PAGE_SYNC_TASKS_SELL, { content: { items_not_reflected: ['COLOR'] } }, ['帽子']],
] as const)('%s with %j keeps no other one from being taken', async (jobKind, changes, titles) => {
  const claimed_page_sync_tasks = [changes, {}].flatMap(
    (one) => pageSyncAnswerOf(one).claimed_page_sync_tasks,
  );
  answerWith(200, { claimed_page_sync_tasks });
  const claim = await claimPageSyncs(jobKind);
  const claimedTasks = claim.kind === TaskClaimAnswerKind.CLAIMED ? claim.claimedTasks : [];
  expect(claimedTasks.map((one) => one.pageSyncToSend.contentToSend?.title)).toEqual(titles);
  expect(console.error).toHaveBeenCalledOnce();
});

const greetingTask = {
  ...claimFields,
  purchase_greeting_task_id: 57,
  external_item_id: 'm1',
  url_id: 'm1',
  external_variant_id: 'v1',
  external_sale_id: null,
};

test('a greeting is taken with its blanks, and never blank', async () => {
  const server = new SelvioPurchaseGreetingTaskServer(parts);
  const claimWith = (purchase_greeting: string) => {
    answerWith(200, { claimed_purchase_greeting_task: { ...greetingTask, purchase_greeting } });
    return server.claimPurchaseGreetingTask('3');
  };
  expect(await claimWith(' はじめまして　')).toMatchObject({
    claimedTasks: [{ purchaseGreeting: ' はじめまして　', tradeToMessage: { urlId: 'm1' } }],
  });
  await expect(claimWith('　　　')).rejects.toThrow('E-SERVERPORT-001');
});

test('a bundle request is claimed with its shipping, and only a known one', async () => {
  const claimWith = (shipping_payer: string) => {
    const bundleRequest = {
      ...claimFields,
      bundle_request_id: 57,
      external_bundle_request_id: 'b1',
      suggested_price: 900,
      shipping_payer,
      shipping_duration: 'WITHIN_1_2_DAYS',
      shipping_origin_prefecture: '東京都',
      shipping_method: '14',
    };
    answerWith(200, { claimed_bundle_accept_task: bundleRequest });
    return new SelvioBundleAcceptTaskServer(parts).claimBundleAcceptTask('3');
  };
  expect(await claimWith('BUYER')).toMatchObject({
    claimedTasks: [
      {
        claimedTask: taskOf(TaskKind.BUNDLE_ACCEPT_TASK),
        bundleAcceptToSend: { price: 900, shipping: { payer: 'BUYER' }, shippingMethod: '14' },
      },
    ],
  });
  await expect(claimWith('NOBODY')).rejects.toThrow('E-SERVERPORT-001');
});

const finishedReport = {
  kind: PageSyncReportKind.FINISHED,
  shouldSendAgain: false,
  sentPageOperation: null,
  sentQuantities: [{ variationId: '10', quantity: 0, sendingSide: null }],
  isContentSent: false,
  pricesReadBeforeSending: null,
  listingFieldsReadBeforeSending: null,
  contentIssue: null,
  addedVariations: [],
  removedVariationIds: ['12'],
} as const;

test.each<[string, () => Promise<unknown>, object]>([
  [
    'page-sync-tasks/57/register-result',
    () =>
      new SelvioPageSyncTaskServer(parts).reportPageSyncResult(
        taskOf(TaskKind.PAGE_SYNC_TASK),
        finishedReport,
      ),
    {
      page_sync_report: {
        kind: 'FINISHED',
        should_send_again: false,
        sent_page_operation: null,
        sent_quantities: [{ variation_id: 10, quantity: 0 }],
        is_content_sent: false,
        content_issue: null,
        added_variations: [],
        removed_variation_ids: [12],
      },
    },
  ],
  [
    'page-sync-tasks/57/register-result',
    () =>
      new SelvioPageSyncTaskServer(parts).reportPageSyncResult(taskOf(TaskKind.PAGE_SYNC_TASK), {
        kind: PageSyncReportKind.PAGE_OBSERVED,
        observationKind: PageObservationKind.HELD_FOR_BUNDLE,
        bundleHold: { bundleListingExternalItemId: 'm9', isBundleListingSold: true },
      }),
    {
      page_sync_report: {
        kind: 'PAGE_OBSERVED',
        observation_kind: 'HELD_FOR_BUNDLE',
        bundle_hold: { bundle_listing_external_item_id: 'm9', is_bundle_listing_sold: true },
      },
    },
  ],
  [
    'page-sync-tasks/57/register-result',
    () => new SelvioPageSyncTaskServer(parts).giveBackAsLoggedOut(taskOf(TaskKind.PAGE_SYNC_TASK)),
    { page_sync_report: { kind: 'RELEASED', release_reason: 'LOGGED_OUT', last_failure: null } },
  ],
  [
    'bundle-accept-tasks/57/register-result',
    () =>
      new SelvioBundleAcceptTaskServer(parts).reportBundleAcceptResult(
        taskOf(TaskKind.BUNDLE_ACCEPT_TASK),
        {
          kind: BundleAcceptResultKind.RELEASED,
          reason: BundleAcceptReleaseReason.TRANSIENT_FAILURE,
          lastFailure: FAILURE,
        },
      ),
    {
      report_kind: 'RELEASED',
      release_reason: 'TRANSIENT_FAILURE',
      last_failure: { error_number: 'E-1', platform_message: null },
    },
  ],
  [
    'comment-tasks/57/receive-report',
    () =>
      new SelvioCommentTaskServer(parts).reportCommentTaskResult(
        {
          claimedTask: taskOf(TaskKind.COMMENT_TASK),
          purpose: CommentTaskPurpose.SEND,
          claimedAt: CLAIMED_AT,
          commentToSend: { page: { externalItemId: 'm1', urlId: null }, body: commentTask.body },
        },
        {
          kind: CommentTaskReportKind.FAILED_BEFORE_SENDING,
          releaseReason: CommentTaskReleaseReason.TRANSIENT_FAILURE,
          lastFailure: FAILURE,
        },
      ),
    {
      report_kind: 'FAILED_BEFORE_SENDING',
      release_reason: 'TRANSIENT_FAILURE',
      last_failure: { error_number: 'E-1', platform_message: null },
    },
  ],
])('reports to %s', async (path, report, fields) => {
  expect(await report()).toEqual({ isDelivered: true, isSkipped: false });
  expect(sent).toEqual([{ path: `api/${path}/`, body: { claim_id: 'c-1', ...fields } }]);
});

test('a claimed listing task is reported as it was claimed', async () => {
  const server = new SelvioListingTaskServer(parts);
  answerWith(200, { claimed_listing_task: listingTask });
  const claim = await server.claimListingTask('3');
  const [claimed] = 'claimedTasks' in claim ? claim.claimedTasks : [];
  if (!claimed) throw new Error('nothing claimed');
  answerWith(409, SKIPPED);
  const report = { kind: ListingTaskReportKind.WARNING_HELD, warningContent: ['w'] } as const;
  expect(await server.reportListingTaskOutcome(claimed, report)).toEqual({
    isDelivered: true,
    isSkipped: true,
  });
  expect(sent[1]).toEqual({
    path: 'api/listing-tasks/57/receive-report/',
    body: { claim_id: 'c-1', report_kind: 'WARNING_HELD', warning_content: ['w'] },
  });
});

test.each([
  [200, { lease_duration_seconds: 90 }, { isRenewed: true, leaseDurationSeconds: 90 }],
  [409, SKIPPED, { isDelivered: true, isRenewed: false }],
  [409, REFUSED, { isDelivered: true, isRenewed: false }],
  [503, null, { isDelivered: false }],
])('a lease renewal answered %i %j', async (httpStatus, answerBody, expected) => {
  answerWith(httpStatus, answerBody);
  const renewal = new SelvioPageSyncTaskServer(parts).renewLease(taskOf(TaskKind.LISTING_TASK));
  expect(await renewal).toMatchObject(expected);
  expect(sent).toEqual([
    { path: 'api/listing-tasks/57/extend-lease/', body: { claim_id: 'c-1', device_id: 'pc-1' } },
  ]);
});

test.each([
  [TaskKind.PURCHASE_GREETING_TASK, 'E-SERVERPORT-750', 0],
  [TaskKind.COMMENT_TASK, 'E-SERVERPORT-001', 1],
])('a lease of %s that nobody can renew: %s', async (taskKind, errorNumber, sendings) => {
  answerWith(404, null);
  const renewal = new SelvioPageSyncTaskServer(parts).renewLease(taskOf(taskKind));
  await expect(renewal).rejects.toThrow(errorNumber);
  expect(sent).toHaveLength(sendings);
});

const saleIntake = {
  saleIntakeId: 57,
  claimId: 'c-1',
  platformAccountId: '3',
  externalItemId: 'm1',
  urlId: 'm1',
  detectedVia: SaleDetectionRoute.SALES_LIST,
  platformHasVariants: false,
  platformExternalSaleIdSource: ExternalSaleIdSource.NONE,
};

test('sale intakes are claimed without a lease', async () => {
  const intake = {
    sale_intake_id: 57,
    claim_id: 'c-1',
    platform_account_id: 3,
    external_item_id: 'm1',
    url_id: 'm1',
    detected_via: 'SALES_LIST',
    platform_has_variants: false,
    platform_external_sale_id_source: 'NONE',
  };
  answerWith(200, { claimed_sale_intakes: [intake] });
  expect(await new SelvioSaleIntakeServer(parts).claimSaleIntakes('3')).toEqual({
    kind: 'CLAIMED',
    claimed: [saleIntake],
  });
});

const confirmSale = () =>
  new SelvioSaleIntakeServer(parts).sendConfirmationReport(saleIntake, {
    kind: SaleIntakeConfirmationReportKind.SOLD,
    externalSaleId: null,
    isTradeCancelled: true,
  });

test.each([
  [200, {}, 'WRITTEN'],
  [409, SKIPPED, 'NOT_OWN_CLAIM'],
  [409, REFUSED, 'NOT_IN_REQUIRED_STATE'],
])('a confirmed sale answered %i %j is %s', async (httpStatus, answerBody, outcome) => {
  answerWith(httpStatus, answerBody);
  expect(await confirmSale()).toBe(outcome);
  expect(sent[0]).toEqual({
    path: 'api/sale-intakes/57/register-confirmation/',
    body: {
      claim_id: 'c-1',
      report_kind: 'SOLD',
      is_trade_cancelled: true,
      is_listing_open: false,
      external_sale_id: null,
    },
  });
});

test.each([
  [502, 'E-SERVERPORT-006'],
  [404, 'E-SERVERPORT-001'],
])('a confirmed sale answered %i fails with %s', async (httpStatus, errorNumber) => {
  answerWith(httpStatus, null);
  await expect(confirmSale()).rejects.toThrow(errorNumber);
});

const reportDetailsWith = (images: readonly ImportedImage[]) =>
  new SelvioImportRequestServer(parts).reportImportDetails(taskOf(TaskKind.IMPORT_REQUEST), {
    kind: ImportDetailsReportKind.DETAILS,
    listingState: ImportedListingState.STOPPED,
    listingDetails: {
      title: '帽子',
      description: '青',
      imageUrls: [],
      price: 500,
      condition: null,
      shipping: { payer: null, duration: null, originPrefecture: '東京都' },
      listingFields: {},
      variations: null,
      quantity: 1,
      urlId: null,
      numericItemId: null,
      auctionResubmit: { remainingResubmitCount: null, hasBids: false },
    },
    images,
  });

const imagesOf = (count: number) =>
  Array.from({ length: count }, () => ({
    fileBytes: new Uint8Array([1]),
    contentType: 'image/jpeg',
  }));

test('imported details go with their numbered photos', async () => {
  await reportDetailsWith(imagesOf(20));
  const [form] = sent as { path: string; body: readonly FormPart[] }[];
  expect(form?.path).toBe('api/import-requests/57/report-details/');
  const [claimId, outcome, state, details, ...images] = form?.body ?? [];
  expect([claimId, outcome, state]).toEqual([
    { fieldName: 'claim_id', text: 'c-1' },
    { fieldName: 'outcome', text: 'DETAILS' },
    { fieldName: 'listing_state', text: 'PAUSED' },
  ]);
  expect(details && 'text' in details && JSON.parse(details.text)).toEqual({
    title: '帽子',
    description: '青',
    price: 500,
    condition: null,
    shipping: { payer: null, duration: null, origin_prefecture: '東京都' },
    listing_fields: {},
    variations: null,
    quantity: 1,
    url_id: null,
    numeric_item_id: null,
    auction_resubmit: { remaining_resubmit_count: null, has_bids: false },
  });
  expect(images).toHaveLength(20);
  expect(images.at(-1)).toMatchObject({ fieldName: 'images', fileName: 'image-20.jpeg' });
});

test.each([0, 21])('imported details with %i photos are not sent', async (count) => {
  await expect(reportDetailsWith(imagesOf(count))).rejects.toThrow('E-SERVERPORT-400');
  expect(sent).toEqual([]);
});

test.each([
  [201, {}, { kind: 'ANSWERED', httpStatus: 201, isSkippedByServer: false }],
  [409, SKIPPED, { kind: 'ANSWERED', httpStatus: 409, isSkippedByServer: true }],
  [409, {}, { kind: 'ANSWERED', httpStatus: 409, isSkippedByServer: false }],
  // From a gateway, while the server behind it is renewed.
  [404, null, { kind: 'TURNED_AWAY', httpStatus: 404 }],
  [502, null, { kind: 'ANSWERED', httpStatus: 502, isSkippedByServer: false }],
])('a created listing answered %i %j', async (httpStatus, answerBody, response) => {
  answerWith(httpStatus, answerBody);
  const report = {
    claimId: 'c-1',
    claimedAt: listingTask.claimed_at,
    externalItemId: 'm1',
    urlId: null,
    listedVariations: [{ listingSwitchId: 11, externalVariantId: null }],
    crossListingCheck: null,
  };
  expect(await new SelvioListingReportServer(parts).sendListingSuccessReport(report)).toEqual(
    response,
  );
});
