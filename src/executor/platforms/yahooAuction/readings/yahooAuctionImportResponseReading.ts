import {
  type ImportedListingDetails,
  ImportedListingState,
  type ListingInSellingList,
  type SellingListPage,
} from '#executor/jobs/adapterPorts/importPorts.ts';
import { ListingStateInSellingList } from '#executor/jobs/marketplaceLists/sellingListSteps.ts';
import { PageObservationKind } from '#executor/jobs/shared/pageObservationKind.ts';
import { embeddedStateOf, htmlPageOf } from '#executor/platforms/answerValues/htmlPage.ts';
import { type JsonObject, nonEmptyTextOf } from '#executor/platforms/answerValues/jsonValues.ts';
import {
  contentObjectIn,
  shippingOfContent,
} from '#executor/platforms/yahooAuction/listing/auctionPageContent.ts';
import { priceOfSellingItem } from '#executor/platforms/yahooAuction/listing/auctionPriceForm.ts';
import { conditionOfConditionName } from '#executor/platforms/yahooAuction/listing/yahooAuctionCodeTables.ts';
import {
  auctionItemDetailOf,
  nonNegativeIntegerOrNull,
  objectAt,
  readAuctionUpdateFormFields,
} from '#executor/platforms/yahooAuction/pages/yahooAuctionHtmlReadingPolicy.ts';
import { type AuctionPageResponseKind, lookedUpAuctionPageOf } from './lookedUpAuctionPage.ts';
import { readMyAuctionListPage } from './myAuctionListPage.ts';

export enum AuctionPageForImportKind {
  /** Of an ended auction, nothing but its state is imported. */
  LISTING_STATE_ONLY = 'LISTING_STATE_ONLY',
  OPEN_IN_SELLER_VIEW = 'OPEN_IN_SELLER_VIEW',
  NOT_SELLER_VIEW = 'NOT_SELLER_VIEW',
}

export type OpenAuctionPage = Pick<
  ImportedListingDetails,
  'description' | 'condition' | 'shipping' | 'auctionResubmit'
>;

type AuctionPageForImport =
  | {
      readonly kind: AuctionPageForImportKind.LISTING_STATE_ONLY;
      readonly listingState: ImportedListingState.SOLD | ImportedListingState.ENDED;
    }
  | {
      readonly kind: AuctionPageForImportKind.OPEN_IN_SELLER_VIEW;
      readonly openPage: OpenAuctionPage;
    }
  | { readonly kind: AuctionPageForImportKind.NOT_SELLER_VIEW };

type AuctionUpdateFormForImport = Pick<ImportedListingDetails, 'title' | 'imageUrls'> & {
  readonly categoryId: string | null;
  readonly isForBidsAlone: boolean;
};

const MAX_IMAGES = 10;
const LINE_END_TAGS = /<br\b[^>]*>|<\/(?:p|div|tr|li|h[1-6])\s*>/gi;

export function readSellingListPageForImport(
  bodyText: string,
  offset: number,
): SellingListPage<ListingInSellingList> | null {
  const page = readMyAuctionListPage(bodyText, offset, sellingListingOf);
  return (
    page && {
      listingsSeen: page.auctionsInList,
      nextPagePosition: page.nextPagePosition,
      totalListingCount: page.totalResultsAvailable,
    }
  );
}

export function readAuctionPageForImport(
  pageText: string,
  responseKind: AuctionPageResponseKind,
): AuctionPageForImport | null {
  const pageState = lookedUpAuctionPageOf(pageText, responseKind, null)?.pageState;
  switch (pageState?.observationKind) {
    case PageObservationKind.ENDED_PUBLIC_PAGE:
      return {
        kind: AuctionPageForImportKind.LISTING_STATE_ONLY,
        listingState: pageState.endedPublicPage.hasBids
          ? ImportedListingState.SOLD
          : ImportedListingState.ENDED,
      };
    case PageObservationKind.OPEN:
      return openAuctionPageForImportOf(pageText);
    default:
      return null;
  }
}

