import { useCallback, useState } from 'react';
import {
  type TradeNameTag,
  type TradeNameTagSource,
  tradeNameTagOf,
} from '#screens/catalogue/trades/tradeNameTag.ts';

const NO_PHOTO_URLS: ReadonlySet<string> = new Set();

/** Gives the tag, and a function to call with the address of a photo that does not load. */
export function useNameTagOf(
  source: TradeNameTagSource,
  now: Date,
): readonly [TradeNameTag, (photoUrl: string) => void] {
  const [unreadablePhotoUrls, setUnreadablePhotoUrls] = useState(NO_PHOTO_URLS);
  const markPhotoUnreadable = useCallback(
    (photoUrl: string) => setUnreadablePhotoUrls((urls) => new Set([...urls, photoUrl])),
    [],
  );
  return [tradeNameTagOf(source, unreadablePhotoUrls, now), markPhotoUnreadable];
}
