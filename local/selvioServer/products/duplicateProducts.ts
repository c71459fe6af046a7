import { derivedOnce } from '../derivedOnce.ts';
import { isDraft, isWithoutName, type Product, variationsInUse } from './product.ts';

const PAIRS_AT_ONCE = 50;

export type ProductPair = readonly [first: Product, second: Product];

/**
 * Products with the same name may be one and the same item, once somebody has named them. A bundle is never one
 * with its pieces. Those of a pair stand in the order in which they came; `nextAfterProductId` is null at the end.
 */
export function duplicateProductPairsOf(
  products: readonly Product[],
  afterProductId: number,
): { readonly pairs: readonly ProductPair[]; readonly nextAfterProductId: number | null } {
  const productsByName = Map.groupBy(
    products
      .filter((one) => !one.isTrashed && !one.bundleComponents && isNamed(one))
      .toSorted((one, other) => one.productId - other.productId),
    (product) => comparableNameOf(product, null),
  );
  const groups = [...productsByName.values()].filter((group) => group.length > 1);
  const firsts = groups
    .flatMap((group) =>
      group.map((first, index) => ({
        first,
        seconds: group.slice(index + 1).filter(({ isToldApart }) => !isToldApart),
      })),
    )
    .filter(({ first, seconds }) => seconds.length > 0 && first.productId > afterProductId)
    .sort((one, other) => one.first.productId - other.first.productId);
  const pairs: ProductPair[] = [];
  for (const { first, seconds } of firsts) {
    if (pairs.length >= PAIRS_AT_ONCE) break;
    pairs.push(...seconds.map((second): ProductPair => [first, second]));
  }
  const lastId = pairs.at(-1)?.[0].productId ?? null;
  return { pairs, nextAfterProductId: lastId === firsts.at(-1)?.first.productId ? null : lastId };
}

/** Photos that came together may all have the same name from Selvio, until the seller has looked at them. */
function isNamed(product: Product): boolean {
  const { name, nameOfAi } = product;
  return !isWithoutName(product, name) && !(name === nameOfAi && isDraft(product));
}

/** What tells the two apart after all, as far as the seller has written it down. */
export function differingAttributesOf([first, second]: ProductPair): string[] {
  const isDifferent = (code: 'skuCode' | 'janCode') => {
    const [one, other] = [first, second].map((product) =>
      variationsInUse(product).flatMap((variation) => variation[code] ?? []),
    ) as [string[], string[]]; // of two products
    return one.length > 0 && other.length > 0 && !one.some((text) => other.includes(text));
  };
  return [
    ...(isDifferent('skuCode') ? ['MANAGEMENT_NUMBER'] : []),
    ...(isDifferent('janCode') ? ['PRODUCT_CODE'] : []),
  ];
}

const comparableNameOf = derivedOnce(({ name }: Product, _settings: null) =>
  comparableTitleOf(name),
);

/** Gives the same text for titles that differ only in spaces, case or the width of their characters. */
export function comparableTitleOf(title: string): string {
  return title.normalize('NFKC').replace(/\s/g, '').toLowerCase();
}
