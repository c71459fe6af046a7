import { expect, test } from 'vitest';
import { page, userEvent } from 'vitest/browser';
import { draw } from '#renderer/testing/draw.tsx';
import { SavingAccounts } from '#screens/catalogue/saving/savingAccounts.ts';
import { SavingAccountsProvider } from '#screens/kit/saving/useSavingAccounts.ts';
import {
  ForcedPhoneWidthProvider,
  useIsNarrowFrameWidth,
  useIsPhoneWidth,
} from './widthConditions.tsx';

function Widths() {
  const widths = [useIsPhoneWidth() && 'phone', useIsNarrowFrameWidth() && 'narrow'];
  return <output>{widths.filter(Boolean).join(' ') || 'wide'}</output>;
}

const shownText = () => page.getByRole('status').element().textContent;

test('the conditions follow the window, or are forced', async () => {
  const drawAnew = draw(<Widths />);
  for (const [width, text] of [
    [767, 'phone narrow'],
    [768, 'narrow'],
    [1023, 'narrow'],
    [1024, 'wide'],
  ] as const) {
    await page.viewport(width, 700);
    await expect.poll(shownText).toBe(text);
  }
  drawAnew(
    <ForcedPhoneWidthProvider>
      <Widths />
    </ForcedPhoneWidthProvider>,
  );
  await expect.poll(shownText).toBe('phone narrow');
});

test('a window made narrow takes no field away in which half of a price stands', async () => {
  await page.viewport(1280, 700);
  const accounts = new SavingAccounts();
  const { account } = accounts.recordOf('product:7', () => ({ kept: null, tellUnsaved: () => {} }));
  account.addOpenField('price', () => {});
  const price = account.fieldOf<number>('price');
  draw(
    <SavingAccountsProvider value={accounts}>
      <Widths />
      <input aria-label="価格" onBlur={() => price.dropText()} />
    </SavingAccountsProvider>,
  );
  await page.getByLabelText('価格').click();
  price.enterText('680', '6800');
  const isNarrow = new Promise((resolve) => {
    matchMedia('(max-width: 1023px)').addEventListener('change', resolve);
  });
  await page.viewport(960, 700);
  await isNarrow;
  expect(shownText()).toBe('wide');
  await userEvent.tab();
  await expect.poll(shownText).toBe('narrow');
});
