import { expect, test, vi } from 'vitest';
import { page } from 'vitest/browser';
import { draw } from '#renderer/testing/draw.tsx';
import { nextReadingNumber, RecordReading } from '#screens/catalogue/saving/recordReading.ts';
import { SavingAccount } from '#screens/catalogue/saving/savingAccount.ts';
import {
  type ServerAnswer,
  ServerAnswerKind,
} from '#screens/catalogue/serverAnswers/serverAnswer.ts';
import { SavedSettings } from './savedSettings.ts';
import { useSettingsEdit } from './useSettingsEdit.ts';
import {
  type SettingsSavingPlace,
  type ShownSettings,
  useShownSettings,
} from './useShownSettings.ts';

type Settings = { readonly fields: Readonly<Record<string, string>> };

const DONE: ServerAnswer = { kind: ServerAnswerKind.DONE, doneBody: null };
const REFUSED: ServerAnswer = {
  kind: ServerAnswerKind.REFUSED,
  refusalReason: 'SHIPPING_VALUE_NOT_ACCEPTED',
  errorNumber: 'E-1',
};

function FieldEditor({
  shown,
  name,
  send,
}: {
  readonly shown: ShownSettings<Settings>;
  readonly name: string;
  readonly send: (edit: Partial<Settings>) => Promise<ServerAnswer>;
}) {
  const { notice, requestEdit } = useSettingsEdit(shown, {
    send,
    editAfterRefusal: (_refusal, edit) =>
      edit.fields?.color ? { fields: { ...edit.fields, color: '黒' } } : null,
  });
  const choose = () => requestEdit(({ fields }) => ({ fields: { ...fields, [name]: '赤' } }));
  return (
    <button type="button" disabled={shown.isSending} onClick={choose}>
      {name}
      {notice?.text}
    </button>
  );
}

type EditorsInputs = {
  readonly place: SettingsSavingPlace;
  readonly readingNumber: number;
  readonly fields?: Settings['fields'];
  readonly send: (edit: Partial<Settings>) => Promise<ServerAnswer>;
};

/** Two editors of one record. Each sends the whole of it. */
function Editors({ fields = {}, place, readingNumber, send }: EditorsInputs) {
  const read = { value: { fields }, readingNumber };
  const shown = useShownSettings<Settings>(place, 'MERCARI', read);
  return (
    <>
      <FieldEditor shown={shown} name="size" send={send} />
      <FieldEditor shown={shown} name="color" send={send} />
      <output>{JSON.stringify(shown.settings.fields)}</output>
    </>
  );
}

function drawEditors(send: EditorsInputs['send'], tellUnsaved = () => {}) {
  const place = {
    account: new SavingAccount({ tellUnsaved }),
    savedSettings: new SavedSettings(),
  };
  const drawAnew = draw(<Editors place={place} readingNumber={0} send={send} />);
  return (readingNumber: number | null, fields?: Settings['fields']) =>
    drawAnew(
      readingNumber !== null && (
        <Editors place={place} readingNumber={readingNumber} fields={fields} send={send} />
      ),
    );
}

const shownFields = page.getByRole('status');

test('an editor builds on what another one has saved, until a later reading tells', async () => {
  const sent: Partial<Settings>[] = [];
  const drawReading = drawEditors(async (edit) => {
    sent.push(edit);
    return edit.fields?.color === '赤' ? REFUSED : DONE;
  });
  await page.getByRole('button', { name: 'size' }).click();
  await expect.element(shownFields).toHaveTextContent('{"size":"赤"}');
  await page.getByRole('button', { name: 'color' }).click();
  await expect.element(shownFields).toHaveTextContent('{"size":"赤","color":"黒"}');
  expect(sent.map(({ fields }) => fields)).toStrictEqual([
    { size: '赤' },
    { size: '赤', color: '赤' },
    { size: '赤', color: '黒' },
  ]);

  await new RecordReading(async () => ({ isRead: true, record: null })).reread();
  drawReading(nextReadingNumber() - 1);
  await expect.element(shownFields).toHaveTextContent('{}');
});

test('while an edit is sent no editor takes another one, and a failure changes nothing', async () => {
  const answer = Promise.withResolvers<ServerAnswer>();
  drawEditors(() => answer.promise);
  await page.getByRole('button', { name: 'size' }).click();
  await expect.element(page.getByRole('button', { name: 'color' })).toBeDisabled();
  answer.resolve(REFUSED);
  await expect
    .element(page.getByRole('button', { name: 'size' }))
    .toHaveTextContent('sizeこのフリマでは選べない配送の設定です。');
  await expect.element(page.getByRole('button', { name: 'color' })).toBeEnabled();
  await expect.element(shownFields).toHaveTextContent('{}');
});

test('a change that fails when its editor has gone is told elsewhere', async () => {
  const answer = Promise.withResolvers<ServerAnswer>();
  const tellUnsaved = vi.fn();
  const drawReading = drawEditors(() => answer.promise, tellUnsaved);
  await page.getByRole('button', { name: 'size' }).click();
  drawReading(null);
  answer.resolve(REFUSED);
  const text = 'このフリマでは選べない配送の設定です。';
  await expect
    .poll(() => tellUnsaved)
    .toHaveBeenCalledExactlyOnceWith('', { text, errorNumber: 'E-1' });
});

test('a lost answer is told until a later reading shows what was sent', async () => {
  const drawReading = drawEditors(async () => ({ kind: ServerAnswerKind.NOT_REACHED }));
  const size = page.getByRole('button', { name: /^size/ });
  await size.click();
  await expect.element(size).toMatchTextContent('接続できませんでした');
  drawReading(nextReadingNumber(), { size: '青' });
  await expect.element(size).toMatchTextContent('接続できませんでした');
  drawReading(nextReadingNumber(), { size: '赤' });
  await expect.element(size).toHaveTextContent('size');
});
