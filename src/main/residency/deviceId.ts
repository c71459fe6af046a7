import { randomUUID } from 'node:crypto';
import { hostLog } from '../hostLog.ts';
import { pause } from '../hostTimer.ts';
import { readUserDataText, writeUserDataText } from '../userDataFiles.ts';

const FILE_NAME = 'device-id.txt';

const TRIES = 10;
const REST_MILLISECONDS = 400;

/**
 * The server tells this PC by the id from the seller's others, so it is made once and kept. Null while
 * the file can be neither read nor written: an id that the next start doesn't know stands for a PC
 * that is no more.
 */
export async function readOrCreateDeviceId(): Promise<string | null> {
  for (let tries = 1; tries <= TRIES; tries += 1) {
    const deviceId = keptOrNewDeviceId();
    if (deviceId !== null) return deviceId;
    await pause(REST_MILLISECONDS);
  }
  hostLog.error('[device-id] 端末の ID を使えないまま始める');
  return null;
}

function keptOrNewDeviceId(): string | null {
  const { kind, text } = readUserDataText(FILE_NAME);
  if (kind === 'UNREADABLE') return null;
  const kept = text?.trim();
  if (kept && /^[0-9a-f-]{36}$/i.test(kept)) return kept;
  const deviceId = randomUUID();
  if (!writeUserDataText(FILE_NAME, deviceId)) return null;
  hostLog.info('[device-id] 端末の ID を作った');
  return deviceId;
}
