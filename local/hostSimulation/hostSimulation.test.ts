import { setImmediate as turnOfEventLoop } from 'node:timers/promises';
import { afterAll, expect, test, vi } from 'vitest';
import { SeededRandom } from '#local/executorSimulation/seededRandom.ts';
import { HostInvariants } from './hostInvariants.ts';
import { enterHostWorld } from './hostWorld.ts';
import { planHappenings } from './seededHostLife.ts';
import { SimulatedPc } from './simulatedPc.ts';

vi.mock('electron', () => import('./simulatedElectron.ts'));
vi.mock('node:fs', () => import('./simulatedFiles.ts'));
vi.mock('#main/updates/releaseUpdater.ts', () => import('./simulatedReleaseUpdater.ts'));
vi.mock('#main/hostLog.ts', () => ({ hostLog: { info() {}, warn() {}, error() {} } }));
// Programs of Windows, which tell nothing but the PC's own id.
vi.mock('#main/systemPrograms.ts', () => ({
  outputOf: async () => '    MachineGuid    REG_SZ    5f0c1f8e-6f0b-4c3e-9d3a-2b1c7e9a4d10',
  windowsProgramPath: () => 'reg.exe',
}));
vi.mock('#main/httpRequest.ts', () => ({
  sendHostHttpRequest: async () => ({
    isAnswered: true,
    httpStatus: 200,
    headers: {},
    body: Buffer.from('{"access":"a","refresh":"r"}'),
  }),
}));
vi.mock('#main/mercariChrome/mercariChromeChannels.ts', () => ({
  registerMercariChromeChannels: () => ({ end: async () => {}, resume() {} }),
}));

/** Whoever changes the host process can run more seeds with these variables, or a single one. */
const FIRST_SEED = Number(process.env.FIRST_SEED ?? 1);
const SEED_COUNT = Number(process.env.SEED_COUNT ?? 300);
const RUN_MILLISECONDS = 3 * 3_600_000;

afterAll(() => {
  vi.unstubAllGlobals();
  vi.restoreAllMocks();
});

test('whatever happens to it, Selvio runs for its seller', async () => {
  vi.stubGlobal('process', Object.create(process, { platform: { value: 'win32' } }));
  for (let seed = FIRST_SEED; seed < FIRST_SEED + SEED_COUNT; seed += 1) {
    const { broken, events } = await run(seed);
    expect(broken, [`seed ${seed}`, ...events].join('\n')).toBeNull();
  }
});

async function run(seed: number): Promise<SimulatedPc> {
  const pc = new SimulatedPc(new SeededRandom(seed));
  const { time } = pc;
  const runInHost = (run: () => void, milliseconds = 0) => pc.runInHost(milliseconds, run);
  vi.stubGlobal('setTimeout', runInHost);
  vi.stubGlobal('setImmediate', runInHost);
  vi.stubGlobal('clearTimeout', (cancel?: () => void) => cancel?.());
  vi.spyOn(Date, 'now').mockImplementation(() => time.now());
  vi.spyOn(performance, 'now').mockImplementation(() => time.now());
  enterHostWorld(pc);
  const invariants = new HostInvariants(pc);
  planHappenings(pc, 25);
  let isOver = false;
  time.runAfter(RUN_MILLISECONDS, () => {
    isOver = true;
  });
  while (!isOver && pc.broken === null) {
    time.runNext();
    await turnOfEventLoop();
    invariants.check();
  }
  return pc;
}
