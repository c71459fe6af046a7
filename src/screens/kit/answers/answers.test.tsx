import { useState } from 'react';
import { beforeEach, expect, test, vi } from 'vitest';
import { page, userEvent } from 'vitest/browser';
import { draw } from '#renderer/testing/draw.tsx';
import { ReplyStepKind, replyBoxViewOf } from '#screens/catalogue/trades/replySteps.ts';
import { AnswerSheet } from './AnswerSheet.tsx';
import { AnswerSheetActions, type AnswerSheetActionsInputs } from './AnswerSheetActions.tsx';
import { ReplyBox } from './ReplyBox.tsx';

const button = (name: string) => page.getByRole('button', { name });

beforeEach(async () => {
  await page.viewport(1280, 800);
});

test('an answer sheet stays open while either answer is sent', async () => {
  const close = vi.fn();
  const sheetWith = (isSending: boolean) => (
    <Sheet
      onDismiss={close}
      decidingOperation={{ label: '売れた', onPress: () => {} }}
      secondaryOperation={{ label: '対象外にする', onPress: () => {}, isSending }}
    />
  );
  const drawAnew = draw(sheetWith(true));
  for (const name of ['やめる', '閉じる', '対象外にする']) {
    await expect.element(button(name)).toBeDisabled();
  }
  await userEvent.keyboard('{Escape}');
  expect(close).not.toHaveBeenCalled();
  drawAnew(sheetWith(false));
  await button('やめる').click();
  expect(close).toHaveBeenCalledOnce();
});

test.each([
  { unavailableReason: '', aside: '注意書き', description: '', isPressable: true },
  {
    unavailableReason: '商品を選んでください。',
    aside: '商品を選んでください。',
    description: '商品を選んでください。',
    isPressable: false,
  },
])('with the reason "$unavailableReason" the sheet says "$aside"', async (row) => {
  draw(
    <Sheet
      decidingOperation={{
        label: '売れた',
        onPress: () => {},
        unavailableReason: row.unavailableReason,
      }}
      footnote="注意書き"
    />,
  );
  await expect.element(page.getByText(row.aside)).toBeVisible();
  const deciding = button('売れた');
  await expect.element(deciding).toHaveAccessibleDescription(row.description);
  expect(deciding.element().matches(':enabled')).toBe(row.isPressable);
});

test('the second press of a double click decides nothing', async () => {
  const press = vi.fn();
  draw(<Sheet decidingOperation={{ label: '対象外にする', onPress: press }} />);
  const pressWith = (detail: number) =>
    button('対象外にする')
      .element()
      .dispatchEvent(new MouseEvent('click', { bubbles: true, detail }));
  await expect.element(button('対象外にする')).toBeVisible();
  pressWith(2);
  expect(press).not.toHaveBeenCalled();
  pressWith(1);
  expect(press).toHaveBeenCalledOnce();
});

test('an answer that was not taken can be given again with the same key', async () => {
  const press = vi.fn();
  const sheetWith = (isSending: boolean) => (
    <Sheet decidingOperation={{ label: '売れた', onPress: press, isSending }} />
  );
  const drawAnew = draw(sheetWith(false));
  await expect.element(button('売れた')).toHaveFocus();
  drawAnew(sheetWith(true));
  await expect.element(button('売れた')).not.toHaveFocus();
  drawAnew(sheetWith(false));
  await expect.element(button('売れた')).toHaveFocus();
});

test('while a reply is sent its text can only be read, and the focus stays in it', async () => {
  const drawAnew = draw(<Reply isSending={false} />);
  const field = page.getByLabelText('返事');
  await field.fill('明日');
  drawAnew(<Reply isSending />);
  await userEvent.keyboard('発送します');
  drawAnew(<Reply isSending={false} />);
  await userEvent.keyboard('、発送します{Enter}');
  await expect.element(field).toHaveValue('明日、発送します\n');
});

function Sheet(actions: AnswerSheetActionsInputs) {
  return (
    <AnswerSheet isOpen title="売上の取り込み" onClose={actions.onDismiss ?? (() => {})}>
      <AnswerSheetActions {...actions} />
    </AnswerSheet>
  );
}

function Reply({ isSending }: { readonly isSending: boolean }) {
  const [draft, setDraft] = useState('');
  const kind = isSending ? ReplyStepKind.SENDING : ReplyStepKind.EDITING;
  return (
    <ReplyBox
      draft={draft}
      view={replyBoxViewOf({ kind, draft })}
      inputLabel="返事"
      onDraftChange={setDraft}
      onSend={() => {}}
    />
  );
}
