import type { ReactNode } from 'react';
import { platformMarkLookOf } from '#screens/catalogue/platforms/platformMarkLook.ts';
import { platformNameOf } from '#screens/catalogue/platforms/platformNames.ts';
import { NOT_DESTINATION_TEXT } from '#screens/catalogue/product/listingStandings.ts';
import type { ProductDetail } from '#screens/catalogue/product/productDetail.ts';
import { PlatformMark, PlatformMarkSize } from '#screens/kit/platforms/PlatformMark.tsx';
import { useScreenDeclaredPlatforms } from '#screens/navigation/declaredPlatformNames.tsx';
import {
  destinationPlatformMarkFactsOf,
  destinationStatusLineOf,
} from '../facts/destinationDisplay.ts';
import { type ListingDestination, listingDestinationsOf } from '../facts/listingDestinations.ts';
import { nowOf } from '../ports/listingScreenPorts.ts';
import type { ProductSectionProps } from '../ports/productSectionProps.ts';
import { NOTHING_CHOSEN_ON_SCREEN } from './platformSettingSheetContents.ts';

export function DestinationPlatformMark({
  destination,
  stateText,
}: {
  readonly destination: ListingDestination;
  readonly stateText: string | null;
}) {
  return (
    <PlatformMark
      platform={destination}
      look={platformMarkLookOf(destinationPlatformMarkFactsOf(destination))}
      stateText={stateText ?? NOT_DESTINATION_TEXT}
      size={PlatformMarkSize.ROW}
    />
  );
}

/** By platform code; none until the product is read. */
export function usePlatformSettingsLineMarks(
  {
    ports,
    product,
  }: Pick<ProductSectionProps<'clock'>, 'ports'> & {
    readonly product: ProductDetail | null;
  },
  platformCodes: readonly string[],
): ReadonlyMap<string, ReactNode> {
  const declaredPlatforms = useScreenDeclaredPlatforms();
  if (!product) return new Map();
  const destinations = listingDestinationsOf({
    product,
    platforms: platformCodes.map((platformCode) => ({
      platformCode,
      platformName: platformNameOf(platformCode, [], declaredPlatforms),
    })),
    ...NOTHING_CHOSEN_ON_SCREEN,
  });
  return new Map(
    destinations.map((destination) => [
      destination.platformCode,
      <DestinationPlatformMark
        key={destination.platformCode}
        destination={destination}
        stateText={destinationStatusLineOf(destination, nowOf(ports)).text}
      />,
    ]),
  );
}
