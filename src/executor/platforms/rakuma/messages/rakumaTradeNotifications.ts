import type {
  InboxView,
  PlatformNotice,
  TradeMessageArrival,
} from '#executor/jobs/adapterPorts/messagePorts.ts';
import { MessageThreadTargetKind } from '#executor/jobs/shared/platformMessagePolicy.ts';
import {
  type PlatformRequest,
  PlatformRequestBodyKind,
  PlatformRequestMethod,
  SendingContext,
} from '#executor/platformSessions/requests/platformRequest.ts';
import { htmlPageOf } from '#executor/platforms/answerValues/htmlPage.ts';
import { isHtmlDocument } from '#executor/platforms/rakuma/pages/rakumaHtmlText.ts';
import { tradePageUrlOf } from '#executor/platforms/rakuma/requests/rakumaAddresses.ts';
import { RakumaEndpoint } from '#executor/platforms/rakuma/requests/rakumaResponseTriageTable.ts';
import { marketplaceOrigins } from '#shared/windowBridge/windowMarketplaceOrigins.ts';

export const FIRST_TRADE_NOTIFICATION_POSITION = '0';

/** Follow directly on the item's name. */
export const RAKUMA_TRADE_ENDED_TEXT_ENDINGS = [
  'の取引が完了しました。',
  'のキャンセル申請が承諾されました。取引のキャンセルをお待ちください。',
  'の代金が期限内に支払われなかったため、キャンセルとなりました。',
  'の自動キャンセル期限が超過しました。取引キャンセルの完了をお待ちください。',
] as const;

type Notification = {
  readonly clickValue: string;
  readonly text: string;
  readonly arrivedAt: Date;
  readonly trade: { readonly externalItemId: string; readonly urlId: string } | null;
};

export function tradeNotificationRequestOf(position: string): PlatformRequest {
  return {
    platformCode: 'RAKUMA',
    endpoint: RakumaEndpoint.TRADE_NOTIFICATIONS,
    method: PlatformRequestMethod.GET,
    url: `${marketplaceOrigins().rakumaWeb}/notification/trade?pos=${position}`,
    headers: { 'x-requested-with': 'XMLHttpRequest', accept: 'text/javascript, */*' },
    body: { kind: PlatformRequestBodyKind.NONE },
    sendingContext: SendingContext.SESSION_COOKIES,
    shouldFollowRedirects: false,
    timeoutMilliseconds: 20_000,
  };
}

/** Null for a page that can't be read whole. */
export function readRakumaTradeNotificationPage(
  bodyText: string,
  position: string,
): InboxView | null {
  if (!bodyText.includes('trade_container') || isHtmlDocument(bodyText)) return null;
  const fragments = appendedHtmlOf(bodyText).filter((html) =>
    /^\s*<div\b[^>]*\sclass=["']media\b/.test(html),
  );
  const notifications = fragments.map(notificationOf).filter((read) => read !== null);
  if (notifications.length < fragments.length) return null;
  // Notifications in a new form are not an empty inbox.
  if (fragments.length === 0 && bodyText.includes('click_value')) return null;
  const shown = notifications
    .filter(({ text }) => text !== '')
    .toSorted((one, other) => other.arrivedAt.getTime() - one.arrivedAt.getTime());
  const nextPosition = /notification\\?\/trade\?pos=(\d*)/.exec(bodyText)?.[1];
  const isOlderPageNamed = fragments.length > 0 && nextPosition && nextPosition !== position;
  return {
    tradeMessageArrivals: shown.flatMap(arrivalOf),
    platformNotices: shown.filter(({ trade }) => !trade).map(noticeOf),
    nextPagePosition: isOlderPageNamed ? nextPosition : null,
  };
}

function appendedHtmlOf(bodyText: string): readonly string[] {
  const calls = bodyText.matchAll(/\.append\(\s*"((?:[^"\\]|\\[\s\S])*)"\s*\)/g);
  return [...calls].map(([, escaped = '']) =>
    escaped.replace(/\\([\s\S])/g, (_escape, character: string) =>
      character === 'n' ? '\n' : character,
    ),
  );
}

function notificationOf(html: string): Notification | null {
  const clickValue = /&quot;click_value&quot;:(\d+)/.exec(html)?.[1];
  const notification = htmlPageOf(html);
  const text = notification.querySelector('h4')?.textContent.trim();
  const arrivedAt = timeOf(notification.querySelector('[datetime]')?.getAttribute('datetime'));
  if (!clickValue || text === undefined || !arrivedAt) return null;
  const link = notification.querySelector('[href^="/transaction?item_id="]')?.getAttribute('href');
  const urlId = /=([0-9a-f]{16,})/.exec(link ?? '')?.[1];
  if (!urlId) return { clickValue, text, arrivedAt, trade: null };
  const externalItemId = /&quot;item_id&quot;:(\d+)/.exec(html)?.[1];
  // A notification without a text is shown nowhere, so it needs no item.
  if (!externalItemId && text !== '') return null;
  return { clickValue, text, arrivedAt, trade: { externalItemId: externalItemId ?? '', urlId } };
}

function timeOf(text: string | null = null): Date | null {
  if (text === null || !/^\d{4}-\d\d-\d\dT\d\d:\d\d:\d\d(\.\d+)?(Z|[+-]\d\d:\d\d)$/.test(text))
    return null;
  const time = new Date(text);
  return Number.isNaN(time.getTime()) ? null : time;
}

function arrivalOf({
  arrivedAt,
  clickValue,
  text,
  trade,
}: Notification): readonly TradeMessageArrival[] {
  if (!trade) return [];
  const { externalItemId } = trade;
  return [
    {
      externalArrivalId: clickValue,
      threadTarget: {
        targetKind: MessageThreadTargetKind.TRADE,
        trade: { ...trade, externalVariantId: externalItemId, externalSaleId: null },
      },
      isTradeEnded: RAKUMA_TRADE_ENDED_TEXT_ENDINGS.some((ending) => text.endsWith(`」${ending}`)),
      itemName: /「([\s\S]+)」/.exec(text)?.[1] ?? null,
      arrivalText: text,
      arrivedAt,
      pageUrl: tradePageUrlOf(trade.urlId),
      productPhotoUrl: null,
      partnerName: null,
      soldPrice: null,
    },
  ];
}

function noticeOf({ arrivedAt, clickValue, text }: Notification): PlatformNotice {
  return {
    externalNoticeId: clickValue,
    title: text,
    bodyText: null,
    arrivedAt,
    isActionAskedOnPlatform: false,
    pageUrl: null,
  };
}
