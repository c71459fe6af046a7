import type {
  ListingIdentifiers,
  SellingListPage,
} from '#executor/jobs/adapterPorts/importPorts.ts';
import type { TradingListFacts } from '#executor/jobs/adapterPorts/messagePorts.ts';
import {
  SalesListKind,
  type SalesListPageContent,
  TradeState,
} from '#executor/jobs/marketplaceLists/salesListRecords.ts';
import {
  type ListingSeen,
  pointListedTimeOrNullOf,
} from '#executor/jobs/shared/listingSearchWindow.ts';
import { PageObservationKind } from '#executor/jobs/shared/pageObservationKind.ts';
import type { ReconcileListingSeen } from '#executor/jobs/shared/reconcileRecords.ts';
import {
  type PlatformRequest,
  PlatformRequestBodyKind,
  PlatformRequestMethod,
  SendingContext,
} from '#executor/platformSessions/requests/platformRequest.ts';
import { allOrNothingOf } from '#executor/platforms/answerValues/jsonValues.ts';
import { isHtmlDocument } from '#executor/platforms/rakuma/pages/rakumaHtmlText.ts';
import { cardPiecesOfListAnswer } from '#executor/platforms/rakuma/pages/rakumaListHtml.ts';
import { RakumaEndpoint } from '#executor/platforms/rakuma/requests/rakumaResponseTriageTable.ts';
import { marketplaceOrigins } from '#shared/windowBridge/windowMarketplaceOrigins.ts';
import {
  draftOfCard,
  firstImageOfCard,
  itemIdOfCard,
  itemNameOfCard,
  priceOfCard,
  urlIdOfCard,
} from './rakumaCardPieces.ts';

/** One item in a list of Rakuma. Null is what the card doesn't tell. */
export type RakumaItemCard = {
  readonly urlId: string;
  readonly externalItemId: string | null;
  readonly itemName: string | null;
  readonly price: number | null;
  readonly firstImageUrl: string | null;
};

export type RakumaListedDraft = { readonly draftUrlId: string; readonly title: string };

type PagedListEndpoint =
  RakumaEndpoint.SELLING_LIST | RakumaEndpoint.TRADING_LIST | RakumaEndpoint.SOLD_LIST;

const PATH_BY_ENDPOINT: Readonly<Record<PagedListEndpoint, string>> = {
  [RakumaEndpoint.SELLING_LIST]: '/ajax/item/selling',
  [RakumaEndpoint.TRADING_LIST]: '/ajax/item/trading',
  [RakumaEndpoint.SOLD_LIST]: '/ajax/item/sold',
};

export const LIST_ENDPOINT_BY_SALES_LIST_KIND = {
  [SalesListKind.ACTIVE]: RakumaEndpoint.TRADING_LIST,
  [SalesListKind.HISTORY]: RakumaEndpoint.SOLD_LIST,
} as const;

/** A list of so many drafts may not show all. */
export const RAKUMA_LISTED_DRAFTS_NOT_ASSURED_WHOLE = 20;

export function listPageRequestOf(
  endpoint: PagedListEndpoint,
  pageNumber: number,
): PlatformRequest {
  return listRequestOf(endpoint, `${PATH_BY_ENDPOINT[endpoint]}?page=${pageNumber}`);
}

export function draftListRequest(): PlatformRequest {
  const message = encodeURIComponent('出品していた商品の下書きはありません');
  const query = `listed=1&container=after-selling-container&no_item_message=${message}`;
  return listRequestOf(RakumaEndpoint.DRAFT_LIST, `/ajax/item/draft_list?${query}`);
}

function listRequestOf(endpoint: RakumaEndpoint, pathAndQuery: string): PlatformRequest {
  return {
    platformCode: 'RAKUMA',
    endpoint,
    method: PlatformRequestMethod.GET,
    url: `${marketplaceOrigins().rakumaWeb}${pathAndQuery}`,
    headers: { 'x-requested-with': 'XMLHttpRequest', accept: 'text/javascript, */*' },
    body: { kind: PlatformRequestBodyKind.NONE },
    sendingContext: SendingContext.SESSION_COOKIES,
    shouldFollowRedirects: false,
    timeoutMilliseconds: 20_000,
  };
}

/** What is no card of an item is left out. */
export function readListedItemCards(answerText: string): readonly RakumaItemCard[] {
  const cardByUrlId = new Map<string, RakumaItemCard>();
  for (const piece of cardPiecesOfListAnswer(answerText)) {
    const urlId = urlIdOfCard(piece);
    if (urlId === null || cardByUrlId.has(urlId)) continue;
    const image = firstImageOfCard(piece);
    cardByUrlId.set(urlId, {
      urlId,
      externalItemId: itemIdOfCard(piece) ?? image?.externalItemId ?? null,
      itemName: itemNameOfCard(piece),
      price: priceOfCard(piece),
      firstImageUrl: image?.url ?? null,
    });
  }
  return [...cardByUrlId.values()];
}

/** Null for an answer that is no list: a whole page, or cards of which none is an item's. */
function cardsOfListAnswer(answerText: string): readonly RakumaItemCard[] | null {
  if (!isListAnswer(answerText)) return null;
  const cards = readListedItemCards(answerText);
  return cards.length === 0 && cardPiecesOfListAnswer(answerText).length > 0 ? null : cards;
}

function isListAnswer(answerText: string): boolean {
  return answerText.trim() !== '' && !isHtmlDocument(answerText);
}

function isEmptyMessageShown(answerText: string): boolean {
  return /商品[はが]ありません/.test(answerText);
}

