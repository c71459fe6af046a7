import { expect, test } from 'vitest';
import { page } from 'vitest/browser';
import { draw } from '#renderer/testing/draw.tsx';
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
