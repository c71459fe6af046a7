import { mkdirSync, mkdtempSync, readdirSync, readFileSync, writeFileSync } from 'node:fs';
import { rm } from 'node:fs/promises';
import { createServer, type Server } from 'node:http';
import type { AddressInfo } from 'node:net';
import { tmpdir } from 'node:os';
import { basename, join } from 'node:path';
import { afterEach, beforeEach, describe, expect, test, vi } from 'vitest';
import { isRunning } from '#local/isRunning.ts';
import { chromiumSwitchesOfThisMachine } from '#local/onlyThisMachine.ts';
import { MARKETPLACE_ORIGINS } from '#shared/marketplaceOrigins.ts';
import type { MercariChromeEvent } from '#shared/windowBridge/bridgeRecords.ts';
import {
  chromiumProgramPath,
  FEW_PROCESSES,
  windowlessChromiumProgramPath,
} from '../../../scripts/chromiumProgram.ts';
import { findChromeProgram } from './chromeProgram.ts';
import { MercariChromeOwner } from './mercariChromeOwner.ts';
import { MercariProfiles } from './mercariProfiles.ts';
import { listProcesses } from './processListing.ts';
import { endProfileProcesses, isProfileFreeSoon } from './profileProcesses.ts';
import { RunningChrome } from './runningChrome.ts';

const userData = vi.hoisted(() => ({ folder: '' }));
vi.mock('electron', () => ({ app: { getPath: () => userData.folder } }));
vi.mock('../hostLog.ts');
let server: Server;
let mercariWeb: string;
let otherSite: string;
let events: MercariChromeEvent['type'][];
let owner: MercariChromeOwner;
/** A program that holds Chrome's profile, and can't be ended or is started again at once. */
let holder: 'none' | 'stays' | 'comes back';
/** Ends Chrome while a page loads: as in a crash, or as when the seller closes its window. */
let signalWhileLoading: 'SIGKILL' | 'SIGTERM';

beforeEach(async () => {
  userData.folder = mkdtempSync(join(tmpdir(), 'selvio-chrome-'));
  vi.stubEnv('CHROME_EXECUTABLE', chromiumProgramPath());
  const switches = [...chromiumSwitchesOfThisMachine(), ...FEW_PROCESSES];
  vi.stubEnv('SELVIO_CHROME_SWITCHES', JSON.stringify(switches));
  server = createServer((request, response) => {
    if (request.url === '/login') response.setHeader('set-cookie', 'session=1');
    if (request.url === '/loading') {
      process.kill(launchedChromeId(), signalWhileLoading);
      return;
    }
    response.setHeader('content-type', 'text/html').end('<p>ok</p>');
  });
  await new Promise<void>((resolve) => server.listen(0, resolve));
  const { port } = server.address() as AddressInfo; // it listens on a port
  mercariWeb = `http://127.0.0.1:${port}`;
  otherSite = `http://localhost:${port}`;
  events = [];
  holder = 'none';
  owner = newOwner();
});

afterEach(async () => {
  await owner.end();
  server.closeAllConnections();
  server.close();
  await rm(userData.folder, { recursive: true, maxRetries: 5 });
});

function newOwner(
  closingLimitMilliseconds = 60_000,
  idleMilliseconds = 60_000,
  profiles = new MercariProfiles(),
): MercariChromeOwner {
  return new MercariChromeOwner({
    marketplaceOrigins: { ...MARKETPLACE_ORIGINS, mercariWeb },
    profiles,
    endProfileProcesses: async (folder) =>
      holder === 'none' ? endProfileProcesses(folder) : holder === 'comes back',
    isProfileFreeSoon: async (folder) => holder === 'none' && isProfileFreeSoon(folder),
    reportEvent: ({ type }) => events.push(type),
    closingLimitMilliseconds,
    idleMilliseconds,
  });
}

const readCookie = () => owner.evaluate('document.cookie');

function launchedChromeId(): number {
  const recordPath = join(userData.folder, 'mercari-chrome-launch-record.json');
  return JSON.parse(readFileSync(recordPath, 'utf8')).processId;
}

