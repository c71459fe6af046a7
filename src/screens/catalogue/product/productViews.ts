import * as z from 'zod/mini';
import { isBodyObject } from '#shared/serverClient/serverBodyReading.ts';
import type { Read } from '#shared/serverClient/serverRecords.ts';

// The server tells a product's own data, and in `product_view`, under the same ids, what follows
// from them.

/** Puts each view into the object that it belongs to. */
export const withViews = z.transform((product) =>
  isBodyObject(product) ? withView(product, product.product_view) : product,
);

/** What stands in the view of an object. */
export const inView = <Value>(description: Read<Value>): Read<Value> =>
  z.pipe(
    z.transform((object) => (isBodyObject(object) ? object.view : object)),
    description,
  );

const ID_BY_LIST = {
  variations: 'variation_id',
  listing_settings: 'listing_setting_id',
  listing_switches: 'listing_switch_id',
  listing_pages: 'listing_page_id',
};

function withView(object: unknown, view: unknown): unknown {
  if (!isBodyObject(object)) return object;
  const lists = Object.entries(ID_BY_LIST).flatMap(([listName, idName]) => {
    const views = isBodyObject(view) ? view[listName] : undefined;
    const idOf = (one: unknown) => (isBodyObject(one) ? one[idName] : undefined);
    const areNamed = Array.isArray(views) && views.every((one) => Number.isInteger(idOf(one)));
    const viewOf = (one: unknown) =>
      areNamed ? views.find((other) => idOf(other) === idOf(one)) : views;
    const listed = object[listName];
    return Array.isArray(listed)
      ? [[listName, listed.map((one) => withView(one, viewOf(one)))]]
      : [];
  });
  return { ...object, ...Object.fromEntries(lists), view };
}
