import { useEffect } from 'react';
import { ScreenOverlayHosts } from '#screens/frame/framePage/ScreenOverlayHosts.tsx';
import { takeNoticeKeptOverRestart } from '#screens/session/selvioLogin/noticeKeptOverRestart.ts';
import { showSelvioLogoutNotice } from './useSelvioLogout.ts';

export function WindowOverlays() {
  useEffect(() => {
    const notice = takeNoticeKeptOverRestart();
    if (notice) showSelvioLogoutNotice(notice);
  }, []);
  return <ScreenOverlayHosts />;
}
