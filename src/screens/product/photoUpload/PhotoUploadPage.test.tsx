import { Route, Routes, useLocation, useNavigate } from 'react-router';
import { expect, onTestFinished, test, vi } from 'vitest';
import { page, userEvent } from 'vitest/browser';
import { draw } from '#renderer/testing/draw.tsx';
import { readProductSteppingOrder } from '#screens/catalogue/product/productStepping.ts';
import {
  type ServerAnswer,
  ServerAnswerKind,
} from '#screens/catalogue/serverAnswers/serverAnswer.ts';
import { productScreenPathOf } from '#screens/navigation/screenPaths/productScreenPath.ts';
import type { ListingScreenServerPort } from '#screens/server/product/listingScreenServer.ts';
import { PhotoPostingSession } from '../photoPosting/photoPostingSession.ts';
import type { ListingScreenPorts } from '../ports/listingScreenPorts.ts';
import { PhotoUploadPage } from './PhotoUploadPage.tsx';

const photo = (name: string) =>
  new File(['<svg xmlns="http://www.w3.org/2000/svg"/>'], name, {
    type: 'image/svg+xml',
    lastModified: 1,
  });

function Opened() {
  const { state } = useLocation();
  const navigate = useNavigate();
  return (
    <button type="button" onClick={() => navigate('/')}>
      {readProductSteppingOrder(state)?.productIds.join(' → ')}
    </button>
  );
}

function drawPage(otherPorts: Partial<ListingScreenPorts> = {}) {
  const requestIds: string[] = [];
  const createProduct = vi.fn<ListingScreenServerPort['createProduct']>(
    async ({ creatingRequestId }) => {
      if (!requestIds.includes(creatingRequestId)) requestIds.push(creatingRequestId);
      const productId = requestIds.indexOf(creatingRequestId) + 1;
      return { kind: ServerAnswerKind.DONE, doneBody: { productId } };
    },
  );
  const readProduct = vi.fn(
    async (readId: number): Promise<ServerAnswer<{ name: string; images: [] }>> => ({
      kind: ServerAnswerKind.DONE,
      doneBody: { name: `商品の名前 ${readId}`, images: [] },
    }),
  );
  const serverPort = { createProduct, readProduct } as unknown as ListingScreenServerPort; // no more is called
  const ports: ListingScreenPorts = {
    serverPort,
    photoPostingSession: new PhotoPostingSession(),
    ...otherPorts,
  };
  draw(
    <Routes>
      <Route index element={<PhotoUploadPage ports={ports} />} />
      <Route path={productScreenPathOf(1)} element={<Opened />} />
      <Route path={productScreenPathOf(2)} element={<Opened />} />
    </Routes>,
  );
  return {
    createProduct,
    readProduct,
    select: (...names: readonly string[]) =>
      userEvent.upload(page.getByLabelText('写真', { exact: true }), names.map(photo)),
    photosSent: () =>
      createProduct.mock.calls.map(([{ photos }]) =>
        photos.map((sent) => (sent instanceof File ? sent.name : '')),
      ),
    skuCodesSent: () => createProduct.mock.calls.map(([asked]) => asked.productToCreate.skuCode),
  };
}

const line = (position: number) => page.getByRole('listitem', { name: `商品 ${position}` });
const tile = (name: string) => page.getByRole('button', { name: new RegExp(`^${name}（`) });

