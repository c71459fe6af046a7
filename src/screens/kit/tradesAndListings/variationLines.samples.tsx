import { PlusIcon } from 'lucide-react';
import { useState } from 'react';
import { buttonLinkClass } from '#screens/kit/basics/buttonClasses.ts';
import { cn } from '#screens/kit/basics/cn.ts';
import { fieldLabelClass, surfaceClass } from '#screens/kit/basics/controlClasses.ts';
import { Input } from '#screens/kit/basics/Input.tsx';
import { MoneyField } from '#screens/kit/fields/MoneyField.tsx';
import { StockField } from '#screens/kit/fields/StockField.tsx';
import { MoreOperationsMenu } from '#screens/kit/operations/MoreOperationsMenu.tsx';
import { SAMPLE_PHOTOS } from '#screens/kit/samples/samplePhotos.ts';
import {
  declareScreenSamples,
  StandardSampleScene,
  sampleScene,
} from '#screens/kit/samples/screenSamples.ts';
import * as variationLines from './variationLineClasses.ts';

type Variation = { readonly name: string; readonly photo?: string; readonly photoCount?: number };

const VARIATIONS: readonly Variation[] = [
  { name: 'ネイビー M', photo: SAMPLE_PHOTOS.coat, photoCount: 4 },
  { name: 'アイボリー L', photo: SAMPLE_PHOTOS.whiteShirt },
  { name: '赤土・限定色・取っ手が少し大きい型', photo: SAMPLE_PHOTOS.mug, photoCount: 12 },
];

export const samples = declareScreenSamples('variation-lines', '種類の行', [
  sampleScene(StandardSampleScene.EMPTY, '種類が 1 つ', () => (
    <Place>
      <div>
        <NameOnlyLine />
      </div>
      <Addition />
    </Place>
  )),
  sampleScene(StandardSampleScene.TYPICAL, '写真のある種類・ない種類', () => (
    <div className="flex flex-col gap-6">
      <Place>
        <Lines
          lineClass={variationLines.VARIATION_LINE_WITH_PHOTO_GRID_CLASS}
          headClass={variationLines.VARIATION_LINE_WITH_PHOTO_HEAD_CLASS}
          hasPhotos
        />
        <Addition />
      </Place>
      <Place>
        <Lines
          lineClass={variationLines.VARIATION_LINE_WITHOUT_PHOTO_GRID_CLASS}
          headClass={variationLines.VARIATION_LINE_WITHOUT_PHOTO_HEAD_CLASS}
        />
      </Place>
    </div>
  )),
  sampleScene(StandardSampleScene.EDGE, '種類名と SKU の欄・狭い置き場所', () => (
    <div className="flex flex-col gap-6">
      <Place>
        <Lines
          lineClass={variationLines.VARIATION_LINE_WITH_PHOTO_TEXT_GRID_CLASS}
          headClass={variationLines.VARIATION_LINE_WITH_PHOTO_TEXT_HEAD_CLASS}
          hasPhotos
          hasTexts
        />
        <p className={variationLines.VARIATION_TEXT_SENDING_NOTES_CLASS}>
          SKU は、ラクマには送りません。
        </p>
      </Place>
      <Place>
        <Lines
          lineClass={variationLines.VARIATION_LINE_WITHOUT_PHOTO_TEXT_GRID_CLASS}
          headClass={variationLines.VARIATION_LINE_WITHOUT_PHOTO_TEXT_HEAD_CLASS}
          hasTexts
        />
        <p className={variationLines.VARIATION_TEXT_SENDING_NOTES_IN_FOLD_CLASS}>
          種類名は、全てのフリマに送ります。
        </p>
      </Place>
      <div className="max-w-90">
        <Place>
          <Lines
            lineClass={variationLines.VARIATION_LINE_WITHOUT_PHOTO_GRID_CLASS}
            headClass={variationLines.VARIATION_LINE_WITHOUT_PHOTO_HEAD_CLASS}
          />
        </Place>
      </div>
    </div>
  )),
]);

function Place({ children }: { readonly children: React.ReactNode }) {
  return (
    <section className={cn(surfaceClass, 'p-4')}>
      <div className={variationLines.VARIATION_LINES_PLACE_CLASS}>{children}</div>
    </section>
  );
}

