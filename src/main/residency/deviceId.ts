import { randomUUID } from 'node:crypto';
import { hostLog } from '../hostLog.ts';
import { pause } from '../hostTimer.ts';
import { readUserDataText, writeUserDataText } from '../userDataFiles.ts';
import { readMachineId } from './machineId.ts';

const FILE_NAME = 'device-id.txt';
const MACHINE_FILE_NAME = 'device-machine.txt';

/** While the system starts, a virus scanner may hold the file for long. */
const TRIES = 120;
const REST_MILLISECONDS = 1000;

/**
 * The server tells this PC by the id from the seller's others, so it is made once and kept. Null when
 * the file can be neither read nor written: an id that the next start doesn't know stands for a PC
 * that is no more. An executor that starts without it does no work until the next start.
 *
 * Who moves to another PC may copy all files, and use both for a while. With one id, both would work as
 * the main PC.
 */
export async function readOrCreateDeviceId(): Promise<string | null> {
  const machineId = await readMachineId();
  for (let tries = 1; tries <= TRIES; tries += 1) {
    const deviceId = keptOrNewDeviceId(machineId);
    if (deviceId !== null) return deviceId;
    await pause(REST_MILLISECONDS);
  }
  hostLog.error('[device-id] 端末の ID を使えないまま始める');
  return null;
}

function keptOrNewDeviceId(machineId: string | null): string | null {
  const idFile = readUserDataText(FILE_NAME);
  const machineFile = readUserDataText(MACHINE_FILE_NAME);
  if (idFile.kind === 'UNREADABLE' || machineFile.kind === 'UNREADABLE') return null;
  // Earlier versions wrote the machine's id into the same file, on the line after the device's id.
  const [kept = '', machineBehindId] = idFile.text?.trim().split('\n') ?? [];
  const machineOfKept = machineFile.text ?? machineBehindId;
  const isOfOtherMachine = machineId && machineOfKept && machineOfKept !== machineId;
  if (/^[0-9a-f-]{36}$/i.test(kept) && !isOfOtherMachine) {
    if (machineId && !machineFile.text) writeDeviceId(kept, machineId);
    return kept;
  }
  const deviceId = randomUUID();
  if (!writeDeviceId(deviceId, machineId)) return null;
  hostLog.info('[device-id] 端末の ID を作った');
  return deviceId;
}

/** The id first: if Selvio ends in between, the next start makes another one at worst. */
function writeDeviceId(deviceId: string, machineId: string | null): boolean {
  const isWritten = writeUserDataText(FILE_NAME, deviceId);
  if (isWritten && machineId) writeUserDataText(MACHINE_FILE_NAME, machineId);
  return isWritten;
}
