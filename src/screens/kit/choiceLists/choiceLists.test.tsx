import { useState } from 'react';
import { expect, test, vi } from 'vitest';
import { page, userEvent } from 'vitest/browser';
import { draw } from '#renderer/testing/draw.tsx';
import { ChoiceLineForm } from '#screens/catalogue/choices/choiceLinePolicy.ts';
import { SearchableChoicesStateKind } from '#screens/catalogue/choices/searchableChoices.ts';
import { ChoiceLineList } from './ChoiceLineList.tsx';
import { SearchableChoiceList } from './SearchableChoiceList.tsx';

const BRANDS = ['青葉帆布', '北の工房', '三日月製靴', '山吹ニット', '白樺', '港', '灯台', '風花'];
const choicesState = {
  kind: SearchableChoicesStateKind.CHOOSABLE,
  choices: BRANDS.map((label) => ({
    choiceValue: label,
    label,
    supplementText: null,
    groupLabel: null,
    isUnchoosable: label === '港',
  })),
} as const;

function drawBrands(isDisabled = false, chosenValue: string | null = null) {
  const choose = vi.fn();
  const submit = vi.fn((event: React.FormEvent) => event.preventDefault());
  draw(
    <form onSubmit={submit}>
      <SearchableChoiceList
        accessibleName="ブランドの候補"
        fieldLabel="ブランド"
        choicesState={choicesState}
        chosenValue={chosenValue}
        isDisabled={isDisabled}
        onChoose={choose}
      />
    </form>,
  );
  return { choose, submit };
}

const searchField = page.getByRole('searchbox', { name: 'ブランドを探す' });

test('Enter chooses only what the seller aimed at in the list as it stands', async () => {
  const { choose, submit } = drawBrands();
  await searchField.click();
  await userEvent.keyboard('{ArrowDown}{ArrowDown}');
  await expect.element(searchField).toHaveAttribute('aria-activedescendant');
  await searchField.fill('製靴');
  await userEvent.keyboard('{Enter}');
  expect(choose).not.toHaveBeenCalled();

  await userEvent.keyboard('{ArrowDown}');
  const press = (init: KeyboardEventInit) =>
    searchField
      .element()
      .dispatchEvent(new KeyboardEvent('keydown', { bubbles: true, cancelable: true, ...init }));
  press({ key: 'Enter', isComposing: true });
  expect(choose).not.toHaveBeenCalled();
  await userEvent.keyboard('{Enter}');
  expect(choose.mock.calls).toEqual([['三日月製靴']]);
  expect(submit).not.toHaveBeenCalled();
});

test('the keys begin at the present choice', async () => {
  const { choose } = drawBrands(false, '三日月製靴');
  await searchField.click();
  await userEvent.keyboard('{ArrowDown}{Enter}');
  expect(choose.mock.calls).toEqual([['山吹ニット']]);
});

test.each([
  ['a choice that cannot be chosen', false, '港'],
  ['a disabled list', true, '白樺'],
])('%s answers neither keys nor presses', async (_name, isDisabled, label) => {
  const { choose } = drawBrands(isDisabled);
  await page.getByRole('option', { name: label }).click({ force: true });
  await userEvent.keyboard('{Home}{ArrowDown>5/} {Enter}');
  expect(choose).not.toHaveBeenCalled();
});

const offers = [
  { choiceName: 'restore', label: '在庫を戻す' },
  { choiceName: 'relist', label: '出品し直す', unavailableReason: '取引が終わるまで選べません。' },
];

test('a line that decides sends nothing while unavailable or while a decision is on its way', async () => {
  const decide = vi.fn();
  const linesWhile = (isSending: boolean) => (
    <ChoiceLineList
      groupLabel="在庫"
      offers={offers}
      choosing={{ form: ChoiceLineForm.DECIDES_ON_PRESS, isSending, onDecide: decide }}
    />
  );
  const drawAnew = draw(linesWhile(true));
  const restore = page.getByRole('button', { name: '在庫を戻す' });
  await restore.click({ force: true });
  drawAnew(linesWhile(false));
  const relist = page.getByRole('button', { name: '出品し直す' });
  await expect.element(relist).toHaveAccessibleDescription('取引が終わるまで選べません。');
  await relist.click({ force: true });
  expect(decide).not.toHaveBeenCalled();
  await restore.click();
  expect(decide.mock.calls).toEqual([['restore']]);
});

function Lines() {
  const [chosenChoiceName, setChosenChoiceName] = useState<string | null>('restore');
  return (
    <ChoiceLineList
      groupLabel="在庫"
      offers={offers}
      choosing={{
        form: ChoiceLineForm.CHOSEN_BEFORE_DECIDING,
        chosenChoiceName,
        onChosenChange: setChosenChoiceName,
        renderChosenLineContent: (name) => <output>{name}</output>,
      }}
    />
  );
}

test('an unavailable line leaves the chosen line and its content as they are', async () => {
  const submit = vi.fn((event: React.FormEvent) => event.preventDefault());
  draw(
    <form onSubmit={submit}>
      <Lines />
      <button type="submit">保存</button>
    </form>,
  );
  await page.getByRole('radio', { name: '出品し直す' }).click({ force: true });
  await expect.element(page.getByRole('radio', { name: '在庫を戻す' })).toBeChecked();
  await expect.element(page.getByRole('status')).toHaveTextContent('restore');
  await userEvent.keyboard('{Enter}');
  expect(submit).not.toHaveBeenCalled();
});
