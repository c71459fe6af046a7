import { createWindowSelvioServerClient } from '#screens/session/screenHost/windowSelvioServerClient.ts';
import { endSelvioLoginInWindow } from '#screens/session/selvioLoginEnding.ts';
import { parsedJsonOf } from '#shared/parsedJson.ts';
import { MASTER_STORAGE_NAME_PREFIX } from './storedTokens.ts';

/** A table that the server keeps for all sellers. The copy on this PC serves while the server doesn't. */
export async function fetchMaster(name: string): Promise<unknown> {
  const storageName = MASTER_STORAGE_NAME_PREFIX + name;
  // Chromium keeps the answer too, and transfers it again only when the table has changed.
  const data = await readMaster(name);
  if (data !== null) {
    writeCopy(storageName, { data });
    return data;
  }
  const copy = readCopy(storageName);
  if (copy) return copy.data;
  throw new Error(`master fetch failed: ${name}`);
}

async function readMaster(name: string): Promise<unknown> {
  const creation = createWindowSelvioServerClient(endSelvioLoginInWindow);
  if (!creation.isCreated) return null;
  const apiPath = `api-auth/masters/${encodeURIComponent(name)}/`;
  const exchange = await creation.serverClient.send('GET', apiPath, null);
  return exchange.isReached && exchange.httpStatus === 200 ? exchange.answerBody : null;
}

type MasterCopy = { readonly data: unknown };

function readCopy(storageName: string): MasterCopy | null {
  const copy = parsedJsonOf(localStorage.getItem(storageName));
  return typeof copy === 'object' && copy !== null && 'data' in copy ? copy : null;
}

function writeCopy(storageName: string, copy: MasterCopy): void {
  try {
    localStorage.setItem(storageName, JSON.stringify(copy));
  } catch (failure) {
    console.warn(`[serverMasters] ${storageName} の写しを保存できなかった`, failure);
  }
}
