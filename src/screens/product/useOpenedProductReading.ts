import { useRecordReading } from '#screens/kit/saving/useRecordReading.ts';
import {
  usePacedListingStatesReread,
  useRereadOnScreenReturn,
} from '#screens/navigation/rereads/screenRereads.ts';
import {
  NO_SCREEN_REREAD_TRIGGERS,
  PRODUCT_SCREEN_TRIGGERED_REREAD_INTERVAL_MILLISECONDS,
} from '#screens/navigation/rereads/screenRereadTriggers.ts';
import { useRepeatedReread } from '#screens/navigation/rereads/useRepeatedReread.ts';
import { useProductRecord } from '#screens/productFields/ProductContentSaveQueuesProvider.tsx';
import type { ListingScreenPorts } from './ports/listingScreenPorts.ts';

const REREADING_PAUSE_MILLISECONDS = 10_000;

/** The one reader of the product screen: it opens, rereads and follows every save. */
export function useOpenedProductReading(
  productId: number,
  ports: Pick<ListingScreenPorts, 'serverPort' | 'rereadTriggers'>,
) {
  const { reading, account } = useProductRecord(productId, ports.serverPort);
  const latest = useRecordReading(reading, account);
  useRepeatedReread(reading.reread, REREADING_PAUSE_MILLISECONDS);
  // While the screen was hidden, the browser may have held the timers.
  useRereadOnScreenReturn(reading.reread);
  usePacedListingStatesReread(
    ports.rereadTriggers ?? NO_SCREEN_REREAD_TRIGGERS,
    PRODUCT_SCREEN_TRIGGERED_REREAD_INTERVAL_MILLISECONDS,
    reading.reread,
  );
  return { ...latest, reading, account };
}
