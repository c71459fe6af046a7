import { createHash } from 'node:crypto';
import { existsSync, mkdirSync, readFileSync, writeFileSync } from 'node:fs';
import { join } from 'node:path';

/**
 * The photos' bytes, by a path made of them. They stand outside the state: a photo never changes, and one
 * that a refused request has brought harms nobody.
 */
export class PhotoFiles {
  readonly #folder: string | null;
  readonly #bytesByPath = new Map<string, Uint8Array>();

  constructor(folder: string | null) {
    this.#folder = folder;
  }

  /** Gives the path. */
  add(bytes: Uint8Array): string {
    const path = `photos/${createHash('sha256').update(bytes).digest('hex').slice(0, 32)}`;
    this.#bytesByPath.set(path, bytes);
    if (this.#folder) {
      mkdirSync(join(this.#folder, 'photos'), { recursive: true });
      writeFileSync(join(this.#folder, path), bytes);
    }
    return path;
  }

  read(path: string): Uint8Array | null {
    const file = this.#folder ? join(this.#folder, path) : '';
    return this.#bytesByPath.get(path) ?? (existsSync(file) ? readFileSync(file) : null);
  }
}
