import { useCallback, useEffect, useState } from 'react';
import { receivedPersistentJobFailureOf } from '#executor/jobs/failureStreaks/jobFailureStreaks.ts';
import type { CustomerNotice } from '#screens/catalogue/serverAnswers/failureNotice.ts';
import type { ScreenHost } from '#screens/session/screenHost/screenHost.ts';
import {
  isMercariProfileRecreationEvent,
  MERCARI_PROFILE_RECREATION_NOTICE,
  noticeOfPersistentJobFailure,
} from './maintenanceAndJobNotices.ts';

/** The executor repeats its report for as long as the work fails. */
const REPORT_VALIDITY_MILLISECONDS = 60_000;

export function usePersistentJobFailureNotice(
  persistentJobFailures: ScreenHost['persistentJobFailures'],
): CustomerNotice | null {
  const [errorNumber, setErrorNumber] = useState<string | null>(null);
  useEffect(() => {
    if (!persistentJobFailures) return;
    let ending: ReturnType<typeof setTimeout>;
    const stopListening = persistentJobFailures.onPersistentJobFailure((value) => {
      const received = receivedPersistentJobFailureOf(value);
      if (!received.isReceived) return;
      clearTimeout(ending);
      setErrorNumber(received.persistentJobFailure?.errorNumber ?? null);
      ending = setTimeout(() => setErrorNumber(null), REPORT_VALIDITY_MILLISECONDS);
    });
    return () => {
      stopListening();
      clearTimeout(ending);
    };
  }, [persistentJobFailures]);
  return errorNumber === null ? null : noticeOfPersistentJobFailure(errorNumber);
}

/** Stays until the seller closes it. */
export function useMercariProfileRecreationNotice(
  mercariProfileRecreations: ScreenHost['mercariProfileRecreations'],
): { readonly notice: CustomerNotice | null; readonly closeNotice: () => void } {
  const [isShown, setIsShown] = useState(false);
  useEffect(
    () =>
      mercariProfileRecreations?.onMercariChromeEvent((event) => {
        if (isMercariProfileRecreationEvent(event)) setIsShown(true);
      }),
    [mercariProfileRecreations],
  );
  const closeNotice = useCallback(() => setIsShown(false), []);
  return { notice: isShown ? MERCARI_PROFILE_RECREATION_NOTICE : null, closeNotice };
}
