import { mkdirSync, readFileSync, renameSync, writeFileSync } from 'node:fs';
import { dirname, join } from 'node:path';
import type { Protocol } from 'puppeteer-core';

/** Keeps a partition's cookies over a restart, as Chromium itself does it for its default one only. */
export class CookieFile {
  readonly #path: string;
  #text = '';

  constructor(userDataFolder: string, partitionName: string) {
    this.#path = join(
      userDataFolder,
      'Partitions',
      encodeURIComponent(partitionName),
      'cookies.json',
    );
  }

  read(): Protocol.Network.CookieParam[] {
    try {
      this.#text = readFileSync(this.#path, 'utf8');
      return JSON.parse(this.#text);
    } catch {
      return [];
    }
  }

  /** Session cookies are left out: they end with the run. */
  write(cookies: readonly Protocol.Network.Cookie[]): void {
    const kept = cookies
      .filter((cookie) => !cookie.session)
      .map(({ size: _size, session: _session, ...parameters }) => parameters);
    const text = JSON.stringify(kept);
    if (text === this.#text) return;
    mkdirSync(dirname(this.#path), { recursive: true });
    writeFileSync(`${this.#path}.new`, text);
    renameSync(`${this.#path}.new`, this.#path);
    this.#text = text;
  }
}
