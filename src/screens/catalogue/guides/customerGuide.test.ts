import { expect, test } from 'vitest';
import {
  ScreenOperation,
  screenOperationWithValues,
} from '#screens/catalogue/operations/screenOperation.ts';
import {
  failureGuideOf,
  LISTED_SERVER_MISTAKE_GUIDES,
  type ServerFailure,
} from './customerGuide.ts';
import { withTextValues } from './textValues.ts';

const errorNumber = 'E-SAMPLE-001';
const inquiry = '解決しない場合は、エラー番号（E-SAMPLE-001）を添えてお問い合わせください。';
const general = ['処理を完了できませんでした。', '時間をおいてから、再度お試しください。', inquiry];
const restoringRakumaPrice = screenOperationWithValues(ScreenOperation.RESTORE_PLATFORM_PRICE, {
  platformName: 'ラクマ',
});

test.each<[string, ServerFailure, readonly string[]]>([
  [
    "the number's own text wins over the operation, whose values fill it",
    { errorNumber: 'E-PLATFORM-001', screenOperation: restoringRakumaPrice },
    [
      'ラクマで処理を完了できませんでした。',
      '時間をおいてから、再度お試しください。',
      '解決しない場合は、エラー番号（E-PLATFORM-001）を添えてお問い合わせください。',
    ],
  ],
  [
    'a text with a last line of its own gets no other',
    { errorNumber: 'E-API-002' },
    [
      'このアカウントは、Selvio の利用の登録が済んでいません。',
      'お手数ですが、エラー番号（E-API-002）を添えてお問い合わせください。',
    ],
  ],
  [
    "the failure's value wins over the operation's, and is taken literally",
    {
      errorNumber,
      screenOperation: restoringRakumaPrice,
      textValues: { platformName: "$& $' メルカリ" },
    },
    [
      "$& $' メルカリの価格を Selvio の価格に戻せませんでした。",
      '時間をおいてから、再度「Selvio の価格に戻す」を押してください。',
      inquiry,
    ],
  ],
  [
    "a value that the failure leaves open does not take the operation's away",
    { errorNumber, screenOperation: restoringRakumaPrice, textValues: { platformName: undefined } },
    [
      'ラクマの価格を Selvio の価格に戻せませんでした。',
      '時間をおいてから、再度「Selvio の価格に戻す」を押してください。',
      inquiry,
    ],
  ],
  [
    'an operation id stands in for a screen operation',
    { errorNumber, operationId: 'claim_listing_task' },
    ['出品の予定の商品をフリマに出品できませんでした。', 'Selvio が自動で再度試します。', inquiry],
  ],
  [
    'an id of several operations says nothing',
    { errorNumber, operationId: 'edit_product_content' },
    general,
  ],
  ['nor does an inherited name', { errorNumber, operationId: 'constructor' }, general],
  [
    'a missing value takes its brackets with it',
    { errorNumber, operationId: 'delete_content_template' },
    [
      '商品テンプレートを消せませんでした。',
      '時間をおいてから、再度「消す」を押してください。',
      inquiry,
    ],
  ],
  [
    'an empty value is a value',
    { errorNumber, operationId: 'delete_content_template', textValues: { templateName: '' } },
    [
      '商品テンプレート「」を消せませんでした。',
      '時間をおいてから、再度「消す」を押してください。',
      inquiry,
    ],
  ],
  [
    'a code in braces that the seller types stays',
    { errorNumber: 'E-SELLER-711', textValues: { platformName: 'ラクマ' } },
    [
      'タイトルの形に {商品名} が 1 つだけ入っていないので、保存できませんでした。',
      '{商品名} を 1 つだけ入力してください。',
      '解決しない場合は、エラー番号（E-SELLER-711）を添えてお問い合わせください。',
    ],
  ],
])('%s', (_, failure, lines) => {
  expect(failureGuideOf(failure).split('\n')).toEqual(lines);
});

test('no listed text shows the seller an unfilled placeholder', () => {
  const { guideByScreenOperation, textByErrorNumber } = LISTED_SERVER_MISTAKE_GUIDES;
  const shownTexts = [...guideByScreenOperation.values(), ...textByErrorNumber.values()].map(
    (text) => withTextValues(text, {}).replaceAll('{商品名}', ''),
  );
  expect(shownTexts.filter((text) => /[{}]/.test(text))).toEqual([]);
});
