import { expect, test, vi } from 'vitest';
import { page } from 'vitest/browser';
import { draw } from '#renderer/testing/draw.tsx';
import { OperationButton } from '#screens/kit/operations/OperationButton.tsx';

test('a double tap is one press, though a phone calls each tap the first', async () => {
  const list = vi.fn();
  draw(<OperationButton onPress={list}>出品する</OperationButton>);
  const button = page.getByRole('button');
  await expect.element(button).toBeVisible();
  const send = (type: string, clientX = 0) => {
    const init = { bubbles: true, clientX, pointerType: 'touch', detail: type === 'click' ? 1 : 0 };
    button.element().dispatchEvent(new PointerEvent(type, init));
  };
  const pressesAfterTapAt = (clientX: number) => {
    send('pointerdown', clientX);
    send('click', clientX);
    return list.mock.calls.length;
  };
  expect(pressesAfterTapAt(100)).toBe(1);
  expect(pressesAfterTapAt(110)).toBe(1);
  expect(pressesAfterTapAt(300)).toBe(2);
  // The finger has scrolled.
  send('pointercancel');
  expect(pressesAfterTapAt(300)).toBe(3);
});
