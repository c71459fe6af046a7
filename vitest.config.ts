import tailwindcss from '@tailwindcss/vite';
import react from '@vitejs/plugin-react';
import { playwright } from '@vitest/browser-playwright';
import { defineConfig } from 'vitest/config';
import { chromiumSwitchesOfThisMachine } from './local/onlyThisMachine.ts';
import { chromiumProgramPath } from './scripts/chromiumProgram.ts';

// They end what hangs and measure nothing: browsers take their time on a busy machine.
const timeLimits = {
  testTimeout: 120_000,
  hookTimeout: 120_000,
  expect: { poll: { timeout: 20_000 } },
};

// The projects run one after the other: browsers of all three at once take longer.
export default defineConfig({
  test: {
    projects: [
      {
        test: {
          ...timeLimits,
          name: 'rules',
          sequence: { groupOrder: 0 },
          environment: 'node',
          setupFiles: ['local/onlyThisMachine.ts', 'local/browserHtmlParser.ts'],
          include: ['src/**/*.test.ts', 'local/**/*.test.ts', 'scripts/**/*.test.ts'],
        },
      },
      {
        plugins: [react(), tailwindcss()],
        // Found beforehand: a package that turns up during a run reloads the page under its tests.
        optimizeDeps: {
          entries: ['src/**/*.test.tsx', 'src/**/*.samples.tsx', 'src/**/*.worker.ts'],
        },
        test: {
          ...timeLimits,
          name: 'components',
          sequence: { groupOrder: 1 },
          include: ['src/**/*.test.tsx'],
          browser: {
            enabled: true,
            headless: true,
            screenshotFailures: false,
            provider: playwright({
              launchOptions: {
                executablePath: chromiumProgramPath(),
                args: [...chromiumSwitchesOfThisMachine()],
              },
            }),
            instances: [{ browser: 'chromium' }],
          },
        },
      },
      {
        test: {
          ...timeLimits,
          name: 'application',
          sequence: { groupOrder: 2 },
          environment: 'node',
          setupFiles: ['local/onlyThisMachine.ts'],
          include: ['tests/**/*.test.ts'],
        },
      },
    ],
  },
});
