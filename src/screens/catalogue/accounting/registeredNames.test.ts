import { expect, test } from 'vitest';
import { TaxSoftware } from '../accountingEnums.ts';
import {
  deletionConfirmationOf,
  registeredNameGroupsOf,
  subAccountCandidatesOf,
} from './registeredNames.ts';
import type { TaxCsvSettings } from './taxCsvSettings.ts';
import { JournalLineRole, nameBeforeParticleOf, TaxCsvNameKind } from './taxCsvVocabulary.ts';

const { SUB_ACCOUNT, DEPARTMENT, TAG, ITEM } = TaxCsvNameKind;
const registered = (nameKind: TaxCsvNameKind, ...journalLineRolesInUse: JournalLineRole[]) => ({
  nameKind,
  name: '本店',
  journalLineRolesInUse,
});

test('who uses a name is told in the order of the lines', () => {
  const { FEE, PAYOUT_FEE, SALES } = JournalLineRole;
  const names = [registered(DEPARTMENT, FEE, SALES, PAYOUT_FEE), registered(TAG)];
  expect(registeredNameGroupsOf(names, [TAG, ITEM, DEPARTMENT])).toStrictEqual([
    { nameKind: TAG, kindName: 'タグ', nameLines: [{ name: '本店', inUseText: null }] },
    {
      nameKind: DEPARTMENT,
      kindName: '部門',
      nameLines: [{ name: '本店', inUseText: '売上・販売手数料・振込手数料で使用中' }],
    },
  ]);
  expect(names.map(deletionConfirmationOf)).toMatchObject([
    {
      title: '「本店」を削除しますか？',
      description: '売上・販売手数料・振込手数料の行の部門が「なし」になります。',
    },
    null,
  ]);
});

test('a sub-account is a fact of the sale or a registered name', () => {
  const settings: TaxCsvSettings = {
    taxSoftware: TaxSoftware.YAYOI,
    isCustomized: true,
    hasReceivableLine: true,
    lines: [],
    receivableLine: { ledgerAccountName: '売掛金', subAccountTemplate: '' },
    ledgerAccountCandidates: new Map(),
    nameKinds: [SUB_ACCOUNT],
    registeredNames: [registered(TAG), registered(SUB_ACCOUNT)],
    nameMaxLengths: new Map(),
    descriptionMaxLength: null,
    descriptionFields: [],
    subAccountFields: [
      { fieldCode: 'platform_name', isSometimesEmpty: false },
      { fieldCode: 'of_a_newer_server', isSometimesEmpty: false },
    ],
    hasPayoutFeeLine: false,
    payoutFeeLine: null,
  };
  expect(subAccountCandidatesOf('{{platform_name}}', settings)).toStrictEqual([
    {
      candidateText: 'フリマ名',
      isFieldChip: true,
      template: '{{platform_name}}',
      isChosen: true,
    },
    { candidateText: '本店', isFieldChip: false, template: '本店', isChosen: false },
  ]);
});

test('a particle keeps its distance from Latin letters and digits', () => {
  expect(['freee', '弥生', '2', 'Ａ'].map(nameBeforeParticleOf)).toStrictEqual([
    'freee ',
    '弥生',
    '2 ',
    'Ａ',
  ]);
});
