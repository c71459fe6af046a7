import { spawn } from 'node:child_process';
import { once } from 'node:events';
import { expect, it } from 'vitest';

it.skipIf(process.platform === 'win32').for(['its shell', 'itself'])(
  'a program ends with the command that runs it, when %s is told to end',
  async (receiver) => {
    const script = `
      const { run } = await import('./scripts/setUp.mjs');
      await run('node', '-e', 'console.log(process.ppid); setInterval(() => {}, 1000)');`;
    // The second command keeps the shell from becoming the first.
    const shell = spawn('sh', [
      '-c',
      '"$0" --input-type=module -e "$1"; true',
      process.execPath,
      script,
    ]);
    const [line] = await once(shell.stdout, 'data');
    process.kill(receiver === 'itself' ? Number(line) : Number(shell.pid), 'SIGTERM');
    // The output stays open for as long as one of the processes runs.
    await expect.poll(() => shell.stdout.closed).toBe(true);
  },
);
