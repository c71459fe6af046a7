import { useState } from 'react';
import { useLocation, useNavigate } from 'react-router';
import { expect, test, vi } from 'vitest';
import { page, userEvent } from 'vitest/browser';
import { draw } from '#renderer/testing/draw.tsx';
import type { ScreenTab } from '#screens/catalogue/lists/tabStripPolicy.ts';
import { ExpandableLine, ExpandableLineTable } from './ExpandableLineTable.tsx';
import { FilterContainer } from './FilterContainer.tsx';
import { BackToListButton, ListWithOpened } from './ListWithOpened.tsx';
import { ListWithPage, ListWithPageParentLink } from './ListWithPage.tsx';
import { ScrollingTabs } from './ScrollingTabs.tsx';

const button = (name: string) => page.getByRole('button', { name });

test('a search being typed outlives a change of width', async () => {
  await page.viewport(375, 700);
  draw(<Filter onClear={() => {}} />);
  const search = page.getByRole('searchbox');
  await search.fill('コート');
  await page.viewport(1280, 700);
  await expect.element(button('絞り込み')).not.toBeInTheDocument();
  await expect.element(search).toHaveValue('コート');
  await expect.element(search).toHaveFocus();
});

test('clearing the conditions leaves their window open, the result closes it', async () => {
  await page.viewport(375, 700);
  const clear = vi.fn();
  draw(<Filter onClear={clear} />);
  await button('絞り込み 3').click();
  await button('条件を外す').click();
  expect(clear).toHaveBeenCalledOnce();
  await button('12 件を表示').click();
  await expect.element(page.getByRole('dialog')).not.toBeInTheDocument();
  await expect.element(button('絞り込み 3')).toHaveFocus();
});

test('the keys of a tab strip move selection and focus, and the selected tab stays in view', async () => {
  const drawAnew = draw(<Tabs lastCount={9} />);
  await page.getByRole('tab', { name: 'タブ 0' }).click();
  await userEvent.keyboard('{End}');
  const last = page.getByRole('tab', { name: /^タブ 9/ });
  await expect.element(last).toHaveFocus();
  expect(hiddenWidthOf(last.element())).toBeLessThan(1);

  drawAnew(<Tabs lastCount={10_000_000} />);
  expect(hiddenWidthOf(last.element())).toBeLessThan(1);

  const key = new KeyboardEvent('keydown', { key: 'ArrowRight', bubbles: true, cancelable: true });
  last.element().dispatchEvent(key);
  expect(key.defaultPrevented).toBe(false);
});

test('a line reports only the openings that the seller makes', async () => {
  const change = vi.fn();
  const lineThatIs = (isOpen: boolean) => (
    <ExpandableLineTable heading="売上" columnNames={[]}>
      <ExpandableLine
        anchorId="a"
        title="フリマ A"
        cells={[]}
        isOpen={isOpen}
        onOpenChange={change}
      >
        明細
      </ExpandableLine>
    </ExpandableLineTable>
  );
  const drawAnew = draw(lineThatIs(false));
  await page.getByRole('heading', { name: 'フリマ A' }).click();
  await expect.poll(() => change.mock.calls).toEqual([[true]]);
  drawAnew(lineThatIs(true));
  await expect.element(page.getByText('明細')).toBeVisible();

  const closed = new Promise((done) =>
    document.getElementById('a')?.addEventListener('toggle', done, { once: true }),
  );
  drawAnew(lineThatIs(false));
  await closed;
  await expect.element(page.getByText('明細')).not.toBeVisible();
  expect(change).toHaveBeenCalledOnce();
});

test.each([
  { width: 767, isListVisible: false },
  { width: 768, isListVisible: true },
])('at $width px the list beside what is opened: $isListVisible', async (row) => {
  await page.viewport(1280, 700);
  draw(
    <div style={{ width: row.width }}>
      <ListWithOpened isOpened list={<p>一覧</p>} opened={<BackToListButton onBack={() => {}} />} />
    </div>,
  );
  const list = page.getByText('一覧').element();
  expect(list.checkVisibility({ visibilityProperty: true })).toBe(row.isListVisible);
  const back = document.querySelector('[aria-label="一覧に戻る"]');
  expect(back?.checkVisibility()).toBe(!row.isListVisible);
});

