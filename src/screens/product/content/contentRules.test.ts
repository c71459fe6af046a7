import { expect, test } from 'vitest';
import { AiGenerationOutcome } from '#screens/catalogue/product/productAnswerEnums.ts';
import type { ListingSetting, ProductDetail } from '#screens/catalogue/product/productDetail.ts';
import { ServerAnswerKind } from '#screens/catalogue/serverAnswers/serverAnswer.ts';
import {
  ProductContentField,
  productTextProblemOf,
  variationFieldProblemOf,
} from '#screens/productFields/productContentCheck.ts';
import {
  type AiGenerationAnswer,
  checkAiInstruction,
  decideAiGenerationChoice,
  noticeOfAiGenerationAnswer,
  photoUploadGenerationNoticesOf,
} from './aiGeneration.ts';
import { aiTitleShorteningTargetOf, variationTitleLengthsOf } from './aiTitleShortening.ts';
import { contentTemplateChoicesOf, keptContentTemplateIdOf } from './contentTemplateChoices.ts';
import { titleShorteningNoticesOf } from './titleShorteningNotices.ts';

test.each([
  { enteredText: '👕'.repeat(130), errorNumber: undefined },
  { enteredText: '👕'.repeat(131), errorNumber: 'E-SCREEN-452' },
  // Blanks at the ends are saved, so they count.
  { enteredText: `${'あ'.repeat(129)}  `, errorNumber: 'E-SCREEN-452' },
])('a product name of $enteredText.length units: $errorNumber', ({ enteredText, errorNumber }) => {
  const problem = productTextProblemOf(ProductContentField.PRODUCT_NAME, enteredText);
  expect(problem?.errorDescription.number).toBe(errorNumber);
});

test.each([
  {
    field: ProductContentField.VARIATION_NAME,
    enteredText: `  ${'M'.repeat(64)}  `,
    errorNumber: undefined,
  },
  { field: ProductContentField.VARIATION_NAME, enteredText: '   ', errorNumber: 'E-SCREEN-451' },
  {
    field: ProductContentField.VARIATION_NAME,
    enteredText: '   ',
    variationCount: 1,
    errorNumber: undefined,
  },
  { field: ProductContentField.SKU_CODE, enteredText: '', errorNumber: undefined },
  { field: ProductContentField.SKU_CODE, enteredText: 'M'.repeat(65), errorNumber: 'E-SCREEN-455' },
  { field: ProductContentField.JAN_CODE, enteredText: '1'.repeat(33), errorNumber: 'E-SCREEN-456' },
] as const)(
  '$field "$enteredText": $errorNumber',
  ({ field, enteredText, variationCount = 2, errorNumber }) => {
    const problem = variationFieldProblemOf({ field, variationId: 1, enteredText }, variationCount);
    expect(problem?.errorDescription.number).toBe(errorNumber);
  },
);

const generated = (
  generationOutcome: AiGenerationOutcome,
  failureErrorNumber: string | null = null,
): AiGenerationAnswer => ({
  kind: ServerAnswerKind.DONE,
  doneBody: { generationOutcome, failureErrorNumber },
});

test('an instruction to the AI is counted in characters', () => {
  expect(checkAiInstruction('👕'.repeat(300))).toBeNull();
  expect(checkAiInstruction('👕'.repeat(301))).toEqual({
    text: '指示は 300 字までです（今 301 字）。',
    errorNumber: 'E-SCREEN-459',
  });
});

test('a generation that failed tells the number of the server, or its own', () => {
  const numberOf = (answer: AiGenerationAnswer) => noticeOfAiGenerationAnswer(answer)?.errorNumber;
  expect(numberOf(generated(AiGenerationOutcome.FAILED))).toBe('E-SCREEN-458');
  expect(numberOf(generated(AiGenerationOutcome.FAILED, 'E-AI-001'))).toBe('E-AI-001');
  expect(numberOf(generated(AiGenerationOutcome.SUPERSEDED))).toBeUndefined();
});

