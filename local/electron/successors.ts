import { type ChildProcess, fork } from 'node:child_process';
import { once } from 'node:events';

/**
 * Starts the application anew. This process stays between the new ones and whoever started it: it
 * passes on what they say to each other, and gives the exit code once all have ended.
 */
export async function runSuccessors(count: number): Promise<number> {
  const [, program = '', ...programArguments] = process.argv;
  const successors = Array.from({ length: count }, () =>
    fork(program, programArguments, { stdio: ['inherit', 'inherit', 'inherit', 'ipc'] }),
  );
  process.removeAllListeners('message');
  process.on('message', (message: object) => {
    for (const successor of successors) if (successor.connected) successor.send(message);
  });
  for (const signal of ['SIGINT', 'SIGTERM', 'SIGHUP'] as const) {
    process.removeAllListeners(signal);
    process.on(signal, () => {
      for (const successor of successors) successor.kill(signal);
    });
  }
  const exitCodes = await Promise.all(successors.map(exitCodeOf));
  return Math.max(...exitCodes);
}

async function exitCodeOf(successor: ChildProcess): Promise<number> {
  successor.on('message', (message) => process.send?.(message));
  const [exitCode] = await once(successor, 'exit');
  return exitCode ?? 1;
}
