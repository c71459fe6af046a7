import { test } from 'vitest';
import { page } from 'vitest/browser';
import { draw } from '#renderer/testing/draw.tsx';
import { samples } from './listingFields.samples.tsx';
test.each([[1000, 700], [375, 760]])('shot %d', async (w, h) => {
  await page.viewport(w, h);
  draw(samples.scenes[1]?.renderScene() as React.ReactNode);
  await page.getByRole('button', { name: 'メルカリの柄：未設定' }).click();
  await page.getByRole('checkbox', { name: '花柄' }).click();
  await page.screenshot({ path: `/tmp/lf/checks-${w}.png` });
});
