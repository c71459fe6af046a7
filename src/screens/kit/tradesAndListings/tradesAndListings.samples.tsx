import { type ReactNode, useState } from 'react';
import { StatusColor } from '#screens/catalogue/lists/statusColor.ts';
import { ProductPhotoShape, type TradeNameTag } from '#screens/catalogue/trades/tradeNameTag.ts';
import { Checkbox } from '#screens/kit/basics/Checkbox.tsx';
import { cn } from '#screens/kit/basics/cn.ts';
import { surfaceClass } from '#screens/kit/basics/controlClasses.ts';
import { YenAmount } from '#screens/kit/fields/YenAmount.tsx';
import { InfoHint } from '#screens/kit/overlays/InfoHint.tsx';
import { SAMPLE_PHOTOS } from '#screens/kit/samples/samplePhotos.ts';
import {
  declareScreenSamples,
  StandardSampleScene,
  sampleScene,
} from '#screens/kit/samples/screenSamples.ts';
import { FigureBand, type FigureItem, FigureOperator } from './FigureBand.tsx';
import { SnapshotListingLine, SnapshotRemarkTone } from './SnapshotListingLine.tsx';
import { TradeNameTagHead } from './TradeNameTagHead.tsx';
import { TradeNameTagLine, TradeNameTagLinesLoading } from './TradeNameTagLine.tsx';

const RAKUMA = { platformCode: 'RAKUMA', platformName: 'ラクマ' };
const SHOPS = { platformCode: 'MERCARI_SHOPS', platformName: 'メルカリShops' };
const LONG_NAME =
  'コーデュロイ ワイドパンツ ベージュ 秋冬 ウエストゴム 一度だけ着用しました 送料込み 即日発送';

const TRADE: TradeNameTag = {
  itemName: 'ウール混 チェスターコート ネイビー M',
  platform: RAKUMA,
  partnerName: 'みかん',
  photo: { shape: ProductPhotoShape.PHOTO, photoUrl: SAMPLE_PHOTOS.coat },
  kindText: null,
  soldPrice: { amountText: '¥8,800', isVoided: false },
  soldDateText: '3月7日に売れた',
  tradeBadge: { label: '取引中', color: StatusColor.GRAY },
  isTradeBadgeShownInLine: false,
  productId: 12,
  isSaleLinkShown: true,
  outsideNote: null,
};

const INQUIRY: TradeNameTag = {
  ...TRADE,
  itemName: '営業日についての質問',
  platform: SHOPS,
  photo: { shape: ProductPhotoShape.INQUIRY },
  kindText: '問い合わせ',
  soldPrice: null,
  soldDateText: null,
  tradeBadge: null,
  productId: null,
  isSaleLinkShown: false,
};

const CANCELLED: TradeNameTag = {
  ...TRADE,
  itemName: LONG_NAME,
  platform: {
    platformCode: 'NEW_MARKET',
    platformName: 'ハンドメイド作品と古道具の小さなマーケット',
  },
  partnerName: 'とても長い名前の購入者さん・いつもありがとうございます・即購入歓迎',
  photo: { shape: ProductPhotoShape.NO_PHOTO },
  soldPrice: { amountText: '¥1,234,567', isVoided: true },
  soldDateText: '2024年12月31日に売れた',
  tradeBadge: { label: 'キャンセルされた', color: StatusColor.GRAY },
  isTradeBadgeShownInLine: true,
  productId: null,
  outsideNote: {
    shownText: 'Selvio に登録していない商品です。',
    hintText: '写真は取得できませんでした。',
  },
};

const TOTALS: readonly FigureItem[] = [
  {
    heading: '売上',
    operator: FigureOperator.NONE,
    figures: [{ label: null, text: '¥328,400' }],
    notes: [{ label: null, text: '42 件' }],
  },
  {
    heading: '販売手数料',
    operator: FigureOperator.MINUS,
    figures: [{ label: null, text: '¥31,090' }],
  },
  { heading: '送料', operator: FigureOperator.MINUS, figures: [{ label: null, text: '¥26,250' }] },
  {
    heading: '販売利益',
    operator: FigureOperator.EQUALS,
    figures: [{ label: null, text: '¥271,060' }],
  },
];

export const samples = declareScreenSamples('trades-and-listings', '取引・出品・合計', [
  sampleScene(StandardSampleScene.EMPTY, '読み込み中・金額なし', () => (
    <div className="flex flex-col gap-6">
      <div className={surfaceClass}>
        <TradeNameTagLinesLoading />
      </div>
      <FigureBand
        items={TOTALS.map((item) => ({
          ...item,
          figures: [{ label: null, text: '—' }],
          notes: [],
        }))}
      />
    </div>
  )),
  sampleScene(StandardSampleScene.TYPICAL, 'いつもの取引と出品', () => (
    <div className="flex flex-col gap-6">
      <Trades nameTags={[TRADE, INQUIRY]} />
      <Head nameTag={TRADE} />
      <Listings />
      <Totals />
    </div>
  )),
  sampleScene(StandardSampleScene.EDGE, '長い名前・価格の確認中・外貨', () => (
    <div className="flex flex-col gap-6">
      <Trades
        nameTags={[CANCELLED, { ...TRADE, soldPrice: { amountText: null, isVoided: false } }]}
      />
      <Head nameTag={CANCELLED} />
      <Head
        nameTag={{
          ...INQUIRY,
          itemName: '価格がまだ分からない取引',
          soldPrice: { amountText: null, isVoided: false },
        }}
        platformPageUrl={null}
      />
      <ListingsWithRemarks />
      <FigureBand
        items={TOTALS.map((item) => ({
          ...item,
          figures: [
            { label: '円', text: '¥123,456,789' },
            { label: 'USD', text: '$12,345.67' },
          ],
        }))}
      />
    </div>
  )),
]);

