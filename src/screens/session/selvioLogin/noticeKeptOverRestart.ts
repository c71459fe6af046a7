import type { SelvioLogoutNotice } from './selvioLogout.ts';

const STORAGE_NAME = 'selvio.noticeKeptOverRestart.v1';

/** Shown once the main window is back. */
export function keepNoticeOverRestart(notice: SelvioLogoutNotice): void {
  sessionStorage.setItem(STORAGE_NAME, JSON.stringify(notice));
}

export function takeNoticeKeptOverRestart(): SelvioLogoutNotice | null {
  const text = sessionStorage.getItem(STORAGE_NAME);
  sessionStorage.removeItem(STORAGE_NAME);
  return text === null ? null : JSON.parse(text);
}
