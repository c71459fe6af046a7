import { useState } from 'react';
import { expect, test, vi } from 'vitest';
import { page, userEvent } from 'vitest/browser';
import { draw } from '#renderer/testing/draw.tsx';
import { ProductPhotoShape } from '#screens/catalogue/trades/tradeNameTag.ts';
import { UNREADABLE_SAMPLE_PHOTO } from '#screens/kit/samples/samplePhotos.ts';
import { OVERVIEW_PLACE_CLASS } from './overviewClasses.ts';
import { WideOrOpenedArea } from './PhotoStripParts.tsx';
import { ProductPhotoBox } from './ProductPhotoBox.tsx';

test('a photo that cannot be read is told with its address', async () => {
  const onPhotoUnreadable = vi.fn();
  draw(
    <ProductPhotoBox
      photo={{ shape: ProductPhotoShape.PHOTO, photoUrl: UNREADABLE_SAMPLE_PHOTO }}
      sizeClass="size-18"
      onPhotoUnreadable={onPhotoUnreadable}
    />,
  );
  await expect.poll(() => onPhotoUnreadable).toHaveBeenCalled();
  expect(onPhotoUnreadable.mock.calls).toEqual([[UNREADABLE_SAMPLE_PHOTO]]);
});

function Photos({ width }: { readonly width: number }) {
  const [isOpen, setIsOpen] = useState(false);
  return (
    <div style={{ width }}>
      <div className={OVERVIEW_PLACE_CLASS}>
        <button type="button" onClick={() => setIsOpen(true)}>
          1 枚目
        </button>
        <WideOrOpenedArea
          isOpen={isOpen}
          onClose={() => setIsOpen(false)}
          closeLabel="写真を閉じる"
        >
          <p>大きい写真</p>
        </WideOrOpenedArea>
      </div>
    </div>
  );
}

test('a narrow overview opens and closes the large photo, a wide one always shows it', async () => {
  const photo = page.getByText('大きい写真');
  const closing = page.getByRole('button', { name: '写真を閉じる' });
  const tile = page.getByRole('button', { name: '1 枚目' });

  const drawAnew = draw(<Photos width={559} />);
  await expect.element(photo).not.toBeVisible();
  await tile.click();
  await expect.element(photo).toBeVisible();
  await userEvent.keyboard('{Tab}{Enter}');
  await expect.element(photo).not.toBeVisible();
  await expect.element(tile).toHaveFocus();

  drawAnew(<Photos width={560} />);
  await expect.element(photo).toBeVisible();
  await expect.element(closing).not.toBeInTheDocument();
});
