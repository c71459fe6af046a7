import { useState } from 'react';
import { beforeEach, expect, test, vi } from 'vitest';
import { page, userEvent } from 'vitest/browser';
import { draw } from '#renderer/testing/draw.tsx';
import type { TaxCsvSettings } from '#screens/catalogue/accounting/taxCsvSettings.ts';
import {
  JournalLineRole,
  TaxCsvNameKind,
  TaxCsvSettingField,
} from '#screens/catalogue/accounting/taxCsvVocabulary.ts';
import { TaxSoftware } from '#screens/catalogue/accountingEnums.ts';
import { ServerAnswerKind } from '#screens/catalogue/serverAnswers/serverAnswer.ts';
import { ConfirmDialogHost } from '#screens/kit/confirmDialog/ConfirmDialogHost.tsx';
import type { TaxCsvSettingPort } from '#screens/server/accounting/taxCsvSettingServer.ts';
import {
  createSampleTaxCsvPort,
  SAMPLE_PLATFORMS,
  sampleTaxCsvSettings,
} from './sampleTaxCsvSettings.ts';
import { TaxCsvSettingWindow } from './TaxCsvSettingWindow.tsx';
import { outputLinesSummaryOf } from './taxCsvSettingTexts.ts';
import { useTaxCsvSettings } from './useTaxCsvSettings.ts';

const { SALES, FEE, SHIPPING, RECEIVABLE } = JournalLineRole;
const NOT_REACHED = { kind: ServerAnswerKind.NOT_REACHED } as const;

const button = (name: string) => page.getByRole('button', { name, exact: true });
const openedWindow = page.getByRole('dialog', { name: /^CSV の科目と摘要/ });
const salesAccount = page.getByRole('textbox', { name: '売上の勘定科目' });
const receivableSubAccount = page.getByRole('textbox', { name: '売掛金の補助科目' });

/** Stands for the part of the screen that opens the window. */
function Opener({
  server,
  openingRole,
}: {
  readonly server: TaxCsvSettingPort;
  readonly openingRole: JournalLineRole | null;
}) {
  const inUse = useTaxCsvSettings(server);
  const [isOpen, setIsOpen] = useState(false);
  return (
    <>
      <button type="button" onClick={() => setIsOpen(true)}>
        科目と摘要
      </button>
      <button type="button" onClick={() => inUse.chooseTaxSoftware(TaxSoftware.FREEE)}>
        freee
      </button>
      {inUse.pendingSwitch && (
        <button type="button" onClick={inUse.confirmSwitch}>
          {inUse.pendingSwitch.confirmation.confirmLabel}
        </button>
      )}
      <output>
        {[
          inUse.taxSoftware,
          inUse.settings && outputLinesSummaryOf(inUse.settings),
          (inUse.softwareNotice ?? inUse.settingsNotice)?.errorNumber,
        ].join(' ')}
      </output>
      {isOpen && (
        <TaxCsvSettingWindow
          openingJournalLineRole={openingRole}
          server={server}
          reading={inUse.reading}
          selectedPlatforms={SAMPLE_PLATFORMS}
          includesPayoutFeesInAccounting
          onClose={() => setIsOpen(false)}
        />
      )}
      <ConfirmDialogHost />
    </>
  );
}

const shownOutside = () => document.querySelector('output')?.textContent;

/** Gives the server, whose calls a test can answer otherwise. */
async function openWindow(
  settings: TaxCsvSettings = sampleTaxCsvSettings(),
  openingRole: JournalLineRole | null = null,
) {
  const server = createSampleTaxCsvPort(settings);
  draw(<Opener server={server} openingRole={openingRole} />);
  await button('科目と摘要').click();
  await expect.element(openedWindow).toBeVisible();
  return server;
}

beforeEach(async () => {
  await page.viewport(1280, 800);
});

