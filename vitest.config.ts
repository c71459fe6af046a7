import tailwindcss from '@tailwindcss/vite';
import { playwright } from '@vitest/browser-playwright';
import { defineConfig, type Plugin } from 'vitest/config';
import { BaseSequencer, type TestSpecification } from 'vitest/node';
import { chromiumSwitchesOfThisMachine } from './local/onlyThisMachine.ts';
import { bundledTests } from './scripts/bundledTests.ts';
import { NO_OPTIMISED_CODE, windowlessChromiumProgramPath } from './scripts/chromiumProgram.ts';

// They end what hangs and measure nothing: browsers take their time on a busy machine.
const timeLimits = {
  testTimeout: 600_000,
  hookTimeout: 600_000,
  expect: { poll: { timeout: 120_000 } },
};

// Whoever begins with them doesn't wait for them alone at the end.
const FILES_BY_LENGTH = [
  /\/(mercariChromeOwner|executorSimulation|serverSimulation)\.test\.ts$/,
  /\/(tests\/\w+|local\/electron\/\w+|\w+Samples|marketplaceAccess|mercariRequests|runningChrome)\.test\.tsx?$/,
];

// They change what other files import or call, so each has its modules and globals to itself.
const FILES_THAT_LEAVE_CHANGES = [
  'src/executor/platformSessions/pages/platformPages.test.ts',
  'src/renderer/executorWindow/startExecutorWindow.test.ts',
  'src/renderer/webScreen/browserBridge.test.ts',
  'src/screens/product/linkedListings/linkedListings.test.ts',
  'src/screens/session/platformLogout/platformLogout.test.ts',
];

/** All others in `src` and `local` share their modules, those of a new folder too. */
const HOST_TESTS = [
  'src/main/**/!(*Policy).test.ts',
  'local/{*,electron/**/*,executorSimulation/**/*,hostSimulation/**/*}.test.ts',
  'scripts/**/*.test.ts',
  ...FILES_THAT_LEAVE_CHANGES,
];

class LongRunsFirst extends BaseSequencer {
  override async sort(files: TestSpecification[]): Promise<TestSpecification[]> {
    const placeOf = ({ moduleId }: TestSpecification) => {
      const place = FILES_BY_LENGTH.findIndex((files) => files.test(moduleId));
      return place < 0 ? FILES_BY_LENGTH.length : place;
    };
    return (await super.sort(files)).sort((one, other) => placeOf(one) - placeOf(other));
  }
}

/** Vite would send each page megabytes of them, and make them anew each time. */
const noSourceMapsOfPackages: Plugin = {
  name: 'no-source-maps-of-packages',
  enforce: 'post',
  transform: {
    filter: { id: /\/node_modules\// },
    // Only with changed code does the map count.
    handler: (code) => ({ code: `${code}\n`, map: { mappings: '' } }),
  },
};

export default defineConfig({
  test: {
    sequence: { sequencer: LongRunsFirst },
    projects: [
      {
        test: {
          ...timeLimits,
          name: 'rules',
          environment: 'node',
          setupFiles: ['local/onlyThisMachine.ts', 'local/browserHtmlParser.ts'],
          // Most of their time would go into loading the same modules again for each file.
          isolate: false,
          include: ['{src,local}/**/*.test.ts'],
          exclude: HOST_TESTS,
        },
      },
      {
        test: {
          ...timeLimits,
          name: 'host',
          environment: 'node',
          // Each file has its modules to itself, and a thread starts in less time than a process.
          pool: 'threads',
          setupFiles: ['local/onlyThisMachine.ts', 'local/browserHtmlParser.ts'],
          include: HOST_TESTS,
        },
      },
      {
        plugins: [bundledTests('src/**/*.test.tsx'), tailwindcss(), noSourceMapsOfPackages],
        // React as sellers have it. The one for development is slower.
        oxc: { jsx: { runtime: 'automatic', development: false } },
        optimizeDeps: {
          // Found beforehand: a package that turns up during a run reloads the page under its tests.
          entries: ['src/**/*.test.tsx', 'src/**/*.samples.tsx', 'src/**/*.worker.ts'],
          include: ['react/jsx-runtime'],
          rolldownOptions: { transform: { define: { 'process.env.NODE_ENV': '"production"' } } },
        },
        test: {
          ...timeLimits,
          name: 'components',
          setupFiles: ['src/renderer/testing/nothingKept.ts'],
          // As for the rules: a page would load hundreds of modules anew for each file.
          isolate: false,
          include: ['src/**/*.test.tsx'],
          browser: {
            enabled: true,
            connectTimeout: timeLimits.hookTimeout,
            headless: true,
            screenshotFailures: false,
            provider: playwright({
              launchOptions: {
                executablePath: windowlessChromiumProgramPath(),
                args: [...chromiumSwitchesOfThisMachine(), NO_OPTIMISED_CODE],
              },
              // Nothing moves in a test, so nothing has to be waited for.
              contextOptions: { reducedMotion: 'reduce' },
            }),
            instances: [{ browser: 'chromium' }],
          },
        },
      },
      {
        test: {
          ...timeLimits,
          name: 'application',
          environment: 'node',
          setupFiles: ['local/onlyThisMachine.ts'],
          isolate: false,
          include: ['tests/**/*.test.ts'],
        },
      },
    ],
  },
});