function Lines({
  lineClass,
  headClass,
  hasPhotos = false,
  hasTexts = false,
}: {
  readonly lineClass: string;
  readonly headClass: string;
  readonly hasPhotos?: boolean;
  readonly hasTexts?: boolean;
}) {
  return (
    <>
      <div aria-hidden="true" className={headClass}>
        <span className="[grid-area:name]">種類名</span>
        {hasPhotos && <span className="[grid-area:photo]">写真</span>}
        <span className={variationLines.VARIATION_LINE_PRICE_PLACE_CLASS}>価格</span>
        <span className={variationLines.VARIATION_LINE_STOCK_PLACE_CLASS}>在庫</span>
        {hasTexts && <span className="[grid-area:sku]">SKU</span>}
      </div>
      <ul>
        {VARIATIONS.map((variation) => (
          <li key={variation.name} className={cn(variationLines.VARIATION_LINE_CLASS, lineClass)}>
            <span
              className={cn(
                variationLines.VARIATION_LINE_NAME_CLASS,
                hasTexts && variationLines.SHOWN_IN_VARIATION_CARDS_CLASS,
              )}
            >
              {variation.name}
            </span>
            {hasTexts && (
              <>
                <span className={variationLines.VARIATION_LINE_NAME_FIELD_PLACE_CLASS}>
                  <Input aria-label="種類名" defaultValue={variation.name} />
                </span>
                <span className={variationLines.VARIATION_LINE_SKU_FIELD_PLACE_CLASS}>
                  <Input aria-label="SKU" placeholder="任意" />
                </span>
              </>
            )}
            {hasPhotos && <Photo {...variation} />}
            <Fields
              className={variationLines.VARIATION_LINE_FIELDS_CLASS}
              labelClass={variationLines.VARIATION_LINE_FIELD_LABEL_CLASS}
            />
            <More name={variation.name} />
          </li>
        ))}
      </ul>
    </>
  );
}

function Photo({ name, photo, photoCount }: Variation) {
  return (
    <>
      <button type="button" className={variationLines.VARIATION_PHOTO_COVER_CLASS}>
        <img src={photo} alt={`${name}の写真`} className="size-full object-cover" />
        {photoCount ? (
          <span className={variationLines.VARIATION_PHOTO_COUNT_CLASS}>{photoCount}</span>
        ) : (
          <span className={variationLines.VARIATION_PHOTO_PRODUCT_IMAGES_CLASS}>商品の写真</span>
        )}
      </button>
      <button
        type="button"
        className={cn(buttonLinkClass, '-ml-2 justify-self-start [grid-area:link]')}
      >
        {photoCount ? `写真 ${photoCount} 枚` : '写真を選ぶ'}
      </button>
    </>
  );
}

function Fields({
  className,
  labelClass,
}: {
  readonly className: string;
  readonly labelClass: string;
}) {
  const [price, setPrice] = useState(8800);
  return (
    <div className={className}>
      <div className={variationLines.VARIATION_LINE_PRICE_PLACE_CLASS}>
        <span className={labelClass}>価格</span>
        <MoneyField aria-label="価格" readPrice={price} onCommit={setPrice} />
      </div>
      <div className={variationLines.VARIATION_LINE_STOCK_PLACE_CLASS}>
        <span className={labelClass}>在庫</span>
        <StockField readStock={1} onStockChange={() => new Promise(() => {})} />
      </div>
    </div>
  );
}

function NameOnlyLine() {
  return (
    <div
      className={cn(
        variationLines.VARIATION_LINE_CLASS,
        variationLines.VARIATION_LINE_NAME_ONLY_GRID_CLASS,
      )}
    >
      <span className={variationLines.VARIATION_LINE_NAME_CLASS}>種類なし</span>
      <More name="種類なし" />
      <Fields
        className={variationLines.VARIATION_LINE_NAME_ONLY_FIELDS_CLASS}
        labelClass={fieldLabelClass}
      />
    </div>
  );
}

function More({ name }: { readonly name: string }) {
  return (
    <div className="[grid-area:more]">
      <MoreOperationsMenu
        title={`${name}のほかの操作`}
        operations={[{ label: '種類を削除', onSelect: () => {}, isDestructive: true }]}
      />
    </div>
  );
}

function Addition() {
  return (
    <button type="button" className={variationLines.VARIATION_ADDITION_OPENING_CLASS}>
      <PlusIcon aria-hidden="true" />
      種類を追加
    </button>
  );
}