test('photos are divided into products, moved between them and posted', async () => {
  const { select, photosSent, skuCodesSent } = drawPage();
  await select('a', 'b', 'c', 'd');
  await expect.element(tile('d')).toBeVisible();
  const places = () =>
    ['a', 'b', 'c', 'd'].map((name) => tile(name).element().getBoundingClientRect().toJSON());
  const placesBefore = places();
  const splitHint = page.getByText('写真の間のはさみを押すと、そこで商品を分けられます。');
  await expect.element(splitHint).toBeVisible();
  await page.getByRole('button', { name: 'ここで分ける' }).nth(1).click();
  await expect.element(line(2)).toBeVisible();
  expect(places()).toEqual(placesBefore);
  await expect.element(splitHint).not.toBeInTheDocument();
  await tile('d').dropTo(tile('a'), { steps: 5 });
  await expect.element(line(2).getByText('1 枚', { exact: true })).toBeVisible();
  const sku = page.getByRole('textbox', { name: '商品 2 の SKU' });
  // For a moment after a drop, the library for dragging takes selections and clicks away.
  await expect
    .poll(async () => {
      await sku.fill('S-1');
      return sku.element();
    })
    .toHaveValue('S-1');
  await page.getByRole('button', { name: '2 件を投稿する' }).click();

  const created = page.getByRole('button', { name: /^商品の名前 2/ });
  await expect.element(created).toBeVisible();
  expect(photosSent()).toEqual([['d', 'a', 'b'], ['c']]);
  expect(skuCodesSent()).toEqual([null, 'S-1']);
  await created.click();
  await expect.element(page.getByRole('button', { name: '1 → 2' })).toBeVisible();
});

test('the usual template is chosen also when the server was away as the screen opened', async () => {
  vi.useFakeTimers({ toFake: ['setTimeout', 'clearTimeout'] });
  onTestFinished(() => void vi.useRealTimers());
  const readContentTemplates = vi
    .fn()
    .mockResolvedValueOnce({ kind: ServerAnswerKind.NOT_REACHED })
    .mockResolvedValue({
      kind: ServerAnswerKind.DONE,
      doneBody: [{ contentTemplateId: 3, name: '古着用', isDefault: true }],
    });
  drawPage({ contentTemplateServerPort: { readContentTemplates } });
  const template = page.getByRole('combobox', { name: '商品テンプレート' });
  await expect.element(template).toHaveValue('');
  await vi.advanceTimersByTimeAsync(30_000);
  await expect.element(template).toHaveValue('3');
});

test('a posting that is quicker than the seller’s defaults waits for them, and happens once', async () => {
  const slow = Promise.withResolvers<void>();
  let isLineDown = true;
  const readContentTemplates = async () => {
    await slow.promise;
    return isLineDown
      ? { kind: ServerAnswerKind.NOT_REACHED as const }
      : {
          kind: ServerAnswerKind.DONE as const,
          doneBody: [{ contentTemplateId: 3, name: '古着用', isDefault: true }] as never, // no more is shown
        };
  };
  // The settings can't be read as the screen opens, nor at the first press.
  const readSellerSettings = vi
    .fn()
    .mockResolvedValueOnce({ kind: ServerAnswerKind.NOT_REACHED })
    .mockResolvedValueOnce({ kind: ServerAnswerKind.NOT_REACHED })
    .mockResolvedValue({
      kind: ServerAnswerKind.DONE,
      doneBody: { sellerCommonSettings: { shouldGenerateWithAiOnPhotoUpload: false } },
    });
  const generateProductContent = vi.fn();
  const { createProduct, select } = drawPage({
    contentTemplateServerPort: { readContentTemplates },
    aiGenerationServerPort: { generateProductContent } as never, // no more is called
    sellerSettingsPort: { readSellerSettings },
  });
  await select('a');
  const postButton = page.getByRole('button', { name: '1 件を投稿する' });
  const pressTwice = async () => {
    const button = await postButton.findElement();
    for (const _ of [1, 2]) button.dispatchEvent(new MouseEvent('click', { bubbles: true }));
  };
  await pressTwice();
  await expect.element(page.getByText('0 / 1 件を作っています…')).toBeVisible();
  slow.resolve();
  await expect.element(page.getByText(/E-SCREEN-101/)).toBeVisible();
  expect(createProduct).not.toHaveBeenCalled();
  isLineDown = false;
  await pressTwice();
  await expect.element(page.getByRole('button', { name: '1', exact: true })).toBeVisible();
  expect(createProduct).toHaveBeenCalledExactlyOnceWith(
    expect.objectContaining({ contentTemplateId: 3 }),
    expect.anything(),
  );
  expect(generateProductContent).not.toHaveBeenCalled();
});

test('the one product that was made opens, and the screen is empty afterwards', async () => {
  const { select } = drawPage();
  await select('a');
  await page.getByRole('button', { name: '1 件を投稿する' }).click();
  await page.getByRole('button', { name: '1', exact: true }).click();
  await expect.element(page.getByRole('region', { name: '写真の置き場' })).toBeVisible();
});

