import {
  identifySentListing,
  listingsToReadImageReferenceOf,
  SentListingIdentificationKind,
  type SentListingSearch,
} from '#executor/jobs/ownListingSearch/sentListingIdentification.ts';
import type {
  ListingSearchWindow,
  ListingSeen,
} from '#executor/jobs/shared/listingSearchWindow.ts';
import { readJpegComments } from '#executor/platforms/images/jpegComments.ts';
import { isJpeg } from '#executor/platforms/images/jpegSegments.ts';
import {
  ownListingOfCard,
  type RakumaItemCard,
} from '#executor/platforms/rakuma/readings/rakumaListPages.ts';
import { marketplaceOrigins } from '#shared/windowBridge/windowMarketplaceOrigins.ts';

export const CREATED_LISTING_IDS_REMEMBERED_LIMIT = 500;

/** Rakuma doesn't say which listing it made. */
export type CreatedListingSearch = {
  readonly sentTitle: string;
  readonly searchWindow: ListingSearchWindow;
  readonly recordedExternalItemIds: ReadonlySet<string>;
  readonly sentImageMark: string | null;
};

type MarksByItemId = ReadonlyMap<string, readonly string[]>;

export function listingsToReadImageMarkAfterCreationOf(
  cards: readonly RakumaItemCard[],
  search: CreatedListingSearch,
): readonly ListingSeen[] {
  return listingsToReadImageReferenceOf(sentListingSearchOf(cards, search, new Map()));
}

/** Null unless exactly one card can be the created listing. */
export function createdListingCardOf(
  cards: readonly RakumaItemCard[],
  search: CreatedListingSearch,
  marksByItemId: MarksByItemId,
): RakumaItemCard | null {
  const identification = identifySentListing(sentListingSearchOf(cards, search, marksByItemId));
  if (identification.kind !== SentListingIdentificationKind.CANDIDATES_COUNTED) return null;
  const [candidate, ...others] = identification.candidates;
  if (!candidate || others.length > 0) return null;
  return cards.find(({ externalItemId }) => externalItemId === candidate.externalItemId) ?? null;
}

function sentListingSearchOf(
  cards: readonly RakumaItemCard[],
  { recordedExternalItemIds, searchWindow, sentImageMark, sentTitle }: CreatedListingSearch,
  marksByItemId: MarksByItemId,
): SentListingSearch {
  const listingsSeen = cards.map(ownListingOfCard).filter((listing) => listing !== null);
  return {
    sentTitle,
    sentImageReferences: sentImageMark === null ? [] : [sentImageMark],
    searchWindow,
    recordedExternalItemIds,
    listingsSeen: listingsSeen.map((listing) => ({
      ...listing,
      imageReferencesOnPlatform: marksByItemId.get(listing.externalItemId) ?? null,
    })),
  };
}

/** The latest stands first. */
export function createdListingIdsAfterRemembering(
  rememberedIds: readonly string[],
  createdId: string,
): readonly string[] {
  const others = rememberedIds.filter((id) => id !== createdId);
  return [createdId, ...others].slice(0, CREATED_LISTING_IDS_REMEMBERED_LIMIT);
}

/** Smaller sizes of a photo lose its comments. */
export function originalImageUrlOf(coverImageUrl: string): string | null {
  const images = `${marketplaceOrigins().rakumaImage}/img/`;
  if (!coverImageUrl.startsWith(images)) return null;
  const path = /^(\d+)\/m\/(\d+\.jpg)(?:\?\d+)?$/.exec(coverImageUrl.slice(images.length));
  return path && `${images}${path[1]}/original/${path[2]}`;
}

export function imageMarksOfOriginalImage(imageBytes: Uint8Array): readonly string[] | null {
  return isJpeg(imageBytes) ? readJpegComments(imageBytes) : null;
}
