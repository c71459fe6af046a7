import type { MessageThread } from '#executor/jobs/adapterPorts/messagePorts.ts';
import { TradeMessageThreadAvailability } from '#executor/jobs/shared/platformMessagePolicy.ts';
import {
  type PlatformRequest,
  PlatformRequestBodyKind,
  PlatformRequestMethod,
  type PlatformResponse,
  SendingContext,
} from '#executor/platformSessions/requests/platformRequest.ts';
import { htmlPageOf } from '#executor/platforms/answerValues/htmlPage.ts';
import { tradePageUrlOf } from '#executor/platforms/rakuma/requests/rakumaAddresses.ts';
import { RakumaEndpoint } from '#executor/platforms/rakuma/requests/rakumaResponseTriageTable.ts';
import { marketplaceOrigins } from '#shared/windowBridge/windowMarketplaceOrigins.ts';

type Answer = Pick<PlatformResponse, 'httpStatus' | 'bodyText'>;
type TradeMessage = MessageThread['messages'][number];

export const TRADE_PAGE_READING_TIMEOUT_MILLISECONDS = 20_000;

const ROW = 'div.row.comment-row';

export function tradePageRequestOf(tradeUrlId: string): PlatformRequest {
  return {
    platformCode: 'RAKUMA',
    endpoint: RakumaEndpoint.TRADE_PAGE,
    method: PlatformRequestMethod.GET,
    url: tradePageUrlOf(tradeUrlId),
    headers: { accept: 'text/html,application/xhtml+xml' },
    body: { kind: PlatformRequestBodyKind.NONE },
    sendingContext: SendingContext.SESSION_COOKIES,
    shouldFollowRedirects: true,
    timeoutMilliseconds: TRADE_PAGE_READING_TIMEOUT_MILLISECONDS,
  };
}

/** Null for a page that can't be read whole. */
export function readRakumaTradePage(
  { bodyText, httpStatus }: Answer,
  sellerExternalAccountId: string,
): MessageThread | null {
  const { HIDDEN_BY_PLATFORM, SHOWN, TRADE_PAGE_ABSENT } = TradeMessageThreadAvailability;
  const page = htmlPageOf(bodyText);
  if (httpStatus === 404) {
    const isNotFoundMarked = page.querySelector('div[class^="not-found-message"]') !== null;
    return isNotFoundMarked ? threadOf(TRADE_PAGE_ABSENT) : null;
  }
  const form = isSuccess(httpStatus) ? formStateOf(page) : null;
  if (!form) return null;
  const productPhotoUrl = productPhotoUrlIn(page);
  if (!form.isShown) {
    const { platformNoticeText } = form;
    return threadOf(HIDDEN_BY_PLATFORM, { platformNoticeText, productPhotoUrl });
  }
  const messages = messagesIn(page, sellerExternalAccountId);
  const partnerId = partnerIdIn(page, sellerExternalAccountId);
  return messages && threadOf(SHOWN, { messages, partnerId, productPhotoUrl });
}

export function isTradeMessageFormShown({ bodyText, httpStatus }: Answer): boolean {
  return isSuccess(httpStatus) && formStateOf(htmlPageOf(bodyText))?.isShown === true;
}

function isSuccess(httpStatus: number): boolean {
  return httpStatus >= 200 && httpStatus <= 299;
}

function threadOf(
  availability: TradeMessageThreadAvailability,
  read: Partial<MessageThread> = {},
): MessageThread {
  return {
    availability,
    messages: [],
    platformNoticeText: null,
    productPhotoUrl: null,
    partnerName: null,
    productName: null,
    soldPrice: null,
    ...read,
  };
}

/** Null for a page that shows neither the form nor the notice in its place, or both. */
function formStateOf(
  page: Document,
): { isShown: true } | { isShown: false; platformNoticeText: string } | null {
  const isShown = page.querySelector('form#comment-form') !== null;
  // Messages may hold these words, too, but their paragraphs have a class, and the notice's has none.
  const notice = [...page.querySelectorAll('p')].find(
    ({ attributes, childElementCount, textContent }) =>
      attributes.length + childElementCount === 0 &&
      textContent.includes('取引メッセージを非公開にしました。'),
  );
  if (!notice) return isShown ? { isShown } : null;
  if (isShown || page.querySelector(ROW)) return null;
  return { isShown, platformNoticeText: notice.textContent.trim() };
}

