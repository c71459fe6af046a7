import type { PageRequestEnd } from '#shared/windowBridge/bridgeRecords.ts';

const LIMIT = 100;

const endByAddress = new Map<string, PageRequestEnd>();

/** Keeps how a request of a marketplace's page ended, if it may have changed something. */
export function receivePageRequestEnd(
  { method, url }: { readonly method: string; readonly url: string },
  end: PageRequestEnd,
): void {
  // A redirected request ends once more, as given up, when the page doesn't follow.
  if (!/^(POST|PUT|DELETE)$/.test(method) || endByAddress.has(url)) return;
  endByAddress.set(url, end);
  const [oldest = ''] = endByAddress.keys();
  if (endByAddress.size > LIMIT) endByAddress.delete(oldest);
}

/** Gives what was seen first since the last call for this address, or null. */
export function takePageRequestEnd(address: string): PageRequestEnd | null {
  const url = URL.parse(address)?.href ?? '';
  const end = endByAddress.get(url) ?? null;
  endByAddress.delete(url);
  return end;
}
