import { expect, test, vi } from 'vitest';
import type { PlatformSession } from '#executor/platformSessions/sessions/platformSession.ts';
import { marketplaceOrigins } from '#shared/windowBridge/windowMarketplaceOrigins.ts';
import { RakumaPlatformMessagesReading } from './rakumaPlatformMessagesReading.ts';
import { RakumaTradeMessage } from './rakumaTradeMessage.ts';
import { readRakumaTradeNotificationPage } from './rakumaTradeNotifications.ts';

const HASH = 'abcdef0123456789';
const TRADE = { externalItemId: '7', urlId: HASH, externalVariantId: '7', externalSaleId: null };

const notification = (clickValue: number, text: string, time: string, link = '') =>
  `$("#trade_container").append("<div class=\\"media\\" data-e=\\"{&quot;click_value&quot;:${clickValue},&quot;item_id&quot;:7}\\">${link}<h4>${text}<\\/h4><time datetime=\\"${time}\\">");`;
const LINK = `<a href=\\"/transaction?item_id=${HASH}\\">`;

test('reads trade messages and notices, newest first', () => {
  const older = notification(
    4,
    '「靴「赤」」の取引が完了しました。',
    '2026-01-01T10:00:00+09:00',
    LINK,
  );
  const newer = notification(5, 'お知らせ &amp;lt;', '2026-01-02T10:00:00Z');
  const newest = notification(6, '「鞄」に返信がありました', '2026-01-03T10:00:00Z', LINK);
  const body = `${older}${newer}${newest}more("notification\\/trade?pos=4")`;
  const view = readRakumaTradeNotificationPage(body, '0');
  expect(view).toMatchObject({
    tradeMessageArrivals: [
      {
        externalArrivalId: '6',
        isTradeEnded: false,
        itemName: '鞄',
        threadTarget: { trade: TRADE },
      },
      { externalArrivalId: '4', isTradeEnded: true, itemName: '靴「赤」' },
    ],
    platformNotices: [{ externalNoticeId: '5', title: 'お知らせ &lt;' }],
    nextPagePosition: '4',
  });
  expect(readRakumaTradeNotificationPage(body, '4')?.nextPagePosition).toBeNull();
  expect(readRakumaTradeNotificationPage(body.replace('2026-01-02T', ''), '0')).toBeNull();
  expect(readRakumaTradeNotificationPage('', '0')).toBeNull();
});

const row = (side: string, text: string, time: string, icon = '/images/none.png', balloon = side) =>
  `<div class="row comment-row ${side}-user"><div class="col s2"><p><img src="${icon}"></p></div>
  <div class="col s10"><div class="col s6 padding-off"><p class="small-text user-name">花子</p></div>
  <div class="col s6 padding-off"><p class="small-text right-align"> ${time} </p></div>
  <div class="col s12 balloon-${balloon}">${text}</div></div></div>`;
const FORM = '<form id="comment-form"></form>';
const HIDDEN = '<p> 取引メッセージを非公開にしました。</p>';
const PHOTO = `${marketplaceOrigins().rakumaImage}/img/7/1.jpg`;

function sessionAnswering(bodyText: string, httpStatus = 200) {
  const sendRequest = vi.fn<PlatformSession['sendRequest']>(async ({ url }) => ({
    isReceived: true,
    response: { httpStatus, headers: {}, bodyText, finalUrl: url },
  }));
  return { sendRequest };
}

function readThread(html: string, httpStatus?: number) {
  const session = sessionAnswering(html, httpStatus);
  const { tradeMessageThreadReading } = new RakumaPlatformMessagesReading(session);
  return tradeMessageThreadReading.readTradeMessageThread(TRADE, '12');
}

