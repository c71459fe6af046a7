import { beforeEach, expect, test } from 'vitest';
import { page, userEvent } from 'vitest/browser';
import { draw } from '#renderer/testing/draw.tsx';
import { InfoHint } from './InfoHint.tsx';

const hint = page.getByRole('button', { name: '手数料の説明' });
const explanation = page.getByRole('tooltip');
const elsewhere = page.getByRole('button', { name: '次へ' });

beforeEach(() => {
  draw(
    <div className="flex justify-between p-20">
      <InfoHint label="手数料">売上から差し引く額です。</InfoHint>
      <button type="button">次へ</button>
    </div>,
  );
});

test('the keyboard focus keeps it open until it moves on', async () => {
  await userEvent.tab();
  await expect.element(explanation).toBeInTheDocument();
  await hint.hover();
  await elsewhere.hover();
  await expect.element(explanation).toBeInTheDocument();
  await userEvent.tab();
  await expect.element(explanation).not.toBeInTheDocument();
});

test('Escape closes it', async () => {
  await userEvent.tab();
  await expect.element(explanation).toBeInTheDocument();
  await userEvent.keyboard('{Escape}');
  await expect.element(explanation).not.toBeInTheDocument();
});

test('the mouse opens it by resting on it and closes it by a press', async () => {
  await hint.hover();
  await expect.element(explanation).toBeInTheDocument();
  await hint.click();
  await expect.element(explanation).not.toBeInTheDocument();
});

test('a tap opens it, the next one closes it', async () => {
  const tap = () => {
    const button = hint.element() as HTMLElement; // found by its role
    for (const type of ['pointerdown', 'pointerup']) {
      button.dispatchEvent(new PointerEvent(type, { bubbles: true, pointerType: 'touch' }));
    }
    button.focus();
    button.click();
  };
  tap();
  await expect.element(explanation).toBeInTheDocument();
  tap();
  await expect.element(explanation).not.toBeInTheDocument();
});
