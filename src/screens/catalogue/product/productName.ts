import * as z from 'zod/mini';

/** A product made from photos has no name at first. */
export function productNameOnScreenOf(name: string): string {
  return name === '' ? '（商品名なし）' : name;
}

/** For records that the seller only reads. */
export const productNameOnScreen = z.pipe(z.string(), z.transform(productNameOnScreenOf));
