import { useEffect, useState } from 'react';
import {
  choiceReadingValuesOf,
  dependencyValuesIdentityOf,
  type EnteredTexts,
  type ListingFieldChoicesReading,
  shouldReadChoicesAgain,
} from '#screens/catalogue/listingFieldChoices/listingFieldChoices.ts';
import { useLatestValue } from '#screens/kit/conditions/useLatestValue.ts';
import type { ListingFieldChoicesPort } from '#screens/server/listingFields/listingFieldChoicesServer.ts';

type ReadingState = readonly [
  ListingFieldChoicesReading | null,
  (reading: ListingFieldChoicesReading) => void,
];

/** Kept by the form, so that its choices stay while parts of it are drawn anew. */
export function useListingFieldChoicesReadingState(): ReadingState {
  return useState<ListingFieldChoicesReading | null>(null);
}

/** What can be chosen in the fields of a marketplace, read again when a field changes that others need. */
export function useListingFieldChoicesReading(
  port: ListingFieldChoicesPort | undefined,
  platformCode: string,
  enteredTexts: EnteredTexts,
  [reading, setReading]: ReadingState,
): ListingFieldChoicesReading | null {
  const latest = useLatestValue({ port, enteredTexts, reading, setReading });
  const dependencyValuesIdentity = dependencyValuesIdentityOf(reading, enteredTexts);

  // biome-ignore lint/correctness/useExhaustiveDependencies: the identity stands for the entered texts
  useEffect(() => {
    const drawn = latest.current;
    if (!drawn.port || !shouldReadChoicesAgain(drawn.reading, drawn.enteredTexts)) return;
    let isWanted = true;
    const readValues = choiceReadingValuesOf(drawn.enteredTexts);
    drawn.port.readListingFieldChoices(platformCode, readValues).then((answer) => {
      if (isWanted) drawn.setReading({ readValues, answer });
    });
    return () => {
      isWanted = false;
    };
  }, [platformCode, dependencyValuesIdentity, latest]);

  return reading;
}