test('what the tax software would refuse is told at its field, and nothing typed is lost until it is saved', async () => {
  const server = await openWindow();
  await salesAccount.fill('あ'.repeat(25));
  await expect.element(button('保存')).toBeDisabled();
  await expect
    .element(page.getByText('勘定科目が 24 字を超えているため、保存できません。'))
    .toBeVisible();

  await salesAccount.fill('物販😀');
  await page.getByRole('button', { name: /^送料/ }).click();
  const save = vi.spyOn(server, 'editTaxCsvLineSettings');
  save.mockResolvedValueOnce(NOT_REACHED);
  await button('保存').click();
  await expect.element(openedWindow.getByText(/E-SCREEN-101/)).toBeVisible();
  save.mockResolvedValueOnce({
    kind: ServerAnswerKind.REFUSED,
    refusalReason: 'TEXT_NOT_ENCODABLE',
    errorNumber: 'E-ACCOUNTING-231',
    refusedJournalLineRole: SALES,
    refusedSettingField: TaxCsvSettingField.LEDGER_ACCOUNT_NAME,
    refusedNameKind: null,
    maxLength: null,
    unencodableCharacters: ['😀'],
  });
  await button('保存').click();
  await expect.element(salesAccount).toHaveAccessibleDescription(/「😀」（E-ACCOUNTING-231）/);
  await expect.element(salesAccount).toHaveValue('物販😀');

  await salesAccount.fill('物販');
  await expect.element(salesAccount).toBeValid();
  await button('保存').click();
  await expect.element(openedWindow).not.toBeInTheDocument();
  expect(save.mock.lastCall?.[0].lines[0]?.ledgerAccountName).toBe('物販');
  expect(shownOutside()).toBe('YAYOI 売上・販売手数料・送料 ');
});

test('a refusal of a line that is left out, whose fields nobody sees, is told by the window', async () => {
  const server = await openWindow();
  vi.spyOn(server, 'editTaxCsvLineSettings').mockResolvedValueOnce({
    kind: ServerAnswerKind.REFUSED,
    refusalReason: 'NAME_TOO_LONG',
    errorNumber: 'E-ACCOUNTING-209',
    refusedJournalLineRole: JournalLineRole.DONATION,
    refusedSettingField: TaxCsvSettingField.LEDGER_ACCOUNT_NAME,
    refusedNameKind: null,
    maxLength: 24,
    unencodableCharacters: [],
  });
  await button('保存').click();
  await expect.element(page.getByRole('heading', { name: '寄付の行' })).toBeVisible();
  await expect
    .element(page.getByRole('alert'))
    .toMatchTextContent(/弥生の勘定科目は 24 字までです。/);
});

test('a save leaves what another device has changed since the window opened', async () => {
  const settings = sampleTaxCsvSettings();
  const server = await openWindow(settings);
  await salesAccount.fill('物販　');
  await server.editTaxCsvLineSettings({
    taxSoftware: settings.taxSoftware,
    lines: settings.lines.map((line) =>
      line.journalLineRole === FEE ? { ...line, ledgerAccountName: '販売手数料' } : line,
    ),
    receivableLine: { ledgerAccountName: '未収入金', subAccountTemplate: '' },
    payoutFeeLine: null,
  });
  const save = vi.spyOn(server, 'editTaxCsvLineSettings');
  await button('保存').click();
  await expect.element(openedWindow).not.toBeInTheDocument();
  const saved = save.mock.lastCall?.[0];
  expect(saved?.lines.slice(0, 2).map((line) => line.ledgerAccountName)).toEqual([
    '物販',
    '販売手数料',
  ]);
  expect(saved?.receivableLine.ledgerAccountName).toBe('未収入金');
});

test('after a lost answer the account from before can be saved', async () => {
  const server = await openWindow();
  const { editTaxCsvLineSettings } = server;
  const save = vi.spyOn(server, 'editTaxCsvLineSettings').mockImplementationOnce(async (sent) => {
    await editTaxCsvLineSettings(sent);
    return NOT_REACHED;
  });
  await salesAccount.fill('物販');
  await button('保存').click();
  await expect.element(openedWindow.getByText(/E-SCREEN-101/)).toBeVisible();
  await salesAccount.fill('売上高');
  await button('保存').click();
  await expect.element(openedWindow).not.toBeInTheDocument();
  expect(save.mock.lastCall?.[0].lines[0]?.ledgerAccountName).toBe('売上高');
});

