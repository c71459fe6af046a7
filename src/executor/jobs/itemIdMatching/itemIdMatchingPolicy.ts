import type { ListingIdentifiers } from '#executor/jobs/adapterPorts/importPorts.ts';

export enum AwaitingUrlIdsReadingKind {
  READ = 'READ',
  ACCOUNT_NOT_IN_USE = 'ACCOUNT_NOT_IN_USE',
  NOT_DELIVERED = 'NOT_DELIVERED',
}

export type AwaitingUrlIdsReading =
  | { readonly kind: AwaitingUrlIdsReadingKind.READ; readonly urlIds: readonly string[] }
  | { readonly kind: Exclude<AwaitingUrlIdsReadingKind, AwaitingUrlIdsReadingKind.READ> };

export enum ItemIdMatchingAnswerKind {
  MATCHED = 'MATCHED',
  REFUSED = 'REFUSED',
  NOT_DELIVERED = 'NOT_DELIVERED',
}

export type ItemIdMatchingAnswer =
  | { readonly kind: ItemIdMatchingAnswerKind.REFUSED; readonly errorNumber: string }
  | { readonly kind: Exclude<ItemIdMatchingAnswerKind, ItemIdMatchingAnswerKind.REFUSED> };

export function listingIdentifiersToReport(
  awaitingUrlIds: readonly string[],
  listingsSeen: readonly ListingIdentifiers[],
): readonly ListingIdentifiers[] {
  return listingsSeen.filter(({ urlId }) => awaitingUrlIds.includes(urlId));
}

/** A settled account is left alone until the executor starts anew. */
export function isSettledByAwaitingReading(reading: AwaitingUrlIdsReading): boolean {
  return reading.kind === AwaitingUrlIdsReadingKind.READ
    ? reading.urlIds.length === 0
    : reading.kind === AwaitingUrlIdsReadingKind.ACCOUNT_NOT_IN_USE;
}

export function isSettledByMatchingAnswer({ kind }: ItemIdMatchingAnswer): boolean {
  return kind !== ItemIdMatchingAnswerKind.NOT_DELIVERED;
}