test('a photo whose time is unknown, and is another one at each look, becomes a product', async () => {
  let time = 0;
  const times = vi.spyOn(File.prototype, 'lastModified', 'get').mockImplementation(() => time++);
  onTestFinished(() => times.mockRestore());
  const { select, photosSent } = drawPage();
  await select('a');
  await page.getByRole('button', { name: '1 件を投稿する' }).click();
  await expect.poll(photosSent).toEqual([['a']]);
});

test('photos that are posted once more show the product that they have', async () => {
  drawPage();
  // An upload of the test's browser would change the files' time, by which they are known.
  const drop = async (...names: readonly string[]) => {
    const dataTransfer = new DataTransfer();
    for (const name of names) dataTransfer.items.add(photo(name));
    const title = await page.getByRole('heading', { name: '出品' }).findElement();
    title.dispatchEvent(new DragEvent('drop', { bubbles: true, dataTransfer }));
  };
  await drop('a', 'b');
  await page.getByRole('button', { name: 'ここで分ける' }).click();
  await page.getByRole('button', { name: '2 件を投稿する' }).click();
  await page.getByRole('button', { name: '続けて作る' }).click();
  await drop('a');
  await page.getByRole('button', { name: '1 件を投稿する' }).click();
  await expect.element(page.getByRole('button', { name: /^商品の名前 1（作成済み/ })).toBeVisible();
});

test('a name that could not be read is soon read again', async () => {
  vi.useFakeTimers({ toFake: ['setTimeout', 'clearTimeout'] });
  onTestFinished(() => void vi.useRealTimers());
  const { readProduct, select } = drawPage();
  readProduct.mockResolvedValueOnce({ kind: ServerAnswerKind.NOT_REACHED });
  await select('a', 'b');
  await page.getByRole('button', { name: 'ここで分ける' }).click();
  await page.getByRole('button', { name: '2 件を投稿する' }).click();
  await expect.element(page.getByText(/E-SCREEN-101/)).toBeVisible();
  await vi.advanceTimersByTimeAsync(30_000);
  await expect.element(page.getByRole('button', { name: /^商品の名前 1/ })).toBeVisible();
  await expect.element(page.getByText(/E-SCREEN-101/)).not.toBeInTheDocument();
});

test('photos are moved with the keyboard too', async () => {
  const { select } = drawPage();
  await select('a', 'b', 'c');
  await expect.element(tile('c')).toBeVisible();
  (tile('a').element() as HTMLElement).focus();
  await userEvent.keyboard(' ');
  await expect.element(page.getByText('a を持ち上げました。')).toBeInTheDocument();
  await userEvent.keyboard('{ArrowRight}');
  await expect.element(page.getByText('a は b の所にあります。')).toBeInTheDocument();
  await userEvent.keyboard(' ');
  await expect.element(page.getByRole('button', { name: 'a（2 枚目）' })).toBeVisible();
});

test('with a finger, a photo is chosen first and the band acts on it', async () => {
  const { matchMedia } = globalThis;
  vi.spyOn(globalThis, 'matchMedia').mockImplementation((condition) =>
    matchMedia(condition === '(pointer: coarse)' ? 'all' : condition),
  );
  onTestFinished(() => void vi.restoreAllMocks());
  const { select } = drawPage();
  await select('a', 'b', 'c');
  const photoCounts = () =>
    page
      .getByText(/^\d 枚$/)
      .elements()
      .map((count) => Number.parseInt(count.textContent, 10));
  const band = page.getByRole('group', { name: '選んだ写真の操作' });

  await tile('b').click();
  await band.getByRole('button', { name: 'ここから分ける' }).click();
  await expect.poll(photoCounts).toEqual([1, 2]);
  await expect.element(band).not.toBeInTheDocument();

  await tile('c').click();
  await band.getByRole('button', { name: '1 枚目にする' }).click();
  await expect.element(page.getByRole('button', { name: 'c（商品 2 の 1 枚目）' })).toBeVisible();

  await tile('a').click();
  await band.getByRole('button', { name: '外す' }).click();
  await expect.poll(photoCounts).toEqual([2]);
});
