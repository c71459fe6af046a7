import { expect, test } from 'vitest';
import type {
  JournalLineSetting,
  ReceivableLineSetting,
  TaxCsvDraft,
  TaxCsvRefusalDetail,
  TaxCsvSettings,
} from '#screens/catalogue/accounting/taxCsvSettings.ts';
import {
  JournalLineRole,
  TaxCsvNameKind,
  TaxCsvSettingField,
} from '#screens/catalogue/accounting/taxCsvVocabulary.ts';
import { TaxSoftware } from '#screens/catalogue/accountingEnums.ts';
import { ServerAnswerKind } from '#screens/catalogue/serverAnswers/serverAnswer.ts';
import { payoutFeeDescriptionOf, payoutPlatformsOf } from './payoutFeeDescription.ts';
import { SAMPLE_PLATFORMS, sampleTaxCsvSettings } from './sampleTaxCsvSettings.ts';
import { fieldRefusalTextOf, refusalNoticeOfSettingAnswer } from './taxCsvRefusals.ts';
import { saveBlockReasonOf } from './taxCsvSaveBlock.ts';
import {
  draftOf,
  draftWithLineChanged,
  draftWithNameChoice,
  draftWithReceivableLineChanged,
  hasDraftChanged,
  settingsToSaveOf,
} from './taxCsvSettingDraftPolicy.ts';
import { descriptionLineToChangeOf, outputLinesSummaryOf } from './taxCsvSettingTexts.ts';
import { taxSoftwareSwitchConfirmationOf } from './taxSoftwareSwitch.ts';

const { SALES, FEE, SHIPPING, DONATION, PAYOUT_FEE } = JournalLineRole;
const { DEPARTMENT, TAG } = TaxCsvNameKind;
const settings = sampleTaxCsvSettings();

type Change = (draft: TaxCsvDraft) => TaxCsvDraft;
const changed =
  (role: JournalLineRole, changes: Partial<JournalLineSetting>): Change =>
  (draft) =>
    draftWithLineChanged(draft, role, changes);
const receivable =
  (changes: Partial<ReceivableLineSetting>): Change =>
  (draft) =>
    draftWithReceivableLineChanged(draft, changes);
const allOff: Change = (draft) => ({
  ...draft,
  lines: draft.lines.map((line) => ({ ...line, isOutput: false, ledgerAccountName: '' })),
});

test.each<[string, Change, Partial<TaxCsvSettings>, string | null]>([
  ['nothing changed', (draft) => draft, {}, null],
  ['no line', allOff, {}, '出力する行を 1 つ以上選んでください。'],
  [
    'an account of blanks',
    changed(SALES, { ledgerAccountName: ' 　' }),
    {},
    '出力する行の勘定科目を入力してください。',
  ],
  ['no account on a line left out', changed(DONATION, { ledgerAccountName: '' }), {}, null],
  [
    'no receivable account',
    receivable({ ledgerAccountName: '' }),
    {},
    '出力する行の勘定科目を入力してください。',
  ],
  [
    'no receivable account where the file has no such line',
    receivable({ ledgerAccountName: '' }),
    { hasReceivableLine: false },
    null,
  ],
  ['24 characters', changed(FEE, { ledgerAccountName: '𠮷'.repeat(24) }), {}, null],
  [
    '25 characters',
    changed(FEE, { ledgerAccountName: '𠮷'.repeat(25) }),
    {},
    '勘定科目が 24 字を超えているため、保存できません。',
  ],
  [
    'fields, which have no length of their own',
    receivable({ subAccountTemplate: `{{platform_name}}${'あ'.repeat(24)}` }),
    {},
    null,
  ],
  [
    'a long sub-account',
    receivable({ subAccountTemplate: 'あ'.repeat(25) }),
    {},
    '補助科目が 24 字を超えているため、保存できません。',
  ],
  [
    'a payout fee description that only the name of the marketplace makes too long',
    changed(PAYOUT_FEE, { descriptionTemplate: `${'あ'.repeat(62)}{{platform_name}}` }),
    {},
    '振込手数料の行の摘要が 64 字を超えているため、保存できません。',
  ],
  [
    'the same where the file has no payout fees',
    changed(PAYOUT_FEE, { descriptionTemplate: 'あ'.repeat(65), ledgerAccountName: '' }),
    { hasPayoutFeeLine: false },
    null,
  ],
])('%s: the tax software can read it, or the seller is told', (_name, change, more, reason) => {
  const present = { ...settings, ...more };
  const draft = change(draftOf(present));
  expect(saveBlockReasonOf(present, draft, payoutPlatformsOf(SAMPLE_PLATFORMS))).toBe(reason);
});

test('only what differs counts as a change, whatever the order in which names were chosen', () => {
  const withNames =
    (...names: [TaxCsvNameKind, string][]): Change =>
    (draft) =>
      names.reduce((one, [kind, name]) => draftWithNameChoice(one, SALES, kind, name), draft);
  const draft = withNames([TAG, '夏'], [DEPARTMENT, '本店'])(draftOf(settings));
  const saved = { ...settings, lines: draft.lines };
  expect(hasDraftChanged(saved, withNames([TAG, '冬'])(draft))).toBe(true);
  expect(hasDraftChanged(saved, withNames([TAG, '冬'], [TAG, '夏'])(draft))).toBe(false);
});