test('a login lives on while Chrome changes between hidden and visible', async () => {
  await expect(readCookie()).rejects.toThrow('browser is not running');
  expect(await owner.preparePage()).toEqual({ isUsable: true });
  expect(await owner.ensureHeadless(null)).toMatchObject({ ok: true, restarted: false });

  await owner.launch({ url: `${mercariWeb}/login`, headless: false });
  expect(owner.isHeadless()).toEqual({ ok: true, headless: false, running: true });
  expect(await owner.preparePage()).toEqual({ isUsable: true });
  await owner.goTo(otherSite);
  expect(await owner.preparePage()).toMatchObject({ isUsable: false });
  expect(await owner.restart()).toMatchObject({ ok: false });

  expect(await owner.ensureHeadless(mercariWeb)).toEqual({
    ok: true,
    restarted: true,
    wasForceClosed: false,
  });
  expect(await owner.restart()).toEqual({ ok: true });
  expect(await readCookie()).toBe('session=1');
  await owner.goTo(otherSite);
  expect(await owner.preparePage()).toEqual({ isUsable: true });
});

test('a Chrome killed from outside is told, and found again at the next use', async () => {
  await owner.preparePage();
  const answer = owner.evaluate('new Promise(() => {})');
  process.kill(launchedChromeId(), 'SIGKILL');
  await expect(answer).rejects.toThrow();
  await expect(readCookie()).rejects.toThrow('browser is not running');
  expect(events).toEqual(['browser-closed']);
  expect(await owner.preparePage()).toEqual({ isUsable: true });
});

test('a login outlives a crash of the process that holds the cookies', async () => {
  await owner.launch({ url: `${mercariWeb}/login`, headless: true });
  expect(await readCookie()).toBe('session=1');
  const crashed = await networkProcessId();
  process.kill(crashed ?? Number.NaN, 'SIGKILL');
  await expect.poll(async () => (await networkProcessId()) ?? crashed).not.toBe(crashed);
  expect(await readCookie()).toBe('session=1');
});

async function networkProcessId(): Promise<number | undefined> {
  const ofProfile = (await listProcesses()).filter(({ commandLine }) =>
    commandLine.includes(userData.folder),
  );
  return ofProfile.find(({ commandLine }) => commandLine.includes('NetworkService'))?.processId;
}

test.each<[string, () => Promise<unknown>]>([
  ['the seller closes its window', () => owner.evaluate('close()').catch(() => {})],
  ['it is being hidden', () => owner.ensureHeadless(null)],
])('Selvio ends after the Chrome that still writes its profile, when %s', async (_case, close) => {
  await owner.launch({ url: null, headless: false });
  const chromeId = launchedChromeId();
  const closing = close();
  await expect.poll(() => owner.isHeadless().running, { interval: 1 }).toBe(false);
  await owner.end();
  expect(isRunning(chromeId)).toBe(false);
  await closing;
});

test('a profile has one Chrome at a time, also when the one before is slow to end', async () => {
  owner = newOwner(200);
  await owner.launch({ url: null, headless: false });
  const chromeId = launchedChromeId();
  owner.evaluate('close()').catch(() => {});
  await expect.poll(() => events, { interval: 1 }).toEqual(['browser-closed']);
  if (isRunning(chromeId)) process.kill(chromeId, 'SIGSTOP');
  expect(await owner.preparePage()).toEqual({ isUsable: true });
  expect(isRunning(chromeId)).toBe(false);
});

test.each([
  ['the seller closes its window', 'SIGTERM', { ok: true }],
  ['it crashes', 'SIGKILL', { ok: false }],
] as const)('a Chrome that ends while its page loads: %s', async (_case, signal, answer) => {
  signalWhileLoading = signal;
  const launching = owner.launch({ url: `${mercariWeb}/loading`, headless: false });
  expect(await launching).toMatchObject(answer);
  expect(owner.isHeadless().running).toBe(false);
});

test('a deleted profile leaves no login and no folder, nor does one that was given up', async () => {
  const profiles = new MercariProfiles();
  mkdirSync(profiles.folder);
  profiles.moveToNewSlot();
  await owner.launch({ url: `${mercariWeb}/login`, headless: true });
  expect(await owner.deleteProfile()).toEqual({ ok: true });
  expect(readdirSync(userData.folder).filter((name) => name.includes('chrome-profile'))).toEqual(
    [],
  );
  expect(events).toEqual(['browser-closed']);
  await owner.preparePage();
  expect(await readCookie()).toBe('');
});

