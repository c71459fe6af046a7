import { useState } from 'react';
import { SummaryTone } from '#screens/catalogue/lists/summaryLinePolicy.ts';
import {
  buttonPrimaryClass,
  buttonSecondaryClass,
  buttonSizeClass,
} from '#screens/kit/basics/buttonClasses.ts';
import { cn } from '#screens/kit/basics/cn.ts';
import { surfaceClass } from '#screens/kit/basics/controlClasses.ts';
import {
  declareScreenSamples,
  StandardSampleScene,
  sampleScene,
} from '#screens/kit/samples/screenSamples.ts';
import {
  BackToListButton,
  ListWithOpened,
  ListWithOpenedColumn,
  ListWithOpenedPlacement,
} from './ListWithOpened.tsx';
import { ListWithPage, type ListWithPageEntry, ListWithPageParentLink } from './ListWithPage.tsx';
import { ScreenListWithBand } from './ScreenListWithBand.tsx';

export const samples = declareScreenSamples('list-layouts', '一覧と開いたもの', [
  sampleScene(StandardSampleScene.EMPTY, '何も開いていない', () => <Messages openedName={null} />),
  sampleScene(StandardSampleScene.TYPICAL, 'メッセージと設定', () => (
    <div className="flex flex-col gap-6">
      <Messages openedName="佐藤" />
      <Settings openedPageName="accounts" />
    </div>
  )),
  sampleScene(StandardSampleScene.EDGE, '窓の中と長い一覧', () => (
    <div className="flex flex-col gap-6">
      <div className="max-w-4xl">
        <Messages openedName={null} placement={ListWithOpenedPlacement.WINDOW} />
      </div>
      <Settings openedPageName={null} />
      <Selection />
    </div>
  )),
]);

const PARTNERS = ['佐藤', 'ゆきのアンティークと古い道具の店', '田中', '鈴木', 'はる', '山本'];

function Messages({
  openedName,
  placement,
}: {
  readonly openedName: string | null;
  readonly placement?: ListWithOpenedPlacement;
}) {
  const [opened, setOpened] = useState(openedName);
  return (
    <div className="flex h-96 flex-col">
      <ListWithOpenedColumn>
        <div className={cn(surfaceClass, 'flex min-h-0 flex-1 flex-col overflow-clip')}>
          <ListWithOpened
            placement={placement}
            isOpened={opened !== null}
            list={
              <ul className="divide-y divide-line">
                {PARTNERS.map((name) => (
                  <li key={name}>
                    <button
                      type="button"
                      aria-current={name === opened}
                      onClick={() => setOpened(name)}
                      className="flex min-h-16 w-full flex-col justify-center px-4 text-left hover:bg-hover aria-[current=true]:bg-fill"
                    >
                      <span className="font-medium">{name}</span>
                      <span className="text-xs text-ink-faint">発送はいつごろになりますか？</span>
                    </button>
                  </li>
                ))}
              </ul>
            }
            opened={
              opened === null ? (
                <p className="p-8 text-center text-ink-faint">左の一覧から開いてください</p>
              ) : (
                <div className="flex flex-col gap-3 p-4">
                  <div className="flex items-center gap-2">
                    <BackToListButton className="-ml-2" onBack={() => setOpened(null)} />
                    <h2 className="font-semibold">{opened}</h2>
                  </div>
                  <p className="leading-6">発送はいつごろになりますか？</p>
                </div>
              )
            }
          />
        </div>
      </ListWithOpenedColumn>
    </div>
  );
}

const SETTINGS_PAGES: readonly ListWithPageEntry[] = [
  {
    pageName: 'platforms',
    title: '利用するフリマ',
    groupTitle: 'フリマ',
    summary: '5 つ',
    renderPage: () => <p className="leading-6">出品するフリマを選びます。</p>,
  },
  {
    pageName: 'accounts',
    title: 'アカウント',
    groupTitle: 'フリマ',
    summary: 'ログインが必要です',
    summaryTone: SummaryTone.ATTENTION,
    renderPage: () => (
      <>
        <ListWithPageParentLink to="/settings/platforms" label="利用するフリマ" />
        <p className="leading-6">メルカリに、もう一度ログインしてください。</p>
      </>
    ),
  },
  {
    pageName: 'shipping',
    title: '発送と、売れたあとに自動で送る文面',
    groupTitle: '出品',
    summary: '匿名配送・送料込み・2〜3 日で発送・東京都から',
    renderPage: () => null,
  },
];

function Settings({ openedPageName }: { readonly openedPageName: string | null }) {
  return (
    <div className={surfaceClass}>
      <ListWithPage
        listTitle="設定"
        listPath="/settings"
        pages={SETTINGS_PAGES}
        openedPageName={openedPageName}
        listFooter={<p className="text-center text-xs text-ink-faint">Selvio 1.0.0</p>}
      />
    </div>
  );
}

function Selection() {
  return (
    <div className={cn(surfaceClass, 'flex min-h-64 flex-col overflow-clip')}>
      <ScreenListWithBand
        list={<p className="p-4">取り込む出品 24 件</p>}
        band={
          <div className="flex items-center justify-end gap-2 bg-fill p-3">
            <button type="button" className={cn(buttonSecondaryClass, buttonSizeClass.medium)}>
              あとで
            </button>
            <button type="button" className={cn(buttonPrimaryClass, buttonSizeClass.medium)}>
              取り込む
            </button>
          </div>
        }
      />
    </div>
  );
}
