import { useRef, useState } from 'react';
import {
  noticeOfPlatformLoginOpening,
  type PlatformLoginOpening,
} from '#screens/catalogue/platformLogins/platformLoginNotices.ts';
import {
  PlatformLoginOpeningKind,
  type PlatformLoginPort,
} from '#screens/catalogue/platformLogins/platformLoginOutcomes.ts';
import type { CustomerNotice } from '#screens/catalogue/serverAnswers/failureNotice.ts';

/** Opens the login of one marketplace, one at a time. Without a port it does nothing. */
export function useLoginWindowOpening(
  loginPort: PlatformLoginPort | null | undefined,
  platformCode: string,
  onFailure?: (notice: CustomerNotice) => void,
) {
  const isRunning = useRef(false);
  const [isOpening, setIsOpening] = useState(false);
  const [notice, setNotice] = useState<CustomerNotice | null>(null);

  /** Gives whether the login has opened. */
  const openLogin = async (): Promise<boolean> => {
    if (!loginPort || isRunning.current) return false;
    isRunning.current = true;
    setIsOpening(true);
    const opening = await openingOf(loginPort, platformCode);
    isRunning.current = false;
    setIsOpening(false);
    const failureNotice = noticeOfPlatformLoginOpening(opening);
    setNotice(failureNotice);
    if (failureNotice) onFailure?.(failureNotice);
    return failureNotice === null;
  };

  return { isOpening, notice, openLogin };
}

async function openingOf(
  loginPort: PlatformLoginPort,
  platformCode: string,
): Promise<PlatformLoginOpening> {
  try {
    return await loginPort.openPlatformLogin(platformCode);
  } catch (failure) {
    console.error('[platformLogin] ログインを開く口が投げた（約束は投げない）', failure);
    return { kind: PlatformLoginOpeningKind.OPENING_FAILED, failureGuide: null };
  }
}
