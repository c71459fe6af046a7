import { readdir, readFile } from 'node:fs/promises';
import { hostLog } from '../hostLog.ts';
import { outputOf, windowsProgramPath } from '../systemPrograms.ts';

type ListedProcess = { readonly processId: number; readonly commandLine: string };

/** Empty when the system doesn't tell. */
export async function listProcesses(): Promise<readonly ListedProcess[]> {
  try {
    switch (process.platform) {
      case 'linux':
        return await readProcessFolders();
      case 'win32':
        return processesOfListing(await outputOf(WINDOWS_SHELL, WINDOWS_LISTING));
      default:
        return processesOfListing(await outputOf('/bin/ps', ['-axww', '-o', 'pid=,command=']));
    }
  } catch (failure) {
    hostLog.error('[mercari-chrome] 動いているプロセスを調べられなかった', failure);
    return [];
  }
}

/** One process a line: its id, blanks, its command line. */
export function processesOfListing(listing: string): readonly ListedProcess[] {
  return listing.split(/\r?\n/).flatMap((line) => {
    const [, processId, commandLine] = /^\s*(\d+)\s+(.+)$/.exec(line) ?? [];
    return processId && commandLine ? [{ processId: Number(processId), commandLine }] : [];
  });
}

const WINDOWS_SHELL = windowsProgramPath('WindowsPowerShell', 'v1.0', 'powershell.exe');
// Without the encoding a folder with a Japanese name comes back garbled.
const WINDOWS_LISTING = [
  '-NoProfile',
  '-NonInteractive',
  '-Command',
  '[Console]::OutputEncoding = [Text.Encoding]::UTF8; ' +
    'Get-CimInstance Win32_Process | ForEach-Object { "$($_.ProcessId) $($_.CommandLine)" }',
];

async function readProcessFolders(): Promise<readonly ListedProcess[]> {
  const names = (await readdir('/proc')).filter((name) => /^\d+$/.test(name));
  const commandLines = await Promise.all(
    names.map((name) => readFile(`/proc/${name}/cmdline`, 'utf8').catch(() => '')),
  );
  return names.map((name, index) => ({
    processId: Number(name),
    commandLine: commandLines[index] ?? '',
  }));
}
