import { authFetch } from './authorizedFetch.ts';
import { MASTER_STORAGE_NAME_PREFIX } from './storedTokens.ts';

type MasterCopy = {
  readonly data: unknown;
  readonly etag: string | null;
  /** Milliseconds since 1970. */
  readonly fetchedAt: number;
};

/** A table that the server keeps for all sellers. The copy on this PC serves while the server doesn't. */
export async function fetchMaster(name: string): Promise<unknown> {
  const storageName = MASTER_STORAGE_NAME_PREFIX + name;
  const copy = readCopy(storageName);
  const response = await authFetch(`api-auth/masters/${encodeURIComponent(name)}/`, {
    headers: copy?.etag ? { 'If-None-Match': copy.etag } : {},
  });
  const data: unknown = response.ok ? await response.json().catch(() => undefined) : undefined;
  if (data === undefined) {
    if (copy) return copy.data;
    throw new Error(`master fetch failed: ${name} (HTTP ${response.status})`);
  }
  writeCopy(storageName, { data, etag: response.headers.get('ETag'), fetchedAt: Date.now() });
  return data;
}

function readCopy(storageName: string): MasterCopy | null {
  try {
    const copy: unknown = JSON.parse(localStorage.getItem(storageName) ?? 'null');
    if (typeof copy !== 'object' || copy === null || !('data' in copy)) return null;
    const { data, etag, fetchedAt } = copy as Record<string, unknown>; // an object, see above
    return {
      data,
      etag: typeof etag === 'string' ? etag : null,
      fetchedAt: typeof fetchedAt === 'number' ? fetchedAt : 0,
    };
  } catch {
    return null;
  }
}

function writeCopy(storageName: string, copy: MasterCopy): void {
  try {
    localStorage.setItem(storageName, JSON.stringify(copy));
  } catch (failure) {
    console.warn(`[serverMasters] ${storageName} の写しを保存できなかった`, failure);
  }
}
