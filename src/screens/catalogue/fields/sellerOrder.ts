import {
  type NamedPlatform,
  platformsInSellerOrder,
} from '#screens/catalogue/platforms/platformNames.ts';

/** What belongs to a marketplace that the seller hasn't selected comes last. */
export function sortInSellerOrder<Item extends { readonly platformCode: string }>(
  items: readonly Item[],
  sellerPlatforms: readonly Pick<NamedPlatform, 'platformCode' | 'displayOrder'>[],
): readonly Item[] {
  const codes = platformsInSellerOrder(sellerPlatforms).map((platform) => platform.platformCode);
  const rankOf = ({ platformCode }: Item) =>
    codes.includes(platformCode) ? codes.indexOf(platformCode) : codes.length;
  return items.toSorted((one, other) => rankOf(one) - rankOf(other));
}
