import { expect, test, vi } from 'vitest';
import { page } from 'vitest/browser';
import { draw } from '#renderer/testing/draw.tsx';
import { AiGenerationState, ProductState } from '#screens/catalogue/product/listingStateEnums.ts';
import {
  AiGenerationOutcome,
  AiTitleShorteningOutcome,
} from '#screens/catalogue/product/productAnswerEnums.ts';
import type { ProductDetail } from '#screens/catalogue/product/productDetail.ts';
import type { ProductContentEdit } from '#screens/catalogue/product/productEdits.ts';
import { RecordReading } from '#screens/catalogue/saving/recordReading.ts';
import { SavingAccount } from '#screens/catalogue/saving/savingAccount.ts';
import {
  type ServerAnswer,
  ServerAnswerKind,
} from '#screens/catalogue/serverAnswers/serverAnswer.ts';
import { useRecordReading } from '#screens/kit/saving/useRecordReading.ts';
import { saveInputBeforeListing } from '#screens/productFields/savingBeforeListing.ts';
import type { AiGenerationServerPort } from '#screens/server/product/aiServers.ts';
import type { ProductDetailServerPort } from '#screens/server/product/productDetailScreenServer.ts';
import type { AiGenerationAnswer } from './aiGeneration.ts';
import { ProductContentEditingProvider } from './ProductContentEditingProvider.tsx';
import { ProductContentSection } from './ProductContentSection.tsx';
import { ProductDescriptionField } from './SharedContentFields.tsx';

const name = page.getByRole('textbox', { name: '商品名' });
const description = page.getByRole('textbox', { name: '商品説明' });
const saveButton = page.getByRole('button', { name: '変更を保存' });

function variationOf(variationId: number, variationName: string) {
  return {
    variationId,
    name: variationName,
    skuCode: null,
    janCode: null,
    titleOverride: null,
    descriptionOverride: null,
    titleUsedWithoutOverride: '靴',
    descriptionUsedWithoutOverride: '',
  };
}

const DRAFT = {
  productId: 7,
  name: '靴',
  description: '',
  state: ProductState.ACTIVE,
  variations: [variationOf(1, 'S'), variationOf(2, 'M')],
  listingSettings: [],
  detailPlatforms: [{ platformCode: 'RAKUMA', isSelected: true, maxTitleLength: 5 }],
} as unknown as ProductDetail; // no more is read

const LISTED = {
  ...DRAFT,
  listingSettings: [
    { platformCode: 'RAKUMA', releaseCause: null, listingPages: [{}], listingSwitches: [] },
  ],
} as unknown as ProductDetail; // no more is read

const DONE = { kind: ServerAnswerKind.DONE, doneBody: { removedPlatformPrices: [] } } as const;

/** A product with its page: what the server stores is read again after every save. */
function openedProduct(first: ProductDetail) {
  let stored = first;
  const reading = new RecordReading<ProductDetail>(async () => ({ isRead: true, record: stored }));
  const account = new SavingAccount({ tellUnsaved: vi.fn() });
  const store = (change: Partial<ProductDetail>) => {
    stored = { ...stored, ...change };
  };
  const editProductContent = vi.fn(
    async (
      _productId: number,
      { productFields }: ProductContentEdit,
    ): ReturnType<ProductDetailServerPort['editProductContent']> => {
      store((productFields ?? {}) as Partial<ProductDetail>); // name and description only
      return DONE;
    },
  );
  const serverPort: Partial<ProductDetailServerPort> = { editProductContent };
  const sentEdits = () => editProductContent.mock.calls.map(([, edit]) => edit);
  return { store, reading, account, serverPort, editProductContent, sentEdits };
}

type OpenedProduct = ReturnType<typeof openedProduct>;

function usePage({ reading, account, serverPort }: OpenedProduct) {
  const { record, readingNumber } = useRecordReading(reading, account);
  return {
    product: record,
    readingNumber,
    account,
    onChanged: reading.reread,
    ports: { productDetailServerPort: serverPort as ProductDetailServerPort }, // no more is called
  };
}

