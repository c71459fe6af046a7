import { afterEach, beforeEach, expect, test } from 'vitest';
import { type SelvioServer, startSelvioServer } from '#local/selvioServer/selvioServer.ts';
import { FetchHttpSending } from './httpSending.ts';
import { ContractGatedHttpSending, ServerContractGate } from './serverContractGate.ts';

const CONTRACT_REQUEST = 'GET api/server-contract/';

const reports: unknown[] = [];
let server: SelvioServer;
let gate: ServerContractGate;
let gatedSending: ContractGatedHttpSending;

beforeEach(async () => {
  server = await startSelvioServer();
  const httpSending = new FetchHttpSending();
  reports.length = 0;
  gate = new ServerContractGate(
    httpSending,
    { apiBaseUrl: server.address, clientVersionHeader: null },
    {
      updateRequiredReporting: { reportUpdateRequired: (body) => reports.push(body) },
      serverMaintenanceReporting: {
        reportUnderMaintenance: () => reports.push('maintenance'),
        reportAnsweredOutsideMaintenance: () => reports.push('outside'),
      },
    },
  );
  gatedSending = new ContractGatedHttpSending(gate, httpSending);
});

afterEach(() => server.close());

test.each([
  { contractVersion: '1.9.3', agreement: { kind: 'AGREED' } },
  {
    contractVersion: '10.0.0',
    agreement: { kind: 'NOT_DECLARED', errorNumber: 'E-SERVERPORT-105' },
  },
  { contractVersion: null, agreement: { kind: 'NOT_DECLARED', errorNumber: 'E-SERVERPORT-105' } },
])('a server of version $contractVersion: $agreement.kind', async (expected) => {
  server.switches.contractVersion = expected.contractVersion;
  expect(await gate.readAgreement()).toEqual(expected.agreement);
});

test('asks once before the first requests', async () => {
  const replies = await Promise.all([sendRequest(), sendRequest()]);
  expect(replies.map(({ isReached }) => isReached)).toEqual([true, true]);
  expect(server.receivedRequests.filter((name) => name === CONTRACT_REQUEST)).toHaveLength(1);
});

test('sends nothing to an unknown server, and asks it again until it agrees', async () => {
  const strangeAnswers = [
    { isUnderMaintenance: true },
    { answersNonsense: true },
    { contractVersion: null },
  ];
  const usual = { ...server.switches };
  for (const strangeAnswer of strangeAnswers) {
    Object.assign(server.switches, usual, strangeAnswer);
    expect(await sendRequest()).toEqual({ isReached: false });
  }
  Object.assign(server.switches, usual);
  expect(await sendRequest()).toMatchObject({ isReached: true });
  expect(await sendRequest()).toMatchObject({ isReached: true });
  expect(server.receivedRequests.filter((name) => name === CONTRACT_REQUEST)).toHaveLength(4);
});

test('tells of maintenance and of a required update, though every request is held back', async () => {
  server.switches.isUnderMaintenance = true;
  await sendRequest();
  server.switches.isUnderMaintenance = false;
  server.switches.updateRequired = { min_version: '2.0.0' };
  expect(await sendRequest()).toEqual({ isReached: false });
  expect(reports).toEqual(['maintenance', { min_version: '2.0.0' }, 'outside']);
});

function sendRequest() {
  const url = `${server.address}/api/products/`;
  return gatedSending.sendHttpRequest({ method: 'GET', url, headers: {}, body: null });
}
