import { readFileSync } from 'node:fs';
import { hostLog } from '../hostLog.ts';
import { outputOf, windowsProgramPath } from '../systemPrograms.ts';

/** The system's own id of this PC, which no copied folder brings along. Null when it doesn't tell. */
export async function readMachineId(): Promise<string | null> {
  try {
    return machineIdIn(await readSystemText());
  } catch (failure) {
    hostLog.warn('[device-id] PC そのものの ID を読めなかった', failure);
    return null;
  }
}

export function machineIdIn(systemText: string): string | null {
  const [, machineId] =
    /(?:^|"IOPlatformUUID" = "|MachineGuid\s+REG_SZ\s+)([0-9a-f-]{32,36})/im.exec(systemText) ?? [];
  return machineId ?? null;
}

async function readSystemText(): Promise<string> {
  switch (process.platform) {
    case 'linux':
      return readFileSync('/etc/machine-id', 'utf8');
    case 'win32':
      return outputOf(windowsProgramPath('reg.exe'), [
        'query',
        'HKLM\\SOFTWARE\\Microsoft\\Cryptography',
        '/v',
        'MachineGuid',
        '/reg:64',
      ]);
    default:
      return outputOf('/usr/sbin/ioreg', ['-rd1', '-c', 'IOPlatformExpertDevice']);
  }
}
