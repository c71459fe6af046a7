import { expect, test, vi } from 'vitest';
import { page } from 'vitest/browser';
import { draw } from '#renderer/testing/draw.tsx';
import { useLostAnswer } from './useLostAnswer.ts';

const onFoundDone = vi.fn();

function StockButton({ read }: { readonly read: { readonly stock: number } }) {
  const lookForResult = useLostAnswer(read);
  const isDoneOn = ({ stock }: typeof read) => stock === 5;
  return (
    <button type="button" onClick={() => lookForResult({ isDoneOn, onFoundDone })}>
      {read.stock}
    </button>
  );
}

test('what was read before a change tells nothing of it', async () => {
  const read = { stock: 5 }; // 6 was saved since
  const drawAnew = draw(<StockButton read={read} />);
  await page.getByRole('button').click();
  for (const stock of [6, 7]) {
    drawAnew(<StockButton read={{ stock }} />);
    await expect.element(page.getByRole('button')).toHaveTextContent(String(stock));
  }
  expect(onFoundDone).not.toHaveBeenCalled();
  drawAnew(<StockButton read={{ stock: 5 }} />);
  await expect.poll(() => onFoundDone).toHaveBeenCalledOnce();
});
