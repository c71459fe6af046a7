import { execFile } from 'node:child_process';
import { mkdtempSync } from 'node:fs';
import { rm } from 'node:fs/promises';
import { createServer } from 'node:http';
import type { AddressInfo } from 'node:net';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { promisify } from 'node:util';
import { expect, onTestFinished, test } from 'vitest';
import { isRunning } from '#local/isRunning.ts';
import { chromiumSwitchesOfThisMachine } from '#local/onlyThisMachine.ts';
import { chromiumProgramPath } from '../../../scripts/chromiumProgram.ts';
import { listProcesses } from './processListing.ts';
import { RunningChrome } from './runningChrome.ts';

test('a login of the last moment outlives a Selvio that exits, under no key that anybody knows', async () => {
  const profileFolder = mkdtempSync(join(tmpdir(), 'selvio-running-chrome-'));
  const server = createServer((_request, response) => response.end()).listen(0, '127.0.0.1');
  onTestFinished(async () => {
    server.closeAllConnections();
    server.close();
    await rm(profileFolder, { recursive: true, maxRetries: 5 });
  });
  await expect.poll(() => server.listening).toBe(true);
  const { port } = server.address() as AddressInfo; // it listens on a port
  const address = `http://127.0.0.1:${port}`;
  const settings = {
    program: chromiumProgramPath(),
    profileFolder,
    isHeadless: true,
    moreSwitches: chromiumSwitchesOfThisMachine(),
  };

  const { stdout } = await promisify(execFile)(process.execPath, [
    '--experimental-transform-types',
    '--input-type=module',
    '--eval',
    `
      import { RunningChrome } from ${JSON.stringify(new URL('runningChrome.ts', import.meta.url))};
      const chrome = await RunningChrome.launch(${JSON.stringify(settings)});
      await chrome.goTo('${address}');
      await chrome.evaluate('localStorage.token = "1"; document.cookie = "login=1; max-age=999"');
      process.stdout.write(String(chrome.processId), () => process.exit());
    `,
  ]);
  await expect.poll(() => isRunning(Number(stdout))).toBe(false);

  const chrome = await RunningChrome.launch(settings);
  const started = (await listProcesses()).find(({ processId }) => processId === chrome.processId);
  expect(started?.commandLine).toContain(profileFolder);
  expect(started?.commandLine).not.toMatch(/--use-mock-keychain|--password-store=basic/);
  await chrome.goTo(address);
  expect(await chrome.evaluate('[localStorage.token, document.cookie]')).toEqual(['1', 'login=1']);
  await chrome.close(5_000);
});
