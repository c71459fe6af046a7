import { CheckIcon } from 'lucide-react';
import { useState } from 'react';
import { ProductPhotoShape } from '#screens/catalogue/trades/tradeNameTag.ts';
import { cn } from '#screens/kit/basics/cn.ts';
import {
  accentSelectedClass,
  focusRingClass,
  surfaceClass,
} from '#screens/kit/basics/controlClasses.ts';
import { Textarea } from '#screens/kit/basics/Input.tsx';
import { TextField } from '#screens/kit/fields/TextField.tsx';
import { YenAmount } from '#screens/kit/fields/YenAmount.tsx';
import { Skeleton } from '#screens/kit/layouts/Skeleton.tsx';
import { SAMPLE_PHOTOS, UNREADABLE_SAMPLE_PHOTO } from '#screens/kit/samples/samplePhotos.ts';
import {
  declareScreenSamples,
  StandardSampleScene,
  sampleScene,
} from '#screens/kit/samples/screenSamples.ts';
import { SnapshotListingLine } from '#screens/kit/tradesAndListings/SnapshotListingLine.tsx';
import { ListingPhoto } from './ListingPhoto.tsx';
import {
  OVERVIEW_COLUMNS_CLASS,
  OVERVIEW_FIELDS_CLASS,
  OVERVIEW_NAME_FIELD_CLASS,
  OVERVIEW_PLACE_CLASS,
  OVERVIEW_SURFACE_FROM_WIDE_CLASS,
  SHOWN_FROM_WIDE_OVERVIEW_CLASS,
  SHOWN_WHILE_OVERVIEW_IS_NARROW_CLASS,
} from './overviewClasses.ts';
import {
  CHOSEN_PHOTO_TILE_BORDER_CLASS,
  CHOSEN_PHOTO_TILE_BORDER_WHILE_CLOSED_CLASS,
  CoverPhotoMark,
  MobilePhotoUploadFace,
  PHOTO_ADDITION_TILE_CLASS,
  PHOTO_SHAPE_STRIP_CLASS,
  PHOTO_STRIP_LIST_CLASS,
  PHOTO_STRIP_TILE_CLASS,
  PhotoAdditionFace,
  WideOrOpenedArea,
} from './PhotoStripParts.tsx';
import { ProductPhotoBox } from './ProductPhotoBox.tsx';
import {
  PAIR_CARD_GRID_CLASS,
  PAIR_CARD_SHAPE_CLASS,
  PAIR_PHOTO_SIZE_CLASS,
  PAIR_TEXT_AREA_CLASS,
  PAIR_TITLE_LINES_CLASS,
  QUESTION_PHOTO_SIZE_CLASS,
  REVIEW_LISTING_COLUMN_CLASS,
  REVIEW_QUESTION_LAYOUT_CLASS,
  REVIEW_QUESTION_PADDING_CLASS,
} from './sameItemReviewClasses.ts';

export const samples = declareScreenSamples('photos', '写真', [
  sampleScene(StandardSampleScene.EMPTY, '写真なし・読み込み中', () => (
    <div className="flex flex-col gap-6">
      <div className={OVERVIEW_PLACE_CLASS}>
        <div className={PHOTO_SHAPE_STRIP_CLASS}>
          {['1', '2', '3', '4'].map((tile) => (
            <Skeleton key={tile} className="size-[5.5rem] shrink-0" />
          ))}
        </div>
      </div>
      <div className="flex flex-wrap gap-3">
        {[ProductPhotoShape.LOADING, ProductPhotoShape.NO_PHOTO, ProductPhotoShape.INQUIRY].map(
          (shape) => (
            <ProductPhotoBox
              key={shape}
              photo={{ shape } as { shape: ProductPhotoShape.LOADING }} // each of the three needs no more
              sizeClass="size-18"
              onPhotoUnreadable={() => {}}
            />
          ),
        )}
        <ListingPhoto imageUrl={null} sizeClass="size-18" />
        <ListingPhoto imageUrl={null} sizeClass="size-18" platform={SHOPS} />
      </div>
    </div>
  )),
  sampleScene(StandardSampleScene.TYPICAL, '商品の写真と内容', () => (
    <Overview photos={Object.values(SAMPLE_PHOTOS)} name="ウール混 チェスターコート ネイビー M" />
  )),
  sampleScene(StandardSampleScene.EDGE, '同じ商品の確認', () => (
    <div className="flex flex-col gap-6">
      <PairCards />
      <Question />
    </div>
  )),
]);

const MERCARI = { platformCode: 'MERCARI', platformName: 'メルカリ' };
const SHOPS = { platformCode: 'MERCARI_SHOPS', platformName: 'メルカリShops' };
const RAKUMA = { platformCode: 'RAKUMA', platformName: 'ラクマ' };
const LONG_NAME =
  'コーデュロイ ワイドパンツ ベージュ 秋冬 ウエストゴム 一度だけ着用しました 送料込み 即日発送 プロフィール必読 値下げ交渉はコメントでお願いします';

