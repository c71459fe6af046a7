import { CircleAlertIcon, PackageOpenIcon, TagIcon } from 'lucide-react';
import { type ReactNode, useState } from 'react';
import { FilterPlacement } from '#screens/catalogue/lists/filterPlacementPolicy.ts';
import { SummaryPlacement } from '#screens/catalogue/lists/summaryLinePolicy.ts';
import {
  buttonPrimaryClass,
  buttonSecondaryClass,
  buttonSizeClass,
} from '#screens/kit/basics/buttonClasses.ts';
import { cn } from '#screens/kit/basics/cn.ts';
import { controlClass, selectSizeClass, surfaceClass } from '#screens/kit/basics/controlClasses.ts';
import { SearchField } from '#screens/kit/basics/SearchField.tsx';
import { SelectField } from '#screens/kit/fields/SelectField.tsx';
import {
  declareScreenSamples,
  StandardSampleScene,
  sampleScene,
} from '#screens/kit/samples/screenSamples.ts';
import { ContentsFold, ContentsFoldLook } from './ContentsFold.tsx';
import { EmptyState } from './EmptyState.tsx';
import { ExpandableLine, ExpandableLineTable } from './ExpandableLineTable.tsx';
import {
  FilterContainer,
  markOnlyInTightSearchLineClass,
  useFilterPlacement,
} from './FilterContainer.tsx';
import { FoldHeading } from './FoldHeading.tsx';
import { PageHead } from './PageHead.tsx';
import { PageNavigation } from './PageNavigation.tsx';
import { ReadingCard } from './ReadingCard.tsx';
import { ScrollingTabs } from './ScrollingTabs.tsx';

export const samples = declareScreenSamples('layouts', '一覧の上と折りたたみ', [
  sampleScene(StandardSampleScene.EMPTY, '何もない一覧と読み込み中', () => <Emptiness />),
  sampleScene(StandardSampleScene.TYPICAL, '商品の一覧', () => <ProductList />),
  sampleScene(StandardSampleScene.EDGE, '長い名前とたくさんのタブ', () => <Edges />),
]);

const smallButtonClass = cn(buttonSecondaryClass, buttonSizeClass.small);

function Emptiness() {
  return (
    <div className="flex flex-col gap-4">
      <PageHead title="売却" />
      <section className={surfaceClass}>
        <EmptyState
          icon={<PackageOpenIcon />}
          title="条件に合う商品はありません"
          description={'絞り込みの条件を減らすと、見つかるかもしれません。'}
          action={
            <>
              <button type="button" className={cn(buttonPrimaryClass, buttonSizeClass.large)}>
                条件をすべて外す
              </button>
              <button type="button" className={cn(buttonSecondaryClass, buttonSizeClass.large)}>
                新しく出品する
              </button>
            </>
          }
        />
      </section>
      <section className={surfaceClass}>
        <EmptyState
          icon={<CircleAlertIcon />}
          tone="danger"
          title="売上を読み込めませんでした"
          className="py-8"
        />
      </section>
      <ReadingCard text="売上を読み込み中…" lineCount={3} />
      <PageNavigation
        navigationLabel="ページ送り"
        positionText="0 件"
        previous={{ label: '前へ', onStep: null }}
        next={{ label: '次へ', onStep: null }}
      />
    </div>
  );
}

function ProductList() {
  const [tabName, setTabName] = useState('ALL');
  return (
    <div className="flex flex-col gap-4">
      <PageHead
        title="商品一覧"
        besideTitle={<span className="text-xs text-ink-faint tabular-nums">1,284 件</span>}
        trailingOperation={
          <button type="button" className={smallButtonClass}>
            選ぶ
          </button>
        }
      />
      <ScrollingTabs
        tablistLabel="商品一覧のタブ"
        tabs={[
          { tabName: 'ALL', label: 'すべて', count: 1284 },
          { tabName: 'ON_SALE', label: '出品中', count: 962 },
          { tabName: 'DRAFT', label: '下書き', count: 0 },
          { tabName: 'SOLD', label: '売却済み', count: null },
        ]}
        selectedTabName={tabName}
        onTabSelect={setTabName}
        isFullBleed
        panelId="products"
      />
      <div id="products" role="tabpanel" aria-label="商品" className="flex flex-col gap-4">
        <ProductFilter appliedConditionCount={3} />
        <SalesByPlatform />
        <Folds />
        <PageNavigation
          navigationLabel="ページ送り"
          positionText="1,284 件中 51〜100 件（2 / 26 ページ）"
          previous={{ label: '前へ', onStep: () => {} }}
          next={{ label: '次へ', onStep: () => {} }}
        />
      </div>
    </div>
  );
}

