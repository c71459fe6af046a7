/** Stands for `node:fs`: the user-data folder, whose files are held by other programs at times. */
import { FileTrouble, hostWorld } from './hostWorld.ts';

let openPath = '';

export function readFileSync(path: string): string {
  const text = hostWorld().files.get(path);
  if (text === undefined) throw failureOf('ENOENT');
  refuseWhile(FileTrouble.READING);
  return text;
}

/** One file is open at a time. */
export function openSync(path: string): void {
  refuseWhile(FileTrouble.WRITING);
  openPath = path;
}

export function writeFileSync(_file: unknown, text: string): void {
  hostWorld().files.set(openPath, text);
}

export function renameSync(path: string, newPath: string): void {
  const { files } = hostWorld();
  files.set(newPath, files.get(path) ?? '');
  files.delete(path);
}

export function rmSync(path: string): void {
  const { files } = hostWorld();
  if (!files.has(path)) return;
  refuseWhile(FileTrouble.DELETING);
  files.delete(path);
}

export function closeSync(): void {}
export function fsyncSync(): void {}
export function mkdirSync(): void {}

function refuseWhile(trouble: FileTrouble): void {
  if (hostWorld().fileTroubles.has(trouble)) throw failureOf('EBUSY');
}

function failureOf(code: string): Error {
  return Object.assign(new Error(code), { code });
}
