import { type ReactNode, useEffect, useRef, useState } from 'react';
import { OverrideSaveKind } from '#screens/catalogue/fields/overrideFieldPolicy.ts';
import { PriceRangeSide } from '#screens/catalogue/fields/priceFieldPolicy.ts';
import { buttonSecondaryClass, buttonSizeClass } from '#screens/kit/basics/buttonClasses.ts';
import { cn } from '#screens/kit/basics/cn.ts';
import {
  fieldLabelClass,
  surfaceClass,
  surfaceHeaderClass,
} from '#screens/kit/basics/controlClasses.ts';
import {
  declareScreenSamples,
  StandardSampleScene,
  sampleScene,
} from '#screens/kit/samples/screenSamples.ts';
import { ClearableMoneyField, MoneyField } from './MoneyField.tsx';
import { OverrideField } from './OverrideField.tsx';
import { StockField } from './StockField.tsx';
import { useClearablePriceEntering } from './usePriceEntering.ts';
import { YenAmount } from './YenAmount.tsx';

export const samples = declareScreenSamples('fields', '価格・在庫・上書きの欄', [
  sampleScene(StandardSampleScene.EMPTY, '未入力', () => (
    <>
      <PriceAndStock>
        <Labelled label="基準価格">
          <SavedPrice firstPrice={0} />
        </Labelled>
        <Labelled label="ラクマの価格">
          <PlatformPrice readPrice={null} />
        </Labelled>
        <Labelled label="在庫">
          <SavedStock firstStock={0} />
        </Labelled>
      </PriceAndStock>
      <Overrides>
        <Title firstText={null} />
      </Overrides>
    </>
  )),
  sampleScene(StandardSampleScene.TYPICAL, '出品中の商品', () => (
    <>
      <PriceAndStock>
        <Labelled label="基準価格">
          <SavedPrice firstPrice={12800} />
        </Labelled>
        <Labelled label="ラクマの価格">
          <PlatformPrice readPrice={13500} />
        </Labelled>
        <Labelled label="在庫">
          <SavedStock firstStock={12} />
        </Labelled>
        <Labelled label="手取りの見込み">
          <span className="@placement/screen:leading-8">
            <YenAmount amount={10940} />
          </span>
        </Labelled>
      </PriceAndStock>
      <Overrides>
        <Title firstText="チェスターコート 紺 M ウール混【美品】" />
        <Description />
      </Overrides>
    </>
  )),
  sampleScene(StandardSampleScene.EDGE, '受け付けない値', () => (
    <>
      <PriceAndStock>
        <Labelled label="基準価格">
          <MoneyField
            aria-label="基準価格"
            readPrice={250}
            onCommit={() => {}}
            rangeProblems={[
              {
                ...PRICE_PROBLEM,
                listingSwitchId: 1,
                platformName: 'メルカリ',
                side: PriceRangeSide.BELOW_MINIMUM,
              },
              {
                ...PRICE_PROBLEM,
                listingSwitchId: 2,
                platformName: 'Yahoo!フリマ',
                side: PriceRangeSide.ABOVE_MAXIMUM,
              },
            ]}
          />
        </Labelled>
        <Labelled label="ラクマの価格">
          <TypedAndLeft text="一万円くらい">
            <PlatformPrice readPrice={null} />
          </TypedAndLeft>
        </Labelled>
        <Labelled label="在庫">
          <TypedAndLeft text="9999999999">
            <SavedStock firstStock={99999} />
          </TypedAndLeft>
        </Labelled>
      </PriceAndStock>
      <Overrides>
        <TypedAndLeft text={'ウール混チェスターコート'.repeat(6)}>
          <Title firstText={null} />
        </TypedAndLeft>
      </Overrides>
    </>
  )),
]);

const PRICE_PROBLEM = { platformCode: 'SAMPLE', finalPrice: 250, differenceYen: 50 };

function PriceAndStock({ children }: { readonly children: ReactNode }) {
  return (
    <section className={sectionClass}>
      <h2 className={surfaceHeaderClass}>価格と在庫</h2>
      <div className="grid items-start gap-4 px-4 pb-4 @placement/screen:grid-cols-2">
        {children}
      </div>
    </section>
  );
}

function Overrides({ children }: { readonly children: ReactNode }) {
  return (
    <section className={cn(sectionClass, 'mt-4')}>
      <h2 className={surfaceHeaderClass}>メルカリだけのタイトルと説明</h2>
      <div className="flex flex-col gap-4 px-4 pb-4">{children}</div>
    </section>
  );
}

const sectionClass = cn(surfaceClass, 'max-w-2xl');

/** Shows what the field answers to a text. */
function TypedAndLeft({ text, children }: { readonly text: string; readonly children: ReactNode }) {
  const place = useRef<HTMLDivElement>(null);
  useEffect(() => {
    // React takes events one after the other only once the effects have run.
    queueMicrotask(() => {
      const input = place.current?.querySelector('input');
      input?.select();
      document.execCommand('insertText', false, text);
      input?.blur();
    });
  }, [text]);
  return <div ref={place}>{children}</div>;
}

function Labelled({ label, children }: { readonly label: string; readonly children: ReactNode }) {
  return (
    <div className="flex min-w-0 flex-col gap-1">
      <span className={fieldLabelClass}>{label}</span>
      {children}
    </div>
  );
}

function SavedPrice({ firstPrice }: { readonly firstPrice: number }) {
  const [price, setPrice] = useState(firstPrice);
  return <MoneyField aria-label="基準価格" readPrice={price} onCommit={setPrice} />;
}

function PlatformPrice({ readPrice }: { readonly readPrice: number | null }) {
  return (
    <ClearableMoneyField
      aria-label="ラクマの価格"
      entering={useClearablePriceEntering(readPrice, () => {})}
      placeholder="12,800"
      commitsOnLeaving
    />
  );
}

function SavedStock({ firstStock }: { readonly firstStock: number }) {
  const [stock, setStock] = useState(firstStock);
  return <StockField readStock={stock} onStockChange={({ stockAfter }) => setStock(stockAfter)} />;
}

function Title({ firstText }: { readonly firstText: string | null }) {
  const [savedText, setSavedText] = useState(firstText);
  return (
    <OverrideField
      label="メルカリのタイトル"
      savedOverrideText={savedText}
      inheritedText="ウール混 チェスターコート ネイビー M"
      maximumLength={40}
      onSave={(save) =>
        setSavedText(save.kind === OverrideSaveKind.SET_OVERRIDE ? save.overrideText : null)
      }
      renderBelowField={(shownText, { holdFieldWhile }) =>
        shownText.length > 40 && (
          <button
            type="button"
            className={cn(buttonSecondaryClass, buttonSizeClass.small, 'self-start')}
            onClick={() => holdFieldWhile(async () => setSavedText(shownText.slice(0, 40)))}
          >
            40 文字まで短くする
          </button>
        )
      }
    />
  );
}

function Description() {
  return (
    <OverrideField
      label="メルカリの説明"
      savedOverrideText={null}
      inheritedText={
        '昨年の冬に 3 回ほど着用しました。\n目立つ傷や汚れはありません。\n\n肩幅 42 cm、着丈 98 cm、袖丈 59 cm'
      }
      isMultiline
      note="入れなければ、商品の説明がそのまま出ます。"
      onSave={() => {}}
    />
  );
}
