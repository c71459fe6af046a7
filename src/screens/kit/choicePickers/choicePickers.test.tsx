import { useState } from 'react';
import { beforeEach, expect, test, vi } from 'vitest';
import { page, userEvent } from 'vitest/browser';
import { draw } from '#renderer/testing/draw.tsx';
import { SummaryLineList } from '#screens/kit/summaryLines/SummaryLineList.tsx';
import { ScreenWindow } from '#screens/kit/windows/ScreenWindow.tsx';
import { ChoiceSelectField } from './ChoiceSelectField.tsx';

beforeEach(async () => {
  await page.viewport(1280, 800);
});

const roundingField = {
  selectedValue: 10,
  choices: [1, 5, 10, 50, 100, 500, 1000, 5000, 10_000, 50_000, 100_000, 500_000].map((yen) => ({
    settingValue: yen,
    label: `${yen} 円`,
  })),
};

function RoundingLine({ onChoose }: { readonly onChoose: (yen: number) => void }) {
  return (
    <SummaryLineList listLabel="価格">
      <ChoiceSelectField label="端数" field={roundingField} onChoose={onChoose} />
    </SummaryLineList>
  );
}

const picker = page.getByRole('button', { name: '端数：10 円' });
const choices = page.getByRole('dialog', { name: '端数' });

test.each([1280, 375])('at %i px a picker sends a change in its own type', async (width) => {
  await page.viewport(width, 800);
  const choose = vi.fn();
  draw(<RoundingLine onChoose={choose} />);
  for (const label of ['10 円', '100 円']) {
    await picker.click();
    await expect.element(page.getByRole('searchbox')).toHaveValue('');
    await page.getByRole('searchbox').fill('10');
    // The second press meets a picker that is disappearing.
    await page.getByRole('option', { name: label, exact: true }).dblClick();
    await expect.element(choices).not.toBeInTheDocument();
    await expect.element(picker).toHaveFocus();
  }
  expect(choose.mock.calls).toEqual([[100]]);
});

test.each([1280, 375])('at %i px a picker opens at the present choice', async (width) => {
  await page.viewport(width, 500);
  const days = Array.from({ length: 60 }, (_, day) => ({ settingValue: day, label: `${day} 日` }));
  draw(
    <SummaryLineList listLabel="発送">
      <ChoiceSelectField
        label="日数"
        field={{ selectedValue: 44, choices: days }}
        onChoose={() => {}}
      />
    </SummaryLineList>,
  );
  await page.getByRole('button', { name: '日数：44 日' }).click();
  await expect.element(page.getByRole('option', { selected: true })).toBeInViewport({ ratio: 1 });
  await page.getByRole('searchbox').fill('日');
  await expect.element(page.getByRole('option').first()).toBeInViewport({ ratio: 1 });
});

function SavedRounding({ saving }: { readonly saving: Promise<void> }) {
  const [isSaving, setIsSaving] = useState(false);
  return (
    <SummaryLineList listLabel="価格">
      <ChoiceSelectField
        label="端数"
        field={roundingField}
        isDisabled={isSaving}
        onChoose={() => {
          setIsSaving(true);
          saving.then(() => setIsSaving(false));
        }}
      />
    </SummaryLineList>
  );
}

test.each([false, true])(
  'a picker disabled while it saves keeps its place for the keyboard (left by Tab: %s)',
  async (isLeft) => {
    const saving = Promise.withResolvers<void>();
    draw(
      <>
        <button type="button">前</button>
        <SavedRounding saving={saving.promise} />
        <button type="button">次へ</button>
      </>,
    );
    await picker.click();
    await userEvent.keyboard('{ArrowDown}{Enter}');
    await expect.element(choices).not.toBeInTheDocument();
    await expect.element(picker).not.toHaveFocus();
    if (isLeft) await userEvent.tab();
    saving.resolve();
    const next = page.getByRole('button', { name: '次へ' });
    await expect.element(isLeft ? next : picker).toHaveFocus();
  },
);

test('a second press on the picker closes it, a third one opens it to be typed in', async () => {
  draw(<RoundingLine onChoose={() => {}} />);
  await picker.click();
  await expect.element(choices).toBeVisible();
  await picker.click();
  await expect.element(choices).not.toBeInTheDocument();
  await picker.click();
  await userEvent.keyboard('{Escape}{Enter}50');
  await expect.element(page.getByRole('searchbox')).toHaveValue('50');
});

test.each([1280, 375])(
  'at %i px a double click opens a picker, and a resize keeps its search text',
  async (width) => {
    await page.viewport(width, 800);
    draw(<RoundingLine onChoose={() => {}} />);
    const searchField = page.getByRole('searchbox');
    await vi.waitFor(async () => {
      // A machine that is slow between the two presses makes two clicks of them. Where it only shows the
      // picker late, that lies over its button.
      if (!searchField.query()) await picker.dblClick({ delay: 50, timeout: 2000 });
      await searchField.fill('50', { timeout: 2000 });
    }, 300_000);
    await page.viewport(1655 - width, 800);
    await expect.element(searchField).toHaveValue('50');
  },
);

test('a picker stays open when the second press of a double click comes before it is ready', async () => {
  draw(<RoundingLine onChoose={() => {}} />);
  const opener = document.querySelector<HTMLElement>('[data-choice-picker]');
  opener?.click();
  await Promise.resolve();
  expect(choices.query()).not.toBeNull();
  // As a press does, before its click.
  opener?.focus();
  await expect.element(picker).toHaveFocus();
  await page.getByRole('searchbox').fill('50', { timeout: 2000 });
});

test('in a window the choices can be reached and closed by themselves', async () => {
  const closeWindow = vi.fn();
  draw(
    <ScreenWindow isOpen onOpenChange={closeWindow} title="価格を変える">
      <RoundingLine onChoose={() => {}} />
    </ScreenWindow>,
  );
  await picker.click();
  await expect.element(page.getByRole('searchbox')).toHaveFocus();
  const list = choices.element();
  await userEvent.wheel(choices, { delta: { y: 200 } });
  await expect.poll(() => list.scrollTop).toBeGreaterThan(0);
  await userEvent.keyboard('{Escape}');
  await expect.element(choices).not.toBeInTheDocument();
  await expect.element(picker).toHaveFocus();
  expect(closeWindow).not.toHaveBeenCalled();
});
