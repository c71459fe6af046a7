import { test } from 'vitest';
import { page } from 'vitest/browser';
import { draw } from '#renderer/testing/draw.tsx';
import { ProductListScreenPage } from './ProductListScreenPage.tsx';
import { sampleProduct, sampleProductListPorts } from './sampleProductList.ts';
test('dbg', async () => {
  await page.viewport(1280, 800);
  const products = Array.from({ length: 50 }, (_, i) => sampleProduct(i + 1));
  const t0 = performance.now();
  draw(<ProductListScreenPage ports={sampleProductListPorts(products)} />);
  for (let i = 0; i < 30; i++) {
    await new Promise((r) => setTimeout(r, 100));
    const n = document.querySelectorAll('tbody tr').length;
    const box = document.querySelector('[data-slot=table-container]') as HTMLElement | null;
    console.log(Math.round(performance.now() - t0), n, box?.style.height, document.body.scrollHeight);
  }
});
