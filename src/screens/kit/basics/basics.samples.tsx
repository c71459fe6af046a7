import { TrashIcon } from 'lucide-react';
import { useState } from 'react';
import { SelectField } from '#screens/kit/fields/SelectField.tsx';
import { TextField } from '#screens/kit/fields/TextField.tsx';
import {
  declareScreenSamples,
  StandardSampleScene,
  sampleScene,
} from '#screens/kit/samples/screenSamples.ts';
import {
  buttonChoiceRowClass,
  buttonFullWidthOnNarrowPlacementClass,
  buttonLinkClass,
  buttonPillClass,
  buttonPrimaryClass,
  buttonPrimaryDangerClass,
  buttonQuietClass,
  buttonQuietDangerClass,
  buttonSecondaryClass,
  buttonSecondaryDangerClass,
  buttonSizeClass,
} from './buttonClasses.ts';
import { Checkbox } from './Checkbox.tsx';
import { cn } from './cn.ts';
import {
  accentSelectedClass,
  fieldLabelClass,
  surfaceClass,
  surfaceHeaderClass,
} from './controlClasses.ts';
import {
  edgeToEdgeSectionClass,
  edgeToEdgeSectionHeadingClass,
  edgeToEdgeSectionRowsClass,
} from './edgeToEdgeClasses.ts';
import { Input, Label, Textarea } from './Input.tsx';
import { OnOffToggle } from './OnOffToggle.tsx';
import { SearchField } from './SearchField.tsx';

export const samples = declareScreenSamples('basics', '基本の部品', [
  sampleScene(StandardSampleScene.EMPTY, '未入力', () => <Fields title="" note="" />),
  sampleScene(StandardSampleScene.TYPICAL, 'いつもの形', () => (
    <div className="flex flex-col gap-4">
      <Buttons />
      <Fields
        title="ウール混 チェスターコート ネイビー M"
        note={'昨年の冬に 3 回ほど着用しました。\n目立つ傷や汚れはありません。'}
      />
      <Choices />
      <Sections />
    </div>
  )),
  sampleScene(StandardSampleScene.EDGE, '押せない・長い・誤り', () => <Edges />),
]);

function Buttons() {
  return (
    <section className={surfaceClass}>
      <h2 className={surfaceHeaderClass}>ボタン</h2>
      <div className="flex flex-col gap-4 px-4 pb-4">
        {Object.entries(buttonSizeClass).map(([size, sizeClass]) => (
          <div key={size} className="flex flex-wrap items-center gap-2">
            <button type="button" className={cn(buttonPrimaryClass, sizeClass)}>
              出品する
            </button>
            <button type="button" className={cn(buttonSecondaryClass, sizeClass)}>
              下書きに保存
            </button>
            <button type="button" className={cn(buttonSecondaryDangerClass, sizeClass)}>
              <TrashIcon aria-hidden="true" />
              取り下げる
            </button>
            <button type="button" className={cn(buttonPrimaryDangerClass, sizeClass)}>
              削除する
            </button>
          </div>
        ))}
        <div className="flex flex-wrap items-center gap-2">
          <button type="button" className={buttonQuietClass}>
            並べ替え
          </button>
          <button type="button" className={buttonQuietDangerClass}>
            外す
          </button>
          <button type="button" className={buttonLinkClass}>
            くわしく見る
          </button>
          <button type="button" className={buttonPillClass}>
            テンプレートを使う
          </button>
        </div>
      </div>
    </section>
  );
}

