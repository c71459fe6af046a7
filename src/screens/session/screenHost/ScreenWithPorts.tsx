import { type ReactNode, useState } from 'react';
import {
  type ListingScreenDisconnection,
  noticeOfListingScreenDisconnection,
} from '#screens/catalogue/serverAnswers/listingScreenDisconnection.ts';
import { ScreenNoticeLine } from '#screens/kit/notices/ScreenNoticeLine.tsx';
import { isScreenServerDisconnection } from './connectScreenServer.ts';
import type { ScreenHost } from './screenHost.ts';
import { useScreenHost } from './useScreenHost.tsx';

/** Draws a screen with the ports given, else with its own, built once for as long as it is shown. */
export function ScreenWithPorts<Ports extends object>({
  ports,
  createPorts,
  children,
}: {
  readonly ports: Ports | undefined;
  readonly createPorts: (host: ScreenHost) => Ports | ListingScreenDisconnection;
  readonly children: (ports: Ports) => ReactNode;
}) {
  const host = useScreenHost();
  const [usedPorts] = useState(() => ports ?? createPorts(host));
  return isScreenServerDisconnection(usedPorts) ? (
    <ScreenNoticeLine notice={noticeOfListingScreenDisconnection(usedPorts)} />
  ) : (
    children(usedPorts)
  );
}