function Section({
  opened,
  ports,
}: {
  readonly opened: OpenedProduct;
  readonly ports?: Partial<Parameters<typeof ProductContentSection>[0]['ports']>;
}) {
  const { product, ...inputs } = usePage(opened);
  return (
    product && (
      <ProductContentSection product={product} {...inputs} ports={{ ...inputs.ports, ...ports }} />
    )
  );
}

function PageWithSheet({
  opened,
  isOpen,
}: {
  readonly opened: OpenedProduct;
  readonly isOpen: boolean;
}) {
  return (
    <ProductContentEditingProvider {...usePage(opened)}>
      {isOpen && <ProductDescriptionField />}
    </ProductContentEditingProvider>
  );
}

test('a draft saves each text as the seller leaves it', async () => {
  const opened = openedProduct(DRAFT);
  draw(<Section opened={opened} />);
  await name.fill('長\r\n靴');
  await description.fill('黒');
  await page.getByRole('heading', { name: '商品の内容' }).click();
  await expect
    .poll(opened.sentEdits)
    .toEqual([{ productFields: { name: '長 靴' } }, { productFields: { description: '黒' } }]);
  await expect.element(saveButton).toBeDisabled();
});

test('a listed product waits for the button, which also sends again what was refused', async () => {
  const opened = openedProduct(LISTED);
  opened.editProductContent.mockResolvedValueOnce({
    kind: ServerAnswerKind.REFUSED,
    refusalReason: 'PRODUCT_TEXT_BEING_GENERATED_BY_AI',
    errorNumber: 'E-PRODUCT-001',
  });
  draw(<Section opened={opened} />);
  await name.fill('長靴');
  await page.getByRole('heading', { name: '商品の内容' }).click();
  expect(opened.sentEdits()).toEqual([]);
  expect(opened.account.hasTextAwaitingButton()).toBe(true);

  await saveButton.click();
  await expect.element(page.getByRole('alert')).toMatchTextContent(/作り終えてから/);
  await expect.element(name).toHaveValue('長靴');
  await saveButton.click();
  await expect.element(saveButton).toBeDisabled();
  expect(opened.sentEdits()).toHaveLength(2);
  await expect.element(page.getByRole('alert')).not.toBeInTheDocument();
});

test('a refused name stays told when the description beside it is saved', async () => {
  const opened = openedProduct(LISTED);
  opened.editProductContent.mockResolvedValueOnce({
    kind: ServerAnswerKind.REFUSED,
    refusalReason: 'PRODUCT_TEXT_BEING_GENERATED_BY_AI',
    errorNumber: 'E-PRODUCT-001',
  });
  draw(<Section opened={opened} />);
  await name.fill('長靴');
  await description.fill('黒');
  await saveButton.click();
  await expect.poll(opened.sentEdits).toHaveLength(2);
  await expect.element(saveButton).toBeEnabled();
  await expect.element(page.getByRole('alert')).toMatchTextContent(/作り終えてから/);
});

test('a failed save is told until the product shows that only its answer was lost', async () => {
  const opened = openedProduct(LISTED);
  opened.editProductContent.mockResolvedValueOnce({ kind: ServerAnswerKind.NOT_REACHED });
  draw(<Section opened={opened} />);
  await name.fill('長靴');
  await saveButton.click();
  await expect.element(page.getByRole('alert')).toBeVisible();
  await opened.reading.reread();
  await expect.element(page.getByRole('alert')).toBeVisible();

  opened.store({ name: '長靴' });
  await opened.reading.reread();
  await expect.element(saveButton).toBeDisabled();
  await expect.element(page.getByRole('alert')).not.toBeInTheDocument();
});

