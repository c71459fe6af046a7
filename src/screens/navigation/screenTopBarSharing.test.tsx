import { beforeEach, expect, test } from 'vitest';
import { page } from 'vitest/browser';
import { draw } from '#renderer/testing/draw.tsx';
import { useIsNarrowFrameWidth } from '#screens/kit/conditions/widthConditions.tsx';
import { PageHead } from '#screens/kit/layouts/PageHead.tsx';
import { ScreenTopBarSharingProvider, useSharedScreenTopBar } from './screenTopBarSharing.tsx';

const topBarText = () => page.getByRole('banner').element().textContent;

beforeEach(async () => {
  await page.viewport(1023, 700);
});

test('the part that began writing last is shown until it goes', async () => {
  const drawAnew = draw(<Frame counts={['1 件', '2 件']} />);
  expect(topBarText()).toBe('2 件');
  drawAnew(<Frame counts={['10 件', '2 件']} />);
  expect(topBarText()).toBe('2 件');
  drawAnew(<Frame counts={['10 件']} />);
  expect(topBarText()).toBe('10 件');
  expect(page.getByRole('heading').elements()).toEqual([]);
});

test('a wide frame leaves the heading to the screen', async () => {
  draw(<Frame counts={['1 件']} />);
  await page.viewport(1024, 700);
  await expect.element(page.getByRole('heading', { name: '売却' })).toBeVisible();
  expect(document.querySelector('[data-top-bar]')?.textContent).toBe('');
});

function Frame({ counts }: { readonly counts: readonly string[] }) {
  return (
    <ScreenTopBarSharingProvider
      isNarrowFrameWidth={useIsNarrowFrameWidth()}
      logout={{ logOut: () => {}, isLoggingOut: false }}
    >
      <TopBar />
      {counts.map((count, place) => (
        // biome-ignore lint/suspicious/noArrayIndexKey: the place is the part
        <main key={place}>
          <PageHead title="売却" besideTitle={count} />
        </main>
      ))}
    </ScreenTopBarSharingProvider>
  );
}

function TopBar() {
  return <header data-top-bar="">{useSharedScreenTopBar()?.slot?.besideTitle}</header>;
}
