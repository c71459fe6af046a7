import { AnswerSheetOfOpening } from '#screens/attentions/AnswerSheetOfOpening.tsx';
import { NotificationAnswerWindowKind } from '#screens/attentions/notificationAnswerOpening.ts';
import { AttentionSubjectKind } from '#screens/catalogue/attentions/attentionKinds.ts';
import {
  FailureRetryOperationKind,
  NotificationKind,
  type ScreenNotification,
  SoldNoticePlatformState,
} from '#screens/catalogue/notifications/notificationKinds.ts';
import { SAMPLE_PHOTOS } from '#screens/kit/samples/samplePhotos.ts';
import {
  declareScreenSamples,
  StandardSampleScene,
  sampleScene,
} from '#screens/kit/samples/screenSamples.ts';
import { DeclaredPlatformNamesProvider } from '#screens/navigation/declaredPlatformNames.tsx';
import { SAMPLE_PLATFORMS } from '#screens/product/platforms/samplePlatformProduct.ts';
import { NotificationScreenPage } from './NotificationScreenPage.tsx';
import { RetryableFailuresWindow } from './RetryableFailuresWindow.tsx';
import {
  doneOf,
  NOT_REACHED,
  notificationsAnswerOf,
  sampleNotificationOf,
  sampleNotificationPorts,
} from './sampleNotifications.ts';

const { LISTING_TASK, SALE_CANCELLATION } = AttentionSubjectKind;
const RAKUMA = { platformCode: 'RAKUMA', platformName: 'ラクマ' };
const CAMERA = {
  productId: 8,
  productName: 'フィルムカメラ 動作確認済み',
  coverImageUrl: SAMPLE_PHOTOS.camera,
};
const TO_ACT = { isInformational: false };

const soldOf = (id: number, state: SoldNoticePlatformState): ScreenNotification =>
  sampleNotificationOf(id, {
    notificationKind: NotificationKind.SOLD,
    title: 'メルカリで売れました',
    product: CAMERA,
    saleId: id,
    soldNotice: {
      soldPrice: 12_800,
      currency: 'JPY',
      stockBeforeSale: 2,
      stockAfterSale: 1,
      platformStates: SAMPLE_PLATFORMS.slice(0, 3).map((platform, index) => ({
        ...platform,
        state: index === 0 ? SoldNoticePlatformState.SOLD : state,
      })),
    },
  });

const TYPICAL = [
  sampleNotificationOf(4, {
    ...TO_ACT,
    notificationKind: NotificationKind.DOUBLE_SALE,
    title: '同じ商品が複数のフリマで売れました',
    bodyTexts: ['1 個が在庫不足です。どの取引をキャンセルしたかを選んでください。'],
    product: { productId: 7, productName: 'デニムジャケット', coverImageUrl: SAMPLE_PHOTOS.coat },
  }),
  sampleNotificationOf(45, {
    ...TO_ACT,
    notificationKind: NotificationKind.LISTING_WARNING,
    title: '出品の前に、フリマが警告を返しました',
    product: CAMERA,
    answerSubject: { subjectKind: LISTING_TASK, subjectId: 1 },
  }),
  sampleNotificationOf(200, {
    ...TO_ACT,
    notificationKind: NotificationKind.LISTING_FAILED,
    title: '3 件の出品が失敗しました',
    product: null,
    platform: RAKUMA,
  }),
  soldOf(1, SoldNoticePlatformState.WITHDRAWN_BY_SALE),
  sampleNotificationOf(9, { notificationKind: NotificationKind.RELIST_SKIPPED, saleId: 1 }),
  sampleNotificationOf(3000),
  sampleNotificationOf(3100, {
    notificationKind: NotificationKind.BULK_FINISHED,
    title: '価格の変更が終わりました',
    bodyTexts: ['120 件中 118 件できました。'],
    product: null,
    platform: null,
  }),
];

const LONG_NAME = 'とても長い名前の商品'.repeat(8);
const EDGE = [
  sampleNotificationOf(1, {
    ...TO_ACT,
    notificationKind: NotificationKind.SALE_CANCELLED,
    title: `「${LONG_NAME}」の取引がキャンセルされました`,
    bodyTexts: [`${LONG_NAME}。`, 'x'.repeat(130)],
    product: { productId: 1, productName: LONG_NAME, coverImageUrl: null },
    answerSubject: { subjectKind: SALE_CANCELLATION, subjectId: 1 },
  }),
  sampleNotificationOf(2, {
    ...TO_ACT,
    notificationKind: null,
    title: 'この版の知らない知らせ',
    product: { productId: 1, productName: LONG_NAME, coverImageUrl: null },
  }),
  soldOf(3, SoldNoticePlatformState.WITHDRAWAL_FAILING),
];

const scene = (name: string, title: string, draw: () => React.ReactNode) =>
  sampleScene(name, title, () => (
    <DeclaredPlatformNamesProvider declaredPlatforms={SAMPLE_PLATFORMS}>
      {draw()}
    </DeclaredPlatformNamesProvider>
  ));

export const samples = declareScreenSamples('notifications-screen', '通知', [
  scene(StandardSampleScene.EMPTY, '通知が無い', () => (
    <NotificationScreenPage ports={sampleNotificationPorts([])} />
  )),
  scene(StandardSampleScene.TYPICAL, '要対応と新着', () => (
    <NotificationScreenPage ports={sampleNotificationPorts(TYPICAL)} />
  )),
  scene(StandardSampleScene.EDGE, '長い名前・取り下げの失敗・次のページ', () => (
    <NotificationScreenPage
      ports={sampleNotificationPorts([], {
        server: {
          readNotifications: async () => notificationsAnswerOf(EDGE, 120),
          markNotificationsRead: async () => NOT_REACHED,
        },
      })}
    />
  )),
  scene('not-reached', 'サーバに届かない', () => (
    <NotificationScreenPage
      ports={sampleNotificationPorts([], {
        server: { readNotifications: async () => NOT_REACHED },
      })}
    />
  )),
  scene('double-sale', '二重売れの対応', () => {
    const ports = sampleNotificationPorts([]);
    return (
      <AnswerSheetOfOpening
        opening={{ kind: NotificationAnswerWindowKind.DOUBLE_SALE_ANSWER, notificationId: 1 }}
        ports={{ ...ports, doubleSaleAcknowledgementPort: ports.serverPort }}
        productCoverImageUrl={SAMPLE_PHOTOS.coat}
        onClosed={() => {}}
      />
    );
  }),
  scene('failures', '失敗を 1 件ずつ', () => (
    <RetryableFailuresWindow
      entrance={{
        label: '',
        platformAccountId: 1,
        operationKind: FailureRetryOperationKind.LISTING_TASK,
        platformName: 'ラクマ',
      }}
      ports={sampleNotificationPorts([], {
        server: {
          readRetryableFailures: async () =>
            doneOf({
              retryableFailureCount: 2,
              retryableFailures: ['デニムジャケット', LONG_NAME].map((productName, index) => ({
                retryTargetId: index,
                errorNumber: index === 0 ? 'E-PLATFORM-001' : null,
                failedAt: new Date('2026-03-10T02:00:00Z'),
                productName,
              })),
            }),
        },
      })}
      onRetried={() => {}}
      onClose={() => {}}
    />
  )),
]);