test('a text that is too long is told and not sent, and the seller gets the button', async () => {
  const opened = openedProduct(DRAFT);
  draw(<Section opened={opened} />);
  await name.fill('靴'.repeat(131));
  await saveButton.click();
  await expect.element(page.getByRole('alert')).toMatchTextContent(/商品名は 130 文字まで/);
  expect(opened.sentEdits()).toEqual([]);
  await name.fill('長靴');
  await expect.element(page.getByRole('alert')).not.toBeInTheDocument();
});

test('what the AI has written replaces what was typed', async () => {
  const opened = openedProduct({ ...LISTED, aiGenerationState: AiGenerationState.RUNNING });
  opened.account.fieldOf('name').enterText('長靴', '靴');
  draw(<Section opened={opened} />);
  await expect.element(name).toHaveValue('長靴');
  await expect.element(name).toBeDisabled();
  opened.store({ name: '革靴', aiGenerationState: AiGenerationState.DONE });
  await opened.reading.reread();
  await expect.element(name).toHaveValue('革靴');
  await expect.element(name).toBeEnabled();
});

test('the fields stay closed until they show what the AI made of an instruction', async () => {
  const opened = openedProduct(DRAFT);
  const answer = Promise.withResolvers<AiGenerationAnswer>();
  const generateProductContent = vi.fn<AiGenerationServerPort['generateProductContent']>(
    () => answer.promise,
  );
  draw(<Section opened={opened} ports={{ aiGenerationServerPort: { generateProductContent } }} />);
  await page.getByRole('button', { name: 'AI で作り直す…' }).click();
  await page.getByRole('textbox', { name: 'AI への指示' }).fill('短く');
  await page.getByRole('button', { name: 'AI で作り直す' }).click();
  await expect.element(name).toBeDisabled();
  expect(opened.account.isSaving()).toBe(true);

  opened.store({ name: '革靴' });
  answer.resolve({
    kind: ServerAnswerKind.DONE,
    doneBody: { generationOutcome: AiGenerationOutcome.GENERATED, failureErrorNumber: null },
  });
  await expect.element(name).toBeEnabled();
  await expect.element(name).toHaveValue('革靴');
  expect(generateProductContent.mock.calls[0]?.slice(0, 2)).toEqual([
    7,
    { contentTemplateId: null, instruction: '短く' },
  ]);
});

test('a description is saved when the sheet closes over it', async () => {
  const opened = openedProduct(DRAFT);
  const drawAnew = draw(<PageWithSheet opened={opened} isOpen />);
  await description.fill('黒');
  drawAnew(<PageWithSheet opened={opened} isOpen={false} />);
  await expect.poll(opened.sentEdits).toEqual([{ productFields: { description: '黒' } }]);
});

test('a phone that is put away in the middle of a draft saves its text, and none of a listed product', async () => {
  const visibility = vi.spyOn(document, 'visibilityState', 'get').mockReturnValue('hidden');
  const putAway = () => document.dispatchEvent(new Event('visibilitychange'));
  const [draft, listed] = [openedProduct(DRAFT), openedProduct(LISTED)];
  const drawAnew = draw(<PageWithSheet opened={listed} isOpen />);
  await description.fill('黒');
  putAway();
  drawAnew(<PageWithSheet key="draft" opened={draft} isOpen />);
  await description.fill('白い');
  putAway();
  await expect.poll(draft.sentEdits).toEqual([{ productFields: { description: '白い' } }]);
  await expect.element(description).toHaveFocus();
  expect(listed.sentEdits()).toEqual([]);
  visibility.mockRestore();
});

test('a sheet that closes over a newer description sends nothing, and tells it when it reopens', async () => {
  const opened = openedProduct(DRAFT);
  const drawAnew = draw(<PageWithSheet opened={opened} isOpen />);
  await description.fill('黒');
  opened.store({ description: '白' });
  await opened.reading.reread();
  drawAnew(<PageWithSheet opened={opened} isOpen={false} />);
  await expect.element(description).not.toBeInTheDocument();
  drawAnew(<PageWithSheet opened={opened} isOpen />);
  await expect.element(page.getByRole('alert')).toMatchTextContent(/先に変更されています.*白/s);
  await expect.element(description).toHaveValue('黒');
  expect(opened.sentEdits()).toEqual([]);
});

