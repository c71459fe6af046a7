import { readFileSync } from 'node:fs';
import { mkdir, writeFile } from 'node:fs/promises';
import { join } from 'node:path';
import { setTimeout as wait } from 'node:timers/promises';
import puppeteer, { type Browser, type CDPSession } from 'puppeteer-core';
import { isRunning } from '#local/isRunning.ts';
import {
  CHROMIUM_SWITCHES_OF_USER,
  chromiumProgramPath,
  windowlessChromiumProgramPath,
} from '../../scripts/chromiumProgram.ts';

type LocalChromiumSettings = {
  /** Holds what the pages store. */
  readonly folder: string;
  readonly isVisible: boolean;
  readonly switches: readonly string[];
};

/** Timers of hidden windows run on time, and nothing is fetched that no page asked for. */
const SWITCHES = [
  '--remote-debugging-pipe',
  '--no-startup-window',
  '--disable-features=IntensiveWakeUpThrottling,LocalNetworkAccessChecks,HttpsUpgrades',
  '--disable-component-update',
  '--disable-quic',
  '--disable-gpu',
  '--screen-info={1920x1080}',
];

/** In the pages' folder, with the id of the Chromium that writes there. */
export const PROCESS_FILE = 'chromium-process';

export const NETWORK_SERVICE = 'network.mojom.NetworkService';

const LONGEST_END_OF_EARLIER_RUN_MILLISECONDS = 10_000;
const LOOK_MILLISECONDS = 50;

/** The one Chromium of a run. It ends by itself when this process does, since its pipe closes then. */
class LocalChromium {
  readonly #started = Promise.withResolvers<CDPSession>();
  #browser: Browser | null = null;
  isVisible = false;

  /** With the browser itself, from when it runs. */
  get session(): Promise<CDPSession> {
    return this.#started.promise;
  }

  async start({ folder, isVisible, switches }: LocalChromiumSettings): Promise<void> {
    this.isVisible = isVisible;
    await endOfEarlierRun(folder);
    await askNothingOfSeller(folder);
    this.#browser = await puppeteer.launch({
      executablePath: isVisible ? chromiumProgramPath() : windowlessChromiumProgramPath(),
      pipe: true,
      headless: !isVisible,
      userDataDir: folder,
      defaultViewport: null,
      waitForInitialPage: false,
      protocolTimeout: 0,
      handleSIGINT: false,
      handleSIGTERM: false,
      handleSIGHUP: false,
      env: { ...process.env, ...localeForFileNames() },
      ignoreDefaultArgs: ['--enable-automation', 'about:blank'],
      args: [...SWITCHES, ...CHROMIUM_SWITCHES_OF_USER, ...switches],
    });
    await writeFile(join(folder, PROCESS_FILE), String(this.#browser.process()?.pid));
    this.#browser.once('disconnected', () => {
      if (!this.#browser) return;
      console.error('[local-electron] Chromium has ended.');
      process.exit(1);
    });
    this.#started.resolve(await this.#browser.target().createCDPSession());
  }

  async attach(targetId: string): Promise<CDPSession> {
    const browser = await this.session;
    const { sessionId } = await browser.send('Target.attachToTarget', { targetId, flatten: true });
    const session = browser.connection()?.session(sessionId);
    if (!session) throw new Error(`The page ${targetId} is gone.`);
    return session;
  }

  /** Of the process that does all requests and holds the cookies. It may be starting just now. */
  async networkProcessId(): Promise<number> {
    const browser = await this.session;
    for (;;) {
      const { processInfo } = await browser.send('SystemInfo.getProcessInfo');
      const found = processInfo.find(({ type }) => type === NETWORK_SERVICE);
      if (found) return found.id;
      await wait(LOOK_MILLISECONDS);
    }
  }

  /** Lets the pages' storage reach the disk. */
  async stop(): Promise<void> {
    const browser = this.#browser;
    this.#browser = null;
    await browser?.close();
  }
}

export const localChromium = new LocalChromium();

/** Chromium's own offers would lie over Selvio's windows. */
async function askNothingOfSeller(folder: string): Promise<void> {
  const preferences = { credentials_enable_service: false, translate: { enabled: false } };
  await mkdir(join(folder, 'Default'), { recursive: true });
  await writeFile(join(folder, 'Default/Preferences'), JSON.stringify(preferences), {
    flag: 'wx',
  }).catch(() => {}); // the file of an earlier run stays
}

/** Without a UTF-8 locale, Linux takes no Japanese names for the files that a page saves. */
function localeForFileNames(): Readonly<Record<string, string>> {
  const { LC_ALL, LC_CTYPE, LANG } = process.env;
  return /utf-?8$/i.test(LC_ALL || LC_CTYPE || LANG || '') ? {} : { LC_ALL: 'C.UTF-8' };
}

/** After a kill the earlier Chromium still writes its storage for a moment. */
async function endOfEarlierRun(folder: string): Promise<void> {
  const latest = Date.now() + LONGEST_END_OF_EARLIER_RUN_MILLISECONDS;
  while (Date.now() < latest && isHeldByRunningProgram(folder)) {
    await wait(LOOK_MILLISECONDS);
  }
}

function isHeldByRunningProgram(folder: string): boolean {
  try {
    return isRunning(Number(readFileSync(join(folder, PROCESS_FILE), 'utf8')));
  } catch {
    return false;
  }
}
