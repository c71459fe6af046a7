import { useState } from 'react';
import { expect, test, vi } from 'vitest';
import { cdp, page, userEvent } from 'vitest/browser';
import { draw } from '#renderer/testing/draw.tsx';
import { CandidateTextField } from './CandidateButtons.tsx';
import {
  type ChoiceRegistrationAnswer,
  NewChoiceRegistrationLine,
} from './NewChoiceRegistrationLine.tsx';
import { PulldownChoiceButton } from './PulldownChoiceButton.tsx';
import { SegmentedChoice } from './SegmentedChoice.tsx';

function LedgerAccount() {
  const [text, setText] = useState('売上');
  return (
    <CandidateTextField
      label="勘定科目"
      accessibleName="売上の勘定科目"
      text={text}
      onTextChange={setText}
      maxLength={4}
      overLengthText={(length) => `${length} 文字です。`}
      candidates={['売上高', '雑収入']}
    />
  );
}

test('a candidate replaces the text and leaves the focus in the field', async () => {
  draw(<LedgerAccount />);
  const field = page.getByRole('textbox', { name: '売上の勘定科目' });
  const candidate = page.getByRole('button', { name: '売上高' });
  await field.click();
  await candidate.click();
  await expect.element(field).toHaveValue('売上高');
  await expect.element(field).toHaveFocus();
  await expect.element(candidate).toHaveAttribute('aria-pressed', 'true');
  await userEvent.keyboard('{End}など');
  await expect.element(candidate).toHaveAttribute('aria-pressed', 'false');
  await expect.element(field).toHaveAccessibleDescription('5 文字です。');
});

function Rounding({
  isDisabled,
  onChoose,
}: {
  readonly isDisabled: boolean;
  readonly onChoose: (value: string) => void;
}) {
  const [chosenValue, setChosenValue] = useState('3');
  return (
    <SegmentedChoice
      label="端数"
      options={['1', '2', '3'].map((value) => ({ value, label: `${value} 番` }))}
      chosenValue={chosenValue}
      isDisabled={isDisabled}
      onChoose={(value) => {
        onChoose(value);
        setChosenValue(value);
      }}
    />
  );
}

test.each([
  [false, ['1', '2']],
  [true, []],
])('a segmented choice (disabled: %s) follows presses and arrows', async (isDisabled, chosen) => {
  const choose = vi.fn();
  draw(<Rounding isDisabled={isDisabled} onChoose={choose} />);
  const segment = (name: string) => page.getByRole('radio', { name });
  await segment('3 番').click({ force: true });
  await userEvent.keyboard('{ArrowRight}');
  await expect.element(segment(isDisabled ? '3 番' : '1 番')).toHaveFocus();
  await segment('2 番').click({ force: true });
  expect(choose.mock.calls.flat()).toEqual(chosen);
});

test('a pulldown is the system’s own list', async () => {
  const change = vi.fn();
  const choices = [
    { value: '', label: 'すべて' },
    { value: 'RAKUMA', label: 'ラクマ' },
  ];
  draw(
    <PulldownChoiceButton
      accessibleName="フリマで絞り込む"
      value="GONE"
      unsetValue=""
      choices={choices}
      onValueChange={change}
    />,
  );
  const pulldown = page.getByRole('combobox', { name: 'フリマで絞り込む' });
  // Were the first choice shown instead, choosing it would change nothing.
  await expect.element(pulldown).toHaveValue('GONE');
  await pulldown.selectOptions('ラクマ');
  expect(change).toHaveBeenCalledExactlyOnceWith('RAKUMA');
});

function drawRegistration() {
  const answers: PromiseWithResolvers<ChoiceRegistrationAnswer>[] = [];
  const onRegister = vi.fn((_name: string) => {
    const answer = Promise.withResolvers<ChoiceRegistrationAnswer>();
    answers.push(answer);
    return answer.promise;
  });
  draw(
    <NewChoiceRegistrationLine
      openLabel="新しく登録"
      confirmLabel="登録して選ぶ"
      inputAccessibleName="新しい部門の名前"
      maxLength={5}
      onRegister={onRegister}
    />,
  );
  return { onRegister, lastAnswer: () => answers.at(-1) };
}

test('a new name is registered once, and then the line is closed and empty', async () => {
  const { onRegister, lastAnswer } = drawRegistration();
  const open = page.getByRole('button', { name: '新しく登録' });
  const field = page.getByRole('textbox', { name: '新しい部門の名前' });
  await open.click();
  await expect.element(field).toHaveFocus();
  await userEvent.keyboard('{Enter}');
  await cdp().send('Input.imeSetComposition', { text: '古着', selectionStart: 2, selectionEnd: 2 });
  field
    .element()
    .dispatchEvent(
      new KeyboardEvent('keydown', { key: 'Enter', isComposing: true, bubbles: true }),
    );
  expect(onRegister).not.toHaveBeenCalled();
  await cdp().send('Input.insertText', { text: ' 古着 ' });
  await userEvent.keyboard('{Enter}{Enter}の');
  expect(onRegister.mock.calls).toEqual([['古着']]);
  lastAnswer()?.resolve(null);
  await expect.element(open).toHaveFocus();
  await open.click();
  await expect.element(field).toHaveValue('');
});

test('a refused name stays, with the reason, until it is changed', async () => {
  const { onRegister, lastAnswer } = drawRegistration();
  await page.getByRole('button', { name: '新しく登録' }).click();
  const field = page.getByRole('textbox', { name: '新しい部門の名前' });
  const confirm = page.getByRole('button', { name: '登録して選ぶ' });
  await field.fill('輸入した古着');
  await expect.element(field).toHaveAccessibleDescription(/E-SCREEN-266/);
  await expect.element(confirm).toBeDisabled();
  await field.fill('古着');
  await confirm.click();
  lastAnswer()?.reject(new Error('not reached'));
  await expect.element(field).toHaveAccessibleDescription(/E-SCREEN-267/);
  await expect.element(field).toHaveFocus();
  await confirm.click();
  lastAnswer()?.resolve('同じ名前があります。');
  await expect.element(field).toHaveAccessibleDescription('同じ名前があります。');
  await userEvent.type(field, '1');
  await expect.element(field).toHaveAccessibleDescription('');
  await expect.element(field).toHaveValue('古着1');
  expect(onRegister).toHaveBeenCalledTimes(2);
});