function Overview({ photos, name }: { readonly photos: readonly string[]; readonly name: string }) {
  const [chosen, setChosen] = useState(0);
  const [isOpen, setIsOpen] = useState(false);
  const [sku, setSku] = useState('COAT-012');
  return (
    <section className={OVERVIEW_PLACE_CLASS}>
      <div className={cn(OVERVIEW_COLUMNS_CLASS, OVERVIEW_SURFACE_FROM_WIDE_CLASS)}>
        <div className="flex min-w-0 flex-col gap-2">
          <WideOrOpenedArea
            isOpen={isOpen}
            onClose={() => setIsOpen(false)}
            closeLabel="写真を閉じる"
          >
            <img src={photos[chosen]} alt="" className="aspect-square w-full rounded-lg" />
          </WideOrOpenedArea>
          <ul className={PHOTO_STRIP_LIST_CLASS}>
            {photos.map((photo, position) => (
              <li key={photo} className={PHOTO_STRIP_TILE_CLASS}>
                <button
                  type="button"
                  aria-label={`${position + 1} 枚目の画像を大きく表示`}
                  aria-pressed={position === chosen}
                  onClick={() => {
                    setChosen(position);
                    setIsOpen(true);
                  }}
                  className={cn(
                    'relative block aspect-square w-full overflow-clip rounded-lg border-2 border-line',
                    position === chosen &&
                      (isOpen
                        ? CHOSEN_PHOTO_TILE_BORDER_CLASS
                        : CHOSEN_PHOTO_TILE_BORDER_WHILE_CLOSED_CLASS),
                    focusRingClass,
                  )}
                >
                  <img src={photo} alt="" className="size-full object-cover" />
                  {position === 0 && <CoverPhotoMark />}
                </button>
              </li>
            ))}
            <li className={PHOTO_STRIP_TILE_CLASS}>
              <button type="button" className={cn(PHOTO_ADDITION_TILE_CLASS, 'w-full')}>
                <PhotoAdditionFace label="追加" />
              </button>
            </li>
            <li className={PHOTO_STRIP_TILE_CLASS}>
              <button
                type="button"
                aria-label="スマホで写真を追加"
                className={cn(PHOTO_ADDITION_TILE_CLASS, 'w-full')}
              >
                <MobilePhotoUploadFace />
              </button>
            </li>
          </ul>
        </div>
        <div className={OVERVIEW_FIELDS_CLASS}>
          <Textarea aria-label="商品名" defaultValue={name} className={OVERVIEW_NAME_FIELD_CLASS} />
          <TextField label="SKU" value={sku} onChange={setSku} />
          <span className={SHOWN_FROM_WIDE_OVERVIEW_CLASS}>
            <Textarea aria-label="商品の説明" defaultValue="昨年の冬に 3 回ほど着用しました。" />
          </span>
          <p className={cn(SHOWN_WHILE_OVERVIEW_IS_NARROW_CLASS, 'text-xs text-ink-faint')}>
            商品の説明は下にあります。
          </p>
        </div>
      </div>
    </section>
  );
}

function PairCards() {
  const pairs = [
    { title: LONG_NAME, price: 3980, photos: [SAMPLE_PHOTOS.coat, SAMPLE_PHOTOS.coat] },
    { title: 'フィルムカメラ', price: 12800, photos: [SAMPLE_PHOTOS.camera, null] },
    {
      title: '白シャツ S',
      price: 1200,
      photos: [SAMPLE_PHOTOS.whiteShirt, SAMPLE_PHOTOS.whiteShirt],
    },
    {
      title: '萬古焼のマグカップ 赤土',
      price: 2400,
      photos: [SAMPLE_PHOTOS.mug, SAMPLE_PHOTOS.mug],
    },
    {
      title: 'スニーカー 24.5cm',
      price: 5600,
      photos: [UNREADABLE_SAMPLE_PHOTO, SAMPLE_PHOTOS.shoes],
    },
  ];
  return (
    <ul aria-label="同一商品の組" className={cn(PAIR_CARD_GRID_CLASS, '-mx-4')}>
      {pairs.map(({ title, price, photos }, position) => (
        <li
          key={title}
          className={cn(
            surfaceClass,
            PAIR_CARD_SHAPE_CLASS,
            'relative p-3',
            position === 0 && accentSelectedClass,
          )}
        >
          <div className="flex gap-1.5">
            <ListingPhoto
              imageUrl={photos[0] ?? null}
              sizeClass={PAIR_PHOTO_SIZE_CLASS}
              platform={MERCARI}
            />
            <ListingPhoto
              imageUrl={photos[1] ?? null}
              sizeClass={PAIR_PHOTO_SIZE_CLASS}
              platform={RAKUMA}
            />
          </div>
          <div className={PAIR_TEXT_AREA_CLASS}>
            <p className={PAIR_TITLE_LINES_CLASS}>{title}</p>
            <p className="font-bold">
              <YenAmount amount={price} />
            </p>
          </div>
          {position === 0 && (
            <CheckIcon
              aria-hidden="true"
              className="absolute top-2 right-2 size-5 rounded-full bg-accent p-0.5 text-white"
            />
          )}
        </li>
      ))}
    </ul>
  );
}

function Question() {
  return (
    <div className={cn(surfaceClass, REVIEW_QUESTION_LAYOUT_CLASS, 'overflow-clip')}>
      <ul aria-label="始める前に確かめる" className={REVIEW_LISTING_COLUMN_CLASS}>
        <SnapshotListingLine
          title={LONG_NAME}
          imageUrl={SAMPLE_PHOTOS.coat}
          priceElement={<YenAmount amount={3980} />}
          platform={MERCARI}
          caption="メルカリ"
          remarkTexts={[]}
          isCurrent
        />
        <SnapshotListingLine
          title="フィルムカメラ"
          imageUrl={SAMPLE_PHOTOS.camera}
          priceElement={<YenAmount amount={12800} />}
          platform={RAKUMA}
          caption="ラクマ"
          remarkTexts={[]}
        />
      </ul>
      <div className={cn(REVIEW_QUESTION_PADDING_CLASS, 'flex flex-col gap-3')}>
        <h2 className="font-semibold">この出品と同一商品ですか</h2>
        <ListingPhoto
          imageUrl={SAMPLE_PHOTOS.coat}
          sizeClass={QUESTION_PHOTO_SIZE_CLASS}
          platform={RAKUMA}
        />
        <p>{LONG_NAME}</p>
      </div>
    </div>
  );
}
