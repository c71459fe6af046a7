import { useState } from 'react';
import { expect, test } from 'vitest';
import { page, userEvent } from 'vitest/browser';
import { draw } from '#renderer/testing/draw.tsx';
import { Input } from './Input.tsx';

const field = page.getByRole('textbox');

function Figure({ initialText }: { readonly initialText: string }) {
  const [text, setText] = useState(initialText);
  return (
    <>
      <Input
        aria-label="在庫"
        inputMode="numeric"
        value={text}
        onChange={({ target }) => setText(target.value)}
        className="w-40 text-center"
      />
      <button
        type="button"
        onMouseDown={(event) => event.preventDefault()}
        onClick={() => setText('11')}
      >
        売れた
      </button>
    </>
  );
}

const pressAt = (share: number) => async () => {
  const { width, height } = field.element().getBoundingClientRect();
  await field.click({ position: { x: width * share, y: height / 2 } });
};

test.each([
  ['a press before it', [pressAt(0.02)], '5'],
  ['a press into its digits', [pressAt(0.5)], '5'],
  ['two presses', [pressAt(0.5), pressAt(0.98)], '5'],
  ['Tab and a press', [() => userEvent.tab(), pressAt(0.5)], '5'],
  ['a reading', [pressAt(0.5), () => page.getByRole('button').click()], '5'],
  ['another figure', [pressAt(0.5), () => userEvent.keyboard('1')], '15'],
])('what is typed into a figure after %s', async (_name, steps, expected) => {
  draw(<Figure initialText="12" />);
  for (const step of steps) await step();
  await userEvent.keyboard('5');
  await expect.element(field).toHaveValue(expected);
});

test('a drag selects a part of a figure', async () => {
  draw(<Figure initialText="1234" />);
  await pressAt(0.5)();
  const { width, height } = field.element().getBoundingClientRect();
  await userEvent.dragAndDrop(field, field, {
    sourcePosition: { x: width / 2, y: height / 2 },
    targetPosition: { x: width - 2, y: height / 2 },
  });
  await userEvent.keyboard('0');
  await expect.element(field).toHaveValue('120');
});
