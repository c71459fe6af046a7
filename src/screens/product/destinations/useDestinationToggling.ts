import { useEffect, useState } from 'react';
import type { ListingDestination } from '../facts/listingDestinations.ts';
import {
  DestinationSendingKind,
  type useListingDestinationActions,
} from './useListingDestinationActions.ts';

/** What a press on a check box does. One that comes while another marketplace is being saved waits for it. */
export function useDestinationToggling(
  destinations: readonly ListingDestination[],
  {
    sendingKind,
    sendingPlatformCode,
    toggleDestination,
  }: Pick<
    ReturnType<typeof useListingDestinationActions>,
    'sendingKind' | 'sendingPlatformCode' | 'toggleDestination'
  >,
): (destination: ListingDestination) => void {
  const [waitingCodes, setWaitingCodes] = useState<readonly string[]>([]);
  const [nextCode] = waitingCodes;
  useEffect(() => {
    if (sendingKind !== null || nextCode === undefined) return;
    setWaitingCodes((codes) => codes.slice(1));
    // The marketplace may stand otherwise by now than when its check box was pressed.
    const destination = destinations.find(({ platformCode }) => platformCode === nextCode);
    if (destination) void toggleDestination(destination);
  }, [sendingKind, nextCode, destinations, toggleDestination]);

  return (destination) => {
    const { platformCode } = destination;
    if (sendingKind === null) {
      void toggleDestination(destination);
    } else if (
      sendingKind === DestinationSendingKind.TOGGLE &&
      platformCode !== sendingPlatformCode
    ) {
      setWaitingCodes((codes) => [...codes.filter((code) => code !== platformCode), platformCode]);
    }
  };
}
