import { join } from 'node:path';
import { inspect } from 'node:util';
import log from 'electron-log/node';
import { textForLog } from '#main/residency/outsideAddressPolicy.ts';

log.transports.file.level = false;

/** One line an event: a tag such as "[device]", then a Japanese message. Never a secret. */
export const hostLog = {
  info: (line: string, ...details: unknown[]) => log.info(logTextOf(line, details)),
  warn: (line: string, ...details: unknown[]) => log.warn(logTextOf(line, details)),
  error: (line: string, ...details: unknown[]) => log.error(logTextOf(line, details)),
};

/** Until this call, the log's lines only go to the console. */
export function openHostLog(folder: string): void {
  // Without this name, the library looks for one in the folder that Selvio was started from.
  log.transports.file.setAppName('Selvio');
  log.transports.file.resolvePathFn = () => join(folder, 'selvio.log');
  log.transports.file.level = 'info';
}

function logTextOf(line: string, details: readonly unknown[]): string {
  const texts = details.map((detail) => (typeof detail === 'string' ? detail : inspect(detail)));
  return textForLog([line, ...texts].join(' '));
}