export function readAuctionUpdateFormForImport(
  pageText: string,
): AuctionUpdateFormForImport | null {
  const fields = readAuctionUpdateFormFields(pageText);
  const textOf = (name: string): string =>
    fields?.find(({ fieldName }) => fieldName === name)?.fieldText ?? '';
  const title = textOf('Title');
  if (title === '') return null;
  const category = textOf('category');
  const imageUrls = Array.from({ length: MAX_IMAGES }, (_, index) =>
    textOf(`ImageFullPath${index + 1}`),
  ).filter((url) => url !== '');
  const buyNowPrice = fields?.find(({ fieldName }) => fieldName === 'BidOrBuyPrice')?.fieldText;
  return {
    title,
    imageUrls,
    categoryId: category === '0' ? null : nonEmptyTextOf(category),
    // A form that lacks the field says nothing about it.
    isForBidsAlone: buyNowPrice !== undefined && !/[1-9]/.test(buyNowPrice),
  };
}

export function importedListingDetailsOf(
  openPage: OpenAuctionPage,
  { categoryId, imageUrls, title }: AuctionUpdateFormForImport,
): ImportedListingDetails {
  return {
    ...openPage,
    title,
    imageUrls,
    listingFields: categoryId === null ? {} : { category_id: categoryId },
    price: null,
    variations: null,
    quantity: null,
    urlId: null,
    numericItemId: null,
  };
}

/** A text that was not written as HTML keeps what looks like tags. */
export function importedDescriptionOf(text: string, isOriginHtml: boolean | null): string {
  const description = isOriginHtml === false ? text : textOfDescriptionHtml(text);
  return description.replace(/\r\n?/g, '\n');
}

function textOfDescriptionHtml(html: string): string {
  // A "<" that no ">" follows begins no tag, but a browser drops all that comes after it.
  const endOfLastTag = html.lastIndexOf('>') + 1;
  const text = html.slice(0, endOfLastTag) + html.slice(endOfLastTag).replaceAll('<', '&lt;');
  return htmlPageOf(text.replace(LINE_END_TAGS, '\n')).body.textContent ?? '';
}

function sellingListingOf(item: JsonObject): ListingInSellingList | null {
  const externalItemId = nonEmptyTextOf(item.auctionId);
  const price = priceOfSellingItem(item);
  const { title } = item;
  if (externalItemId === null || typeof title !== 'string' || price === null) return null;
  return {
    externalItemId,
    title,
    price,
    firstImageUrl: nonEmptyTextOf(objectAt(item, 'image')?.url),
    platformListedAt: null,
    listingState: ListingStateInSellingList.OPEN,
  };
}

function openAuctionPageForImportOf(pageText: string): AuctionPageForImport | null {
  const detail = auctionItemDetailOf(pageText);
  if (!detail) return null;
  if (!objectAt(detail, 'amISellerInfo')) return { kind: AuctionPageForImportKind.NOT_SELLER_VIEW };
  const numResubmit = objectAt(detail, 'resubmit')?.numResubmit;
  const remainingResubmitCount = nonNegativeIntegerOrNull(numResubmit);
  const bidCount = nonNegativeIntegerOrNull(detail.bids);
  // Only a null that the page writes itself says that there is no such count.
  if (bidCount === null || (remainingResubmitCount === null && numResubmit !== null)) return null;
  const content = contentObjectIn(embeddedStateOf(pageText), 0);
  return {
    kind: AuctionPageForImportKind.OPEN_IN_SELLER_VIEW,
    openPage: {
      description: descriptionOf(content),
      condition: conditionOfConditionName(content?.conditionName),
      shipping: shippingOfContent(content),
      auctionResubmit: { remainingResubmitCount, hasBids: bidCount >= 1 },
    },
  };
}

function descriptionOf(content: JsonObject | null): string | null {
  const text = nonEmptyTextOf(content?.descriptionHtml);
  const isOriginHtml = objectAt(content, 'descriptionUlt')?.isOriginHtml;
  return (
    text && importedDescriptionOf(text, typeof isOriginHtml === 'boolean' ? isOriginHtml : null)
  );
}
