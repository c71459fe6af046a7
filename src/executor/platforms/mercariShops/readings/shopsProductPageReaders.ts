import {
  bodyFieldOf,
  fieldOf,
  idOf,
  listOf,
  pageOf,
  textOf,
  wholeNumberOf,
} from '#executor/platforms/mercariShops/requests/mercariShopsResponseBody.ts';

export type ShopsOwnProduct = {
  readonly productId: string;
  readonly productName: string;
  readonly createdAtSeconds: number | null;
};

export type ShopsOwnProductsPage = {
  readonly ownProducts: readonly ShopsOwnProduct[];
  readonly nextCursor: string | null;
};

export type ShopsListedProduct = ShopsOwnProduct & {
  readonly statusId: string;
  readonly price: number;
  readonly variantIds: readonly string[];
  /** The regular price while a time sale runs. */
  readonly dualPriceOriginalPrice: number | null;
  readonly firstImageUrl: string | null;
  readonly likeCount: number | null;
  readonly viewCount: number | null;
};

export type ShopsListedProductsPage = {
  readonly listedProducts: readonly ShopsListedProduct[];
  readonly nextCursor: string | null;
};

export function readOwnProductsPage(bodyText: string): ShopsOwnProductsPage | null {
  const page = pageOf(bodyFieldOf(bodyText, 'data', 'shopProducts'), ownProductOf);
  return page && { ownProducts: page.nodes, nextCursor: page.nextCursor };
}

export function readListedProductsPage(bodyText: string): ShopsListedProductsPage | null {
  const page = pageOf(bodyFieldOf(bodyText, 'data', 'shopProducts'), listedProductOf);
  return page && { listedProducts: page.nodes, nextCursor: page.nextCursor };
}

export function createdAtOf({
  createdAtSeconds,
}: Pick<ShopsOwnProduct, 'createdAtSeconds'>): Date | null {
  return createdAtSeconds === null ? null : new Date(createdAtSeconds * 1000);
}

function ownProductOf(node: unknown): ShopsOwnProduct | null {
  const productId = idOf(fieldOf(node, 'id'));
  const productName = textOf(fieldOf(node, 'name'));
  if (productId === null || productName === null) return null;
  return { productId, productName, createdAtSeconds: wholeNumberOf(fieldOf(node, 'createdAt')) };
}

function listedProductOf(node: unknown): ShopsListedProduct | null {
  const ownProduct = ownProductOf(node);
  const statusId = idOf(fieldOf(node, 'status', 'id'));
  const price = wholeNumberOf(fieldOf(node, 'price'));
  const variantIds = listOf(fieldOf(node, 'variants'), (variant) => idOf(fieldOf(variant, 'id')));
  if (!ownProduct || statusId === null || price === null || !variantIds) return null;
  const thumbnails = fieldOf(node, 'thumbnails');
  return {
    ...ownProduct,
    statusId,
    price,
    variantIds,
    dualPriceOriginalPrice: wholeNumberOf(fieldOf(node, 'currentDualPrice', 'originalPrice')),
    firstImageUrl: Array.isArray(thumbnails) ? idOf(fieldOf(thumbnails[0], 'imageUrl')) : null,
    likeCount: wholeNumberOf(fieldOf(node, 'likesCount')),
    viewCount: wholeNumberOf(fieldOf(node, 'viewCount')),
  };
}
