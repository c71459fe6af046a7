import { afterEach, beforeEach, expect, test } from 'vitest';
import { announce } from '#local/selvioServer/notifications/announcements.ts';
import { type SelvioServer, startSelvioServer } from '#local/selvioServer/selvioServer.ts';
import { putProduct } from '#local/selvioServer/startContent/putProduct.ts';
import { doneBodyOf } from '#local/selvioServer/testing/doneBodyOf.ts';
import { portPartsAnswering } from '#local/selvioServer/testing/portPartsAnswering.ts';
import { portPartsOf } from '#local/selvioServer/testing/portPartsOf.ts';
import { BulkOperationResumeAnswer } from '#screens/catalogue/confirmations/resumeQuestionPolicy.ts';
import { AnnouncementKind } from '#screens/catalogue/notices/announcement.ts';
import { ScreenOperation } from '#screens/catalogue/operations/screenOperation.ts';
import {
  BulkTargetSelectionKind,
  StartableBulkOperationKind,
} from '#screens/catalogue/productList/productListEnums.ts';
import { PRODUCT_COMMENT_REPLY_LIST_QUERY } from '#screens/product/ports/productCommentSteps.ts';
import { FetchHttpSending, type HttpReply } from '#shared/serverClient/httpSending.ts';
import { ANNOUNCEMENT_FALLBACK_FILE_PATH } from '#shared/serverClient/serverBaseUrl.ts';
import { SelvioProductListServer } from '../productList/productListServer.ts';
import {
  SelvioAnnouncementFallbackReading,
  SelvioAnnouncementReadMarkingServer,
  SelvioAnnouncementServer,
} from './announcementServer.ts';
import { SelvioFrameBandsServer } from './frameBandsServer.ts';
import { SelvioPlatformChangeBandServer } from './platformChangeBandServer.ts';

const { READ_OPERATING_DEVICE, RESUME_STOPPED_BULK_OPERATION } = ScreenOperation;

let server: SelvioServer;

beforeEach(async () => {
  server = await startSelvioServer();
});

afterEach(() => server.close());

test('the news are read until they are marked, and also while the server is down', async () => {
  const pages = [{ title: '新しい機能', body: '' }];
  const { id } = server.change((state) => announce(state, { kind: 'info', title: '春', pages }));
  const parts = portPartsOf(server);
  const port = new SelvioAnnouncementServer(parts.serverClient, {
    httpSending: new FetchHttpSending(),
    fallbackUrl: `${server.address}/${ANNOUNCEMENT_FALLBACK_FILE_PATH}?t=1`,
  });
  const announcement = {
    announcementId: String(id),
    kind: AnnouncementKind.GENERAL_NOTICE,
    pages: [{ title: '新しい機能', linkUrl: '' }],
  };
  expect(await port.readAnnouncements()).toMatchObject({
    source: 'SERVER',
    announcements: [{ ...announcement, schedule: null }],
  });
  server.switches.isUnderMaintenance = true;
  expect(await port.readAnnouncements()).toMatchObject({
    source: 'FALLBACK',
    announcements: [{ ...announcement, schedule: { startsAt: null, minimumAppVersion: '' } }],
  });
  server.switches.isUnderMaintenance = false;
  const marking = new SelvioAnnouncementReadMarkingServer(parts);
  doneBodyOf(await marking.markAnnouncementAsRead(String(id)));
  expect(await port.readAnnouncements()).toEqual({ source: 'SERVER', announcements: [] });
  await expect(marking.markAnnouncementAsRead(`0${id}`)).rejects.toThrow('E-SERVERPORT-002');
});

const page = { title: '', body: '', image_url: '', link_label: '', link_url: '' };
const entry = { id: 1, kind: 'info', title: '', priority: 0, pages: [page] };
const planned = { starts_at: null, ends_at: null, min_app_version: '', max_app_version: '' };

const noFile: HttpReply = { isReached: true, httpStatus: 404, bodyText: '{"announcements":[{}]}' };
const fileOf = (file: unknown): HttpReply => ({
  isReached: true,
  httpStatus: 200,
  bodyText: JSON.stringify(file),
});

test.each<[string, HttpReply, object]>([
  ['is not reached', { isReached: false }, { source: 'NONE' }],
  ['is missing', noFile, { announcements: [] }],
  ['is a list', fileOf([entry]), { announcements: [] }],
  ['is cut off', { ...noFile, httpStatus: 200, bodyText: '{"announ' }, { announcements: [] }],
  [
    'has entries that can not be read or say nothing',
    fileOf({
      announcements: [
        entry,
        { ...entry, ...planned, ends_at: 'soon' },
        { ...entry, ...planned, pages: [] },
        { ...entry, ...planned, id: 2 },
      ],
    }),
    { source: 'FALLBACK', announcements: [{ announcementId: '2' }] },
  ],
])('without the server, the file of news %s', async (_name, reply, reading) => {
  const httpSending = { sendHttpRequest: async () => reply };
  const port = new SelvioAnnouncementFallbackReading({ httpSending, fallbackUrl: '' });
  expect(await port.readAnnouncements()).toMatchObject(reading);
});

