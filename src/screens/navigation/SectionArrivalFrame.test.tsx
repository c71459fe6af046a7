import { expect, onTestFinished, test, vi } from 'vitest';
import { page } from 'vitest/browser';
import { draw } from '#renderer/testing/draw.tsx';
import { LinkConfirmingLeaving } from './leaving/LinkConfirmingLeaving.tsx';
import { SectionArrivalFrame } from './SectionArrivalFrame.tsx';

test('a link to a section brings it into view and frames it for a moment, each time', async () => {
  vi.useFakeTimers({ toFake: ['setTimeout', 'clearTimeout'] });
  onTestFinished(() => void vi.useRealTimers());
  draw(
    <>
      <LinkConfirmingLeaving to="#shipping" className="fixed top-0">
        配送
      </LinkConfirmingLeaving>
      <div className="h-[200vh]" />
      <SectionArrivalFrame sectionMark="shipping" aria-label="配送の設定" className="h-dvh" />
    </>,
  );
  const section = page.getByRole('region', { name: '配送の設定' });
  for (const _ of ['the first time', 'again']) {
    scrollTo(0, 0);
    await page.getByRole('link', { name: '配送' }).click();
    await expect.element(section).toHaveAttribute('data-arrived-section');
    await expect.poll(() => section.element().getBoundingClientRect().top).toBeLessThan(20);
    await vi.advanceTimersByTimeAsync(2000);
    await expect.element(section).not.toHaveAttribute('data-arrived-section');
  }
});