function Fields({ title, note }: { readonly title: string; readonly note: string }) {
  const [titleText, setTitleText] = useState(title);
  const [condition, setCondition] = useState('');
  const [searchText, setSearchText] = useState(title);
  return (
    <section className={surfaceClass}>
      <h2 className={surfaceHeaderClass}>商品の内容</h2>
      <div className="grid gap-4 px-4 pb-4 @pane/screen:grid-cols-2">
        <TextField
          label="商品名"
          value={titleText}
          onChange={setTitleText}
          hint="フリマごとに決まった文字数まで入ります。"
        />
        <SelectField
          label="商品の状態"
          value={condition}
          onChange={setCondition}
          placeholder="選んでください"
          options={[
            { value: 'new', label: '新品、未使用' },
            { value: 'unused', label: '未使用に近い' },
            { value: 'worn', label: 'やや傷や汚れあり', groupLabel: '中古' },
          ]}
        />
        <div className="flex flex-col gap-1 @pane/screen:col-span-2">
          <label htmlFor="note" className={fieldLabelClass}>
            商品の説明
          </label>
          <Textarea id="note" defaultValue={note} placeholder="色、素材、サイズなど" />
        </div>
        <SearchField
          label="商品を探す"
          placeholder="商品名、SKU で探す"
          text={searchText}
          onTextChange={setSearchText}
          clearLabel="探す文字を消す"
        />
      </div>
    </section>
  );
}

function Choices() {
  const [isOn, setIsOn] = useState(true);
  return (
    <section className={surfaceClass}>
      <h2 className={surfaceHeaderClass}>選ぶ</h2>
      <div className="flex flex-col gap-3 px-4 pb-4">
        <div className="flex flex-wrap gap-5">
          <Label>
            <Checkbox checked />
            送料込み
          </Label>
          <Label>
            <Checkbox />
            匿名配送
          </Label>
          <Label>
            <Checkbox checked="indeterminate" />
            すべて選ぶ
          </Label>
        </div>
        <OnOffToggle
          label="自動で再出品する"
          description="売れ残った商品を、決めた日数で出品し直します。"
          isOn={isOn}
          onToggle={setIsOn}
        />
        <div className="@container grid gap-2 @pane/screen:grid-cols-2">
          <button
            type="button"
            className={cn(buttonChoiceRowClass, buttonSizeClass.large, accentSelectedClass)}
          >
            らくらく便（匿名・追跡あり）
          </button>
          <button type="button" className={cn(buttonChoiceRowClass, buttonSizeClass.large)}>
            定形外郵便
          </button>
        </div>
      </div>
    </section>
  );
}

function Sections() {
  return (
    <section className={edgeToEdgeSectionClass}>
      <h2 className={edgeToEdgeSectionHeadingClass}>出品先</h2>
      <ul className={cn(edgeToEdgeSectionRowsClass, 'divide-y divide-line')}>
        {['メルカリ', 'ラクマ', 'Yahoo!オークション'].map((name) => (
          <li key={name} className="flex items-center justify-between px-4 py-3">
            {name}
            <button type="button" className={buttonLinkClass}>
              設定
            </button>
          </li>
        ))}
      </ul>
    </section>
  );
}

function Edges() {
  return (
    <section className={cn(surfaceClass, '@container flex flex-col gap-4 p-4')}>
      <div className="flex flex-wrap gap-2">
        <button type="button" disabled className={cn(buttonPrimaryClass, buttonSizeClass.medium)}>
          出品する
        </button>
        <button type="button" disabled className={cn(buttonSecondaryClass, buttonSizeClass.medium)}>
          下書きに保存
        </button>
        <button
          type="button"
          className={cn(
            buttonSecondaryClass,
            buttonSizeClass.medium,
            buttonFullWidthOnNarrowPlacementClass,
          )}
        >
          狭いところでは幅いっぱい
        </button>
      </div>
      <Input aria-label="価格" aria-invalid defaultValue="300 円" />
      <Input aria-label="変えられない欄" disabled defaultValue="連携中のため変えられません" />
      <Textarea aria-label="説明" aria-invalid defaultValue="使えない文字が入っています" />
      <button type="button" className={cn(buttonChoiceRowClass, buttonSizeClass.medium)}>
        とても長い選択肢の名前は、途中で切れずに、句の切れ目で次の行へ折り返して最後まで読めるようになっています
      </button>
      <OnOffToggle
        label="購入のお礼を自動で送る"
        description="フリマの取引画面に、決めた文面を送ります。"
        isOn
        onToggle={() => {}}
        unavailableReason="メイン PC でだけ変えられます。"
      />
      <OnOffToggle label="在庫を合わせる" isOn={false} onToggle={() => {}} isSending />
      <Label>
        <Checkbox disabled checked />
        選び直せない項目
      </Label>
    </section>
  );
}