/** The cards of a selling or a sold list. A first page without cards counts as empty only when it says so. */
export function sellingCardsOfPage(
  answerText: string,
  pageNumber: number,
): readonly RakumaItemCard[] | null {
  const cards = cardsOfListAnswer(answerText);
  const isFirstPageUnread =
    cards?.length === 0 && pageNumber === 1 && !isEmptyMessageShown(answerText);
  return isFirstPageUnread ? null : cards;
}

function nextPagePositionOf(cards: readonly unknown[], pageNumber: number): string | null {
  return cards.length > 0 ? String(pageNumber + 1) : null;
}

export function salesListPageReadOf(
  answerText: string,
  pageNumber: number,
): {
  readonly pageContent: SalesListPageContent;
  readonly nextPagePosition: string | null;
} | null {
  const cards = sellingCardsOfPage(answerText, pageNumber);
  if (!cards) return null;
  const soldListings = cards.map(({ externalItemId, firstImageUrl, itemName, price, urlId }) => ({
    idInSalesList: externalItemId,
    updateMarker: null,
    externalSaleIds: [],
    externalItemId,
    externalVariantId: externalItemId,
    quantity: 1,
    soldPrice: price,
    tradeState: TradeState.IN_PROGRESS,
    urlId,
    listedAt: coverPhotoPlacedAtOf(firstImageUrl),
    title: itemName,
    coverImageUrl: firstImageUrl,
  }));
  const emptyMessageShown = cards.length === 0 && isEmptyMessageShown(answerText);
  return {
    pageContent: { soldListings, emptyMessageShown },
    nextPagePosition: nextPagePositionOf(cards, pageNumber),
  };
}

/** Null for a position that no page gave. */
export function pageNumberOf(pagePosition: string | null): number | null {
  if (pagePosition === null) return 1;
  const pageNumber = Number(pagePosition);
  return /^[1-9]\d*$/.test(pagePosition) && pageNumber >= 2 ? pageNumber : null;
}

export function listingIdentifiersOfSellingPage(
  answerText: string,
  pageNumber: number,
): SellingListPage<ListingIdentifiers> | null {
  const cards = sellingCardsOfPage(answerText, pageNumber);
  const listingsSeen = cards && allOrNothingOf(cards, identifiersOfCard);
  return (
    listingsSeen && {
      listingsSeen,
      nextPagePosition: nextPagePositionOf(listingsSeen, pageNumber),
      totalListingCount: null,
    }
  );
}

function identifiersOfCard({ externalItemId, urlId }: RakumaItemCard): ListingIdentifiers | null {
  return externalItemId === null ? null : { externalItemId, urlId };
}

export function ownListingsOfPageReadOf(
  answerText: string,
  pageNumber: number,
): readonly ListingSeen[] | null {
  const cards = sellingCardsOfPage(answerText, pageNumber);
  return cards && allOrNothingOf(cards, ownListingOfCard);
}

export function ownListingOfCard({
  externalItemId,
  firstImageUrl,
  itemName,
  urlId,
}: RakumaItemCard) {
  if (externalItemId === null || itemName === null) return null;
  return {
    externalItemId,
    urlId,
    title: itemName,
    listedTimeRange: pointListedTimeOrNullOf(coverPhotoPlacedAtOf(firstImageUrl)),
    imageReferencesOnPlatform: null,
    coverImageUrl: firstImageUrl,
  };
}

export function reconcileSellingPageReadOf(
  answerText: string,
  pageNumber: number,
): {
  readonly listingsSeen: readonly ReconcileListingSeen[];
  readonly nextPagePosition: string | null;
} | null {
  const cards = sellingCardsOfPage(answerText, pageNumber);
  const listingsSeen = cards && allOrNothingOf(cards, reconcileListingOfCard);
  return (
    listingsSeen && {
      listingsSeen,
      nextPagePosition: nextPagePositionOf(listingsSeen, pageNumber),
    }
  );
}

function reconcileListingOfCard(card: RakumaItemCard): ReconcileListingSeen | null {
  const { externalItemId, firstImageUrl, itemName, price, urlId } = card;
  if (externalItemId === null || itemName === null) return null;
  return {
    externalItemId,
    observationKind: PageObservationKind.OPEN,
    observedPrices: price === null ? [] : [{ externalVariantId: externalItemId, price }],
    reactionIndicators: null,
    expiryTimeClue: null,
    title: itemName,
    listedTimeRange: pointListedTimeOrNullOf(coverPhotoPlacedAtOf(firstImageUrl)),
    imageReferencesOnPlatform: null,
    urlId,
  };
}

export function readRakumaTradingListFacts(answerText: string): TradingListFacts | null {
  const cards = cardsOfListAnswer(answerText);
  if (!cards) return null;
  const facts = cards.flatMap(({ externalItemId, firstImageUrl, itemName, price }) =>
    externalItemId === null
      ? []
      : [[externalItemId, { itemName, soldPrice: price, productPhotoUrl: firstImageUrl }] as const],
  );
  return new Map(facts);
}

export function listedDraftsOfDraftList(answerText: string): readonly RakumaListedDraft[] | null {
  if (!isListAnswer(answerText)) return null;
  const pieces = cardPiecesOfListAnswer(answerText);
  if (pieces.length === 0) {
    return /item_list\s*=\s*''|下書きはありません/.test(answerText) ? [] : null;
  }
  const draftByUrlId = new Map<string, RakumaListedDraft>();
  for (const draft of pieces.map(draftOfCard)) {
    if (!draft) return null;
    if (!draftByUrlId.has(draft.draftUrlId)) draftByUrlId.set(draft.draftUrlId, draft);
  }
  return [...draftByUrlId.values()];
}

/** The image's address ends with the time. */
function coverPhotoPlacedAtOf(firstImageUrl: string | null): Date | null {
  const seconds = /\?(\d{10})$/.exec(firstImageUrl ?? '')?.[1];
  return seconds === undefined ? null : new Date(Number(seconds) * 1000);
}
