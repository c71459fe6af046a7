import type { FormField } from '#executor/platformSessions/requests/platformRequest.ts';
import { embeddedStateOf, htmlPageOf } from '#executor/platforms/answerValues/htmlPage.ts';
import {
  isJsonObject,
  type JsonObject,
  nonEmptyTextOf,
} from '#executor/platforms/answerValues/jsonValues.ts';

export type SellFormTokens = {
  readonly formCrumb: string;
  readonly imageUploadCrumb: string;
  readonly formSignature: string;
};

export type AuctionPageState = {
  readonly auctionStatus: string;
  readonly highestBidderCount: number | null;
  /** Yahoo! Auctions puts it up again by itself. Only its seller is told. */
  readonly isToBeRelisted: boolean;
};

export type AuctionPageEnding = {
  readonly auctionStatus: string;
  readonly bidCount: number | null;
  readonly highestBidderCount: number | null;
  readonly endTime: Date | null;
};

export type AuctionAccountIdentity = { readonly aucUserId: string; readonly displayName: string };

export type TradeNaviMessageForm = {
  readonly orderId: string;
  readonly auctionId: string;
  readonly crumb: string;
};

/** Forms in comments and scripts are none. */
const FORM = /<!--[\s\S]*?-->|<script\b[\s\S]*?<\/script\s*>|(<form\b[\s\S]*?(?:<\/form\s*>|$))/gi;
const CREATED_AUCTION_ID_PATTERNS: readonly RegExp[] = [
  /\/jp\/auction\/([a-z]\d+)/i,
  /[?&]aID=([a-z]\d+)/i,
  /ctsid\s*:\s*['"]([a-z]\d+)['"]/i,
];
const DATE_TIME_WITH_OFFSET =
  /^\d{4}-\d{2}-\d{2}T\d{2}:\d{2}:\d{2}(?:\.\d+)?(?:Z|[+-]\d{2}:\d{2})$/;

const PREVIEW_FORM = '[action*="/sell/jp/show/preview"]';
const SUBMIT_FORM = '[action*="/sell/jp/config/submit"]';

export const readPageTitle = (pageText: string): string => htmlPageOf(pageText).title;

export const isListingConfirmationPage = (pageText: string): boolean =>
  /出品[：:]\s*入力内容の確認/.test(readPageTitle(pageText));

export const isListingCompletedPage = (pageText: string): boolean =>
  /出品[：:]\s*完了/.test(readPageTitle(pageText));

export const isAuctionUpdateCompletedPage = (pageText: string): boolean =>
  /管理[：:]\s*オークションの編集\s*-\s*完了/.test(readPageTitle(pageText));

export function readSellFormTokens(pageText: string): SellFormTokens | null {
  const page = htmlPageOf(pageText);
  const valueAt = (input: string) => page.querySelector(input)?.getAttribute('value');
  const formCrumb = valueAt('input[name=".crumb"]');
  const imageUploadCrumb = valueAt('input#img_crumb');
  const formSignature = valueAt('input[name="md5"]');
  return formCrumb && imageUploadCrumb && formSignature
    ? { formCrumb, imageUploadCrumb, formSignature }
    : null;
}

export function readSubmitFormFields(pageText: string): readonly FormField[] | null {
  return fieldsOfFirstForm(pageText, [SUBMIT_FORM, '#auction', '[name="auction"]', 'form']);
}

export function readAuctionUpdateFormFields(pageText: string): readonly FormField[] | null {
  const fields = fieldsOfFirstForm(pageText, [PREVIEW_FORM, '#auction']);
  const isFilled = (name: string) =>
    fields?.some(({ fieldName, fieldText }) => fieldName === name && fieldText !== '');
  return isFilled('md5') && isFilled('.crumb') ? fields : null;
}

export function readAuctionUpdateConfirmationFields(pageText: string): readonly FormField[] | null {
  if (!/管理[：:]\s*オークションの編集\s*-\s*確認/.test(readPageTitle(pageText))) return null;
  return fieldsOfFirstForm(pageText, [SUBMIT_FORM, `[name="auction"]:not(${PREVIEW_FORM})`]);
}

export function readCreatedAuctionId(pageText: string): string | null {
  for (const pattern of CREATED_AUCTION_ID_PATTERNS) {
    const auctionId = pattern.exec(pageText)?.[1];
    if (auctionId) return auctionId;
  }
  return null;
}

export function auctionItemDetailOf(pageText: string): JsonObject | null {
  return objectAt(initialStateOf(pageText), 'item', 'detail', 'item');
}

export const hasAuctionItemOnPage = (pageText: string): boolean =>
  auctionItemDetailOf(pageText) !== null;

export function readAuctionPageState(pageText: string): AuctionPageState | null {
  const detail = auctionItemDetailOf(pageText);
  if (typeof detail?.status !== 'string') return null;
  return {
    auctionStatus: detail.status,
    highestBidderCount: highestBidderCountOf(detail),
    isToBeRelisted: (nonNegativeIntegerOrNull(objectAt(detail, 'resubmit')?.numResubmit) ?? 0) > 0,
  };
}

export function readAuctionPageEnding(pageText: string): AuctionPageEnding | null {
  const detail = auctionItemDetailOf(pageText);
  if (typeof detail?.status !== 'string') return null;
  return {
    auctionStatus: detail.status,
    bidCount: nonNegativeIntegerOrNull(detail.bids),
    highestBidderCount: highestBidderCountOf(detail),
    endTime: readDateTimeWithOffset(detail.endTime),
  };
}

function highestBidderCountOf(detail: JsonObject): number | null {
  const count = objectAt(detail, 'highestBidders')?.totalHighestBidders;
  return typeof count === 'number' ? count : null;
}

export const readAuctionStartTime = (pageText: string): Date | null =>
  readDateTimeWithOffset(auctionItemDetailOf(pageText)?.startTime);

export function readDateTimeWithOffset(value: unknown): Date | null {
  if (typeof value !== 'string' || !DATE_TIME_WITH_OFFSET.test(value)) return null;
  const instant = new Date(value);
  const [year = 0, month = 0, day = 0] = value.slice(0, 10).split('-').map(Number);
  const isDayOfMonth = day <= new Date(Date.UTC(year, month, 0)).getUTCDate();
  return Number.isNaN(instant.getTime()) || !isDayOfMonth ? null : instant;
}

export const nonNegativeIntegerOrNull = (value: unknown): number | null =>
  typeof value === 'number' && Number.isInteger(value) && value >= 0 ? value : null;

/** Whether the auction is also offered on the sister flea market. */
export function readCrossListingMarkOfAuctionPage(pageText: string): boolean | null {
  const mark = /"isListingExternalFleaMarket":(true|false)/.exec(pageText)?.[1];
  return mark === undefined ? null : mark === 'true';
}

export function readAuctionAccountIdentity(pageText: string): AuctionAccountIdentity | null {
  const userSelf = objectAt(initialStateOf(pageText), 'userSelf');
  const aucUserId = nonEmptyTextOf(objectAt(userSelf, 'common')?.aucUserId);
  const displayName = nonEmptyTextOf(objectAt(userSelf, 'myTop')?.displayName);
  return aucUserId && displayName ? { aucUserId, displayName } : null;
}

export function readSellerTradeNaviTop(pageText: string): JsonObject | null {
  const top = objectAt(initialStateOf(pageText), 'top');
  return top?.type === 'seller' ? top : null;
}

/** Null also when the marketplace takes no more messages for the trade. */
export function readTradeNaviMessageFormFields(pageText: string): TradeNaviMessageForm | null {
  const top = readSellerTradeNaviTop(pageText);
  const message = objectAt(top, 'message');
  const remainingPostCount = message?.remainingPostCount;
  if (message?.canSend !== true) return null;
  if (typeof remainingPostCount !== 'number' || remainingPostCount <= 0) return null;
  const orderId = nonEmptyTextOf(top?.orderId);
  const auctionId = nonEmptyTextOf(top?.auctionId);
  const crumb = nonEmptyTextOf(top?.crumb);
  return orderId && auctionId && crumb ? { orderId, auctionId, crumb } : null;
}

/** Null as soon as a step of the path is no JSON object. */
export function objectAt(value: unknown, ...path: readonly string[]): JsonObject | null {
  if (!isJsonObject(value)) return null;
  const [name, ...innerPath] = path;
  return name === undefined ? value : objectAt(value[name], ...innerPath);
}

const initialStateOf = (pageText: string): JsonObject | null =>
  objectAt(embeddedStateOf(pageText), 'props', 'pageProps', 'initialState');

/**
 * Fields as a browser would post them, of the first kind of form that the page has. Each form is
 * parsed by itself: one that begins inside a table would otherwise have no fields.
 */
function fieldsOfFirstForm(
  pageText: string,
  kinds: readonly string[],
): readonly FormField[] | null {
  const forms = [...pageText.matchAll(FORM)].flatMap(([, form]) =>
    form ? [...htmlPageOf(form).forms] : [],
  );
  const form = kinds.flatMap((kind) => forms.find((one) => one.matches(kind)) ?? [])[0];
  const fields = [...(form?.elements ?? [])].flatMap((control): FormField[] => {
    const fieldName = control.getAttribute('name');
    if (!fieldName || !control.matches('input, select, textarea')) return [];
    if (control.matches('[type="checkbox" i], [type="radio" i]')) {
      const fieldText = control.getAttribute('value') ?? 'on';
      return control.hasAttribute('checked') ? [{ fieldName, fieldText }] : [];
    }
    const { value } = control as HTMLInputElement | HTMLSelectElement | HTMLTextAreaElement; // by its name
    return [{ fieldName, fieldText: value.replace(/\r\n?|\n/g, '\r\n') }];
  });
  return fields.length > 0 ? fields : null;
}