function ProductFilter({
  appliedConditionCount,
  opensFieldsInWindowOnWideScreen,
}: {
  readonly appliedConditionCount: number;
  readonly opensFieldsInWindowOnWideScreen?: boolean;
}) {
  const [count, setCount] = useState(appliedConditionCount);
  return (
    <FilterContainer
      searchField={<ProductSearch />}
      instantChoices={<Choice label="並び順" options={['新しい順', '価格の安い順']} />}
      filterFields={
        <>
          <Choice label="フリマ" options={['すべてのフリマ', 'メルカリ', 'ラクマ']} />
          <Choice label="在庫" options={['在庫を問わない', '在庫切れ']} />
          <RereadSample />
        </>
      }
      appliedConditionCount={count}
      openingLabel="絞り込み"
      sheetTitle="絞り込み"
      clearing={{ label: '条件をすべて外す', onClear: () => setCount(0) }}
      resultLabel="1,284 件を表示"
      appliedConditionTags={
        <p className="mt-2 text-xs text-ink-faint">メルカリ・在庫切れ・5,000 円以上</p>
      }
      opensFieldsInWindowOnWideScreen={opensFieldsInWindowOnWideScreen}
    />
  );
}

function ProductSearch() {
  const [text, setText] = useState('');
  const isBand = useFilterPlacement() === FilterPlacement.BAND;
  return (
    <div className={cn('min-w-0', isBand && 'w-64')}>
      <SearchField
        label="商品を探す"
        placeholder="商品名で探す"
        text={text}
        onTextChange={setText}
      />
    </div>
  );
}

function Choice({
  label,
  options,
}: {
  readonly label: string;
  readonly options: readonly string[];
}) {
  const [value, setValue] = useState(options[0] ?? '');
  const isBand = useFilterPlacement() === FilterPlacement.BAND;
  if (isBand) {
    return (
      <select
        aria-label={label}
        value={value}
        onChange={(event) => setValue(event.target.value)}
        className={cn(controlClass, selectSizeClass.medium)}
      >
        {options.map((option) => (
          <option key={option}>{option}</option>
        ))}
      </select>
    );
  }
  return (
    <SelectField
      label={label}
      value={value}
      onChange={setValue}
      options={options.map((option) => ({ value: option, label: option }))}
    />
  );
}

function RereadSample() {
  const isBand = useFilterPlacement() === FilterPlacement.BAND;
  return (
    isBand && (
      <button
        type="button"
        className={cn(smallButtonClass, 'ml-auto', markOnlyInTightSearchLineClass.frame)}
      >
        <TagIcon aria-hidden="true" />
        <span className={markOnlyInTightSearchLineClass.word}>値札を印刷</span>
      </button>
    )
  );
}

function SalesByPlatform() {
  const [openedAnchor, setOpenedAnchor] = useState<string | null>('platform-a');
  const lineOf = (anchorId: string, title: string, amount: string, note?: string): ReactNode => (
    <ExpandableLine
      key={anchorId}
      anchorId={anchorId}
      title={title}
      leading={<span className="size-7 shrink-0 rounded-md bg-fill" />}
      note={note}
      narrowSummary={`${amount}・42 件`}
      cells={[
        { cellId: 'account', columnName: 'アカウント', content: '古着と雑貨の店 みなも' },
        { cellId: 'payout', columnName: '振込予定日', content: '1 月 8 日' },
        { cellId: 'amount', columnName: '売上', content: amount, isAlignedEnd: true },
      ]}
      isOpen={openedAnchor === anchorId}
      onOpenChange={(isOpen) => setOpenedAnchor(isOpen ? anchorId : null)}
    >
      <p className="text-sm leading-6 text-ink-soft">
        販売手数料 18,420 円と送料 9,150 円を引いた利益は、156,930 円です。
      </p>
    </ExpandableLine>
  );
  return (
    <ExpandableLineTable
      heading="フリマごとの売上"
      description="12 月 1 日から 31 日まで"
      columnNames={['フリマ', 'アカウント', '振込予定日', '売上']}
    >
      {lineOf('platform-a', 'メルカリ', '¥184,500')}
      {lineOf('platform-b', 'ラクマ', '¥32,800', '振込申請がまだの売上があります')}
    </ExpandableLineTable>
  );
}

