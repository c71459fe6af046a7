import {
  existsSync,
  mkdirSync,
  readdirSync,
  readFileSync,
  renameSync,
  writeFileSync,
} from 'node:fs';
import { rename, writeFile } from 'node:fs/promises';
import { join } from 'node:path';
import { z } from 'zod';
import type { SellerRecords } from './marketplaceRecords.ts';
import type { MarketplaceState } from './marketplaceState.ts';

const FILE_NAME = 'state.json';
const PHOTO_FOLDER = 'photos';

/** Enough to tell another form of the file; the marketplaces' own rules check what they read. */
const recordsOutline = z.object({
  listings: z.array(z.looseObject({ externalItemId: z.string(), listedAt: z.date() })),
  trades: z.array(z.looseObject({ externalSaleId: z.string(), orderedAt: z.date() })),
  settlements: z.array(z.looseObject({ settledAt: z.date() })),
});

const keptState = z.object({
  /** The next run has other ports, and addresses of photos stand in the records. */
  origins: z.record(z.string(), z.string()),
  logins: z.array(z.tuple([z.string(), z.enum(['mercari', 'mercariShops', 'rakuma', 'yahoo'])])),
  accounts: z.record(
    z.string(),
    z.object({
      accountId: z.string(),
      recordsByAccountId: z.record(
        z.string(),
        z.custom<SellerRecords>((records) => recordsOutline.safeParse(records).success),
      ),
    }),
  ),
});

/** Gives false where the folder holds nothing that can be read. */
export function restoreMarketplaces(state: MarketplaceState, folder: string): boolean {
  const file = join(folder, FILE_NAME);
  if (!existsSync(file)) return false;
  try {
    const { accounts, logins } = readState(readFileSync(file, 'utf8'), state);
    for (const [platformCode, { accountId, recordsByAccountId }] of Object.entries(accounts)) {
      state.accountOf(platformCode).restore(accountId, recordsByAccountId);
    }
    for (const [session, login] of logins) state.loginBySession.set(session, login);
  } catch (failure) {
    console.error(`[marketplaces] start anew: ${file} is unreadable.`, failure);
    putMarketplacesAside(folder);
    return false;
  }
  const photoFolder = join(folder, PHOTO_FOLDER);
  for (const name of existsSync(photoFolder) ? readdirSync(photoFolder) : []) {
    const photo = new File([readFileSync(join(photoFolder, name))], name, { type: 'image/jpeg' });
    state.photos.set(decodeURIComponent(name), photo);
  }
  return true;
}

/**
 * From now on a change is in the folder before anybody hears of it. A photo comes a moment later, as its
 * bytes are not at hand at once.
 */
export async function keepMarketplaces(state: MarketplaceState, folder: string): Promise<void> {
  const file = join(folder, FILE_NAME);
  const photoFolder = join(folder, PHOTO_FOLDER);
  mkdirSync(photoFolder, { recursive: true });
  const keptPhotos = new Set(readdirSync(photoFolder));
  const keepNewPhotos = async () => {
    const names = [...state.photos].map(([id, photo]) => ({ name: encodeURIComponent(id), photo }));
    const added = names.filter(({ name }) => !keptPhotos.has(name));
    for (const { name } of added) keptPhotos.add(name);
    for (const { name, photo } of added) {
      const photoFile = join(photoFolder, name);
      await writeFile(`${photoFile}.new`, await photo.bytes());
      await rename(`${photoFile}.new`, photoFile);
    }
  };
  let keptText = '';
  state.onChange = () => {
    const text = textOf(state);
    if (text === keptText) return;
    writeFileSync(`${file}.new`, text);
    renameSync(`${file}.new`, file);
    keptText = text;
    keepNewPhotos().catch((failure: unknown) => {
      console.error('[marketplaces] a photo was not kept.', failure);
    });
  };
  await keepNewPhotos();
}

/** The next start begins anew. */
export function putMarketplacesAside(folder: string): void {
  const file = join(folder, FILE_NAME);
  if (existsSync(file)) renameSync(file, `${file}.earlier`);
}

function textOf({ accountByPlatformCode, loginBySession, origins }: MarketplaceState): string {
  const kept = {
    origins,
    logins: [...loginBySession],
    accounts: Object.fromEntries(
      [...accountByPlatformCode].map(([code, { accountId, recordsByAccountId }]) => [
        code,
        { accountId, recordsByAccountId: Object.fromEntries(recordsByAccountId) },
      ]),
    ),
  };
  return JSON.stringify(kept, function (this: Record<string, unknown>, name, value) {
    return this[name] instanceof Date ? { $date: value } : value;
  });
}

function readState(text: string, { origins }: MarketplaceState): z.infer<typeof keptState> {
  const before = keptState.shape.origins.parse(JSON.parse(text).origins);
  const originNow = new Map(
    Object.entries(origins).map(([host, origin]) => [before[host] ?? origin, origin]),
  );
  const textNow = text.replace(
    /https?:\/\/[\w.-]+:\d+/g,
    (origin) => originNow.get(origin) ?? origin,
  );
  return keptState.parse(
    JSON.parse(textNow, (_name, value) =>
      typeof value?.$date === 'string' ? new Date(value.$date) : value,
    ),
  );
}
