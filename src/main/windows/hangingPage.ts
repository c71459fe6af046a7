import type { WebContents } from 'electron';
import { runAfter } from '../hostTimer.ts';

const CHECK_INTERVAL_MILLISECONDS = 30_000;
const MOST_UNANSWERED_CHECKS = 4;

/**
 * Calls back when the page answers nothing for two minutes. Chromium tells of a page that hangs only once
 * the seller types or clicks there. Checks are counted, not the time: after a sleep of the PC, the page may
 * answer later than the timer runs.
 */
export function watchForHang(page: WebContents, onHang: () => void): void {
  let unansweredChecks = 0;
  const check = () => {
    if (page.isDestroyed()) return;
    if (unansweredChecks === MOST_UNANSWERED_CHECKS) {
      onHang();
      return;
    }
    unansweredChecks += 1;
    untilAnswered(page).then(() => {
      unansweredChecks = 0;
    });
    runAfter(CHECK_INTERVAL_MILLISECONDS, check);
  };
  check();
}

async function untilAnswered(page: WebContents): Promise<void> {
  try {
    // The page's own method of that name waits until it has loaded, a picture that never comes included.
    await page.mainFrame.executeJavaScript('null');
  } catch {
    // The page is being closed or loaded anew.
  }
}
