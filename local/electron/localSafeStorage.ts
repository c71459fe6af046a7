import { createCipheriv, createDecipheriv, randomBytes } from 'node:crypto';
import { mkdirSync, readFileSync, writeFileSync } from 'node:fs';
import { join } from 'node:path';
import type { DecryptStringAsyncReturnValue } from 'electron';
import { localPaths } from './localPaths.ts';

const ALGORITHM = 'aes-256-gcm';
const IV_LENGTH = 12;
const TAG_LENGTH = 16;

/** The key stands in a file, where Electron asks the system's own keeper of secrets. */
export const localSafeStorage = {
  isAsyncEncryptionAvailable: async (): Promise<boolean> => true,
  async encryptStringAsync(text: string): Promise<Buffer> {
    const iv = randomBytes(IV_LENGTH);
    const cipher = createCipheriv(ALGORITHM, readOrCreateKey(), iv);
    const encrypted = Buffer.concat([cipher.update(text, 'utf8'), cipher.final()]);
    return Buffer.concat([iv, cipher.getAuthTag(), encrypted]);
  },
  async decryptStringAsync(bytes: Buffer): Promise<DecryptStringAsyncReturnValue> {
    const decipher = createDecipheriv(ALGORITHM, readOrCreateKey(), bytes.subarray(0, IV_LENGTH));
    decipher.setAuthTag(bytes.subarray(IV_LENGTH, IV_LENGTH + TAG_LENGTH));
    const encrypted = bytes.subarray(IV_LENGTH + TAG_LENGTH);
    const result = decipher.update(encrypted, undefined, 'utf8') + decipher.final('utf8');
    return { result, shouldReEncrypt: false };
  },
};

function readOrCreateKey(): Buffer {
  const folder = localPaths.userData ?? '';
  const path = join(folder, 'local-encryption-key');
  try {
    return readFileSync(path);
  } catch {
    const key = randomBytes(32);
    mkdirSync(folder, { recursive: true });
    writeFileSync(path, key, { mode: 0o600 });
    return key;
  }
}
