export const SHARED_VARIATION_NAME_NOTE =
  '同じ種類名がほかにもあります。どちらかの名前を変更してください。';

/** Names that give the same text are the same name. Null for a name that says nothing. */
export function variationNameForComparison(name: string | null): string | null {
  return name?.normalize('NFKC').trim().toLowerCase() || null;
}

export function isVariationNameTaken(
  name: string | null,
  otherNames: readonly (string | null)[],
): boolean {
  const comparedName = variationNameForComparison(name);
  return (
    comparedName !== null &&
    otherNames.some((other) => variationNameForComparison(other) === comparedName)
  );
}

export function variationIdsWithSharedNameOf(
  variations: readonly { readonly variationId: number; readonly name: string | null }[],
): ReadonlySet<number> {
  const variationsByName = Map.groupBy(variations, ({ name }) => variationNameForComparison(name));
  variationsByName.delete(null);
  return new Set(
    [...variationsByName.values()]
      .filter((sameNamed) => sameNamed.length > 1)
      .flatMap((sameNamed) => sameNamed.map((variation) => variation.variationId)),
  );
}