function messagesIn(
  page: Document,
  sellerExternalAccountId: string,
): readonly TradeMessage[] | null {
  const rows = [...page.querySelectorAll(ROW)];
  const messages = rows
    .map((row, position) => messageOf(row, position, sellerExternalAccountId))
    .filter((message) => message !== null);
  return messages.length === rows.length
    ? messages.toSorted((one, other) => one.sentAt.getTime() - other.sentAt.getTime())
    : null;
}

function messageOf(
  row: Element,
  position: number,
  sellerExternalAccountId: string,
): TradeMessage | null {
  const icon = row.querySelector(':scope > .col.s2 > p > img');
  const [name, time, balloon] = ['.s6 > .user-name', '.s6 > .right-align', '.s12'].map((place) =>
    row.querySelector(`:scope > .col.s10 > .col${place}`),
  );
  const side = ['left', 'right'].find(
    (one) => row.classList.contains(`${one}-user`) && balloon?.classList.contains(`balloon-${one}`),
  );
  const sentAt = japanTimeOf(time?.textContent.trim() ?? '');
  const body = balloon ? messageTextOf(balloon) : null;
  if (!icon || !name || !side || !sentAt || body === null) return null;
  const senderId = userIdOf(icon);
  return {
    externalMessageId: `${position}:${sentAt.getTime()}`,
    body,
    sentAt,
    isSentBySeller: senderId === undefined ? side === 'left' : senderId === sellerExternalAccountId,
    senderName: name.textContent.trim() || null,
  };
}

/** Null while the buyer has written nothing, and where two buyers have. */
function partnerIdIn(page: Document, sellerExternalAccountId: string): string | null {
  const icons = [...page.querySelectorAll(`${ROW} > .col.s2 > p > img`)];
  const userIds = new Set(icons.flatMap((icon) => userIdOf(icon) ?? []));
  userIds.delete(sellerExternalAccountId);
  const [partnerId = null] = userIds;
  return userIds.size === 1 ? partnerId : null;
}

/** Users without a picture of their own have an icon without a number. */
function userIdOf(icon: Element): string | undefined {
  return /\/user\/(\d+)\//.exec(icon.getAttribute('src') ?? '')?.[1];
}

function japanTimeOf(text: string): Date | null {
  const parts = /^(\d{4})\/(\d\d)\/(\d\d) (\d\d:\d\d)$/.exec(text);
  if (!parts) return null;
  const [, year, month, day, time] = parts;
  const instant = new Date(`${year}-${month}-${day}T${time}:00+09:00`);
  return Number.isNaN(instant.getTime()) ? null : instant;
}

/** Null when the balloon holds more than paragraphs: the message would lack that part. */
function messageTextOf(balloon: Element): string | null {
  const paragraphs = [...balloon.querySelectorAll(':scope > p.small-text')];
  const contents = [...balloon.childNodes].filter(
    (node) => node.nodeType === node.ELEMENT_NODE || node.textContent?.trim(),
  );
  if (contents.length > paragraphs.length) return null;
  return paragraphs.map(paragraphTextOf).join('\n\n');
}

/** The page writes a line end after some line breaks, which a reader doesn't see. */
function paragraphTextOf(paragraph: Element): string {
  for (const lineBreak of paragraph.querySelectorAll('br')) {
    const next = lineBreak.nextSibling;
    if (next?.nodeValue?.startsWith('\n')) next.nodeValue = next.nodeValue.slice(1);
    lineBreak.replaceWith('\n');
  }
  return paragraph.textContent;
}

function productPhotoUrlIn(page: Document): string | null {
  for (const element of page.querySelectorAll('.item_image')) {
    const image = /url\(([^)]*)\)/.exec(element.getAttribute('style') ?? '');
    if (!image) continue;
    const url = (image[1] ?? '').replace(/["']/g, '').trim();
    return url.startsWith(`${marketplaceOrigins().rakumaImage}/img/`) ? url : null;
  }
  return null;
}
