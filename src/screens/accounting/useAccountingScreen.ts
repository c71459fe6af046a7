import { useCallback, useRef, useState } from 'react';
import { SettlementImportTrigger } from '#executor/jobs/settlementImport/settlementImportPlan.ts';
import type { SettlementDateKind } from '#screens/catalogue/accountingEnums.ts';
import { newServerReading } from '#screens/catalogue/saving/recordReading.ts';
import { useRecordReading } from '#screens/kit/saving/useRecordReading.ts';
import { usePlatformsForNaming } from '#screens/navigation/declaredPlatformNames.tsx';
import { useRereadOnScreenReturn } from '#screens/navigation/rereads/screenRereads.ts';
import { japanDayOf } from '#shared/japanDay.ts';
import { initialAccountingScreenQuery } from './accountingPaging.ts';
import type { AccountingScreenPorts } from './accountingScreenPorts.ts';
import {
  type AccountingPeriod,
  accountingPeriodAt,
  initialAccountingPeriod,
} from './periods/accountingPeriod.ts';
import { useSalesTrend } from './salesTrend/useSalesTrend.ts';
import { useSettlementImport } from './settlementImport/useSettlementImport.ts';
import { usePeriodFigures } from './usePeriodFigures.ts';

/** What the seller looks at, and what is known of it. */
export function useAccountingScreen(ports: AccountingScreenPorts) {
  const { clock, selectedPlatformsPort, serverPort } = ports;
  const [{ period, query }, setShown] = useState(() => {
    const now = clock.now();
    return { period: initialAccountingPeriod(now), query: initialAccountingScreenQuery(now) };
  });
  const page = usePeriodFigures(query, serverPort.readAccountingScreen);
  const salesTrend = useSalesTrend(serverPort.readSalesTrend, query.dateKind, period);
  const { rereadPlatforms, ...platforms } = useSelectedPlatforms(selectedPlatformsPort);
  const { reread: rereadPage } = page;
  const { reread: rereadTrend } = salesTrend;
  const reread = useCallback(
    async () => void (await Promise.all([rereadPage(), rereadTrend(), rereadPlatforms()])),
    [rereadPage, rereadTrend, rereadPlatforms],
  );
  const settlementImport = useSettlementImport(ports, reread);
  const { requestImport } = settlementImport;
  const shownOn = useRef(japanDayOf(clock.now()));
  // The window stays open for weeks. On another day, coming back to it is like opening the screen.
  const receiveReturn = useCallback(() => {
    const now = clock.now();
    if (shownOn.current === japanDayOf(now)) return;
    shownOn.current = japanDayOf(now);
    setShown((shown) => {
      const present = accountingPeriodAt(shown.period, now);
      const { periodFrom, periodTo } = present;
      return { period: present, query: { ...shown.query, periodFrom, periodTo } };
    });
    void reread();
    void requestImport(SettlementImportTrigger.ACCOUNTING_SCREEN_OPENED);
  }, [clock, reread, requestImport]);
  useRereadOnScreenReturn(receiveReturn);
  return {
    period,
    query,
    page,
    salesTrend,
    reread,
    choosePeriod: (nextPeriod: AccountingPeriod, dateKind: SettlementDateKind) => {
      const { periodFrom, periodTo } = nextPeriod;
      setShown({
        period: nextPeriod,
        query: { ...query, dateKind, periodFrom, periodTo, offset: 0 },
      });
    },
    turnToOffset: (offset: number) => setShown({ period, query: { ...query, offset } }),
    ...platforms,
    ...settlementImport,
  };
}

/** All marketplaces that a name is known of, the seller's own ones first. */
function useSelectedPlatforms({
  readSelectedPlatformsInSettings,
}: AccountingScreenPorts['selectedPlatformsPort']) {
  const [reading] = useState(() => newServerReading(readSelectedPlatformsInSettings));
  const { notice, record } = useRecordReading(reading);
  const { selectedPlatforms } = usePlatformsForNaming(record ?? NO_PLATFORMS);
  return {
    platformsForNaming: selectedPlatforms,
    selectedPlatformsNotice: notice,
    rereadPlatforms: reading.reread,
  };
}

const NO_PLATFORMS: readonly [] = [];