test('closing asks only where something would be lost', async () => {
  const server = await openWindow();
  await salesAccount.fill('雑収入');
  await button('閉じる').click();
  await page
    .getByRole('dialog', { name: '保存していない変更があります' })
    .getByText('やめる')
    .click();
  await expect.element(salesAccount).toHaveValue('雑収入');

  await salesAccount.fill('売上高');
  await button('閉じる').click();
  await expect.element(openedWindow).not.toBeInTheDocument();

  await button('科目と摘要').click();
  await salesAccount.fill('雑収入');
  vi.spyOn(server, 'readTaxCsvSettings').mockResolvedValue(NOT_REACHED);
  await button('保存').click();
  await expect.element(openedWindow.getByText(/E-SCREEN-101/)).toBeVisible();
  await button('閉じる').click();
  await expect.element(openedWindow).not.toBeInTheDocument();
});

test('a deleted sub-account leaves every line, and the rest of the draft stays', async () => {
  const subAccount = { nameKind: TaxCsvNameKind.SUB_ACCOUNT, name: '古着' };
  const server = await openWindow(
    sampleTaxCsvSettings({
      isCustomized: true,
      receivableLine: { ledgerAccountName: '売掛金', subAccountTemplate: '古着' },
      registeredNames: [{ ...subAccount, journalLineRolesInUse: [RECEIVABLE] }],
    }),
    RECEIVABLE,
  );
  await page.getByRole('textbox', { name: '売掛金の勘定科目' }).fill('未収入金');
  await page.getByRole('button', { name: /^登録した名前/ }).click();
  const held = Promise.withResolvers<void>();
  const { deleteTaxCsvRegisteredName } = server;
  vi.spyOn(server, 'deleteTaxCsvRegisteredName').mockImplementationOnce(async (...inputs) => {
    await held.promise;
    await deleteTaxCsvRegisteredName(...inputs);
    return NOT_REACHED; // deleted, though the answer gets lost
  });
  await button('「古着」を削除').click();
  await button('削除する').click();
  await expect.element(button('保存')).toBeDisabled();
  held.resolve();
  await expect.element(page.getByText('登録した名前はありません')).toBeVisible();

  const save = vi.spyOn(server, 'editTaxCsvLineSettings');
  await button('保存').click();
  await expect.element(openedWindow).not.toBeInTheDocument();
  expect(save.mock.lastCall?.[0].receivableLine).toEqual({
    ledgerAccountName: '未収入金',
    subAccountTemplate: '',
  });
});

test('a name is registered where it is used, and refused there too', async () => {
  const server = await openWindow(undefined, RECEIVABLE);
  await receivableSubAccount.click();
  await button('新しく登録').click();
  await expect
    .element(page.getByText('補助科目の欄に名前を入力してから押すと、候補に登録します。'))
    .toBeVisible();
  await userEvent.keyboard('{Control>}a{/Control}{Backspace}古着 ');
  vi.spyOn(server, 'registerTaxCsvName').mockRejectedValueOnce(new Error('thrown'));
  vi.spyOn(console, 'error').mockImplementationOnce(() => {});
  await button('新しく登録').click();
  await expect.element(page.getByText(/（E-SCREEN-857）$/)).toBeVisible();
  await button('新しく登録').click();
  await expect.element(button('古着')).toBeVisible();
  await expect.element(page.getByText(/（E-SCREEN-857）$/)).not.toBeInTheDocument();
});

test('settings that may be outdated are not edited: the next save would undo a reset', async () => {
  const server = await openWindow(sampleTaxCsvSettings({ isCustomized: true }));
  await salesAccount.fill('雑収入');
  await button('既定の形式に戻す').click();
  vi.spyOn(server, 'resetTaxCsvLineSettings').mockImplementationOnce(async () => {
    vi.spyOn(server, 'readTaxCsvSettings').mockResolvedValue(NOT_REACHED);
    return { kind: ServerAnswerKind.DONE, doneBody: null };
  });
  await page
    .getByRole('dialog', { name: /既定の形式に戻しますか/ })
    .getByRole('button', { name: '既定の形式に戻す' })
    .click();
  for (const isOpenedAnew of [false, true]) {
    if (isOpenedAnew) {
      await button('閉じる').click();
      await button('科目と摘要').click();
    }
    await expect.element(openedWindow.getByText(/E-SCREEN-101/)).toBeVisible();
    await expect.element(button('保存')).toBeDisabled();
  }
});

