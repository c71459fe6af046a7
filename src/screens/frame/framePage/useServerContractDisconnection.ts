import { useCallback, useEffect, useState } from 'react';
import { useLocation } from 'react-router';
import type { ListingScreenDisconnection } from '#screens/catalogue/serverAnswers/listingScreenDisconnection.ts';
import { useRepeatedReread } from '#screens/navigation/rereads/useRepeatedReread.ts';
import { isScreenShownWithoutServerContract } from '#screens/navigation/screenPaths/screenPaths.ts';
import { disconnectionOfServerContractAgreement } from '#screens/session/screenHost/connectScreenServer.ts';
import { useScreenHost } from '#screens/session/screenHost/useScreenHost.tsx';

const REREADING_MILLISECONDS = 30_000;

/** Why the opened screen can't work with this server; null also until the server has answered. */
export function useServerContractDisconnection(): ListingScreenDisconnection | null {
  const { readServerContractAgreement } = useScreenHost();
  const { pathname } = useLocation();
  const [disconnection, setDisconnection] = useState<ListingScreenDisconnection | null>(null);
  const read = useCallback(async () => {
    if (!readServerContractAgreement) return;
    try {
      const agreement = await readServerContractAgreement();
      setDisconnection(disconnectionOfServerContractAgreement(agreement));
    } catch (failure) {
      console.error('[screenFrame] サーバの約束の版の名乗りを読む口が投げた', failure);
    }
  }, [readServerContractAgreement]);
  useEffect(() => void read(), [read]);
  // Asks until the versions agree: something in front of the server may have answered for it.
  useRepeatedReread(read, REREADING_MILLISECONDS);
  return isScreenShownWithoutServerContract(pathname) ? null : disconnection;
}
