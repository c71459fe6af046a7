import { useEffect, useMemo, useState } from 'react';
import type { CandidatesPort } from '#screens/catalogue/listingFieldChoices/categoryFit.ts';
import {
  BRAND_LIST_NOT_FINISHED_READING,
  brandListCandidatesPortOf,
  type PlatformBrandListReading,
  PlatformBrandListReadingKind,
} from '#screens/catalogue/listingFieldChoices/platformBrandList.ts';
import type { ListingScreenPorts } from '../ports/listingScreenPorts.ts';

/** All brands of a marketplace. Only the operating PC can read them; the search runs in the screen. */
export function usePlatformBrandListReading(
  port: ListingScreenPorts['platformBrandListPort'],
  platformCode: string,
  platformName: string,
  isWanted: boolean,
): { readonly reading: PlatformBrandListReading; readonly candidatesPort: CandidatesPort | null } {
  const [lastReading, setLastReading] = useState<PlatformBrandListReading>(STILL_READING);
  const reading = port ? lastReading : NOT_ON_PC;
  useEffect(() => {
    if (!port || !isWanted) return;
    let isAwaited = true;
    setLastReading(STILL_READING);
    port
      .readPlatformBrands(platformCode, platformName)
      .catch((failure: unknown) => {
        console.error(
          `[usePlatformBrandListReading] ブランドの一覧の口が投げた（約束は投げない。E-SCREEN-872 を出す。platformCode=${platformCode}）`,
          failure,
        );
        return BRAND_LIST_NOT_FINISHED_READING;
      })
      .then((answered) => {
        if (isAwaited) setLastReading(answered);
      });
    return () => {
      isAwaited = false;
    };
  }, [port, platformCode, platformName, isWanted]);

  const candidatesPort = useMemo(
    () =>
      reading.kind === PlatformBrandListReadingKind.READ
        ? brandListCandidatesPortOf(reading.platformBrands)
        : null,
    [reading],
  );
  return { reading, candidatesPort };
}

const STILL_READING: PlatformBrandListReading = { kind: PlatformBrandListReadingKind.READING };
const NOT_ON_PC: PlatformBrandListReading = { kind: PlatformBrandListReadingKind.NOT_ON_PC };
