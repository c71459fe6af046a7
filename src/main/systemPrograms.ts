import { execFile } from 'node:child_process';
import { join } from 'node:path';
import { promisify } from 'node:util';

/** What a program of the system writes. */
export async function outputOf(
  program: string,
  programArguments: readonly string[],
): Promise<string> {
  const { stdout } = await promisify(execFile)(program, programArguments, {
    maxBuffer: 64 * 1024 * 1024,
    timeout: 20_000,
    windowsHide: true,
  });
  return stdout;
}

/** Below the folder with the programs of Windows. */
export function windowsProgramPath(...names: readonly string[]): string {
  return join(process.env.SystemRoot ?? 'C:\\Windows', 'System32', ...names);
}