test('reads who wrote what in a trade', async () => {
  const html = `${FORM}<i class="item_image" style="background-image: url('${PHOTO}')"></i>
    ${row('left', '<p class="small-text">後</p>', '2026/01/02 09:00')}
    ${row('right', '<p class="small-text">一<br>\n二</p><p class="small-text">&lt;三</p>', '2026/01/01 09:00', '/user/12/a.png')}
    ${row('left', '', '2026/01/01 09:00', '/user/99/a.png')}`;
  const time = new Date('2026-01-01T00:00:00Z');
  expect(await readThread(html)).toMatchObject({
    succeededValue: {
      availability: 'SHOWN',
      productPhotoUrl: PHOTO,
      partnerId: '99',
      messages: [
        {
          externalMessageId: `1:${time.getTime()}`,
          body: '一\n二\n\n<三',
          sentAt: time,
          isSentBySeller: true,
          senderName: '花子',
        },
        { body: '', isSentBySeller: false },
        { body: '後', isSentBySeller: true },
      ],
    },
  });
});

test.each<[string, string, number, string]>([
  ['hidden messages', HIDDEN, 200, 'HIDDEN_BY_PLATFORM'],
  ['a cancelled trade', '<div class="not-found-message">', 404, 'TRADE_PAGE_ABSENT'],
  ['another missing page', 'Not Found', 404, 'E-PLATFORM-001'],
  ['a notice beside the form', `${HIDDEN}${FORM}`, 200, 'E-ADAPTER-001'],
  ['no form', '<html></html>', 200, 'E-ADAPTER-001'],
  [
    'a row of two sides',
    `${FORM}${row('left', '', '2026/01/01 09:00', '', 'right')}`,
    200,
    'E-ADAPTER-001',
  ],
  [
    'a row of another shape',
    `${FORM}<div class="row comment-row left-user">`,
    200,
    'E-ADAPTER-001',
  ],
])('a trade page with %s', async (_, html, httpStatus, told) => {
  const read = await readThread(html, httpStatus);
  expect(read.isSucceeded ? read.succeededValue.availability : read.triage.errorNumber).toBe(told);
});

test('sends nothing for an address or a position that Rakuma never gave', async () => {
  const session = sessionAnswering('');
  const { inboxViewing, tradeMessageThreadReading } = new RakumaPlatformMessagesReading(session);
  const posting = { postTradeComment: vi.fn(), postingTimeoutMilliseconds: 1 };
  const tradeMessage = new RakumaTradeMessage(session, posting);
  const badTrade = { ...TRADE, urlId: '7' };
  await expect(inboxViewing.readInboxView('12a')).rejects.toThrow('E-ADAPTER-340');
  await expect(tradeMessageThreadReading.readTradeMessageThread(badTrade, '1')).rejects.toThrow(
    'E-ADAPTER-341',
  );
  await expect(tradeMessage.openTradeMessageForm(badTrade)).rejects.toThrow('E-ADAPTER-350');
  expect(session.sendRequest).not.toHaveBeenCalled();
});

test('opens the form that is there, and posts what fits into it once', async () => {
  const postTradeComment = vi.fn(async () => ({
    isSucceeded: true as const,
    succeededValue: { externalMessageId: null },
  }));
  const posting = { postTradeComment, postingTimeoutMilliseconds: 1 };
  const opening = (html: string, httpStatus?: number) =>
    new RakumaTradeMessage(sessionAnswering(html, httpStatus), posting).openTradeMessageForm(TRADE);
  expect(await opening(HIDDEN)).toMatchObject({ triage: { errorNumber: 'E-PLATFORM-343' } });
  expect(await opening('<div class="not-found-message">', 404)).toMatchObject({
    triage: { errorNumber: 'E-PLATFORM-344' },
  });
  const form = { trade: TRADE, formFieldTexts: {} };
  expect(await opening(FORM)).toEqual({ isSucceeded: true, succeededValue: form });

  const tradeMessage = new RakumaTradeMessage(sessionAnswering(''), posting);
  expect(await tradeMessage.sendTradeMessage(form, ' \n')).toMatchObject({
    triage: { errorNumber: 'E-ADAPTER-352' },
  });
  expect(await tradeMessage.sendTradeMessage(form, `${'あ'.repeat(249)}😀`)).toMatchObject({
    triage: { errorNumber: 'E-ADAPTER-353' },
  });
  const isStillToSend = async () => true;
  await tradeMessage.sendTradeMessage(form, 'あ'.repeat(250), isStillToSend);
  expect(postTradeComment.mock.calls).toEqual([[HASH, 'あ'.repeat(250), isStillToSend]]);
});
