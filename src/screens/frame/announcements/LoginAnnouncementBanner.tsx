import { useMemo } from 'react';
import { useScreenHost } from '#screens/session/screenHost/useScreenHost.tsx';
import { createLoginAnnouncementBannerPorts } from '../framePorts/announcementBannerPorts.ts';
import { FrameAnnouncementBanner } from './FrameAnnouncementBanner.tsx';

/** Whoever can't log in learns here that the server is away. */
export function LoginAnnouncementBanner() {
  const { announcementFallback } = useScreenHost();
  const ports = useMemo(
    () => announcementFallback && createLoginAnnouncementBannerPorts(announcementFallback),
    [announcementFallback],
  );
  return ports && <FrameAnnouncementBanner ports={ports} />;
}
