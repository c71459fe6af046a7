import { useEffect, useState } from 'react';
import { useLocation } from 'react-router';
import type { ListingScreenDisconnection } from '#screens/catalogue/serverAnswers/listingScreenDisconnection.ts';
import { isScreenShownWithoutServerContract } from '#screens/navigation/screenPaths/screenPaths.ts';
import { disconnectionOfServerContractAgreement } from '#screens/session/screenHost/connectScreenServer.ts';
import { useScreenHost } from '#screens/session/screenHost/useScreenHost.tsx';

/** Why the opened screen can't work with this server; null also until the server has answered. */
export function useServerContractDisconnection(): ListingScreenDisconnection | null {
  const { readServerContractAgreement } = useScreenHost();
  const { pathname } = useLocation();
  const [disconnection, setDisconnection] = useState<ListingScreenDisconnection | null>(null);
  useEffect(() => {
    let isNeeded = true;
    readServerContractAgreement?.().then(
      (agreement) => {
        if (isNeeded) setDisconnection(disconnectionOfServerContractAgreement(agreement));
      },
      (failure: unknown) =>
        console.error('[screenFrame] サーバの約束の版の名乗りを読む口が投げた', failure),
    );
    return () => {
      isNeeded = false;
    };
  }, [readServerContractAgreement]);
  return isScreenShownWithoutServerContract(pathname) ? null : disconnection;
}