test('the draft stays with its software when another device chooses another one', async () => {
  const server = await openWindow(sampleTaxCsvSettings({ isCustomized: true }));
  await salesAccount.fill('物販');
  await server.editTaxCsvSoftware(TaxSoftware.FREEE);
  const save = vi.spyOn(server, 'editTaxCsvLineSettings').mockResolvedValueOnce(NOT_REACHED);
  await button('保存').click();
  await expect.poll(shownOutside).toMatch(/^FREEE/);
  await button('保存').click();
  await expect.element(openedWindow).not.toBeInTheDocument();
  expect(save.mock.lastCall?.[0].taxSoftware).toBe(TaxSoftware.YAYOI);

  await button('科目と摘要').click();
  await expect.element(openedWindow).toHaveAccessibleName('CSV の科目と摘要（freee）');
  await server.editTaxCsvSoftware(TaxSoftware.YAYOI);
  const reset = vi.spyOn(server, 'resetTaxCsvLineSettings');
  await button('既定の形式に戻す').click();
  await page
    .getByRole('dialog', { name: /既定の形式に戻しますか/ })
    .getByRole('button', { name: '既定の形式に戻す' })
    .click();
  await expect.element(openedWindow).toHaveAccessibleName('CSV の科目と摘要（弥生）');
  expect(reset).not.toHaveBeenCalled();
});

test('a description shows what it becomes, and an older answer never replaces a newer one', async () => {
  const server = createSampleTaxCsvPort(sampleTaxCsvSettings());
  const preview = server.previewTaxCsvDescriptions;
  const held = Promise.withResolvers<void>();
  vi.spyOn(server, 'previewTaxCsvDescriptions').mockImplementationOnce(async (...inputs) => {
    await held.promise;
    return preview(...inputs);
  });
  draw(<Opener server={server} openingRole={FEE} />);
  await button('科目と摘要').click();
  await page.getByRole('textbox', { name: '販売手数料の摘要の書式' }).click();
  await userEvent.keyboard('{Control>}{End}{/Control}の手数料');
  const samples = page.getByRole('region', { name: '摘要の見本' });
  const newest = samples.getByText('ラクマ ウールのピーコート 紺 Mの手数料');
  await expect.element(newest).toBeVisible();
  held.resolve();
  await page.getByText('項目に入る値と、フリマごとの違い').click();
  await expect.element(newest).toBeVisible();
});

test('another software is saved after the question, and a failed reading leaves the settings shown', async () => {
  const server = createSampleTaxCsvPort(sampleTaxCsvSettings({ isCustomized: true }));
  draw(<Opener server={server} openingRole={SHIPPING} />);
  await expect.poll(shownOutside).toBe('YAYOI 売上・販売手数料・送料 ');
  const { editTaxCsvSoftware } = server;
  vi.spyOn(server, 'editTaxCsvSoftware')
    .mockResolvedValueOnce(NOT_REACHED)
    // Saved, though the answer gets lost.
    .mockImplementationOnce(async (software) => {
      await editTaxCsvSoftware(software);
      return NOT_REACHED;
    });
  vi.spyOn(server, 'readTaxCsvSettings').mockResolvedValueOnce(NOT_REACHED);
  for (const shown of [
    'YAYOI 売上・販売手数料・送料 E-SCREEN-101',
    'FREEE 売上・販売手数料・送料 ',
  ]) {
    await button('freee').click();
    await button('変更する').click();
    await expect.poll(shownOutside).toBe(shown);
  }
});

test('at phone width a page stands alone, and leads back to the list', async () => {
  await page.viewport(375, 760);
  await openWindow();
  await page.getByRole('button', { name: /^登録した名前/ }).click();
  await expect.element(page.getByRole('heading', { name: '登録した名前' })).toBeVisible();
  await expect.element(button('保存')).not.toBeInTheDocument();
  await button('一覧に戻る').click();
  await expect.element(openedWindow).toBeVisible();
  await expect.element(page.getByRole('button', { name: /^売上/ })).toBeVisible();
});