test('going back to a narrow list gives it back its place and the focus', async () => {
  await page.viewport(375, 700);
  draw(<Trades />);
  const trade = button('取引 29');
  await trade.click();
  await userEvent.keyboard('{Tab}{Enter}');
  await expect.element(trade).toHaveFocus();
  await expect.element(trade).toBeInViewport();
});

test('going back to a narrow list that lost what was opened gives the list the focus', async () => {
  await page.viewport(375, 700);
  const listOf = (isOpened: boolean, trade: string | null) => (
    <ListWithOpened
      isOpened={isOpened}
      list={trade && <button type="button">{trade}</button>}
      opened={<p>詳しく</p>}
    />
  );
  const drawAnew = draw(listOf(false, '取引'));
  await button('取引').click();
  drawAnew(listOf(true, '取引'));
  drawAnew(listOf(true, null));
  drawAnew(listOf(false, null));
  expect(document.activeElement).toBe(document.querySelector('[data-list-pane]'));
});

test.each([
  { width: 759, pathAfterBack: '/settings' },
  { width: 760, pathAfterBack: '/' },
])('from a page opened at $width px the way back leads to $pathAfterBack', async (row) => {
  await page.viewport(1280, 700);
  draw(
    <div style={{ width: row.width }}>
      <Settings />
    </div>,
  );
  await button('設定へ').click();
  await page.getByRole('link', { name: '発送' }).click();
  await expect.element(page.getByRole('status')).toHaveTextContent('/settings/shipping');
  await button('戻る').click();
  await expect.poll(() => page.getByRole('status').element().textContent).toBe(row.pathAfterBack);
});

function Filter({ onClear }: { readonly onClear: () => void }) {
  return (
    <FilterContainer
      searchField={<input type="search" aria-label="商品を探す" />}
      filterFields={<input aria-label="在庫" />}
      appliedConditionCount={3}
      openingLabel="絞り込み"
      sheetTitle="絞り込み"
      clearing={{ label: '条件を外す', onClear }}
      resultLabel="12 件を表示"
    />
  );
}

function Trades() {
  const [opened, setOpened] = useState<string | null>(null);
  const names = Array.from({ length: 30 }, (_, place) => `取引 ${place}`);
  return (
    <div style={{ display: 'flex', height: 400 }}>
      <ListWithOpened
        isOpened={opened !== null}
        list={names.map((name) => (
          <button key={name} type="button" className="block h-11" onClick={() => setOpened(name)}>
            {name}
          </button>
        ))}
        opened={opened && <BackToListButton onBack={() => setOpened(null)} />}
      />
    </div>
  );
}

function Tabs({ lastCount }: { readonly lastCount: number }) {
  const [selected, setSelected] = useState('0');
  const tabs = Array.from(
    { length: 10 },
    (_, place): ScreenTab => ({
      tabName: String(place),
      label: `タブ ${place}`,
      count: place === 9 ? lastCount : null,
    }),
  );
  return (
    <div style={{ width: 300 }}>
      <ScrollingTabs
        tablistLabel="種類"
        tabs={tabs}
        selectedTabName={selected}
        onTabSelect={setSelected}
        panelId="panel"
      />
    </div>
  );
}

function hiddenWidthOf(tab: Element): number {
  const strip = tab.parentElement?.getBoundingClientRect();
  const { left, right } = tab.getBoundingClientRect();
  return Math.max((strip?.left ?? 0) - left, right - (strip?.right ?? 0));
}

function Settings() {
  const { pathname } = useLocation();
  const navigate = useNavigate();
  return (
    <>
      <output>{pathname}</output>
      <button type="button" onClick={() => navigate('/settings')}>
        設定へ
      </button>
      <button type="button" onClick={() => navigate(-1)}>
        戻る
      </button>
      <ListWithPage
        listTitle="設定"
        listPath="/settings"
        openedPageName={pathname.split('/')[2] ?? null}
        pages={[
          { pageName: 'platforms', title: 'フリマ', groupTitle: '出品', renderPage: () => null },
          {
            pageName: 'shipping',
            title: '発送',
            groupTitle: '出品',
            renderPage: () => <ListWithPageParentLink to="/settings/platforms" label="フリマへ" />,
          },
        ]}
      />
    </>
  );
}
