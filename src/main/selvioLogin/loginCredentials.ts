import { safeStorage } from 'electron';
import type { SelvioCredentials } from '#shared/windowBridge/bridgeRecords.ts';
import { hostLog } from '../hostLog.ts';
import { deleteUserDataFile, readUserDataText, writeUserDataText } from '../userDataFiles.ts';

const FILE_NAME = 'login-credentials.enc';

/**
 * The credentials of the last successful login, with which the login screen fills itself. Only the
 * operating system can decrypt them; where it offers no encryption nothing is stored.
 */
export class LoginCredentials {
  async remember(credentials: SelvioCredentials): Promise<void> {
    try {
      if (!(await safeStorage.isAsyncEncryptionAvailable())) return;
      const encrypted = await safeStorage.encryptStringAsync(JSON.stringify(credentials));
      // Credentials from before must not stay: the login screen would offer them.
      if (!writeUserDataText(FILE_NAME, encrypted.toString('base64'))) this.forget();
    } catch (failure) {
      hostLog.warn('[device] ログインの控えを残せなかった', failure);
    }
  }

  async read(): Promise<SelvioCredentials | null> {
    const { text: encrypted } = readUserDataText(FILE_NAME);
    if (!encrypted) return null;
    try {
      const { result } = await safeStorage.decryptStringAsync(Buffer.from(encrypted, 'base64'));
      return selvioCredentialsOf(JSON.parse(result));
    } catch {
      // The failure's text may quote what was decrypted.
      hostLog.warn('[device] ログインの控えを読めなかった');
      return null;
    }
  }

  /** Gives whether nothing of them is left. */
  forget(): boolean {
    return deleteUserDataFile(FILE_NAME);
  }
}

export function selvioCredentialsOf(value: unknown): SelvioCredentials | null {
  const { username, password }: Readonly<Record<string, unknown>> = Object(value);
  return typeof username === 'string' && typeof password === 'string'
    ? { username, password }
    : null;
}
