import { expect, test, vi } from 'vitest';
import { page } from 'vitest/browser';
import { draw } from '#renderer/testing/draw.tsx';
import {
  type ServerAnswer,
  ServerAnswerKind,
} from '#screens/catalogue/serverAnswers/serverAnswer.ts';
import type { ContentTemplate } from '#screens/catalogue/settings/contentTemplateForm.ts';
import {
  ContentTemplateSection,
  type ContentTemplateSectionPort,
} from './ContentTemplateSection.tsx';

const DONE = { kind: ServerAnswerKind.DONE, doneBody: null } as const;
const REFUSED = {
  kind: ServerAnswerKind.REFUSED,
  refusalReason: 'CONTENT_TEMPLATE_ABSENT',
  errorNumber: 'E-SELLER-714',
  operationId: 'edit_content_template',
} as const;

const CREATED = { ...DONE, doneBody: { contentTemplateId: 2 } };

const GAMES: ContentTemplate = {
  contentTemplateId: 1,
  name: 'ゲームソフト用',
  titleFormat: null,
  descriptionPrefix: '',
  descriptionSuffix: '',
  isDefault: true,
};

function drawSection(script: Partial<ContentTemplateSectionPort>) {
  const port: ContentTemplateSectionPort = {
    readContentTemplates: async () => ({ ...DONE, doneBody: [GAMES] }),
    createContentTemplate: async () => CREATED,
    editContentTemplate: async () => DONE,
    deleteContentTemplate: async () => DONE,
    setDefaultContentTemplate: async () => DONE,
    ...script,
  };
  draw(<ContentTemplateSection port={port} />);
}

const button = (name: string) => page.getByRole('button', { name, exact: true });
const nameField = page.getByLabelText('商品テンプレートの名前');

test('a template is created once: until it stands in the list nothing can be pressed', async () => {
  const created = { ...GAMES, contentTemplateId: 2, name: '古着', isDefault: false };
  const rereading = Promise.withResolvers<ServerAnswer<readonly ContentTemplate[]>>();
  const readContentTemplates = vi.fn(() => rereading.promise);
  readContentTemplates.mockResolvedValueOnce({ ...DONE, doneBody: [] });
  const createContentTemplate = vi.fn(async () => CREATED);
  drawSection({ readContentTemplates, createContentTemplate });
  expect(button('商品テンプレートを作る').query()).toBeNull();
  await expect.element(page.getByText('まだ商品テンプレートはありません。')).toBeVisible();

  await button('商品テンプレートを作る').click();
  await button('保存').click();
  await expect
    .element(page.getByRole('alert'))
    .toHaveTextContent('商品テンプレートの名前を入力してください。');
  await nameField.fill(' 古着 ');
  await button('保存').click();
  await expect.element(button('保存')).toBeDisabled();
  rereading.resolve({ ...DONE, doneBody: [created] });
  await expect.element(page.getByRole('listitem')).toMatchTextContent(/^古着/);
  await expect.element(nameField).not.toBeInTheDocument();
  expect(createContentTemplate).toHaveBeenCalledExactlyOnceWith(
    { name: '古着', titleFormat: null, descriptionPrefix: '', descriptionSuffix: '' },
    false,
  );
});

test('a template that another device has changed is edited as it is by now', async () => {
  const readContentTemplates = vi.fn(async () => ({ ...DONE, doneBody: [GAMES] }));
  drawSection({ readContentTemplates });
  await expect.element(page.getByRole('listitem')).toMatchTextContent(/^ゲームソフト用/);
  readContentTemplates.mockResolvedValue({ ...DONE, doneBody: [{ ...GAMES, name: 'ゲーム機用' }] });
  window.dispatchEvent(new Event('focus'));
  await expect.element(page.getByRole('listitem')).toMatchTextContent(/^ゲーム機用/);
  await button('直す').click();
  await expect.element(nameField).toHaveValue('ゲーム機用');
});

test('a template whose answer got lost is created all the same, and not offered for a second try', async () => {
  const readContentTemplates = vi.fn(async () => ({ ...DONE, doneBody: [GAMES] }));
  drawSection({
    readContentTemplates,
    createContentTemplate: async (content, isDefault) => {
      const created = { ...content, contentTemplateId: 2, isDefault };
      readContentTemplates.mockResolvedValue({ ...DONE, doneBody: [GAMES, created] });
      return { kind: ServerAnswerKind.NOT_REACHED };
    },
  });
  await button('商品テンプレートを作る').click();
  await nameField.fill('古着');
  await button('保存').click();
  await expect.element(nameField).not.toBeInTheDocument();
  await expect.element(page.getByRole('alert')).not.toBeInTheDocument();
});

test('what another device has changed since the form opened stays, unless it was typed here too', async () => {
  const readContentTemplates = vi.fn(async () => ({ ...DONE, doneBody: [GAMES] }));
  const editContentTemplate = vi.fn(async () => DONE);
  drawSection({ readContentTemplates, editContentTemplate });
  await button('直す').click();
  await nameField.fill('ゲーム機用');
  const changedElsewhere = {
    ...GAMES,
    name: 'ソフト用',
    descriptionSuffix: '動作を確認しました。',
  };
  readContentTemplates.mockResolvedValue({ ...DONE, doneBody: [changedElsewhere] });
  await button('保存').click();
  await expect.element(nameField).not.toBeInTheDocument();
  expect(editContentTemplate).toHaveBeenCalledExactlyOnceWith(
    GAMES.contentTemplateId,
    expect.objectContaining({ name: 'ゲーム機用', descriptionSuffix: '動作を確認しました。' }),
  );
});

test.each([
  [REFUSED, /E-SELLER-714/],
  [{ kind: ServerAnswerKind.NOT_REACHED } as const, /E-SCREEN-101/],
])(
  'what was typed stays after a failure, and the list tells what has become of the template, case %#',
  async (answer, notice) => {
    const readContentTemplates = vi.fn(async () => ({ ...DONE, doneBody: [GAMES] }));
    drawSection({ readContentTemplates, editContentTemplate: async () => answer });
    await button('直す').click();
    await nameField.fill('ゲーム機用');
    readContentTemplates.mockResolvedValue({ ...DONE, doneBody: [] });
    await button('保存').click();
    await expect.element(page.getByRole('alert')).toMatchTextContent(notice);
    await expect.element(nameField).toHaveValue('ゲーム機用');
    await expect.element(button('直す')).not.toBeInTheDocument();
  },
);