test.each([
  [{ announcements: [entry, { ...entry, kind: 'newer' }] }, 200, 'SERVER_ANSWER_MISMATCHED'],
  [{ error_number: 'E-AUTH-001' }, 401, 'NONE'],
])('an answer of the server decides alone: %j', async (body, httpStatus, source) => {
  const fallbackUrl = `${server.address}/${ANNOUNCEMENT_FALLBACK_FILE_PATH}`;
  const { parts } = portPartsAnswering(body, httpStatus);
  const fallbackSource = { httpSending: new FetchHttpSending(), fallbackUrl };
  const port = new SelvioAnnouncementServer(parts.serverClient, fallbackSource);
  expect(await port.readAnnouncements()).toMatchObject({ source });
  expect(server.receivedRequests).toEqual([]);
});

test('the frame reads the main PC, the running work and the marketplaces that seem to have changed', async () => {
  const parts = portPartsOf(server);
  const port = new SelvioFrameBandsServer(parts);
  expect(doneBodyOf(await port.readPlatformOperatingDevice(READ_OPERATING_DEVICE))).toBeNull();
  expect(doneBodyOf(await port.readRunningBulkOperations())).toEqual([]);
  const changes = new SelvioPlatformChangeBandServer(parts);
  expect(doneBodyOf(await changes.readPlatformChangeSuspicions())).toEqual({
    platformChangeSuspicions: [],
    closedPlatforms: [],
  });
});

const running = {
  bulk_operation_id: 7,
  operation_kind: 'SET_STOCK',
  created_at: '2026-04-01T00:00:00Z',
  total_item_count: 2,
  decided_item_count: 1,
  pending_item_count: 1,
  awaiting_result_item_count: 0,
  is_awaiting_operating_device: false,
  was_aborted: false,
};

test('of running work, what an older server leaves out has its usual value', async () => {
  const newer = { ...running, operation_kind: 'NEWER' };
  const { mismatches, parts } = portPartsAnswering({ bulk_operations: [running, newer, newer] });
  const port = new SelvioFrameBandsServer(parts);
  const usual = { isAbortable: true, isAwaitingResumeAnswer: false, excludedPlatformCounts: [] };
  expect(doneBodyOf(await port.readRunningBulkOperations())).toMatchObject([
    { ...usual, bulkOperationId: '7', operationKind: 'SET_STOCK' },
    { operationKind: null },
    { operationKind: null },
  ]);
  expect(mismatches.map(({ errorNumber }) => errorNumber)).toEqual(['E-SERVERPORT-811']);
});

const states = [
  'SUCCEEDED',
  'FAILED',
  'DECLINED',
  'DISMISSED',
  'UNCERTAIN',
  'WARNING_HELD',
  'ABORTED',
  'SUPERSEDED',
  'AWAITING_RESULT',
  'PENDING',
];
const counted = {
  bulk_operation_id: 7,
  item_count_by_state: Object.fromEntries(states.map((state, index) => [state, index])),
};

test.each([
  ['does not include it', [{ bulk_operation_id: 6 }], null],
  ['tells none', [{ bulk_operation_id: 7 }, counted], null],
  [
    'tells them',
    [{ bulk_operation_id: 6 }, counted, {}],
    { itemCountByState: { SUCCEEDED: 0, FAILED: 1 }, declinedReasonCounts: [] },
  ],
])('the counts of finished work when the history %s', async (_name, bulkOperations, counts) => {
  const { parts } = portPartsAnswering({ bulk_operations: bulkOperations });
  const read = await new SelvioFrameBandsServer(parts).readFinishedItemCounts('7');
  if (counts) expect(doneBodyOf(read)).toMatchObject(counts);
  else expect(doneBodyOf(read)).toBeNull();
});

test('an id that is none is our own fault, and nothing is sent', async () => {
  const port = new SelvioFrameBandsServer(portPartsOf(server));
  const notReached = { kind: 'NOT_REACHED' };
  expect(await port.readFinishedItemCounts('0')).toEqual(notReached);
  expect(await port.abortBulkOperation('07')).toEqual(notReached);
  expect(server.receivedRequests).toEqual([]);
});

test('the frame learns how work on many products has ended', async () => {
  server.change((state) => putProduct(state, {}));
  const parts = portPartsOf(server);
  const change = {
    kind: StartableBulkOperationKind.SET_TAGS_AND_MEMO,
    tagNamesToAdd: ['冬'],
    tagNamesToRemove: [],
    memoChange: null,
  } as const;
  const started = await new SelvioProductListServer(parts).startBulkOperation(
    {
      operationParameters: change,
      productListQuery: PRODUCT_COMMENT_REPLY_LIST_QUERY,
      targetProducts: { kind: BulkTargetSelectionKind.ALL_MATCHING },
    },
    'order-1',
    ScreenOperation.START_BULK_SET_TAGS_AND_MEMO,
  );
  const id = String(doneBodyOf(started).bulkOperationId);
  const port = new SelvioFrameBandsServer(parts);
  expect(doneBodyOf(await port.readFinishedBulkOperationOutcome(id))).toEqual({
    failedItemCount: 0,
    wasAborted: false,
  });
  expect(doneBodyOf(await port.readFinishedItemCounts(id))?.itemCountByState.SUCCEEDED).toBe(1);
  expect(await port.abortBulkOperation(id)).toMatchObject({ kind: 'DONE' });
  const { CONTINUE_SENDING } = BulkOperationResumeAnswer;
  expect(
    await port.answerResumeQuestion(id, CONTINUE_SENDING, null, RESUME_STOPPED_BULK_OPERATION),
  ).toMatchObject({ refusalReason: 'NOT_AWAITING_RESUME_ANSWER' });
});
