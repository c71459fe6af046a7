import { afterEach, beforeEach, expect, test } from 'vitest';
import { newAccessToken } from '#local/selvioServer/sellerTokens.ts';
import { type SelvioServer, startSelvioServer } from '#local/selvioServer/selvioServer.ts';
import { FetchHttpSending } from './httpSending.ts';
import {
  type AccessTokenRefreshOutcome,
  AccessTokenRefreshOutcomeKind,
  SelvioServerClient,
  type SelvioServerClientPorts,
  type SelvioServerClientSettings,
} from './selvioServerClient.ts';
import { ContractGatedHttpSending, ServerContractGate } from './serverContractGate.ts';

const { EXPIRED, REFRESHED, TRANSIENT } = AccessTokenRefreshOutcomeKind;
const MASTER_PATH = 'api-auth/masters/sizes/';

const reports: unknown[] = [];
let server: SelvioServer;

beforeEach(async () => {
  reports.length = 0;
  server = await startSelvioServer();
  server.change((state) => {
    state.masters.sizes = ['S'];
  });
});

afterEach(() => server.close());

test.each<{ refresh: AccessTokenRefreshOutcome; sendings: number; httpStatus: number }>([
  {
    refresh: { kind: REFRESHED, accessToken: newAccessToken(1, 60) },
    sendings: 2,
    httpStatus: 200,
  },
  { refresh: { kind: REFRESHED, accessToken: 'refused too' }, sendings: 2, httpStatus: 401 },
  { refresh: { kind: EXPIRED }, sendings: 1, httpStatus: 401 },
  { refresh: { kind: TRANSIENT }, sendings: 1, httpStatus: 401 },
])('after a refused token: $refresh.kind, $httpStatus', async (expected) => {
  const client = newClient({
    tokens: { readAccessToken: () => 'old', refreshAccessToken: async () => expected.refresh },
  });
  const exchange = await client.send('GET', MASTER_PATH, null);
  expect(exchange).toMatchObject({ isReached: true, httpStatus: expected.httpStatus });
  expect(server.receivedRequests).toHaveLength(expected.sendings);
});

test('reports what the server says about the version and about maintenance', async () => {
  const client = newClient({});
  await client.send('GET', MASTER_PATH, null);
  server.switches.isUnderMaintenance = true;
  await client.send('GET', MASTER_PATH, null);
  server.switches.isUnderMaintenance = false;
  server.switches.updateRequired = { min_version: '2.0.0' };
  await client.send('GET', MASTER_PATH, null);
  await server.close();
  await client.send('GET', MASTER_PATH, null);
  expect(reports).toEqual(['outside', 'maintenance', { min_version: '2.0.0' }, 'outside']);
});

test.each([
  { bodyText: '<p>Welcome</p>', httpStatus: 200, exchange: { isReached: false } },
  {
    bodyText: '<p>Not found</p>',
    httpStatus: 404,
    exchange: { isReached: true, httpStatus: 404, answerBody: null },
  },
  {
    bodyText: '',
    httpStatus: 204,
    exchange: { isReached: true, httpStatus: 204, answerBody: null },
  },
])('"$bodyText" with $httpStatus is read as $exchange', async ({ exchange, ...answer }) => {
  const sendHttpRequest = async () => ({ isReached: true, ...answer }) as const;
  const client = newClient({ httpSending: { sendHttpRequest } });
  expect(await client.send('POST', 'api/products/', {})).toEqual(exchange);
});

test.each(['the contract', 'an answer', 'a renewal'])(
  'a cancelled request does not wait for %s',
  async (awaited) => {
    const { promise: isWaiting, resolve: wait } = Promise.withResolvers<void>();
    const waitForEver = <Result>() => {
      wait();
      return new Promise<Result>(() => undefined);
    };
    if (awaited !== 'a renewal') server.switches.beforeAnswer = waitForEver;
    const httpSending = new FetchHttpSending();
    const gate = new ServerContractGate(httpSending, settings());
    const client = newClient({
      httpSending:
        awaited === 'the contract' ? new ContractGatedHttpSending(gate, httpSending) : httpSending,
      tokens: { readAccessToken: () => 'refused', refreshAccessToken: waitForEver },
    });
    const cancellation = new AbortController();
    const exchange = client.send('GET', MASTER_PATH, null, cancellation.signal);
    await isWaiting;
    cancellation.abort();
    expect(await exchange).toEqual({ isReached: false });
  },
);

test.each([
  { apiPath: 'api/products/5/trash/?from=list', httpStatus: 200, isReported: true },
  { apiPath: 'api/bulk-operations/', httpStatus: 200, isReported: true },
  { apiPath: 'api/bulk-operations/preview/', httpStatus: 200, isReported: false },
  { apiPath: 'api/products/5/trash/', httpStatus: 409, isReported: false },
  { apiPath: 'api/products/5/withdraw/', httpStatus: 502, isReported: true },
  { apiPath: 'api/products/5/withdraw/', httpStatus: null, isReported: true },
  { apiPath: 'api/products/5/6/trash/', httpStatus: 200, isReported: false },
  { apiPath: 'api/listing-tasks/claim/', httpStatus: 200, isReported: false },
])('a POST to $apiPath answered $httpStatus: reported $isReported', async (expected) => {
  const { apiPath, httpStatus, isReported } = expected;
  const client = newClient({
    httpSending: {
      sendHttpRequest: async () =>
        httpStatus === null
          ? { isReached: false }
          : { isReached: true, httpStatus, bodyText: '{}' },
    },
    serverWriteReporting: {
      reportServerWriteSucceeded: () => {
        reports.push('written');
        throw new Error('The executor is not there.');
      },
    },
  });
  await expect(client.send('POST', apiPath, {})).resolves.toMatchObject(
    httpStatus === null ? { isReached: false } : { httpStatus },
  );
  expect(reports.includes('written')).toBe(isReported);
});

function newClient(ports: Partial<SelvioServerClientPorts>): SelvioServerClient {
  const accessToken = newAccessToken(1, 60);
  return new SelvioServerClient(
    {
      httpSending: new FetchHttpSending(),
      tokens: {
        readAccessToken: () => accessToken,
        refreshAccessToken: async () => ({ kind: EXPIRED }),
      },
      updateRequiredReporting: { reportUpdateRequired: (body) => reports.push(body) },
      serverMaintenanceReporting: {
        reportUnderMaintenance: () => reports.push('maintenance'),
        reportAnsweredOutsideMaintenance: () => reports.push('outside'),
      },
      ...ports,
    },
    settings(),
  );
}

function settings(): SelvioServerClientSettings {
  return { apiBaseUrl: server.address, clientVersionHeader: null };
}