test('after a posting, failures and refusals for the ceiling are counted apart', () => {
  const capped: AiGenerationAnswer = {
    kind: ServerAnswerKind.REFUSED,
    refusalReason: 'AI_SAFETY_CAP_REACHED',
    errorNumber: 'E-AI-900',
  };
  const notices = photoUploadGenerationNoticesOf([
    generated(AiGenerationOutcome.FAILED),
    capped,
    generated(AiGenerationOutcome.GENERATED),
    { kind: ServerAnswerKind.NOT_REACHED },
    generated(AiGenerationOutcome.FAILED),
    capped,
  ]);
  expect(notices).toEqual([
    { text: expect.stringContaining('商品が 3 件あります'), errorNumber: 'E-SCREEN-460' },
    { text: expect.stringContaining('、2 件は'), errorNumber: 'E-AI-900' },
  ]);
});

test('the choice on the screen goes before the setting, and the AI writes until told otherwise', () => {
  expect(decideAiGenerationChoice(null, null).isChosen).toBe(true);
  expect(decideAiGenerationChoice(null, false).isChosen).toBe(false);
  expect(decideAiGenerationChoice(false, true).isChosen).toBe(false);
});

test('a title is shortened for the tightest marketplace that gets it', () => {
  const settingOf = (platformCode: string, releaseCause: unknown = null) =>
    ({ platformCode, releaseCause }) as ListingSetting; // no more is read
  const lengths = variationTitleLengthsOf(
    [settingOf('RAKUMA'), settingOf('MERCARI'), settingOf('RELEASED', 'BY_SELLER')],
    [
      { platformCode: 'MERCARI', maxTitleLength: 80 },
      { platformCode: 'RAKUMA', maxTitleLength: 40 },
      { platformCode: 'RELEASED', maxTitleLength: 10 },
    ],
  );
  expect(aiTitleShorteningTargetOf('あ'.repeat(41), lengths)).toBe(40);
  expect(aiTitleShorteningTargetOf(`  ${'あ'.repeat(40)}  `, lengths)).toBeNull();
  expect(aiTitleShorteningTargetOf('あ'.repeat(200), [])).toBeNull();
});

test('the first default template is marked, and chosen when the chosen one is gone', () => {
  const templates = [
    { contentTemplateId: 1, name: 'A', isDefault: false },
    { contentTemplateId: 2, name: 'B', isDefault: true },
    { contentTemplateId: 3, name: 'C', isDefault: true },
  ];
  expect(contentTemplateChoicesOf(templates).map(({ label }) => label)).toEqual([
    '商品テンプレートを使わない',
    'A',
    'B（既定）',
    'C',
  ]);
  expect(keptContentTemplateIdOf(1, templates)).toBe(1);
  expect(keptContentTemplateIdOf(9, templates)).toBe(2);
  expect(keptContentTemplateIdOf(9, templates.slice(0, 1))).toBeNull();
});

test('each marketplace tells the titles that it cuts', () => {
  const settingOf = (platformCode: string, ...titles: readonly string[]) => ({
    platformCode,
    listingSwitches: titles.map((titleToSend) => ({ titleToSend, isTitleShortened: true })),
  });
  const platformOf = (platformCode: string, differences = {}) => ({
    platformCode,
    platformName: platformCode,
    isSelected: true,
    ...differences,
  });
  const notices = titleShorteningNoticesOf({
    listingSettings: [
      settingOf('GONE', '靴'),
      settingOf('WITHOUT_LIMIT', '靴', '帽子'),
      settingOf('LIMITED', '靴', '靴'),
      settingOf('UNSELECTED', '靴'),
    ],
    detailPlatforms: [
      platformOf('LIMITED', { maxTitleLength: 40 }),
      platformOf('UNSELECTED', { isSelected: false }),
      platformOf('WITHOUT_LIMIT'),
    ],
  } as unknown as ProductDetail); // no more is read
  expect(notices.map(({ text }) => text)).toEqual([
    'LIMITEDは 40 字までのため、タイトルは「靴」になります。',
    'WITHOUT_LIMITは文字数に上限があるため、種類 2 つのタイトルが短くなります。',
    'フリマは文字数に上限があるため、タイトルは「靴」になります。',
  ]);
});
