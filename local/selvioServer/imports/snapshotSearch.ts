import { z } from 'zod';
import { comparableTitleOf } from '../products/duplicateProducts.ts';

export const searchKind = z.enum(['EVERYTHING', 'TEXT', 'PAGE_URL', 'UNSEARCHABLE_PAGE_URL']);

export type SnapshotSearch = {
  readonly kind: z.infer<typeof searchKind>;
  readonly isFound: (listing: {
    readonly title: string;
    readonly externalItemId: string;
  }) => boolean;
};

/** Words of the title, or the address of the listing's page, which ends with its id. */
export function readSnapshotSearch(search: string | undefined): SnapshotSearch {
  const text = search?.trim() ?? '';
  if (text === '') return { kind: 'EVERYTHING', isFound: () => true };
  if (/^https?:\/\//.test(text)) {
    const itemId = URL.parse(text)?.pathname.split('/').findLast(Boolean);
    return itemId
      ? { kind: 'PAGE_URL', isFound: ({ externalItemId }) => externalItemId === itemId }
      : { kind: 'UNSEARCHABLE_PAGE_URL', isFound: () => false };
  }
  const words = text.split(/\s+/).map(comparableTitleOf);
  return {
    kind: 'TEXT',
    isFound: ({ externalItemId, title }) =>
      words.every((word) => comparableTitleOf(title).includes(word)) || externalItemId === text,
  };
}
