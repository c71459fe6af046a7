import { type ChildProcess, fork } from 'node:child_process';
import { once } from 'node:events';
import { readFile, rm, writeFile } from 'node:fs/promises';
import { join } from 'node:path';
import type { JSHandle, Page } from 'puppeteer-core';
import { afterAll, beforeAll, describe, test, vi } from 'vitest';
import { DEMO_SELLER } from '#local/selvioServer/sellerState.ts';
import { type SelvioServer, startSelvioServer } from '#local/selvioServer/selvioServer.ts';
import { PAGE_TIME_LIMIT_MILLISECONDS } from '#local/selvioWindows.ts';
import type { WindowBridge } from '#shared/windowBridge/windowBridge.ts';
import {
  newUserDataFolder,
  type RunningSelvio,
  startSelvio,
  type UserDataFolder,
} from './support/runningSelvio.ts';

/** Beside the other groups, the tests of one share their Selvio: each goes on where the one before has ended. */
const IN_TURN = { concurrent: false };

let server: SelvioServer;

beforeAll(async () => {
  server = await startSelvioServer();
});

afterAll(() => server.close());

describe.concurrent('a main window in its place', () => {
  let folder: UserDataFolder;
  let selvio: RunningSelvio;
  afterAll(async () => {
    await selvio?.stop();
    await folder?.[Symbol.asyncDispose]();
  });

  test('a closed main window comes back to its place', IN_TURN, async ({ expect }) => {
    folder = await newUserDataFolder();
    const placeFile = join(folder.path, 'main-window-placement.json');
    const area = { x: 200, y: 120, width: 900, height: 600 };
    await writeFile(placeFile, JSON.stringify({ ...area, isMaximized: false }));
    selvio = await startSelvio({ userDataFolder: folder.path });
    const page = await selvio.mainPage();
    const areaSeen = () =>
      page.evaluate(() =>
        document.visibilityState === 'visible'
          ? { x: screenX, y: screenY, width: innerWidth, height: innerHeight }
          : null,
      );
    await expect.poll(areaSeen).toEqual(area);

    await rm(placeFile);
    await closeMainWindow(selvio);
    await expect.poll(areaSeen).toBeNull();
    expect(selvio.desktop.notices).toMatchObject([{ title: 'Selvio は動き続けています' }]);
    expect(JSON.parse(await readFile(placeFile, 'utf8'))).toEqual({ ...area, isMaximized: false });

    const secondStart = startSelvio({ userDataFolder: folder.path });
    await expect(secondStart).rejects.toThrow('Selvio did not start');
    await expect.poll(areaSeen).toEqual(area);

    await closeMainWindow(selvio);
    await expect.poll(areaSeen).toBeNull();
    await selvio.act({ kind: 'click-tray-menu', label: 'Selvio を開く' });
    await expect.poll(areaSeen).toEqual(area);
    expect(selvio.desktop.notices).toHaveLength(1);
  });

  test('the end of a session of windows asks nobody', IN_TURN, async ({ expect }) => {
    await selvio.act({ kind: 'end-session', system: 'windows' });
    await selvio.untilExit();
    expect(selvio.desktop.boxes).toEqual([]);
  });
});

describe.concurrent('a main window that stays away', () => {
  let folder: UserDataFolder;
  let selvio: RunningSelvio;
  afterAll(async () => {
    await selvio?.stop();
    await folder?.[Symbol.asyncDispose]();
  });

  test(
    'after an update at night the main page is there, and its window stays away',
    IN_TURN,
    async ({ expect }) => {
      folder = await newUserDataFolder();
      await writeFile(join(folder.path, 'start-without-main-window.flag'), String(Date.now()));
      const placeFile = join(folder.path, 'main-window-placement.json');
      const place = { x: 200, y: 120, width: 900, height: 600, isMaximized: true };
      await writeFile(placeFile, JSON.stringify(place));
      selvio = await startSelvio({ userDataFolder: folder.path });
      const page = await selvio.mainPage();
      await page.waitForSelector('form');
      await expect(selvio.act({ kind: 'close-window' })).rejects.toThrow();
      await selvio.act({ kind: 'click-tray-menu', label: 'Selvio を開く' });
      await closeMainWindow(selvio);
      expect(JSON.parse(await readFile(placeFile, 'utf8')).isMaximized).toBe(true);
    },
  );

  test('the end of a session of other asks nobody', IN_TURN, async ({ expect }) => {
    await selvio.act({ kind: 'click-tray-menu', label: 'Selvio を開く' });
    await selvio.act({ kind: 'end-session', system: 'other' });
    await selvio.untilExit();
    expect(selvio.desktop.boxes).toEqual([]);
  });
});

