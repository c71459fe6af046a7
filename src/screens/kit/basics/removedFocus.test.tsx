import { useState } from 'react';
import { expect, test } from 'vitest';
import { page, userEvent } from 'vitest/browser';
import { draw } from '#renderer/testing/draw.tsx';

function Lines() {
  const [lines, setLines] = useState(['A', 'B', 'C']);
  const [drawing, setDrawing] = useState(1);
  return (
    <main>
      <button type="button">Add</button>
      <ul>
        {lines.map((line) => (
          <li key={line}>
            <button type="button" onClick={() => setLines(lines.filter((one) => one !== line))}>
              {line}
            </button>
          </li>
        ))}
      </ul>
      <section key={drawing}>
        <button type="button" onClick={() => setDrawing(drawing + 1)}>
          Draw anew
        </button>
      </section>
    </main>
  );
}

const expectFocusOn = (name: string) =>
  expect.element(page.getByRole('button', { name, exact: true })).toHaveFocus();

test('the focus stays beside a line that goes, and on a control that is drawn anew', async () => {
  draw(<Lines />);
  await page.getByRole('button', { name: 'B', exact: true }).click();
  for (const next of ['C', 'A', 'Add']) {
    await expectFocusOn(next);
    await userEvent.keyboard('{Enter}');
  }
  const redrawn = page.getByRole('button', { name: 'Draw anew' });
  const before = redrawn.element();
  await redrawn.click();
  await expectFocusOn('Draw anew');
  expect(before.isConnected).toBe(false);
});

test('a line that goes later leaves the page where the seller reads by then', async () => {
  draw(
    <div className="pb-[300vh]">
      <Lines />
    </div>,
  );
  const line = page.getByRole('button', { name: 'B', exact: true }).element() as HTMLElement; // found by its role
  line.focus();
  scrollTo(0, innerHeight);
  line.click();
  await expectFocusOn('C');
  expect(scrollY).toBe(innerHeight);
});
