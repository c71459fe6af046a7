import { randomUUID } from 'node:crypto';
import { mkdtempSync } from 'node:fs';
import { rm } from 'node:fs/promises';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { setTimeout as wait } from 'node:timers/promises';
import { afterAll, beforeAll, expect, onTestFinished, test, vi } from 'vitest';
import { MercariDpopSigning } from '#executor/platformSessions/mercariPage/mercariDpopSigning.ts';
import { sendMercariPageRequest } from '#executor/platformSessions/mercariPage/mercariPageRequestSending.ts';
import {
  PlatformRequestBodyKind,
  PlatformRequestMethod,
  SendingContext,
} from '#executor/platformSessions/requests/platformRequest.ts';
import { DEMO_ACCOUNT } from '#local/marketplaces/demoAccount.ts';
import { type Marketplaces, startMarketplaces } from '#local/marketplaces/marketplaces.ts';
import type { MercariChromeEvent } from '#shared/windowBridge/bridgeRecords.ts';
import { windowlessChromiumProgramPath } from '../../../scripts/chromiumProgram.ts';
import { MercariChromeOwner } from './mercariChromeOwner.ts';
import { MercariProfiles } from './mercariProfiles.ts';
import { endProfileProcesses, isProfileFreeSoon } from './profileProcesses.ts';

const userData = vi.hoisted(() => ({ folder: '' }));
vi.mock('electron', () => ({ app: { getPath: () => userData.folder } }));
vi.mock('../hostLog.ts');
let marketplaces: Marketplaces;
let owner: MercariChromeOwner;
let events: MercariChromeEvent['type'][] = [];

beforeAll(async () => {
  userData.folder = mkdtempSync(join(tmpdir(), 'selvio-mercari-requests-'));
  vi.stubEnv('CHROME_EXECUTABLE', windowlessChromiumProgramPath());
  marketplaces = await startMarketplaces();
  const { origins } = marketplaces;
  vi.stubGlobal('selvioBridge', { marketplaceOrigins: JSON.stringify(origins) });
  owner = new MercariChromeOwner({
    marketplaceOrigins: origins,
    profiles: new MercariProfiles(),
    endProfileProcesses,
    isProfileFreeSoon,
    reportEvent: ({ type }) => events.push(type),
    closingLimitMilliseconds: 60_000,
    idleMilliseconds: 60_000,
  });
});

afterAll(async () => {
  await owner.end();
  await marketplaces.close();
  await rm(userData.folder, { recursive: true, maxRetries: 5 });
});

/** Asks Mercari as the executor window does, through the host process's Chrome. */
async function readProfile() {
  const mercariBrowser = {
    mercariChromeEval: (expression: string, limitMilliseconds?: number) =>
      owner.evaluate(expression, limitMilliseconds),
  };
  return sendMercariPageRequest(
    {
      platformCode: 'MERCARI',
      endpoint: 'users/get_profile',
      method: PlatformRequestMethod.GET,
      url: `${marketplaces.origins.mercariInterface}/users/get_profile?_user_format=profile`,
      headers: { accept: 'application/json, text/plain, */*', 'x-platform': 'web' },
      body: { kind: PlatformRequestBodyKind.NONE },
      sendingContext: SendingContext.PLATFORM_PAGE,
      shouldFollowRedirects: true,
      timeoutMilliseconds: 10_000,
    },
    new Date(Date.now() + 10_000),
    {
      mercariBrowser,
      signing: new MercariDpopSigning(mercariBrowser),
      mercariPageReadiness: owner,
      wait: { waitMilliseconds: (milliseconds) => wait(milliseconds / 10) },
      clock: { now: () => new Date() },
      proofClock: { now: () => new Date() },
      proofIds: { newProofId: randomUUID },
      newBoundary: randomUUID,
    },
  );
}

/** Hides Chrome first, which an earlier test may have opened for the seller. */
async function prepareHiddenPage(): Promise<void> {
  await owner.ensureHeadless(null);
  expect(await owner.preparePage()).toEqual({ isUsable: true });
  events = [];
}

