import type { LinkTargetProduct } from '#screens/server/imports/linkVariationPlan.ts';

/** A product variation in a bundle that was sold. */
export type BundleComponent = {
  readonly variationId: number;
  readonly productName: string;
  readonly variationName: string | null;
};

/** Each variation is in the bundle once. */
export function withBundleComponent(
  components: readonly BundleComponent[],
  { name: productName, variations }: LinkTargetProduct,
  addedVariationId: number,
): readonly BundleComponent[] {
  const added = variations.find(({ variationId }) => variationId === addedVariationId);
  const isThere = components.some(({ variationId }) => variationId === addedVariationId);
  return !added || isThere
    ? components
    : [...components, { variationId: addedVariationId, productName, variationName: added.name }];
}
