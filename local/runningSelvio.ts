import { mkdirSync, readFileSync, writeFileSync } from 'node:fs';
import { dirname, join } from 'node:path';
import type { MarketplaceOrigins } from '#shared/marketplaceOrigins.ts';
import { PROJECT_FOLDER } from './electron/localPaths.ts';

/** Where the Selvio that `npm start` has opened, its server and its marketplaces can be reached. */
export type SelvioAddresses = {
  readonly debuggingPort: number;
  readonly server: string;
  readonly marketplaces: MarketplaceOrigins;
};

/** `npm start` takes a former one away before it begins. */
const FILE = join(PROJECT_FOLDER, '.local/addresses.json');

export function readSelvioAddresses(): SelvioAddresses | null {
  try {
    return JSON.parse(readFileSync(FILE, 'utf8'));
  } catch {
    return null;
  }
}

export function writeSelvioAddresses(addresses: SelvioAddresses): void {
  mkdirSync(dirname(FILE), { recursive: true });
  writeFileSync(FILE, JSON.stringify(addresses));
}
