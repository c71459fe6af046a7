import { NoticeFollowUpKind } from '#screens/catalogue/notices/noticeFollowUpPolicy.ts';
import {
  declareScreenSamples,
  StandardSampleScene,
  sampleScene,
} from '#screens/kit/samples/screenSamples.ts';
import { ScreenNoticeLine } from './ScreenNoticeLine.tsx';

export const samples = declareScreenSamples('notices', '知らせの行', [
  sampleScene(StandardSampleScene.EMPTY, '短い知らせ', () => (
    <ScreenNoticeLine notice={{ text: '価格を入れてください。', errorNumber: 'E-PRICE-101' }} />
  )),
  sampleScene(StandardSampleScene.TYPICAL, '失敗と次の一手', () => (
    <div className="flex flex-col gap-6">
      <ScreenNoticeLine
        textSize="reading"
        notice={{
          text: '出品できませんでした。\n「設定」でフリマにログインしてから、再度お試しください。\n解決しない場合は、エラー番号（E-SCREEN-101）を添えてお問い合わせください。',
          errorNumber: 'E-SCREEN-101',
          screenLink: { label: '「設定」', screenPath: '/screens/settings' },
        }}
        followUps={[
          { kind: NoticeFollowUpKind.OPERATION, label: '再度試す', onPress: () => {} },
          {
            kind: NoticeFollowUpKind.SCREEN_LINK,
            label: '設定を開く',
            screenPath: '/screens/settings',
          },
        ]}
      />
      <ScreenNoticeLine
        tone="warning"
        notice={{
          text: '取引中の 2 件は変わりません。',
          errorNumber: 'E-PRODUCT-115',
        }}
      />
    </div>
  )),
  sampleScene(StandardSampleScene.EDGE, 'フリマの答えと長い文', () => (
    <div className="flex max-w-72 flex-col gap-6">
      <ScreenNoticeLine
        isPlatformResponse
        notice={{
          text: 'フリマの答え: 「商品の説明」に、外部サイトへ誘導する文字が含まれています。https://example.com/a-very-long-address-without-any-break/item/0123456789',
          errorNumber: 'E-PLATFORM-001',
        }}
      />
      <ScreenNoticeLine
        notice={{ text: '保存できませんでした。', errorNumber: 'E-SCREEN-102' }}
        followUps={[
          {
            kind: NoticeFollowUpKind.OPERATION,
            label: '保存しています',
            onPress: () => {},
            isInProgress: true,
          },
        ]}
      />
    </div>
  )),
]);
