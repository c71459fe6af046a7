import type { PlatformBrand } from '#executor/jobs/adapterPorts/researchPorts.ts';
import { isJsonObject } from '#executor/platforms/answerValues/jsonValues.ts';
import {
  bodyFieldOf,
  fieldOf,
  idOf,
  listOf,
  textOf,
} from '#executor/platforms/mercariShops/requests/mercariShopsResponseBody.ts';

export type ShopsOwnShop = { readonly shopId: string; readonly shopName: string };

export type ShopsBrand = PlatformBrand;

export function readOwnShop(bodyText: string): ShopsOwnShop | null {
  const ownShops = bodyFieldOf(bodyText, 'data', 'ownShops');
  return Array.isArray(ownShops) ? ownShopOf(ownShops[0]) : null;
}

/** A session without a shop is an answer of its own, unlike a shop that can't be read. */
export function readOwnShopPresence(
  bodyText: string,
): { readonly ownShop: ShopsOwnShop | null } | null {
  const data = bodyFieldOf(bodyText, 'data');
  if (!isJsonObject(data)) return null;
  const ownShops = data.ownShops ?? [];
  if (Array.isArray(ownShops) && ownShops.length === 0) return { ownShop: null };
  const ownShop = readOwnShop(bodyText);
  return ownShop && { ownShop };
}

/** The refresh answers in plain JSON, not as GraphQL does. */
export function isTokenRefreshed(bodyText: string): true | null {
  return idOf(bodyFieldOf(bodyText, 'id_token')) === null ? null : true;
}

export function readProductBrands(bodyText: string): readonly ShopsBrand[] | null {
  return listOf(bodyFieldOf(bodyText, 'data', 'productBrands'), (brand) => {
    const externalBrandId = idOf(fieldOf(brand, 'id'));
    const brandName = idOf(fieldOf(brand, 'nameJa'));
    if (externalBrandId === null || brandName === null) return null;
    const brandNameKana = idOf(fieldOf(brand, 'nameKana'));
    const brandNameEnglish = idOf(fieldOf(brand, 'nameEn'));
    return { externalBrandId, brandName, brandNameKana, brandNameEnglish };
  });
}

function ownShopOf(shop: unknown): ShopsOwnShop | null {
  const shopId = idOf(fieldOf(shop, 'id'));
  const shopName = textOf(fieldOf(shop, 'name'));
  return shopId === null || shopName === null ? null : { shopId, shopName };
}
