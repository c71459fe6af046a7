import { expect, test, vi } from 'vitest';
import { page } from 'vitest/browser';
import { draw } from '#renderer/testing/draw.tsx';
import { PlatformChoiceChips } from './PlatformChoiceChips.tsx';
import { type PlatformChoiceDetailOpening, PlatformChoiceLine } from './PlatformChoiceLine.tsx';
import { PlatformLogo } from './PlatformLogo.tsx';

const platform = { platformCode: 'EBAY', platformName: 'eBay' };

test('an unavailable marketplace stays as it is and tells why', async () => {
  const change = vi.fn();
  const choiceOf = (unavailableReason: string) => ({
    platform,
    isChosen: true,
    unavailableReason,
  });
  const choicesWith = (reason: string) => (
    <>
      <PlatformChoiceLine choice={choiceOf(reason)} onChosenChange={(next) => change(next)} />
      <PlatformChoiceChips
        groupLabel="対象"
        choices={[choiceOf(reason)]}
        onChosenChange={(code, next) => change(code, next)}
      />
    </>
  );
  const lineBox = page.getByRole('checkbox').first();
  const chip = page.getByRole('checkbox').last();
  const drawAnew = draw(choicesWith('取引中です。'));
  await expect.element(lineBox).toHaveAccessibleDescription('取引中です。');
  await expect.element(page.getByText('eBay: 取引中です。')).toBeVisible();
  await lineBox.click({ force: true });
  await chip.click({ force: true });
  expect(change).not.toHaveBeenCalled();

  drawAnew(choicesWith(''));
  await page.getByText('eBay').first().click();
  await chip.click();
  expect(change.mock.calls).toEqual([[false], ['EBAY', false]]);
});

test('a press on the check box ends on it, though choosing brings details meanwhile', async () => {
  const lineWith = (detailOpening?: PlatformChoiceDetailOpening) => (
    <PlatformChoiceLine
      choice={{ platform, isChosen: true }}
      onChosenChange={() => {}}
      detailOpening={detailOpening}
    />
  );
  const drawAnew = draw(lineWith());
  const pressed = page.getByRole('checkbox').element();
  drawAnew(lineWith({ accessibleName: '設定を開く', onOpen: () => {} }));
  await expect.element(page.getByRole('button', { name: '設定を開く' })).toBeVisible();
  expect(page.getByRole('checkbox').element()).toBe(pressed);
});

test.each([
  ['its check box', { x: 20, y: 22 }],
  ['its name', { x: 120, y: 22 }],
])('a double click on %s chooses a marketplace once', async (_place, position) => {
  const change = vi.fn();
  draw(
    <div data-testid="line">
      <PlatformChoiceLine choice={{ platform, isChosen: false }} onChosenChange={change} />
    </div>,
  );
  await page.getByTestId('line').dblClick({ position });
  expect(change).toHaveBeenCalledOnce();
});

test('a letter stands in for a picture that cannot be loaded', async () => {
  draw(<PlatformLogo platform={platform} />);
  const logo = page.getByRole('img', { name: 'eBay' });
  logo.element().dispatchEvent(new Event('error'));
  await expect.element(logo).toHaveTextContent('E');
});
