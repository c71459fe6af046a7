import { z } from 'zod';
import { PLATFORMS } from '../masters/platforms.ts';
import type { PlatformCode } from './listing.ts';

/** What a page can say, by parts that are sent and taken one by one. */
export const contentItem = z.enum([
  'TITLE',
  'DESCRIPTION',
  'IMAGES',
  'CONDITION',
  'LISTING_FIELDS',
  'PRICE',
  'VARIATION_NAME',
  'SKU_CODE',
  'JAN_CODE',
  'SHIPPING',
]);

type ContentItem = z.infer<typeof contentItem>;

/** A page for one variation has no place for them. */
const ITEMS_OF_VARIATIONS: readonly ContentItem[] = ['VARIATION_NAME', 'SKU_CODE', 'JAN_CODE'];

export function itemsSentTo(code: PlatformCode): ContentItem[] {
  return contentItem.options.filter(
    (item) => PLATFORMS[code].hasVariants || !ITEMS_OF_VARIATIONS.includes(item),
  );
}
