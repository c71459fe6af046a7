import { randomUUID } from 'node:crypto';
import { hostLog } from '../hostLog.ts';
import { readUserDataText, writeUserDataText } from '../userDataFiles.ts';

const FILE_NAME = 'device-id.txt';

/** The server tells this PC by the id from the seller's others, so it is made once and kept. */
export function readOrCreateDeviceId(): string {
  const kept = readUserDataText(FILE_NAME)?.trim();
  if (kept && /^[0-9a-f-]{36}$/i.test(kept)) return kept;
  const deviceId = randomUUID();
  writeUserDataText(FILE_NAME, deviceId);
  hostLog.info('[device-id] 端末の ID を作った');
  return deviceId;
}
