import type { WebContents } from 'electron';
import { runAfter } from '../hostTimer.ts';

/** The seller may be typing; a check of the login could disturb it. */
const STANDSTILL_MILLISECONDS = 60_000;

type OtherLoginWatchPorts = {
  readonly isSignedInAddress: (address: string) => boolean;
  readonly onLoginBegun: () => void;
  readonly onLoginEnded: () => void;
};

/**
 * Each page that the seller goes on to may log in another account. A window that stands still
 * changes nothing, and must not keep listings from being withdrawn: also when an answer never comes,
 * or parts of the page load again and again.
 */
export function watchForOtherLogin(
  page: Pick<WebContents, 'on'>,
  { isSignedInAddress, onLoginBegun, onLoginEnded }: OtherLoginWatchPorts,
): void {
  let isGoingOn = false;
  let cancelEnd = () => {};
  const end = () => {
    cancelEnd();
    if (isGoingOn) onLoginEnded();
    isGoingOn = false;
  };
  const endAfterStandstill = () => {
    cancelEnd();
    cancelEnd = runAfter(STANDSTILL_MILLISECONDS, end);
  };
  page.on('will-navigate', () => {
    isGoingOn = true;
    endAfterStandstill();
    onLoginBegun();
  });
  page.on('did-navigate', (_event, address) => {
    if (isSignedInAddress(address)) end();
    else endAfterStandstill();
  });
  page.on('destroyed', end);
}
