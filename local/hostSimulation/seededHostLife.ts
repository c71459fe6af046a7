import { BRIDGE_MEMBERS } from '#shared/windowBridge/bridgeMembers.ts';
import { ExecutorWindowLoginBindingAnswer } from '#shared/windowBridge/bridgeRecords.ts';
import { expectQuestionBeforeQuit, expectSelvioAfterStart } from './hostInvariants.ts';
import { FileTrouble } from './hostWorld.ts';
import type { SimulatedPage } from './simulatedPage.ts';
import type { SimulatedPc } from './simulatedPc.ts';

const SECOND = 1000;
const MINUTE = 60 * SECOND;

const CREDENTIALS_FILE = 'login-credentials.enc';

type Happening = (pc: SimulatedPc) => void;

/** Each does nothing where it can't happen. What does most harm stands here more than once. */
const HAPPENINGS: Readonly<Record<string, Happening>> = {
  'the seller starts Selvio': startBySeller,
  'the seller starts it once more': startBySeller,
  'the seller opens it from the tray': (pc) => {
    if (!pc.isRunning || !pc.host.clickTray('Selvio を開く')) return;
    expectSelvioAfterStart(pc);
  },
  'the seller closes the window': (pc) => {
    const window = shownMainWindowOf(pc);
    if (!window) return;
    pc.disturbances += 1;
    window.close();
  },
  'the seller moves the window': (pc) => {
    const window = shownMainWindowOf(pc);
    const screen = pc.random.pick(pc.screens);
    if (!window) return;
    // At the edge, Windows lays an invisible frame of 7 pixels beyond it.
    const x = screen.x + pc.random.pick([-7, pc.random.between(0, 1800)]);
    window.area = { ...window.area, x, y: pc.random.between(0, 1000) };
  },
  'the seller quits': quitBySeller,
  'the seller quits after all': quitBySeller,
  'the session ends': (pc) => {
    if (!pc.isRunning) return;
    pc.disturbances += 1;
    pc.endSession();
  },
  'Selvio is killed': (pc) => {
    if (!pc.isRunning) return;
    pc.disturbances += 1;
    pc.kill();
  },
  'a page crashes': (pc) => {
    const page = anyPageOf(pc);
    pc.disturbances += 1;
    page?.crash();
  },
  'a page hangs': (pc) => {
    pc.disturbances += 1;
    anyPageOf(pc)?.hang(pc.time.now());
  },
  'a page is loaded anew': (pc) => anyPageOf(pc)?.begin(),
  'pages can not be loaded for a while': (pc) => {
    pc.disturbances += 1;
    pc.arePagesUnloadable = true;
    pc.time.runAfter(pc.random.between(SECOND, MINUTE), () => {
      pc.arePagesUnloadable = false;
      pc.disturbances += 1;
    });
  },
  'questions fail for a while': (pc) => {
    pc.areQuestionsFailing = true;
    pc.time.runAfter(pc.random.between(SECOND, MINUTE), () => {
      pc.areQuestionsFailing = false;
      pc.disturbances += 1;
    });
  },
  'a file is held': holdFiles,
  'a file is held again': holdFiles,
  'the seller logs in': logIn,
  'the seller logs out': logOut,
  'the seller chooses whether the PC sleeps': async (pc) => {
    const choice = !pc.keepsPcAwake;
    const answer = await mainPageOf(pc)?.ask(
      BRIDGE_MEMBERS.deviceSettings.changeKeepsPcAwake,
      choice,
    );
    if (answer === choice) pc.keepsPcAwake = choice;
  },
  'the seller installs the update': (pc) =>
    void mainPageOf(pc)?.ask(BRIDGE_MEMBERS.appUpdate.restart),
};

/** One thing after the other, at once or after a while. */
export function planHappenings(pc: SimulatedPc, count: number): void {
  let at = 0;
  startBySeller(pc);
  for (let planned = 0; planned < count; planned += 1) {
    at += pc.random.between(0, pc.random.pick([2 * SECOND, 30 * SECOND, 3 * MINUTE, 20 * MINUTE]));
    const [name, happen] = pc.random.pick(Object.entries(HAPPENINGS));
    pc.time.runAfter(at, () => {
      pc.tell(name);
      happen(pc);
    });
  }
}

function startBySeller(pc: SimulatedPc): void {
  pc.start();
  expectSelvioAfterStart(pc);
}

function quitBySeller(pc: SimulatedPc): void {
  if (pc.isRunning && pc.host.clickTray('終了する')) expectQuestionBeforeQuit(pc);
}

function holdFiles(pc: SimulatedPc): void {
  const { fileTroubles, random, time } = pc;
  const trouble = random.pick(Object.values(FileTrouble));
  fileTroubles.add(trouble);
  time.runAfter(random.between(0, random.pick([SECOND, MINUTE])), () => {
    fileTroubles.delete(trouble);
    pc.disturbances += 1;
  });
}

async function logIn(pc: SimulatedPc): Promise<void> {
  const page = mainPageOf(pc);
  if (!page || pc.isLoggedIn || pc.isLoggingOut) return;
  const credentials = { username: 'seller', password: 'secret' };
  if (!(await page.ask(BRIDGE_MEMBERS.selvioLogin, credentials))) return;
  pc.isLoggedIn = true;
  void page.ask(BRIDGE_MEMBERS.executorWindowForSelvioLogin.openExecutorWindowAfterLogin);
}

async function logOut(pc: SimulatedPc): Promise<void> {
  const page = mainPageOf(pc);
  if (!page || !pc.isLoggedIn || pc.isLoggingOut) return;
  pc.isLoggingOut = true;
  const answer = await page.ask(
    BRIDGE_MEMBERS.executorWindowForSelvioLogin.closeExecutorWindowForLogout,
  );
  if (answer === null) return;
  pc.isLoggingOut = false;
  if (answer !== ExecutorWindowLoginBindingAnswer.DONE) return;
  pc.isLoggedIn = false;
  if (pc.host.windowsOf('executor').length > 0) pc.break('an executor works after the logout');
  if ([...pc.files.keys()].some((path) => path.includes(CREDENTIALS_FILE))) {
    pc.break('the password is left after the logout');
  }
}

function mainPageOf({ host }: SimulatedPc): SimulatedPage | undefined {
  return host.windowsOf('main').find(({ page }) => page.isLoaded)?.page;
}

function shownMainWindowOf({ host }: SimulatedPc) {
  return host.windowsOf('main').find(({ isShown }) => isShown);
}

function anyPageOf({ host, random }: SimulatedPc): SimulatedPage | undefined {
  const pages = [...host.windows].map(({ page }) => page).filter(({ isLoaded }) => isLoaded);
  return pages.length > 0 ? random.pick(pages) : undefined;
}
