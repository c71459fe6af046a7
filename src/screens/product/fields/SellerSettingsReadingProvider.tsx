import { createContext, type ReactNode, useContext, useMemo, useState } from 'react';
import { ScreenOperation } from '#screens/catalogue/operations/screenOperation.ts';
import { newServerReading, type RecordReading } from '#screens/catalogue/saving/recordReading.ts';
import type { SellerSettings } from '#screens/catalogue/settings/sellerSettings.ts';
import { useRecordReading } from '#screens/kit/saving/useRecordReading.ts';
import type { SellerSettingsServerPort } from '#screens/server/settings/settingsScreenServer.ts';
import {
  SELLER_SETTINGS_WITHOUT_READING,
  type SellerSettingsReading,
  sellerSettingsReadingOf,
} from './sellerSettingsReading.ts';

type HandedDownSettings = {
  readonly reading: SellerSettingsReading;
  readonly settle: () => Promise<SellerSettingsReading>;
};

const HandedDown = createContext<HandedDownSettings>({
  reading: SELLER_SETTINGS_WITHOUT_READING,
  settle: async () => SELLER_SETTINGS_WITHOUT_READING,
});

/** Reads the seller's settings once for the page of a product. */
export function SellerSettingsReadingProvider({
  sellerSettingsPort,
  children,
}: {
  readonly sellerSettingsPort: Pick<SellerSettingsServerPort, 'readSellerSettings'> | undefined;
  readonly children: ReactNode;
}) {
  return sellerSettingsPort ? (
    <ReadSettings sellerSettingsPort={sellerSettingsPort}>{children}</ReadSettings>
  ) : (
    children
  );
}

export function useSellerSettingsReading(): SellerSettingsReading {
  return useContext(HandedDown).reading;
}

/** For whoever decides by the settings: reads them again, since another window may have changed them. */
export function useSellerSettingsSettling(): () => Promise<SellerSettingsReading> {
  return useContext(HandedDown).settle;
}

function ReadSettings({
  sellerSettingsPort,
  children,
}: {
  readonly sellerSettingsPort: Pick<SellerSettingsServerPort, 'readSellerSettings'>;
  readonly children: ReactNode;
}) {
  const [recordReading] = useState(() => sellerSettingsRecordReadingOf(sellerSettingsPort));
  const latest = useRecordReading(recordReading);
  const handedDown = useMemo(
    () => ({
      reading: sellerSettingsReadingOf(latest),
      settle: async () => {
        await recordReading.reread();
        return sellerSettingsReadingOf(recordReading.latest());
      },
    }),
    [latest, recordReading],
  );
  return <HandedDown value={handedDown}>{children}</HandedDown>;
}

function sellerSettingsRecordReadingOf(
  port: Pick<SellerSettingsServerPort, 'readSellerSettings'>,
): RecordReading<SellerSettings> {
  return newServerReading(() => port.readSellerSettings(ScreenOperation.OPEN_PRODUCT_SCREEN));
}
