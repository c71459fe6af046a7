import { useLocation } from 'react-router';
import { expect, onTestFinished, test, vi } from 'vitest';
import { page } from 'vitest/browser';
import { draw } from '#renderer/testing/draw.tsx';
import { ServerAnswerKind } from '#screens/catalogue/serverAnswers/serverAnswer.ts';
import { ConfirmDialogHost } from '#screens/kit/confirmDialog/ConfirmDialogHost.tsx';
import type { ListingScreenServerPort } from '#screens/server/product/listingScreenServer.ts';
import { heldPhotoPostingMemory } from '../photoPosting/neverFailingPostingMemory.ts';
import { postingOf } from '../photoPosting/rememberedProducts.ts';
import { InterruptedPhotoPostingReminder } from './InterruptedPhotoPostingReminder.tsx';

function OpenedPath() {
  return <p>{useLocation().pathname}</p>;
}

test('a posting that was cut off is told once, and leads back to the photos', async () => {
  const photoPostingMemory = heldPhotoPostingMemory();
  photoPostingMemory.writeProducts([
    {
      creatingRequestId: '1',
      rememberedAtMilliseconds: 0,
      photoIdentities: ['a'],
      skuCode: null,
      createdProductId: null,
      posting: postingOf('cut off', { contentTemplateId: null, shouldGenerateWithAi: true }),
    },
  ]);
  const serverPort = {} as ListingScreenServerPort; // nothing was created that it could finish
  const frame = (login: string) => (
    <>
      <InterruptedPhotoPostingReminder key={login} ports={{ serverPort, photoPostingMemory }} />
      <OpenedPath />
      <ConfirmDialogHost />
    </>
  );
  const drawAnew = draw(frame('first'));
  const opening = page.getByRole('button', { name: '出品の画面を開く' });
  await opening.click();
  await expect.element(page.getByText('/screens/photo-upload')).toBeVisible();
  await expect.element(opening).not.toBeInTheDocument();
  drawAnew(frame('second'));
  await expect.element(opening).not.toBeInTheDocument();
});

test('marketplaces that a dropped line has left out are chosen soon, whatever the browser hears of the line', async () => {
  vi.useFakeTimers({ toFake: ['setTimeout', 'clearTimeout'] });
  onTestFinished(() => void vi.useRealTimers());
  const photoPostingMemory = heldPhotoPostingMemory();
  photoPostingMemory.writeProducts([
    {
      creatingRequestId: '1',
      rememberedAtMilliseconds: 0,
      photoIdentities: ['a'],
      skuCode: null,
      createdProductId: 7,
      posting: postingOf('ended', { contentTemplateId: null, shouldGenerateWithAi: false }),
    },
  ]);
  const readProduct = vi.fn<ListingScreenServerPort['readProduct']>();
  readProduct.mockResolvedValue({ kind: ServerAnswerKind.ABSENT, errorNumber: 'E-PRODUCT-001' });
  readProduct.mockResolvedValueOnce({ kind: ServerAnswerKind.NOT_REACHED });
  const serverPort = { readProduct } as Partial<ListingScreenServerPort>;
  draw(
    <InterruptedPhotoPostingReminder
      ports={{ serverPort: serverPort as ListingScreenServerPort, photoPostingMemory }} // no more is asked
    />,
  );
  await expect.poll(() => readProduct.mock.calls.length).toBe(1);
  vi.advanceTimersByTime(30_000);
  await expect
    .poll(() => photoPostingMemory.readProducts())
    .toMatchObject([{ posting: { areDestinationsChosen: true } }]);
});
