import { BellIcon, CircleAlertIcon, MessageCircleIcon, ShoppingBagIcon } from 'lucide-react';
import {
  EventLineActionKind,
  EventMarkTone,
  EventOperationWeight,
} from '#screens/catalogue/lists/eventLinePolicy.ts';
import { PageNavigation } from '#screens/kit/layouts/PageNavigation.tsx';
import { SAMPLE_PHOTOS, UNREADABLE_SAMPLE_PHOTO } from '#screens/kit/samples/samplePhotos.ts';
import {
  declareScreenSamples,
  StandardSampleScene,
  sampleScene,
} from '#screens/kit/samples/screenSamples.ts';
import {
  EventGroup,
  EventGroupHeading,
  EventGroupLoading,
  EventGroupTableSurface,
  EventGroupTone,
} from './EventGroup.tsx';
import {
  EventColumnInset,
  EventGroupCalmLine,
  EventGroupColumn,
  EventGroupFootnote,
} from './EventGroupColumn.tsx';
import { EventLine, type EventLineAction } from './EventLine.tsx';

export const samples = declareScreenSamples('event-lines', 'お知らせの行', [
  sampleScene(StandardSampleScene.EMPTY, '読み込み中・要対応なし', () => (
    <Screen>
      <EventGroup
        groupName="要対応"
        count={0}
        footer={<EventGroupCalmLine text="今、対応が必要なお知らせはありません。" />}
      />
      <EventGroupLoading label="お知らせを読み込んでいます" lineCount={3} />
    </Screen>
  )),
  sampleScene(StandardSampleScene.TYPICAL, '要対応と新着', () => (
    <Screen>
      <EventGroup groupName="要対応" count={2} tone={EventGroupTone.ATTENTION}>
        <EventLine
          markIcon={<CircleAlertIcon />}
          markTone={EventMarkTone.ATTENTION}
          title="2 つのフリマで売れました"
          timeText="12 分前"
          subject={{
            name: 'ウール混 チェスターコート ネイビー M',
            imageUrl: SAMPLE_PHOTOS.coat,
            platform: MERCARI,
          }}
          bodyTexts={['在庫は 1 着です。どちらの取引を続けるか選んでください。']}
          consequenceNoteTexts={['選ばなかった取引は、フリマの画面でキャンセルします。']}
          action={operations('取引を選ぶ', EventOperationWeight.SETTLING, '商品を開く')}
        />
        <EventLine
          markIcon={<BellIcon />}
          markTone={EventMarkTone.ATTENTION}
          title="出品できませんでした"
          timeText="1 時間前"
          subject={{ name: '萬古焼のマグカップ 赤土', imageUrl: SAMPLE_PHOTOS.mug }}
          bodyTexts={['配送の方法が選ばれていません。']}
          action={operations('商品を開く', EventOperationWeight.MOVING)}
        />
      </EventGroup>
      <EventGroup
        groupName="新着"
        count={3}
        footer={
          <EventColumnInset>
            <PageNavigation
              navigationLabel="お知らせの頁"
              positionText="1〜3 / 28 件"
              previous={{ label: '前へ', onStep: null }}
              next={{ label: '次へ', onStep: () => {} }}
            />
          </EventColumnInset>
        }
      >
        <EventLine
          markIcon={<ShoppingBagIcon />}
          markTone={EventMarkTone.SOLD}
          title="売れました"
          timeText="3 時間前"
          subject={{ name: 'フィルムカメラ 動作確認済み', imageUrl: SAMPLE_PHOTOS.camera }}
          subjectStatus={{ label: '発送待ち', tone: 'warning' }}
          facts={<span className="font-bold text-ink tabular-nums">¥12,800</span>}
          action={DESTINATION}
        />
        <EventLine
          markIcon={<MessageCircleIcon />}
          markTone={EventMarkTone.PLAIN}
          title="コメントが届きました"
          timeText="昨日"
          action={DESTINATION}
        />
        <EventLine
          markIcon={<BellIcon />}
          markTone={EventMarkTone.PLAIN}
          title="売上の取り込みが終わりました"
          timeText="2 日前"
          bodyTexts={['12 件の明細を加えました。']}
          action={{ kind: EventLineActionKind.NONE }}
        />
      </EventGroup>
      <EventGroupFootnote>90 日を過ぎたお知らせは、自動で消えます。</EventGroupFootnote>
    </Screen>
  )),
  sampleScene(StandardSampleScene.EDGE, '長い・送信中・押せない・写真なし', () => (
    <Screen>
      <EventGroup
        groupName="要対応"
        count={1234}
        tone={EventGroupTone.ATTENTION}
        footer={<EventGroupFootnote>売れてから 24 時間のうちに答えてください。</EventGroupFootnote>}
      >
        <EventLine
          markIcon={<CircleAlertIcon />}
          markTone={EventMarkTone.ATTENTION}
          title="取引がキャンセルされました。在庫を戻すかどうか、まだ決まっていません"
          timeText="2025年12月3日"
          subject={{ name: LONG_NAME, imageUrl: UNREADABLE_SAMPLE_PHOTO, platform: SHOPS }}
          subjectStatus={{ label: 'キャンセルされた', tone: 'neutral' }}
          bodyTexts={['https://shop.example/items/0123456789abcdef0123456789abcdef0123456789']}
          action={operations('送信中…', EventOperationWeight.SETTLING, 'あとで答える', {
            isSending: true,
          })}
        />
        <EventLine
          markIcon={<CircleAlertIcon />}
          markTone={EventMarkTone.ATTENTION}
          title="取り下げられませんでした"
          timeText="たった今"
          subject={{ name: '写真もフリマもない商品' }}
          action={operations('再度取り下げる', EventOperationWeight.SETTLING, undefined, {
            unavailableReason: 'メイン PC の Selvio が動いていないため、取り下げられません。',
          })}
        />
        <EventLine
          markIcon={<BellIcon />}
          markTone={EventMarkTone.ATTENTION}
          title="ログインが必要です"
          timeText="5 分前"
          bodyTexts={['ログインするまで、このフリマへの出品が止まります。']}
          action={DESTINATION}
        />
      </EventGroup>
      <div>
        <EventGroupHeading groupName="売れた商品" headingLevel={3} />
        <EventGroupTableSurface>
          <table className="w-full text-sm">
            <tbody>
              <tr>
                <td className="py-3 @min-[802px]/screen:px-4">{LONG_NAME}</td>
                <td className="py-3 text-right tabular-nums @min-[802px]/screen:px-4">¥8,800</td>
              </tr>
            </tbody>
          </table>
        </EventGroupTableSurface>
      </div>
    </Screen>
  )),
]);

const MERCARI = { platformCode: 'MERCARI', platformName: 'メルカリ' };
const SHOPS = { platformCode: 'MERCARI_SHOPS', platformName: 'メルカリShops' };
const LONG_NAME =
  'コーデュロイ ワイドパンツ ベージュ 秋冬 ウエストゴム 一度だけ着用しました 送料込み 即日発送';
const DESTINATION: EventLineAction = { kind: EventLineActionKind.DESTINATION, onPress: () => {} };

function operations(
  label: string,
  weight: EventOperationWeight,
  quietLabel?: string,
  state?: { readonly isSending?: boolean; readonly unavailableReason?: string },
): EventLineAction {
  return {
    kind: EventLineActionKind.OPERATIONS,
    primaryOperation: { label, weight, onPress: () => {}, ...state },
    quietOperation: quietLabel ? { label: quietLabel, onPress: () => {} } : null,
  };
}

/** The screens place the column without room at their sides. */
function Screen({ children }: { readonly children: React.ReactNode }) {
  return (
    <div className="-m-4">
      <EventGroupColumn>{children}</EventGroupColumn>
    </div>
  );
}
