import { afterEach, expect, test } from 'vitest';
import { cdp, page, userEvent } from 'vitest/browser';
import { draw } from '#renderer/testing/draw.tsx';
import { buttonPrimaryClass } from '#screens/kit/basics/buttonClasses.ts';
import { OnOffToggle } from '#screens/kit/basics/OnOffToggle.tsx';

const emulate = (value: string) =>
  cdp().send('Emulation.setEmulatedMedia', { features: [{ name: 'forced-colors', value }] });

afterEach(() => emulate('none'));

test('in high contrast a frame tells where the focus is, and a switch keeps its knob', async () => {
  await emulate('active');
  draw(
    <>
      <button type="button" className={buttonPrimaryClass}>
        出品する
      </button>
      <OnOffToggle label="自動で再出品する" isOn onToggle={() => {}} />
    </>,
  );
  const button = page.getByRole('button', { name: '出品する' });
  const toggle = page.getByRole('switch');
  await expect.element(button).toHaveStyle({ outlineWidth: '1px', outlineStyle: 'solid' });
  await userEvent.tab();
  await expect.element(button).toHaveStyle({ outlineWidth: '3px', outlineStyle: 'solid' });
  await expect.element(toggle).toHaveStyle({ outlineStyle: 'none' });
  const knob = toggle.element().querySelector('[aria-hidden] > span') ?? document.body;
  expect(getComputedStyle(knob).backgroundColor).toBe(getComputedStyle(toggle.element()).color);
});