test('a hidden page that asks something goes on by itself', async () => {
  await prepareHiddenPage();
  expect(await owner.evaluate('alert("?"), confirm("?")')).toBe(false);
  await owner.evaluate('onbeforeunload = (event) => event.preventDefault(); null');
  expect(await owner.goTo(marketplaces.origins.rakumaWeb)).toEqual({ ok: true });
});

test('a page that hangs costs the one script that meets it', async () => {
  await prepareHiddenPage();
  await owner.evaluate('setTimeout(() => { for (;;); }), 0');
  await expect(owner.evaluate('1', 300)).rejects.toThrow('timed out');
  expect(await owner.preparePage()).toEqual({ isUsable: true });
  expect(await owner.evaluate('1')).toBe(1);
});

test('a page that Mercari answers with "too many requests" is told and not used', async () => {
  const { state, origins } = marketplaces;
  const { mercariWeb, rakumaWeb } = origins;
  onTestFinished(() => {
    state.setTrouble('mercariWeb', null);
    state.setTrouble('rakumaWeb', null);
  });
  await prepareHiddenPage();
  await owner.goTo(rakumaWeb);
  state.setTrouble('mercariWeb', { kind: 'RATE_LIMITED' });
  expect(await owner.preparePage()).toMatchObject({ isUsable: false });
  expect(events).toEqual(['rate-limited']);
  state.setTrouble('mercariWeb', null);
  await owner.goTo(mercariWeb);
  events = [];
  state.setTrouble('mercariWeb', { kind: 'RATE_LIMITED' });
  state.setTrouble('rakumaWeb', { kind: 'RATE_LIMITED' });
  await owner.evaluate(`fetch('${rakumaWeb}', { mode: 'no-cors' }).then(() => null)`);
  expect(events).toEqual([]);
  await owner.evaluate(`fetch('/').then(() => null)`);
  // The page may hear of the answer before Selvio does.
  await expect.poll(() => events).toEqual(['rate-limited']);
  expect(await owner.preparePage({ shouldRenewLogin: true })).toMatchObject({ isUsable: false });
});

test('a login in the visible Chrome lets the hidden one call Mercari, also with a new token', async () => {
  expect(await readProfile()).toEqual({
    isReceived: false,
    notReceivedReason: 'CREDENTIALS_NOT_READ',
  });

  const { mercariWeb } = marketplaces.origins;
  await owner.launch({ url: `${mercariWeb}/login`, headless: false });
  const { mailAddress, password } = DEMO_ACCOUNT;
  await owner.evaluate(`
    for (const [name, text] of Object.entries(${JSON.stringify({ mailAddress, password })})) {
      document.forms[0].elements[name].value = text;
    }
    document.forms[0].submit();
  `);
  const readMark = () => owner.evaluate(`localStorage.getItem('signIn')`).catch(() => null);
  await expect.poll(readMark).toBe('true');
  await owner.ensureHeadless(mercariWeb);

  const profile = { isReceived: true, response: { httpStatus: 200 } };
  await expect.poll(readProfile).toMatchObject(profile);
  marketplaces.state.keyThumbprintByMercariToken.clear();
  expect(await readProfile()).toMatchObject(profile);
});

test('a page that the seller sees keeps what is typed when the login has run out', async () => {
  const { mercariWeb } = marketplaces.origins;
  await owner.launch({ url: `${mercariWeb}/login`, headless: false });
  const readTyped = () => owner.evaluate('document.forms[0].elements.password.value');
  await owner.evaluate(`document.forms[0].elements.password.value = 'half a passw'`);
  await owner.evaluate(`localStorage.setItem('authTokenData', '{"accessToken":"old"}')`);
  expect(await readProfile()).toMatchObject({ response: { httpStatus: 401 } });
  expect(await readTyped()).toBe('half a passw');
});
