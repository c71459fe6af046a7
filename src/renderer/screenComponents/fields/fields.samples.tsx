import { type ReactNode, useState } from 'react';
import { buttonLinkClass } from '#renderer/screenComponents/basics/buttonClasses.ts';
import {
  fieldLabelClass,
  surfaceClass,
  surfaceHeaderClass,
} from '#renderer/screenComponents/basics/controlClasses.ts';
import {
  declareScreenSamples,
  StandardSampleScene,
  sampleScene,
} from '#screenFrame/screenSamples.ts';
import { OverrideSaveKind } from '#screenParts/fields/overrideFieldPolicy.ts';
import { PriceRangeSide } from '#screenParts/fields/priceFieldPolicy.ts';
import { ScreenPartsInputErrorNumber } from '#screenParts/fields/screenPartsInputErrorNumber.ts';
import { ClearableMoneyField, MoneyField } from './MoneyField.tsx';
import { OverrideField } from './OverrideField.tsx';
import { StockField } from './StockField.tsx';
import { useClearablePriceEntering } from './usePriceEntering.ts';
import { YenAmount } from './YenAmount.tsx';

export const samples = declareScreenSamples('fields', '価格・在庫・上書きの欄', [
  sampleScene(StandardSampleScene.EMPTY, '未入力', () => (
    <Fields>
      <Labelled label="基準価格">
        <SavedPrice firstPrice={0} />
      </Labelled>
      <Labelled label="ラクマの価格">
        <PlatformPrice readPrice={null} />
      </Labelled>
      <Labelled label="在庫">
        <SavedStock firstStock={0} />
      </Labelled>
      <Title firstText={null} />
    </Fields>
  )),
  sampleScene(StandardSampleScene.TYPICAL, '出品中の商品', () => (
    <Fields>
      <Labelled label="基準価格">
        <SavedPrice firstPrice={12800} />
      </Labelled>
      <Labelled label="ラクマの価格">
        <PlatformPrice readPrice={13500} />
      </Labelled>
      <Labelled label="在庫">
        <SavedStock firstStock={12} />
      </Labelled>
      <Labelled label="送料込みの手取り">
        <YenAmount amount={10940} />
      </Labelled>
      <Title firstText="チェスターコート 紺 M ウール混【美品】" />
      <Description />
    </Fields>
  )),
  sampleScene(StandardSampleScene.EDGE, '受け付けない値', () => (
    <Fields>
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
        <ClearableMoneyField
          aria-label="ラクマの価格"
          commitsOnLeaving={false}
          entering={{
            enteredText: '一万円くらい',
            setEnteredText: () => {},
            commitEnteredPrice: () => {},
            inputNotice: {
              text: ScreenPartsInputErrorNumber.PRICE_TEXT_NOT_WHOLE_NUMBER.customerGuide,
              errorNumber: ScreenPartsInputErrorNumber.PRICE_TEXT_NOT_WHOLE_NUMBER.number,
            },
          }}
        />
      </Labelled>
      <Labelled label="在庫">
        <SavedStock firstStock={99999} />
      </Labelled>
      <Title firstText={'ウール混チェスターコート'.repeat(6)} />
    </Fields>
  )),
]);

const PRICE_PROBLEM = { platformCode: 'SAMPLE', finalPrice: 250, differenceYen: 50 };

function Fields({ children }: { readonly children: ReactNode }) {
  return (
    <section className={surfaceClass}>
      <h2 className={surfaceHeaderClass}>価格と在庫</h2>
      <div className="grid items-start gap-4 px-4 pb-4 @pane/screen:grid-cols-2">{children}</div>
    </section>
  );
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
      renderBelowField={(shownText, { holdFieldWhile }) => (
        <button
          type="button"
          className={`${buttonLinkClass} self-start`}
          onClick={() => holdFieldWhile(async () => setSavedText(shownText.slice(0, 40)))}
        >
          40 文字まで短くする
        </button>
      )}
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