test('who types over a newer text is told before the button replaces it', async () => {
  const opened = openedProduct(LISTED);
  draw(<Section opened={opened} />);
  await name.fill('長靴');
  opened.store({ name: '革靴' });
  await opened.reading.reread();
  const notice = page.getByRole('alert');
  await expect.element(notice).toMatchTextContent(/先に変更されています.*革靴/s);
  await saveButton.click();
  await expect.element(notice).not.toBeInTheDocument();
  expect(opened.sentEdits()).toEqual([{ productFields: { name: '長靴' } }]);
});

test('a listing takes the name that is typed, also where its button takes no focus', async () => {
  const opened = openedProduct(DRAFT);
  draw(<Section opened={opened} />);
  await name.fill('長靴');
  opened.store({ name: '革靴' });
  await opened.reading.reread();
  expect(await saveInputBeforeListing(opened.account)).toBeNull();
  expect(opened.sentEdits()).toEqual([{ productFields: { name: '長靴' } }]);
});

test('each of several variations needs a name', async () => {
  const opened = openedProduct(DRAFT);
  draw(<Section opened={opened} />);
  await page.getByRole('textbox', { name: '種類名' }).first().fill(' ');
  await page.getByRole('textbox', { name: 'SKU' }).first().fill(' A-1 ');
  await page.getByRole('heading', { name: '商品の内容' }).click();
  await expect.element(page.getByRole('alert')).toMatchTextContent(/全ての種類に名前を入力/);
  await expect
    .poll(opened.sentEdits)
    .toEqual([{ variations: [{ variationId: 1, skuCode: 'A-1' }] }]);
});

test('the title of a variation is saved before the AI shortens it', async () => {
  const opened = openedProduct(LISTED);
  const saved = Promise.withResolvers<ServerAnswer<typeof DONE.doneBody>>();
  opened.editProductContent.mockReturnValueOnce(saved.promise);
  const shorten = vi.fn(async () => ({
    kind: ServerAnswerKind.DONE as const,
    doneBody: { shorteningOutcome: AiTitleShorteningOutcome.SAVED, failureErrorNumber: null },
  }));
  const aiTitleShorteningServerPort = {
    shortenVariationTitleWithAi: shorten,
    shortenListingSettingTitleWithAi: shorten,
  };
  draw(<Section opened={opened} ports={{ aiTitleShorteningServerPort }} />);
  await page.getByText('種類ごとのタイトル・説明').click();
  await page.getByRole('textbox', { name: 'Sのタイトル' }).fill('革のブーツ S');
  await page.getByRole('button', { name: 'AI で5文字以内に短縮' }).click();
  await expect.poll(opened.sentEdits).toHaveLength(1);
  expect(shorten).not.toHaveBeenCalled();
  saved.resolve(DONE);
  await expect
    .poll(() => shorten)
    .toHaveBeenCalledExactlyOnceWith(1, '革のブーツ S', '革のブーツ S');
});

test('what the marketplaces make of a long name is told once', async () => {
  const shortened = [{ listingSwitchId: 1, titleToSend: '長い靴の名', isTitleShortened: true }];
  const listingSettings = [
    { platformCode: 'RAKUMA', releaseCause: null, listingPages: [], listingSwitches: shortened },
  ] as unknown as ProductDetail['listingSettings']; // no more is read
  const opened = openedProduct({ ...DRAFT, name: '長い靴の名前', listingSettings });
  draw(<Section opened={opened} />);
  const guide = page.getByText('上限に収まるようタイトルを短くして出品します', { exact: false });
  await expect.element(name).toHaveValue('長い靴の名前');
  await expect.element(guide).not.toBeInTheDocument();
  await name.fill('もっと長い靴の名前');
  await expect.element(guide).toBeVisible();
});
