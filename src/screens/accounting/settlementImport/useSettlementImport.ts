import { useCallback, useEffect, useRef, useState } from 'react';
import { SettlementImportTrigger } from '#executor/jobs/settlementImport/settlementImportPlan.ts';
import { useLatestValue } from '#screens/kit/conditions/useLatestValue.ts';
import { useRereadOnReportedLoginChange } from '#screens/session/platformLogout/reportedPlatformLogins.ts';
import { useScreenHost } from '#screens/session/screenHost/useScreenHost.tsx';
import {
  followSettlementImport,
  type SettlementImportPorts,
} from './settlementImportScreenPort.ts';
import {
  hasAnySettlementImportFinished,
  isAnySettlementAwaitingLogin,
  isAnySettlementImporting,
  type SettlementImportStatuses,
} from './settlementImportStatuses.ts';

/** Has the settlements imported when the screen opens, and tells how far that is. */
export function useSettlementImport(
  { importPort, statusRereading }: SettlementImportPorts,
  onImportFinished: () => unknown,
) {
  const [importStatuses, setImportStatuses] = useState<SettlementImportStatuses | null>(null);
  const latestStatuses = useLatestValue(importStatuses);
  const latestImportFinished = useLatestValue(onImportFinished);
  const isShown = useRef(false);

  const follow = useCallback(async () => {
    let previous: SettlementImportStatuses | null = null;
    await followSettlementImport(
      { importPort, statusRereading },
      (statuses) => {
        setImportStatuses(statuses);
        if (hasAnySettlementImportFinished(previous, statuses)) latestImportFinished.current();
        previous = statuses;
      },
      () => isShown.current,
    );
  }, [importPort, statusRereading, latestImportFinished]);

  const requestImport = useCallback(
    async (trigger: SettlementImportTrigger) => {
      await importPort.requestSettlementImportNow(trigger);
      await follow();
    },
    [importPort, follow],
  );

  useEffect(() => {
    isShown.current = true;
    void requestImport(SettlementImportTrigger.ACCOUNTING_SCREEN_OPENED);
    return () => {
      isShown.current = false;
    };
  }, [requestImport]);

  // The executor goes on by itself after a login.
  const followAfterLogin = useCallback(() => {
    const { current } = latestStatuses;
    if (isAnySettlementAwaitingLogin(current) && !isAnySettlementImporting(current)) void follow();
  }, [latestStatuses, follow]);
  useRereadOnReportedLoginChange(useScreenHost().loginReportedAccountQuestions, followAfterLogin);

  return { importStatuses, setImportStatuses, requestImport };
}
