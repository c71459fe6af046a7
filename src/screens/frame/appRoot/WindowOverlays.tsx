import { useEffect } from 'react';
import { takeNoticeKeptOverRestart } from '#screens/session/selvioLogin/noticeKeptOverRestart.ts';
import { AppUpdateBanner } from '../appUpdate/AppUpdateBanner.tsx';
import { listenForBulkOperationRestartBlocking } from '../appUpdate/bulkOperationRestartBlocking.ts';
import { UpdateRequiredOverlay } from '../appUpdate/UpdateRequiredOverlay.tsx';
import { ScreenOverlayHosts } from '../framePage/ScreenOverlayHosts.tsx';
import { showSelvioLogoutNotice } from './useSelvioLogout.ts';

/** What lies over all pages of the window, the login screen among them. */
export function WindowOverlays() {
  useEffect(listenForBulkOperationRestartBlocking, []);
  useEffect(() => {
    const notice = takeNoticeKeptOverRestart();
    if (notice) showSelvioLogoutNotice(notice);
  }, []);
  return (
    <>
      <ScreenOverlayHosts />
      <AppUpdateBanner />
      <UpdateRequiredOverlay />
    </>
  );
}
