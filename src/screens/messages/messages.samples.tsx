import { MessageThreadTargetKind } from '#executor/jobs/shared/platformMessagePolicy.ts';
import type { RelayedInbox } from '#executor/requests/platformMessagesRequest.ts';
import { RecordReading } from '#screens/catalogue/saving/recordReading.ts';
import { SoldSaleTradeState } from '#screens/catalogue/trades/soldSaleVocabulary.ts';
import { SAMPLE_PHOTOS } from '#screens/kit/samples/samplePhotos.ts';
import {
  declareScreenSamples,
  StandardSampleScene,
  sampleScene,
} from '#screens/kit/samples/screenSamples.ts';
import { DeclaredPlatformNamesProvider } from '#screens/navigation/declaredPlatformNames.tsx';
import { openedThreadOfTradeFromSale } from './nameTags/tradeOpenedFromSale.ts';
import { nameTagSourceOfThread } from './nameTags/useNameTagsOfScreen.ts';
import { PlatformMessagesScreenPage } from './PlatformMessagesScreenPage.tsx';
import type { PlatformMessagesScreenPorts } from './platformMessagesScreenPorts.ts';
import { TradeReplySteps } from './reply/tradeReplySteps.ts';
import {
  SAMPLE_NOW,
  sampleArrival,
  sampleInbox,
  sampleMessagesPorts,
  sampleNotice,
} from './sampleMessages.ts';
import { OpenedTradeThread } from './thread/OpenedTradeThread.tsx';

const PLATFORMS = [
  { platformCode: 'MERCARI', platformName: 'メルカリ' },
  { platformCode: 'RAKUMA', platformName: 'ラクマ' },
  { platformCode: 'YAHOO_AUCTION', platformName: 'Yahoo!オークション' },
];

const TYPICAL_INBOXES: readonly RelayedInbox[] = [
  sampleInbox(1, 'MERCARI', {
    tradeMessageArrivals: [
      sampleArrival('m1', { productPhotoUrl: SAMPLE_PHOTOS.camera, partnerName: '佐藤' }),
      sampleArrival('m2', {
        itemName: 'デニムジャケット M',
        arrivalText: '評価をお願いします',
        arrivedAt: '2026-03-06T22:00:00.000Z',
        productPhotoUrl: SAMPLE_PHOTOS.coat,
        soldPrice: 4980,
      }),
    ],
    platformNotices: [sampleNotice('n1'), sampleNotice('n2', { isActionAskedOnPlatform: true })],
    nextPagePosition: '2',
  }),
  sampleInbox(2, 'RAKUMA', {
    tradeMessageArrivals: [
      sampleArrival('r1', {
        itemName: 'マグカップ 2 個セット',
        arrivalText: 'ありがとうございます。届くのを楽しみにしています。',
        arrivedAt: '2026-03-05T01:00:00.000Z',
        productPhotoUrl: SAMPLE_PHOTOS.mug,
        soldPrice: 1980,
      }),
    ],
  }),
];

const EDGE_INBOXES: readonly RelayedInbox[] = [
  sampleInbox(1, 'MERCARI', {
    tradeMessageArrivals: [
      sampleArrival('m1', {
        itemName: 'とても長い名前の商品'.repeat(9),
        arrivalText: 'とても長いメッセージ。'.repeat(20),
        partnerName: 'ゆきのアンティークと古い道具の店',
        soldPrice: 9_999_999,
      }),
      sampleArrival('i1', {
        threadTarget: {
          targetKind: MessageThreadTargetKind.SHOP_INQUIRY,
          externalInquiryId: 'i1',
          externalProductId: null,
          externalOrderId: null,
        },
        itemName: null,
        soldPrice: null,
        arrivedAt: '2025-12-30T01:00:00.000Z',
      }),
    ],
  }),
  sampleInbox(2, 'RAKUMA', null),
  sampleInbox(3, 'YAHOO_AUCTION', null),
];

const OPENED_THREAD = openedThreadOfTradeFromSale(
  {
    platformAccountId: 1,
    platformCode: 'MERCARI',
    itemName: 'フィルムカメラ 動作確認済み',
    trade: { externalItemId: 'm1', urlId: 'm1', externalVariantId: 'm1', externalSaleId: null },
    canReply: true,
    productId: 5,
    soldTrade: {
      soldPrice: 12_800,
      soldAt: SAMPLE_NOW.toISOString(),
      tradeState: SoldSaleTradeState.IN_PROGRESS,
      saleId: 7,
    },
  },
  PLATFORMS,
);

const REPLY_WITH_OPEN_END = new TradeReplySteps({
  readOpenSendings: () => [
    {
      lineIdentity: OPENED_THREAD.lineIdentity,
      messageBody: '明日の午前中に発送します。',
      sendingId: 's1',
      firstRequestedAt: SAMPLE_NOW.toISOString(),
    },
  ],
  keepOpenSendings: () => true,
  readDrafts: () => ({}),
  keepDraftOf: () => {},
  keepPartnerOf: () => true,
});

/** A screen brings its own room at the sides, and fills the height. */
function Screen({ ports }: { readonly ports: PlatformMessagesScreenPorts }) {
  return (
    <DeclaredPlatformNamesProvider declaredPlatforms={PLATFORMS}>
      <div className="@container/screen -mx-4 flex h-160 flex-col">
        <PlatformMessagesScreenPage ports={ports} />
      </div>
    </DeclaredPlatformNamesProvider>
  );
}

export const samples = declareScreenSamples('platform-messages', 'メッセージ', [
  sampleScene(StandardSampleScene.EMPTY, 'メッセージなし', () => (
    <Screen ports={sampleMessagesPorts([sampleInbox(1, 'MERCARI', {})])} />
  )),
  sampleScene(StandardSampleScene.TYPICAL, '取引メッセージとお知らせ', () => (
    <Screen ports={sampleMessagesPorts(TYPICAL_INBOXES)} />
  )),
  sampleScene(StandardSampleScene.EDGE, '長い内容と、読めない受信箱', () => (
    <Screen ports={sampleMessagesPorts(EDGE_INBOXES)} />
  )),
  sampleScene('opened', '開いた取引と、届いたか分からない返事', () => <OpenedThread />),
  sampleScene('not-reached', 'この PC では読めない', () => (
    <Screen
      ports={sampleMessagesPorts([], {
        inboxReading: new RecordReading(async () => ({
          isRead: false,
          notice: {
            text: 'メッセージは、メイン PC の Selvio で読めます（この PC はメイン PC として動いていません）。',
            errorNumber: 'E-ASSEMBLY-102',
          },
        })),
      })}
    />
  )),
]);

function OpenedThread() {
  const ports = sampleMessagesPorts([], { replySteps: REPLY_WITH_OPEN_END });
  return (
    <div className="@container/list-with-opened h-160 overflow-y-auto">
      <OpenedTradeThread
        ports={ports}
        listedOne={OPENED_THREAD}
        nameTagSource={nameTagSourceOfThread(OPENED_THREAD)}
        timing={{
          isHeld: false,
          occasion: 1,
          opening: null,
          onThreadFactsRead: () => {},
          onMessagesRead: () => {},
        }}
        onBack={() => {}}
      />
    </div>
  );
}
