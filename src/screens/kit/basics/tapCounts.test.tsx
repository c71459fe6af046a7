import { expect, test, vi } from 'vitest';
import { type Locator, page } from 'vitest/browser';
import { draw } from '#renderer/testing/draw.tsx';
import { OperationButton } from '#screens/kit/operations/OperationButton.tsx';

test('a double tap is one press, though a phone calls each tap the first', async () => {
  const list = vi.fn();
  draw(<OperationButton onPress={list}>出品する</OperationButton>);
  const button = page.getByRole('button');
  await expect.element(button).toBeVisible();
  const pressesAfterTapAt = (clientX: number) => {
    tap(button, clientX);
    return list.mock.calls.length;
  };
  expect(pressesAfterTapAt(100)).toBe(1);
  expect(pressesAfterTapAt(110)).toBe(1);
  expect(pressesAfterTapAt(300)).toBe(2);
  // The finger has scrolled.
  send(button, 'pointercancel');
  expect(pressesAfterTapAt(300)).toBe(3);
});

test('the second tap does not press what the first has put under the finger', async () => {
  const open = vi.fn();
  draw(
    <>
      <button type="button">出品する</button>
      <button type="button" onClick={open}>
        会計
      </button>
    </>,
  );
  const navigation = page.getByRole('button', { name: '会計' });
  await expect.element(navigation).toBeVisible();
  tap(page.getByRole('button', { name: '出品する' }), 100);
  tap(navigation, 110);
  expect(open).not.toHaveBeenCalled();
  tap(navigation, 300);
  expect(open).toHaveBeenCalledOnce();
});

function tap(control: Locator, clientX: number): void {
  send(control, 'pointerdown', clientX);
  send(control, 'click', clientX);
}

function send(control: Locator, type: string, clientX = 0): void {
  const init = { bubbles: true, clientX, pointerType: 'touch', detail: type === 'click' ? 1 : 0 };
  control.element().dispatchEvent(new PointerEvent(type, init));
}
