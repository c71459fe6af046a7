import {
  closeSync,
  fsyncSync,
  mkdirSync,
  openSync,
  readFileSync,
  renameSync,
  rmSync,
  writeFileSync,
} from 'node:fs';
import { dirname, join } from 'node:path';
import { app } from 'electron';
import { hostLog } from './hostLog.ts';

/** Unreadable is a file that is there, mostly held by a virus scanner or a backup for a moment. */
export type UserDataText =
  | { readonly kind: 'READ'; readonly text: string }
  | { readonly kind: 'ABSENT' | 'UNREADABLE'; readonly text: null };

export type UserDataRecord = {
  /** A damaged file counts as absent. */
  readonly kind: UserDataText['kind'];
  /** Empty when nothing was read. */
  readonly record: Readonly<Record<string, unknown>>;
};

export function readUserDataText(fileName: string): UserDataText {
  try {
    return { kind: 'READ', text: readFileSync(pathOf(fileName), 'utf8') };
  } catch (failure) {
    if (isAbsence(failure)) return { kind: 'ABSENT', text: null };
    hostLog.warn(`[device] ${fileName} を読めなかった`, failure);
    return { kind: 'UNREADABLE', text: null };
  }
}

/**
 * Writes the file whole or not at all, also when the process is killed meanwhile. Gives whether it
 * was written. Synchronous, so that two writes never interleave.
 */
export function writeUserDataText(fileName: string, text: string): boolean {
  const path = pathOf(fileName);
  const neighbourPath = neighbourOf(path);
  try {
    // At the very first start the folder may not be there yet.
    mkdirSync(dirname(path), { recursive: true });
    const file = openSync(neighbourPath, 'w');
    try {
      writeFileSync(file, text);
      fsyncSync(file);
    } finally {
      closeSync(file);
    }
    renameSync(neighbourPath, path);
    return true;
  } catch (failure) {
    hostLog.error(`[device] ${fileName} に書けなかった`, failure);
    deleteFile(neighbourPath);
    return false;
  }
}

export function readUserDataRecord(fileName: string): UserDataRecord {
  const { kind, text } = readUserDataText(fileName);
  if (text === null) return { kind, record: {} };
  try {
    return { kind, record: Object(JSON.parse(text)) };
  } catch (failure) {
    hostLog.warn(`[device] ${fileName} が JSON でない`, failure);
    return { kind: 'ABSENT', record: {} };
  }
}

export function writeUserDataRecord(
  fileName: string,
  record: Readonly<Record<string, unknown>>,
): boolean {
  return writeUserDataText(fileName, JSON.stringify(record));
}

/** Gives whether nothing of the file is left. */
export function deleteUserDataFile(fileName: string): boolean {
  const path = pathOf(fileName);
  // A process that was killed while it wrote has left the new text in a neighbouring file.
  return [neighbourOf(path), path].map(deleteFile).every(Boolean);
}

function deleteFile(path: string): boolean {
  try {
    rmSync(path, { force: true, recursive: true, maxRetries: 5, retryDelay: 50 });
    return true;
  } catch (failure) {
    hostLog.warn(`[device] ${path} を消せなかった`, failure);
    return false;
  }
}

function pathOf(fileName: string): string {
  return join(app.getPath('userData'), fileName);
}

function neighbourOf(path: string): string {
  return `${path}.new`;
}

function isAbsence(failure: unknown): boolean {
  return failure instanceof Error && 'code' in failure && failure.code === 'ENOENT';
}