test.each(['stays', 'comes back'] as const)(
  'a profile whose holder %s is given up at the third failure in a row',
  async (itsHolder) => {
    await owner.preparePage();
    const holding = owner;
    owner = newOwner();
    holder = itsHolder;
    for (const expectedUse of [false, false, true]) {
      expect(events).toEqual([]);
      expect(await owner.preparePage()).toMatchObject({ isUsable: expectedUse });
    }
    expect(events).toEqual(['profile-rotated']);
    await holding.end();

    const profiles = new MercariProfiles();
    await profiles.deleteProfilesLeftBehind();
    const folders = () =>
      readdirSync(userData.folder).filter((name) => name.includes('chrome-profile'));
    const folderInUse = basename(profiles.folder);
    expect(folders()).toEqual([folderInUse]);
    writeFileSync(join(userData.folder, 'mercari-profile.json'), '{');
    await profiles.deleteProfilesLeftBehind();
    expect(folders()).toEqual([folderInUse]);
  },
);

test('a profile held by a Chrome of an earlier run is freed and used', async () => {
  await owner.preparePage();
  const earlier = owner;
  owner = newOwner();
  expect(await owner.preparePage()).toEqual({ isUsable: true });
  await earlier.end();
});

/**
 * A Chromium without windows starts in half the time. It ends otherwise than sellers' Chrome and lets others use
 * its profile, so the tests of both run above.
 */
describe('on a Chromium without windows,', () => {
  beforeEach(() => {
    vi.stubEnv('CHROME_EXECUTABLE', windowlessChromiumProgramPath());
  });

  test('a hidden Chrome that nobody uses is closed until the next use', async () => {
    owner = newOwner(60_000, 100);
    await owner.launch({ url: `${mercariWeb}/login`, headless: true });
    await expect.poll(() => owner.isHeadless().running).toBe(false);
    expect(await owner.preparePage()).toEqual({ isUsable: true });
    expect(await readCookie()).toBe('session=1');
  });

  test('a visible Chrome that does not end is killed', async () => {
    owner = newOwner(200);
    await owner.launch({ url: null, headless: false });
    process.kill(launchedChromeId(), 'SIGSTOP');
    expect(await owner.ensureHeadless(mercariWeb)).toMatchObject({
      ok: true,
      wasForceClosed: true,
    });
  });

  test('on a Mac the login that an earlier version has stored goes on under the new key', async () => {
    const program = join(userData.folder, 'chrome-of-mac');
    const script = `#!/bin/sh
      for switch; do case "$switch" in
        --user-data-dir=*) profile="\${switch#*=}" ;;
        --use-mock-keychain) key=former ;;
      esac; done
      mkdir -p "$profile"
      # What lies under another key is lost to it.
      [ "$(cat "$profile/key")" = "$key" ] || rm -f "$profile/Default/Cookies"
      echo "$key" > "$profile/key"
      exec "${windowlessChromiumProgramPath()}" "$@"`;
    writeFileSync(program, script, { mode: 0o755 });
    vi.stubEnv('CHROME_EXECUTABLE', program);
    const profiles = new MercariProfiles('darwin');
    const earlier = await RunningChrome.launch({
      program,
      profileFolder: profiles.folder,
      isHeadless: true,
      hasFormerKey: true,
      moreSwitches: [],
    });
    await earlier.goTo(mercariWeb);
    await earlier.evaluate('document.cookie = "login=1; max-age=999"');
    await earlier.close(60_000);

    for (const _start of ['after the update', 'later']) {
      owner = newOwner(60_000, 60_000, profiles);
      await owner.preparePage();
      expect(await readCookie()).toBe('login=1');
      await owner.end();
    }
    expect(readFileSync(join(profiles.folder, 'key'), 'utf8')).toBe('\n');
  });
});

test('a missing Chrome is told with the word that the screens look for', () => {
  expect(() => findChromeProgram('win32', {})).toThrow('executablePath');
});
