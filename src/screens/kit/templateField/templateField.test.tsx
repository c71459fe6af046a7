import { expect, test } from 'vitest';
import { cdp, page, userEvent } from 'vitest/browser';
import { draw } from '#renderer/testing/draw.tsx';
import { TemplateFieldInput } from './TemplateFieldInput.tsx';

const FIELD_CHOICES = [
  { fieldCode: 'platform', fieldName: 'フリマ名', isSometimesEmpty: false },
  { fieldCode: 'sku', fieldName: 'SKU', isSometimesEmpty: true },
];

const box = page.getByRole('textbox', { name: '摘要の書式' });
const bankButton = (name: string) => page.getByRole('button', { name });

/** Draws an input whose owner keeps the template. */
function drawTemplateInput(firstTemplate: string, isDisabled = false) {
  let template = firstTemplate;
  const element = () => (
    <TemplateFieldInput
      label="摘要の書式"
      accessibleName="摘要の書式"
      template={template}
      fieldChoices={FIELD_CHOICES}
      onTemplateChange={keep}
      showsFieldBank
      fieldBankLabel="差し込む項目"
      isDisabled={isDisabled}
    />
  );
  const keep = (newTemplate: string) => {
    template = newTemplate;
    drawAnew(element());
  };
  const drawAnew = draw(element());
  return { template: () => template, replace: keep };
}

function compose(text: string) {
  const end = text.length;
  return cdp().send('Input.imeSetComposition', { text, selectionStart: end, selectionEnd: end });
}

const putCaretAtEnd = async () => {
  await box.click();
  await userEvent.keyboard('{Control>}{End}{/Control}');
};

// Each key acts on what the keys before it left.
test.each([
  ['a blank typed after a field', '{{sku}}', [' a', ' '], '{{sku}} a '],
  ['Backspace after a field', '売上{{platform}}', ['{Backspace}'], '売上'],
  ['Backspace after text', '{{platform}}売上', ['{Backspace}'], '{{platform}}売'],
  ['Backspace before and after a field', 'あ{{sku}}い', ['{ArrowLeft}{Backspace}', 'う'], 'あうい'],
  ['Enter', '売上', ['{Enter}', '{Shift>}{Enter}{/Shift}', '。'], '売上。'],
  ['a field typed by hand', '', ['{{{{sku}}', '{Backspace}'], ''],
  [
    'text at both ends',
    '{{sku}}の{{platform}}',
    ['{Home}', 'あ', '{End}い'],
    'あ{{sku}}の{{platform}}い',
  ],
  ['formatting', '売上', ['{Control>}ab{/Control}', '{End}a'], '売上a'],
])('%s', async (_name, firstTemplate, keys, expected) => {
  const { template } = drawTemplateInput(firstTemplate);
  await putCaretAtEnd();
  for (const key of keys) await userEvent.keyboard(key);
  expect(template()).toBe(expected);
});

test('a field goes to the caret, also after the box has lost the focus, and only once', async () => {
  const { template } = drawTemplateInput('売上');
  await putCaretAtEnd();
  await userEvent.keyboard('{ArrowLeft}');
  await bankButton('フリマ名').click();
  await userEvent.keyboard('の');
  expect(template()).toBe('売{{platform}}の上');

  await userEvent.tab();
  await userEvent.tab();
  document.getSelection()?.removeAllRanges();
  await userEvent.keyboard('{Enter}');
  expect(template()).toBe('売{{platform}}の{{sku}}上');
  await expect.element(box).toHaveFocus();
  await expect.element(bankButton('SKU')).toHaveAccessibleDescription('書式に入っています');
  await bankButton('SKU').click({ force: true });
  expect(template()).toBe('売{{platform}}の{{sku}}上');
});

test('while an input method composes, the box is its own', async () => {
  const { template, replace } = drawTemplateInput('{{platform}}');
  await putCaretAtEnd();
  await compose('うり');
  bankButton('SKU')
    .element()
    .dispatchEvent(new MouseEvent('click', { bubbles: true }));
  await compose('売上');
  expect(template()).toBe('{{platform}}');
  await cdp().send('Input.insertText', { text: '売上' });
  expect(template()).toBe('{{platform}}売上{{sku}}');

  await compose('の');
  replace('振込手数料');
  expect(box.element().textContent).toBe('フリマ名売上SKUの');
  await cdp().send('Input.insertText', { text: 'の' });
  await userEvent.keyboard('。');
  expect(template()).toBe('振込手数料。');
});

test('a pasted text goes in as one plain line', async () => {
  const { template } = drawTemplateInput('売{{sku}}上');
  await putCaretAtEnd();
  await userEvent.keyboard('{Shift>}{ArrowLeft}{ArrowLeft}{/Shift}');
  paste('一行目\r\n{{platform}}');
  await userEvent.keyboard('。');
  expect(template()).toBe('売一行目 platform。');
});

test('a disabled template stays as it is', async () => {
  const { template } = drawTemplateInput('売上{{sku}}', true);
  await box.click({ force: true });
  await userEvent.keyboard('{Backspace}');
  paste('。');
  expect(template()).toBe('売上{{sku}}');
});

/** At the focus, where the browser pastes too. */
function paste(text: string) {
  const clipboardData = new DataTransfer();
  clipboardData.setData('text/plain', text);
  clipboardData.setData('text/html', `<b>${text}</b>`);
  document.activeElement?.dispatchEvent(
    new ClipboardEvent('paste', { clipboardData, bubbles: true, cancelable: true }),
  );
}

test('an emptied box shows its placeholder', async () => {
  const { template } = drawTemplateInput('{{platform}}の売上');
  await putCaretAtEnd();
  await userEvent.keyboard('{Control>}a{/Control}{Delete}');
  expect(template()).toBe('');
  expect(getComputedStyle(box.element(), '::before').content).toContain('文字を入力するか');
});
