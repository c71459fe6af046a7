import { expect, test, vi } from 'vitest';
import { page, userEvent } from 'vitest/browser';
import { draw } from '#renderer/testing/draw.tsx';
import { SelectField } from '#screens/kit/fields/SelectField.tsx';
import { TextField } from '#screens/kit/fields/TextField.tsx';
import { OnOffToggle } from './OnOffToggle.tsx';
import { keepEnterInsideField } from './pressRules.ts';

test('Enter in a field never submits the form around it', async () => {
  const submit = vi.fn((event: React.FormEvent) => event.preventDefault());
  draw(
    <form onSubmit={submit}>
      <TextField label="商品名" value="" onChange={() => {}} shouldKeepEnterFromSubmitting />
    </form>,
  );
  await page.getByLabelText('商品名', { exact: true }).click();
  await userEvent.keyboard('{Enter}');
  expect(submit).not.toHaveBeenCalled();
});

test('an Enter that ends a composition does nothing', () => {
  const act = vi.fn();
  draw(<input aria-label="名前" onKeyDown={(event) => keepEnterInsideField(event, act)} />);
  const field = page.getByLabelText('名前').element();
  const press = (init: KeyboardEventInit) =>
    field.dispatchEvent(
      new KeyboardEvent('keydown', { key: 'Enter', bubbles: true, cancelable: true, ...init }),
    );
  press({ isComposing: true });
  press({ keyCode: 229 });
  expect(act).not.toHaveBeenCalled();
  press({});
  expect(act).toHaveBeenCalledOnce();
});

test.each([
  { state: 'free', inputs: {}, calls: 1, description: '7 日ごと。' },
  {
    state: 'unavailable',
    inputs: { unavailableReason: '変えられません。' },
    calls: 0,
    description: '7 日ごと。 変えられません。',
  },
  { state: 'sending', inputs: { isSending: true }, calls: 0, description: '7 日ごと。' },
])(
  'a toggle that is $state answers $calls presses and keeps the focus',
  async ({ inputs, calls, description }) => {
    const toggle = vi.fn();
    draw(
      <OnOffToggle
        label="自動で再出品"
        description="7 日ごと。"
        isOn={false}
        onToggle={toggle}
        {...inputs}
      />,
    );
    const button = page.getByRole('switch', { name: '自動で再出品' });
    await userEvent.tab();
    await expect.element(button).toHaveFocus();
    await userEvent.keyboard(' ');
    expect(toggle).toHaveBeenCalledTimes(calls);
    await expect.element(button).toHaveAccessibleDescription(description);
  },
);

const option = (value: string, groupLabel?: string) => ({ value, label: value, groupLabel });

test('a value that is not offered does not look like another choice', async () => {
  draw(<SelectField label="配送" value="3" onChange={() => {}} options={[option('1')]} />);
  await expect.element(page.getByRole('combobox', { name: '配送' })).toHaveValue('3');
});

test('a select groups neighbours only', () => {
  draw(
    <SelectField
      label="配送"
      value="1"
      onChange={() => {}}
      options={[option('1', 'A'), option('2', 'A'), option('3'), option('4', 'A')]}
    />,
  );
  const select = page.getByRole('combobox', { name: '配送' }).element();
  expect([...select.children].map((child) => [child.tagName, child.children.length])).toEqual([
    ['OPTGROUP', 2],
    ['OPTION', 0],
    ['OPTGROUP', 1],
  ]);
});
