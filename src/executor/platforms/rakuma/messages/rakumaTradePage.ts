import type { MessageThread } from '#executor/jobs/adapterPorts/messagePorts.ts';
import { TradeMessageThreadAvailability } from '#executor/jobs/shared/platformMessagePolicy.ts';
import {
  type PlatformRequest,
  PlatformRequestBodyKind,
  PlatformRequestMethod,
  type PlatformResponse,
  SendingContext,
} from '#executor/platformSessions/requests/platformRequest.ts';
import { attributeOf, hasClass } from '#executor/platforms/rakuma/pages/rakumaHtmlElements.ts';
import { decodeRakumaHtmlText } from '#executor/platforms/rakuma/pages/rakumaHtmlText.ts';
import { tradePageUrlOf } from '#executor/platforms/rakuma/requests/rakumaAddresses.ts';
import { RakumaEndpoint } from '#executor/platforms/rakuma/requests/rakumaResponseTriageTable.ts';
import { marketplaceOrigins } from '#shared/windowBridge/windowMarketplaceOrigins.ts';

type Answer = Pick<PlatformResponse, 'httpStatus' | 'bodyText'>;
type TradeMessage = MessageThread['messages'][number];

export const TRADE_PAGE_READING_TIMEOUT_MILLISECONDS = 20_000;

const ROW_BEGINNING = /<div\b[^>]*\sclass=["']row comment-row\b/g;
const MESSAGE_ROW = new RegExp(
  [
    opening('div', 'row comment-row (left|right)-user'),
    opening('div', 'col s2'),
    '<p\\b[^>]*>',
    '(<img\\b[^>]*>)',
    '</p>',
    '</div>',
    opening('div', 'col s10'),
    opening('div', 'col s6 padding-off'),
    `${opening('p', 'small-text user-name')}([^<]*)</p>`,
    '</div>',
    opening('div', 'col s6 padding-off'),
    `${opening('p', 'small-text right-align')}([^<]*)</p>`,
    '</div>',
    opening('div', 'col s12 balloon-(left|right)'),
    `((?:${opening('p', 'small-text')}(?:(?!</p>)[\\s\\S])*</p>\\s*)*)</div>`,
  ].join('\\s*'),
  'g',
);

function opening(name: string, className: string): string {
  return `<${name}\\b[^>]*\\sclass=["']${className}["'][^>]*>`;
}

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
  if (httpStatus === 404) {
    const isNotFoundMarked = /<div\b[^>]*\sclass=["']not-found-message/.test(bodyText);
    return isNotFoundMarked ? threadOf(TRADE_PAGE_ABSENT) : null;
  }
  const form = isSuccess(httpStatus) ? formStateOf(bodyText) : null;
  if (!form) return null;
  const productPhotoUrl = productPhotoUrlIn(bodyText);
  if (!form.isShown) {
    const { platformNoticeText } = form;
    return threadOf(HIDDEN_BY_PLATFORM, { platformNoticeText, productPhotoUrl });
  }
  const messages = messagesIn(bodyText, sellerExternalAccountId);
  return messages && threadOf(SHOWN, { messages, productPhotoUrl });
}

export function isTradeMessageFormShown({ bodyText, httpStatus }: Answer): boolean {
  return isSuccess(httpStatus) && formStateOf(bodyText)?.isShown === true;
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

/** Null for a page that shows neither, or both. */
function formStateOf(
  html: string,
): { isShown: true } | { isShown: false; platformNoticeText: string } | null {
  const isShown = /<form\b[^>]*\sid=["']comment-form["']/.test(html);
  const notice = /<p>([^<]*取引メッセージを非公開にしました。[^<]*)<\/p>/.exec(html)?.[1];
  if (notice === undefined) return isShown ? { isShown } : null;
  if (isShown || html.search(ROW_BEGINNING) !== -1) return null;
  return { isShown, platformNoticeText: decodeRakumaHtmlText(notice).trim() };
}

function messagesIn(html: string, sellerExternalAccountId: string): readonly TradeMessage[] | null {
  const rows = [...html.matchAll(MESSAGE_ROW)];
  if (rows.length !== (html.match(ROW_BEGINNING) ?? []).length) return null;
  const messages = rows
    .map((row, position) => messageOf(row, position, sellerExternalAccountId))
    .filter((message) => message !== null);
  return messages.length === rows.length
    ? messages.toSorted((one, other) => one.sentAt.getTime() - other.sentAt.getTime())
    : null;
}

function messageOf(
  [, side, icon = '', name = '', timeText = '', balloonSide, balloon = '']: readonly string[],
  position: number,
  sellerExternalAccountId: string,
): TradeMessage | null {
  const sentAt = japanTimeOf(timeText.trim());
  if (side !== balloonSide || !sentAt) return null;
  const senderId = /\/user\/(\d+)\//.exec(attributeOf(icon, 'src') ?? '')?.[1];
  return {
    externalMessageId: `${position}:${sentAt.getTime()}`,
    body: messageTextOf(balloon),
    sentAt,
    isSentBySeller: senderId === undefined ? side === 'left' : senderId === sellerExternalAccountId,
    senderName: decodeRakumaHtmlText(name).trim() || null,
  };
}

function japanTimeOf(text: string): Date | null {
  const parts = /^(\d{4})\/(\d\d)\/(\d\d) (\d\d:\d\d)$/.exec(text);
  if (!parts) return null;
  const [, year, month, day, time] = parts;
  const instant = new Date(`${year}-${month}-${day}T${time}:00+09:00`);
  return Number.isNaN(instant.getTime()) ? null : instant;
}

function messageTextOf(balloon: string): string {
  return [...balloon.matchAll(/<p\b[^>]*>([\s\S]*?)<\/p>/g)]
    .map(([, html = '']) => html.replace(/<br\s*\/?>(\r?\n)?/gi, '\n').replace(/<[^>]*>/g, ''))
    .map(decodeRakumaHtmlText)
    .join('\n\n');
}

function productPhotoUrlIn(html: string): string | null {
  for (const [tag] of html.matchAll(/<[a-z][^>]*\sclass=[^>]*>/gi)) {
    const image = hasClass(tag, 'item_image') && /url\(([^)]*)\)/.exec(decodeRakumaHtmlText(tag));
    if (!image) continue;
    const url = (image[1] ?? '').replace(/["']/g, '').trim();
    return url.startsWith(`${marketplaceOrigins().rakumaImage}/img/`) ? url : null;
  }
  return null;
}
