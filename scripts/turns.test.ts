import { spawn } from 'node:child_process';
import { once } from 'node:events';
import { expect, it } from 'vitest';
import { takeTurn } from './turns.mjs';

it('a turn that somebody has is waited for until that process ends, however it ends', async () => {
  const script = `
    const { takeTurn } = await import('./scripts/turns.mjs');
    await takeTurn('test', {});
    console.log('taken');
    setInterval(() => {}, 1000);`;
  const holder = spawn(process.execPath, ['--input-type=module', '-e', script]);
  await once(holder.stdout, 'data');
  expect(await takeTurn('test', { waitingText: '', isDone: () => true })).toBeNull();

  holder.kill('SIGKILL');
  await once(holder, 'exit');
  // A free turn is taken whatever `isDone` says: the killed process may have left its work half done.
  const turn = await takeTurn('test', { waitingText: '', isDone: () => true });
  expect(turn).not.toBeNull();
  turn?.close();
});
