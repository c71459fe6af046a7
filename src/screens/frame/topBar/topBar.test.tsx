import { ImagePlusIcon } from 'lucide-react';
import type { ReactNode } from 'react';
import { Link } from 'react-router';
import { toast } from 'sonner';
import { beforeEach, expect, test, vi } from 'vitest';
import { type Locator, page } from 'vitest/browser';
import { draw } from '#renderer/testing/draw.tsx';
import { productSteppingOrderOfListPage } from '#screens/catalogue/product/productStepping.ts';
import type { ProductListQuery } from '#screens/catalogue/productList/productListQuery.ts';
import { FRAMED_SCREENS } from '#screens/frame/framedScreens/framedScreens.tsx';
import { buttonSecondaryClass, buttonSizeClass } from '#screens/kit/basics/buttonClasses.ts';
import { cn } from '#screens/kit/basics/cn.ts';
import { StatusBadge, StatusBadgeIcon } from '#screens/kit/conditions/StatusBadge.tsx';
import { ToastHost } from '#screens/kit/notices/ToastHost.tsx';
import {
  useFrameCountsSharing,
  useScreenTopBarSlot,
} from '#screens/navigation/screenTopBarSharing.tsx';
import { ProductMoreOperations } from '#screens/product/heading/ProductMoreOperations.tsx';
import { ProductSteppingControl } from '#screens/product/heading/ProductSteppingControl.tsx';
import { ScreenTopBarWithScreens } from './ScreenTopBar.tsx';

const bar = page.getByRole('banner');
const logout = bar.getByRole('button', { name: 'ログアウト' });
const back = bar.getByRole('button', { name: '戻る' });

beforeEach(async () => {
  await page.viewport(375, 700);
});

test('a narrow frame has the heading of its screen in the bar', async () => {
  drawFrame(<Screen />);
  await open('bulk-history');
  await expect.element(bar.getByRole('heading', { name: '一括の履歴' })).toBeVisible();
  await expect.element(back).toBeVisible();
  await expect.element(bar.getByText('3 件')).toBeVisible();
  await expect.element(logout).not.toBeInTheDocument();

  await open('sales');
  const titles = bar.getByRole('navigation', { name: '通知と売却とメッセージの切り替え' });
  await expect
    .element(titles.getByRole('link', { name: /^売却.*対応が必要な売却 2 件$/ }))
    .toHaveAttribute('aria-current', 'page');
  // No count stands beside 通知: the unread notifications are counted on the tabs below.
  await expect.element(titles.getByRole('link', { name: '通知', exact: true })).toBeVisible();
  await expect.element(back).not.toBeInTheDocument();
});

test('a notice leaves the way back free on a phone, also while it goes', async () => {
  drawFrame(
    <>
      <Screen />
      <ToastHost />
    </>,
  );
  await open('bulk-history');
  toast.success('保存しました', { duration: Number.POSITIVE_INFINITY });
  const notice = page.getByText('保存しました');
  await expect.element(notice).toBeVisible();
  let isFree = isFreeToPress(back);
  toast.dismiss();
  for (; notice.query(); await new Promise(requestAnimationFrame)) isFree &&= isFreeToPress(back);
  expect(isFree).toBe(true);
});

test('a wide frame has the brand and the logout there', async () => {
  await page.viewport(1024, 700);
  const logOut = vi.fn();
  const drawAnew = drawFrame(<Screen />, { onLogOut: logOut });
  await open('bulk-history');
  expect(bar.element().textContent).toBe('Selvioログアウト');
  await logout.click();
  expect(logOut).toHaveBeenCalledOnce();
  drawAnew(frameOf(<Screen />, { isLoggingOut: true }));
  await expect.element(bar.getByRole('button', { name: 'ログアウトしています…' })).toBeDisabled();
});

test('the operations of a screen leave its title the room', async () => {
  drawFrame(<ScreenWithOperations />);
  await open('photo-upload');
  const title = bar.getByRole('heading', { name: '出品' }).element();
  expect(title.scrollWidth).toBe(title.clientWidth);
  const last = bar.getByRole('button', { name: '写真を選ぶ' }).element();
  expect(last.getBoundingClientRect().right).toBeLessThanOrEqual(375);
});

test.each(['12/26 21:00', '取り下げ待ち'])(
  'a phone shows a product’s state whole beside the steps to the next one: %s',
  async (label) => {
    await page.viewport(390, 700);
    drawFrame(<Product label={label} />);
    await open('products');
    const state = bar.getByText(label).element().parentElement;
    expect(state?.scrollWidth).toBe(state?.clientWidth);
  },
);

type Logout = { readonly onLogOut?: () => void; readonly isLoggingOut?: boolean };

function drawFrame(screen: ReactNode, logoutOfFrame?: Logout) {
  return draw(frameOf(screen, logoutOfFrame));
}

function frameOf(screen: ReactNode, { onLogOut = () => {}, isLoggingOut = false }: Logout = {}) {
  return (
    <ScreenTopBarWithScreens onLogOut={onLogOut} isLoggingOut={isLoggingOut}>
      {screen}
    </ScreenTopBarWithScreens>
  );
}

function ScreenWithOperations() {
  useScreenTopBarSlot({ besideTitle: '?', trailingOperation: OPERATIONS });
  return <Links />;
}

const OPERATIONS = ['スマホで写真を上げる', '写真を選ぶ'].map((label) => (
  <button key={label} type="button" className={cn(buttonSecondaryClass, buttonSizeClass.medium)}>
    <ImagePlusIcon aria-hidden="true" />
    {label}
  </button>
));

function Product({ label }: { readonly label: string }) {
  const icon = label.includes(':') ? { icon: StatusBadgeIcon.CLOCK } : {};
  useScreenTopBarSlot({
    besideTitle: <StatusBadge label={label} tone="info" {...icon} />,
    trailingOperation: PRODUCT_OPERATIONS,
    isScreenTitleHidden: true,
    parentScreenPath: '/screens/products',
  });
  return <Links />;
}

const PRODUCT_OPERATIONS = (
  <>
    <ProductSteppingControl
      openedOrder={productSteppingOrderOfListPage({
        productIds: [7, 8],
        offset: 998,
        totalCount: 2000,
        query: { conditions: {}, sort: {} } as ProductListQuery, // handed on unread
      })}
      currentProductId={8}
      onOpenProduct={() => {}}
    />
    <ProductMoreOperations operations={[{ label: '再読み込み', onSelect: () => {} }]} />
  </>
);

function Screen() {
  useScreenTopBarSlot({ besideTitle: '3 件' });
  useFrameCountsSharing(COUNTS);
  return <Links />;
}

function Links() {
  return (
    <main>
      {FRAMED_SCREENS.map(({ screenPath }) => (
        <Link key={screenPath} to={`/screens/${screenPath}`}>
          {screenPath}
        </Link>
      ))}
    </main>
  );
}

const COUNTS = {
  unresolvedNotificationCount: 5,
  hasNews: true,
  saleAttentionCount: 2,
  unreadPlatformMessageCount: null,
};

function isFreeToPress(control: Locator): boolean {
  const { x, y, width, height } = control.element().getBoundingClientRect();
  return control.element().contains(document.elementFromPoint(x + width / 2, y + height / 2));
}

async function open(screenPath: string) {
  await page.getByRole('main').getByRole('link', { name: screenPath }).click();
}
