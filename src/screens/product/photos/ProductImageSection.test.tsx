import { expect, test, vi } from 'vitest';
import { page, userEvent } from 'vitest/browser';
import { draw } from '#renderer/testing/draw.tsx';
import type { ProductDetail } from '#screens/catalogue/product/productDetail.ts';
import { noticeOfInputHoldingListing } from '#screens/catalogue/saving/productInputSaving.ts';
import { RecordReading } from '#screens/catalogue/saving/recordReading.ts';
import { SavingAccount } from '#screens/catalogue/saving/savingAccount.ts';
import {
  type ServerAnswer,
  ServerAnswerKind,
} from '#screens/catalogue/serverAnswers/serverAnswer.ts';
import { ConfirmDialogHost } from '#screens/kit/confirmDialog/ConfirmDialogHost.tsx';
import { SAMPLE_PHOTOS } from '#screens/kit/samples/samplePhotos.ts';
import { useRecordReading } from '#screens/kit/saving/useRecordReading.ts';
import type { ProductDetailServerPort } from '#screens/server/product/productDetailScreenServer.ts';
import { ProductSectionPlacement } from '../ports/productSectionProps.ts';
import { ProductImageSection } from './ProductImageSection.tsx';

const REFUSED: ServerAnswer<never> = {
  kind: ServerAnswerKind.REFUSED,
  refusalReason: 'IMAGES_CHANGED',
  errorNumber: 'E-PRODUCT-1',
} as ServerAnswer<never>; // no more is read

const imageOf = (productImageId: number) => ({
  productImageId,
  path: `${productImageId}`,
  signedUrl: SAMPLE_PHOTOS.coat,
});

function Section({
  ports,
  reading,
  account,
}: {
  readonly ports: { readonly productDetailServerPort: ProductDetailServerPort };
  readonly reading: RecordReading<ProductDetail>;
  readonly account: SavingAccount;
}) {
  const { record, readingNumber } = useRecordReading(reading, account);
  return (
    record && (
      <div className="@container/overview w-200">
        <ProductImageSection
          ports={ports}
          product={record}
          readingNumber={readingNumber}
          account={account}
          onChanged={reading.reread}
          placement={ProductSectionPlacement.PRODUCT_OVERVIEW}
        />
        <ConfirmDialogHost />
      </div>
    )
  );
}

/** A product's images as the server keeps them. The files' names are the ids. */
function drawSection(imageIds: readonly number[]) {
  let ids = [...imageIds];
  const done = <DoneBody,>(doneBody: DoneBody): ServerAnswer<DoneBody> => ({
    kind: ServerAnswerKind.DONE,
    doneBody,
  });
  const server = {
    addProductImage: vi.fn<ProductDetailServerPort['addProductImage']>(async (_id, photo) => {
      const productImageId = Number(await photo.text());
      ids = [...ids, productImageId];
      return done(imageOf(productImageId));
    }),
    reorderProductImages: vi.fn<ProductDetailServerPort['reorderProductImages']>(
      async (_id, reordered) => {
        ids = [...reordered];
        return done(null);
      },
    ),
    deleteProductImage: vi.fn<ProductDetailServerPort['deleteProductImage']>(async (deletedId) => {
      ids = ids.filter((id) => id !== deletedId);
      return done(null);
    }),
  };
  const tellUnsaved = vi.fn();
  const account = new SavingAccount({ tellUnsaved });
  const reading = new RecordReading(async () => ({
    isRead: true as const,
    // No more is shown.
    record: { productId: 7, images: ids.map(imageOf), variations: [] } as unknown as ProductDetail,
  }));
  const ports = {
    productDetailServerPort: server as unknown as ProductDetailServerPort, // no more is called
  };
  const drawAnew = draw(<Section ports={ports} reading={reading} account={account} />);
  const addOnPhone = (productImageId: number) => {
    ids = [...ids, productImageId];
    void reading.reread();
  };
  return {
    account,
    server,
    tellUnsaved,
    addOnPhone,
    idsOfServer: () => ids,
    leave: () => drawAnew(null),
  };
}

const tile = (photoNumber: number) =>
  page.getByRole('button', { name: `${photoNumber} 枚目の画像を大きく表示` });
const addition = page.getByRole('button', { name: '追加', exact: true });

/** A system that doesn't know the ending of a file's name gives no type. */
function dropFiles(place: Element, ids: readonly number[], type = '') {
  const dataTransfer = new DataTransfer();
  for (const id of ids) dataTransfer.items.add(new File([`${id}`], `${id}`, { type }));
  place.dispatchEvent(new DragEvent('drop', { bubbles: true, cancelable: true, dataTransfer }));
}