test('a line that is emptied and left out keeps its account', () => {
  const draft = changed(SHIPPING, { isOutput: false, ledgerAccountName: ' ' })(draftOf(settings));
  const { lines, payoutFeeLine } = settingsToSaveOf(
    { ...settings, hasPayoutFeeLine: false },
    draft,
  );
  expect(lines.map((line) => line.ledgerAccountName)).toEqual([
    '売上高',
    '支払手数料',
    '荷造運賃',
    '事業主貸',
  ]);
  expect(payoutFeeLine).toBeNull();
});

test('the export area tells the lines that are output, and finds the one description to shorten', () => {
  const customized = { ...settings, isCustomized: true };
  expect([settings, customized].map(outputLinesSummaryOf)).toEqual([
    '既定の形式',
    '売上・販売手数料・送料',
  ]);
  expect(descriptionLineToChangeOf(customized)).toBeNull();
  const lines = changed(FEE, { descriptionTemplate: '' })(
    changed(SHIPPING, { isOutput: false })(draftOf(settings)),
  ).lines;
  expect(descriptionLineToChangeOf({ ...customized, lines })).toBe(SALES);
});

test('a payout fee is described by its marketplace only, without what breaks a CSV', () => {
  const template = ' "振込",{{product_name}} {{platform_name}}\n';
  expect(payoutFeeDescriptionOf(template, ' ラクマ, ')).toBe('振込 ラクマ');
});

test.each<[string, Partial<TaxCsvRefusalDetail>, TaxSoftware, string]>([
  [
    'NAME_TOO_LONG',
    { refusedSettingField: TaxCsvSettingField.SUB_ACCOUNT_TEMPLATE, maxLength: 24 },
    TaxSoftware.YAYOI,
    '弥生の補助科目は 24 字までです。（E-ACCOUNTING-201）',
  ],
  [
    'NAME_TOO_LONG',
    {
      refusedSettingField: TaxCsvSettingField.NAME_CHOICE,
      refusedNameKind: DEPARTMENT,
      maxLength: 30,
    },
    TaxSoftware.FREEE,
    'freee の部門は 30 字までです。（E-ACCOUNTING-201）',
  ],
  [
    'TEMPLATE_UNREADABLE',
    { refusedSettingField: TaxCsvSettingField.DESCRIPTION_TEMPLATE },
    TaxSoftware.FREEE,
    '備考の書式に読み込めない項目があります。下の項目のボタンから入れ直してください。（E-ACCOUNTING-201）',
  ],
  [
    'TEXT_NOT_ENCODABLE',
    {
      refusedSettingField: TaxCsvSettingField.LEDGER_ACCOUNT_NAME,
      unencodableCharacters: ['😀', '𠮷'],
    },
    TaxSoftware.YAYOI,
    '申告ソフトで読み込めない文字が含まれています: 「😀」「𠮷」（E-ACCOUNTING-201）',
  ],
])('%s is told at the field that was refused', (refusalReason, detail, software, text) => {
  const refusal = refusalNoticeOfSettingAnswer(
    {
      kind: ServerAnswerKind.REFUSED,
      refusalReason,
      errorNumber: 'E-ACCOUNTING-201',
      refusedJournalLineRole: FEE,
      refusedSettingField: null,
      refusedNameKind: null,
      maxLength: null,
      unencodableCharacters: [],
      ...detail,
    },
    software,
  );
  const field = detail.refusedSettingField ?? TaxCsvSettingField.REGISTERED_NAME;
  expect(fieldRefusalTextOf(refusal, FEE, field)).toBe(text);
  expect(fieldRefusalTextOf(refusal, SALES, field)).toBeNull();
});

test('a switch of the software asks only where choices would stop to apply', () => {
  const { YAYOI, FREEE } = TaxSoftware;
  const questionOf = (taxSoftware: TaxSoftware, next: TaxSoftware, isCustomized = true) =>
    taxSoftwareSwitchConfirmationOf({ ...settings, taxSoftware, isCustomized }, next);
  expect(questionOf(YAYOI, FREEE, false)).toBeNull();
  expect(questionOf(YAYOI, YAYOI)).toBeNull();
  expect(questionOf(YAYOI, FREEE)).toMatchObject({
    title: '申告ソフトを freee に変更しますか？',
    returningNote: '弥生に戻すと、弥生で選択した内容に戻ります。',
  });
  expect(questionOf(FREEE, YAYOI)).toMatchObject({
    title: '申告ソフトを弥生に変更しますか？',
    description:
      '出力する行・勘定科目・書式は、そのまま使います。品目・部門・メモタグは freee 用の選択のため、弥生では補助科目を選び直してください。',
    returningNote: 'freee に戻すと、freee で選択した内容に戻ります。',
  });
});