describe.concurrent('a page of its own process', () => {
  let selvio: RunningSelvio;
  afterAll(() => selvio?.stop());

  test(
    'the executor answers, is missed when its page dies, and comes back',
    IN_TURN,
    async ({ expect }) => {
      selvio = await startSelvio({ hasProcessForEachPage: true });
      const bridge = await bridgeOf(await selvio.mainPage());
      const ask = () =>
        bridge.evaluate(({ executorRequests }) =>
          executorRequests.sendExecutorRequest({ requestKind: 'UNHEARD_OF' }),
        );
      const answer = {
        isRelayed: true,
        executorAnswer: {
          isAnswered: false,
          refusal: 'REQUEST_NOT_UNDERSTOOD',
          errorNumber: 'E-ASSEMBLY-103',
        },
      };
      expect(await ask()).toEqual(answer);

      const executorPage = await (await selvio.executorPage()).createCDPSession();
      executorPage.send('Page.crash').catch(() => undefined); // a dead page answers nothing
      await expect
        .poll(ask)
        .toEqual({ isRelayed: false, relayFailure: 'EXECUTOR_WINDOW_NOT_OPEN' });
      // Its window is opened again after ten seconds.
      await expect.poll(ask).toEqual(answer);
    },
  );

  test('Selvio quits when the seller confirms it', IN_TURN, async ({ expect }) => {
    const askToQuit = async (boxCount: number) => {
      await selvio.act({ kind: 'click-tray-menu', label: '終了する' });
      await selvio.untilDesktop(({ boxes }) => boxes.length === boxCount);
    };
    await askToQuit(1);
    expect(selvio.desktop.boxes[0]).toMatchObject({
      message: '終了すると、売れた商品をほかのフリマから取り下げられなくなります。',
      buttons: ['終了する', 'キャンセル'],
    });
    await selvio.act({ kind: 'answer-box', button: 'キャンセル' });
    await askToQuit(2);

    // The question goes with its window, and can be asked again.
    const page = await (await selvio.mainPage()).createCDPSession();
    page.send('Page.crash').catch(() => undefined); // a dead page answers nothing
    await whenPossible(async () => {
      await selvio.act({ kind: 'click-tray-menu', label: '終了する' });
      await selvio.act({ kind: 'answer-box', button: '終了する' });
    });
    await selvio.untilExit();
  });
});

test.concurrent('a Selvio that is started while it ends is there again after that', async ({
  expect,
}) => {
  await using folder = await newUserDataFolder();
  await using selvio = await startSelvio({
    userDataFolder: folder.path,
    hasProcessForEachPage: true,
  });
  await selvio.mainPage();
  // An executor that is slow to stop.
  const executorPage = await selvio.executorPage();
  await executorPage.evaluate('selvioBridge.executorWindow.onStopRequest(() => { debugger; })');
  const executor = await executorPage.createCDPSession();
  let isStopping = false;
  executor.once('Debugger.paused', () => {
    isStopping = true;
  });
  await executor.send('Debugger.enable');
  await selvio.act({ kind: 'click-tray-menu', label: '終了する' });
  await whenPossible(async () => {
    // Once more on a busy machine, where the main page is slow to say that all is saved.
    if (!isStopping) await selvio.act({ kind: 'answer-box', button: '終了する' });
    expect(isStopping).toBe(true);
  });
  const secondStart = startSelvio({ userDataFolder: folder.path });
  await expect(secondStart).rejects.toThrow('Selvio did not start');

  await executor.send('Debugger.resume');
  await selvio.untilDesktop(({ isReady, boxes }) => isReady && boxes.length === 0);
});

test.concurrent.for([
  { cause: 'Ctrl+C', end: (program: ChildProcess) => program.kill('SIGINT'), exitCode: 0 },
  // As after a kill of the process that started Selvio: the Selvio server that it held is gone.
  {
    cause: 'the end of the process that started it',
    end: (program: ChildProcess) => program.disconnect(),
    exitCode: 1,
  },
])('$cause also ends a Selvio that is still starting', async ({ end, exitCode }, { expect }) => {
  await using folder = await newUserDataFolder();
  const program = fork('dist/local/main.js', [], {
    silent: true,
    env: { ...process.env, SELVIO_USER_DATA: folder.path, SELVIO_HEADLESS: '1' },
    timeout: PAGE_TIME_LIMIT_MILLISECONDS,
    killSignal: 'SIGKILL',
  });
  // The first line tells of the new device id, long before Chromium is there.
  program.stdout?.once('data', () => end(program));
  expect(await once(program, 'exit')).toEqual([exitCode, null]);
});

test.concurrent('what this PC keeps survives a kill at any moment', async ({ expect }) => {
  await using folder = await newUserDataFolder();
  const keptAtStarts: unknown[] = [];

  for (const writingsBeforeKill of [1, 10, 50, 1]) {
    await using selvio = await startSelvio({
      userDataFolder: folder.path,
      apiBaseUrl: server.address,
      hasExecutorWindow: false,
    });
    const bridge = await bridgeOf(await selvio.mainPage());
    const kept = await bridge.evaluate(
      async ({ deviceId, deviceSettings, storedLoginCredentials }) => ({
        deviceId,
        keepsPcAwake: await deviceSettings.readKeepsPcAwake(),
        credentials: await storedLoginCredentials(),
      }),
    );
    keptAtStarts.push(kept);
    await bridge.evaluate(
      async ({ deviceSettings, selvioLogin }, seller, count) => {
        const write = () =>
          Promise.all([deviceSettings.changeKeepsPcAwake(true), selvioLogin(seller)]);
        const writeForEver = async (): Promise<never> => {
          for (;;) await write();
        };
        for (let written = 0; written < count; written += 1) await write();
        void writeForEver();
      },
      DEMO_SELLER,
      writingsBeforeKill,
    );
    await selvio.kill();
  }

  const { password, username } = DEMO_SELLER;
  const [first, ...afterKills] = keptAtStarts;
  const expected = { ...Object(first), keepsPcAwake: true, credentials: { password, username } };
  expect(first).toMatchObject({ deviceId: expect.any(String), credentials: null });
  expect(afterKills).toEqual([expected, expected, expected]);
});

/** As soon as the window is in front. */
function closeMainWindow(selvio: RunningSelvio): Promise<void> {
  return whenPossible(() => selvio.act({ kind: 'close-window' }));
}

function whenPossible(act: () => Promise<void>): Promise<void> {
  return vi.waitFor(act, PAGE_TIME_LIMIT_MILLISECONDS);
}

function bridgeOf(page: Page): Promise<JSHandle<Required<WindowBridge>>> {
  return page.evaluateHandle(
    () => (globalThis as unknown as { selvioBridge: Required<WindowBridge> }).selvioBridge, // placed by the preload script
  );
}