test('photos dropped before an image go there, and beside the images to the end, up to the one that is refused', async () => {
  const { server, idsOfServer } = drawSection([1, 2]);
  await expect.element(tile(2)).toBeVisible();
  dropFiles(tile(2).element(), [7, 8]);
  await expect.element(tile(4)).toBeVisible();
  expect(idsOfServer()).toEqual([1, 7, 8, 2]);

  await expect.element(addition).toBeEnabled();
  dropFiles(page.getByRole('img', { name: '1 枚目の画像', exact: true }).element(), [5]);
  await expect.element(tile(5)).toBeVisible();
  expect(idsOfServer()).toEqual([1, 7, 8, 2, 5]);

  server.addProductImage.mockResolvedValueOnce(REFUSED);
  await expect.element(addition).toBeEnabled();
  dropFiles(addition.element(), [9, 10]);
  await expect.element(page.getByRole('alert')).toBeVisible();
  expect(server.addProductImage).toHaveBeenCalledTimes(4);
  expect(server.reorderProductImages).toHaveBeenCalledTimes(1);
});

test('a film dropped with its photo is not shown to buyers, and the seller is told', async () => {
  const { server } = drawSection([1]);
  await expect.element(tile(1)).toBeVisible();
  dropFiles(tile(1).element(), [7], 'video/quicktime');
  await expect.element(page.getByRole('alert')).toMatchTextContent(/E-SCREEN-659/);
  expect(server.addProductImage).not.toHaveBeenCalled();
});

test('a photo that arrived without an answer is no failure once it is seen', async () => {
  const { server, idsOfServer } = drawSection([1]);
  const add = server.addProductImage.getMockImplementation();
  server.addProductImage.mockImplementationOnce(async (...photo) => {
    await add?.(...photo);
    return { kind: ServerAnswerKind.NOT_REACHED };
  });
  await expect.element(tile(1)).toBeVisible();
  dropFiles(tile(1).element(), [7]);
  await expect.element(tile(2)).toBeVisible();
  await expect.element(page.getByRole('alert')).not.toBeInTheDocument();
  expect(idsOfServer()).toEqual([1, 7]);
});

test('a photo that was refused holds the listing, and is told also after another one has come', async () => {
  const { account, server, addOnPhone } = drawSection([1]);
  server.addProductImage.mockResolvedValueOnce(REFUSED);
  await expect.element(tile(1)).toBeVisible();
  dropFiles(tile(1).element(), [7]);
  expect(await noticeOfInputHoldingListing(account)).not.toBeNull();
  await expect.element(page.getByRole('alert')).toBeVisible();
  addOnPhone(8);
  await expect.element(tile(2)).toBeVisible();
  await expect.element(page.getByRole('alert')).toBeVisible();
});

test('an image moves by keys as by dragging', async () => {
  const { idsOfServer } = drawSection([1, 2, 3]);
  await tile(1).click();
  await userEvent.keyboard('{Alt>}{ArrowRight}{/Alt}');
  await expect.poll(idsOfServer).toEqual([2, 1, 3]);
  await expect.element(addition).toBeEnabled();
  await userEvent.keyboard('{Alt>}{ArrowRight}{/Alt}');
  await expect.poll(idsOfServer).toEqual([2, 3, 1]);
  await expect.element(addition).toBeEnabled();
  await userEvent.keyboard('{Alt>}{ArrowLeft}{/Alt}');
  await expect.poll(idsOfServer).toEqual([2, 1, 3]);
});

test('a dragged image moves at once, and back when the server refuses', async () => {
  const { server, idsOfServer } = drawSection([1, 2, 3]);
  await tile(3).dropTo(tile(1));
  await expect.poll(idsOfServer).toEqual([3, 1, 2]);

  server.reorderProductImages.mockResolvedValueOnce(REFUSED);
  await expect.element(addition).toBeEnabled();
  await tile(1).dropTo(addition);
  await expect.element(page.getByRole('alert')).toBeVisible();
  await expect.element(addition).toBeEnabled();
  expect(server.reorderProductImages).toHaveBeenCalledTimes(2);
  expect(idsOfServer()).toEqual([3, 1, 2]);
});

test('the last image can’t be deleted', async () => {
  const { idsOfServer } = drawSection([1, 2]);
  const deletion = page.getByRole('button', { name: '削除', exact: true });
  await deletion.click();
  await page.getByRole('button', { name: '削除する' }).click();
  await expect.element(tile(2)).not.toBeInTheDocument();
  await expect.element(deletion).not.toBeInTheDocument();
  expect(idsOfServer()).toEqual([2]);
});

test('photos go up when the seller has left, and what fails is told', async () => {
  const { server, tellUnsaved, leave } = drawSection([1]);
  await expect.element(tile(1)).toBeVisible();
  const add = server.addProductImage.getMockImplementation();
  server.addProductImage.mockImplementationOnce(async (...photo) => {
    server.addProductImage.mockResolvedValueOnce(REFUSED);
    return add?.(...photo) ?? REFUSED;
  });
  dropFiles(tile(1).element(), [7, 8]);
  leave();
  await expect.poll(() => tellUnsaved.mock.calls.length).toBe(1);
  expect(tellUnsaved.mock.lastCall?.[1].text).toMatch('選んだ写真 2 枚のうち、');
});