function Folds() {
  const [isOpen, setIsOpen] = useState(false);
  return (
    <section className={cn(surfaceClass, 'flex flex-col px-4 py-2')}>
      <FoldHeading
        label="配送の設定"
        contentText="匿名配送・送料込み・2〜3 日で発送"
        isOpen={isOpen}
        onPress={() => setIsOpen(!isOpen)}
        trailing={
          <span role="status" className="text-xs whitespace-nowrap text-success">
            保存しました
          </span>
        }
      />
      {isOpen && <p className="pb-3 text-sm text-ink-soft">発送元は東京都です。</p>}
      <ContentsFold label="詳しい条件" contentNames={['サイズ', '色', 'ブランド']}>
        <p className="py-2 text-sm text-ink-soft">条件はまだありません。</p>
      </ContentsFold>
    </section>
  );
}

function Edges() {
  const [tabName, setTabName] = useState('tab9');
  const tabs = Array.from({ length: 10 }, (_, place) => ({
    tabName: `tab${place}`,
    label: `確認が必要な商品 ${place + 1}`,
    count: place * 111,
  }));
  const longName = 'ヴィンテージ 1980 年代 フランス製 リネン混 ワークジャケット インディゴ染め XL';
  return (
    <div className="flex flex-col gap-4">
      <ScrollingTabs
        tablistLabel="確認の種類"
        tabs={tabs}
        selectedTabName={tabName}
        onTabSelect={setTabName}
        isPinnedToTop
        isFullBleed
        panelId="checks"
      />
      <div id="checks" role="tabpanel" aria-label="確認" className="flex flex-col gap-4">
        <ProductFilter appliedConditionCount={12} opensFieldsInWindowOnWideScreen />
        <section className={cn(surfaceClass, 'px-4 py-2')}>
          <FoldHeading
            label="フリマごとに違う項目"
            contentText={`${longName}、${longName}`}
            contentPlacement={SummaryPlacement.BELOW_LABEL_ON_NARROW}
            isOpen={false}
            onPress={() => {}}
          />
          <FoldHeading
            label="商品コメント"
            contentText={`${longName}、${longName}`}
            isOpen
            onPress={() => {}}
          />
          <ContentsFold label="項目" contentNames={[longName, longName, longName]}>
            {null}
          </ContentsFold>
        </section>
        <ContentsFold
          look={ContentsFoldLook.BOXED}
          label="項目に入る値と、フリマごとの違い"
          contentNames={['商品名']}
        >
          <p className="text-sm leading-6">商品名は、フリマごとに決まった長さで切れます。</p>
        </ContentsFold>
        <ExpandableLineTable heading="アカウント" columnNames={['名前', '', '', '']}>
          <ExpandableLine
            anchorId="long-line"
            title={longName}
            note={`${longName} の売上が、まだ確定していません。`}
            narrowSummary={longName}
            cells={[
              { cellId: 'name', columnName: '名前', content: longName },
              {
                cellId: 'amount',
                columnName: '売上',
                content: '¥12,345,678,900',
                isAlignedEnd: true,
              },
              { cellId: 'count', columnName: '件数', content: '98,765 件', isAlignedEnd: true },
            ]}
            isOpen={false}
            onOpenChange={() => {}}
          >
            {null}
          </ExpandableLine>
        </ExpandableLineTable>
      </div>
    </div>
  );
}
