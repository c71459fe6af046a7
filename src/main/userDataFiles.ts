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

/** Null when the file is absent or can't be read. */
export function readUserDataText(fileName: string): string | null {
  try {
    return readFileSync(pathOf(fileName), 'utf8');
  } catch (failure) {
    if (!isAbsence(failure)) hostLog.warn(`[device] ${fileName} を読めなかった`, failure);
    return null;
  }
}

/**
 * Writes the file whole or not at all, also when the process is killed meanwhile. Gives whether it
 * was written. Synchronous, so that two writes never interleave.
 */
export function writeUserDataText(fileName: string, text: string): boolean {
  const path = pathOf(fileName);
  const neighbourPath = `${path}.new`;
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
    deleteUserDataFile(`${fileName}.new`);
    return false;
  }
}

/** Undefined when the file is absent, can't be read or holds no JSON. */
export function readUserDataJson(fileName: string): unknown {
  const text = readUserDataText(fileName);
  if (text === null) return undefined;
  try {
    return JSON.parse(text);
  } catch (failure) {
    hostLog.warn(`[device] ${fileName} が JSON でない`, failure);
    return undefined;
  }
}

export function writeUserDataJson(fileName: string, value: unknown): boolean {
  return writeUserDataText(fileName, JSON.stringify(value));
}

export function deleteUserDataFile(fileName: string): void {
  try {
    rmSync(pathOf(fileName), { force: true, recursive: true });
  } catch (failure) {
    hostLog.warn(`[device] ${fileName} を消せなかった`, failure);
  }
}

function pathOf(fileName: string): string {
  return join(app.getPath('userData'), fileName);
}

function isAbsence(failure: unknown): boolean {
  return failure instanceof Error && 'code' in failure && failure.code === 'ENOENT';
}