function Trades({ nameTags }: { readonly nameTags: readonly TradeNameTag[] }) {
  return (
    <ul className={cn(surfaceClass, 'max-w-[380px] divide-y divide-line')}>
      {nameTags.map((nameTag, position) => (
        <li key={nameTag.itemName} className="px-4 py-3">
          <TradeNameTagLine
            nameTag={nameTag}
            isUnread={position === 0}
            metaEnd={<span className="text-xs text-ink-faint">14:05</span>}
            thirdLine={
              <span className="truncate text-xs text-ink-faint">
                発送はいつごろになりますか？ よろしくお願いします。
              </span>
            }
            onPhotoUnreadable={() => {}}
          />
        </li>
      ))}
    </ul>
  );
}

function Head({
  nameTag,
  platformPageUrl = 'https://shop.example/trades/12',
}: {
  readonly nameTag: TradeNameTag;
  readonly platformPageUrl?: string | null;
}) {
  return (
    <div className={cn(surfaceClass, 'overflow-clip')}>
      <TradeNameTagHead
        nameTag={nameTag}
        platformPageUrl={platformPageUrl}
        onBack={() => {}}
        onPhotoUnreadable={() => {}}
      />
      <p className="p-4 leading-6">ご購入ありがとうございます。明日の午前中に発送します。</p>
    </div>
  );
}

function ListingList({ children }: { readonly children: ReactNode }) {
  return <ul className={cn(surfaceClass, 'overflow-clip')}>{children}</ul>;
}

function Listings() {
  return (
    <ListingList>
      <SnapshotListingLine
        title="萬古焼のマグカップ 赤土"
        imageUrl={SAMPLE_PHOTOS.mug}
        priceElement={<YenAmount amount={2400} />}
        platform={RAKUMA}
        caption="ラクマ・公開中"
        remarkTexts={['同じ商品かもしれない出品があります']}
        remarkTone={SnapshotRemarkTone.CHECK}
        onPress={() => {}}
      />
      <SnapshotListingLine
        title="白シャツ S"
        imageUrl={SAMPLE_PHOTOS.whiteShirt}
        priceElement={<YenAmount amount={1200} />}
        platform={SHOPS}
        caption="メルカリShops・公開中"
        remarkTexts={['この 2 件をまとめて取り込みます']}
        remarkTone={SnapshotRemarkTone.ANSWERED}
        isGrouped
        onPress={() => {}}
      />
    </ListingList>
  );
}

function ListingsWithRemarks() {
  return (
    <ListingList>
      <SnapshotListingLine
        title={LONG_NAME}
        imageUrl={null}
        priceElement={<YenAmount amount={9999999} />}
        platform={SHOPS}
        caption="メルカリShops・公開停止中・2025年12月3日に更新"
        remarkTexts={['価格を読めませんでした', '写真を 1 枚読めませんでした']}
        reasonText="種類を選ぶ必要があるので、この出品は 1 件ずつ紐付けてください。"
        leading={<Checkbox aria-label={`${LONG_NAME}を選ぶ`} disabled />}
      />
      <SnapshotListingLine
        title="フィルムカメラ"
        imageUrl={SAMPLE_PHOTOS.camera}
        priceElement={<YenAmount amount={12800} />}
        platform={RAKUMA}
        caption="ラクマ"
        remarkTexts={[]}
        leading={<Checkbox aria-label="フィルムカメラを選ぶ" checked />}
        isCurrent
      />
    </ListingList>
  );
}

function Totals() {
  const [pressedHeading, setPressedHeading] = useState<string | null>('販売利益');
  return (
    <div className="flex flex-col gap-2">
      <FigureBand
        items={TOTALS}
        pressing={{
          pressedHeading,
          onPress: (heading) => setPressedHeading(heading === pressedHeading ? null : heading),
          controlledId: 'totals-detail',
        }}
        sideItems={[
          { heading: 'オプションの手数料', figures: [{ label: null, text: '¥480' }] },
          { heading: '寄付', figures: [{ label: null, text: '¥0' }] },
        ]}
        sideHint={
          <InfoHint label="オプションの手数料と寄付">
            販売利益は、売上から販売手数料・送料・オプションの手数料・寄付を引いた額です。
          </InfoHint>
        }
      />
      <div id="totals-detail" className="text-xs text-ink-faint">
        {pressedHeading && `${pressedHeading}の内訳`}
      </div>
    </div>
  );
}
