import { type FormEvent, useState } from 'react';
import type { ProductDetail, ProductVariation } from '#screens/catalogue/product/productDetail.ts';
import { nextReadingNumber } from '#screens/catalogue/saving/recordReading.ts';
import {
  type CustomerNotice,
  failureNoticeOf,
} from '#screens/catalogue/serverAnswers/failureNotice.ts';
import { isEndOpen, ServerAnswerKind } from '#screens/catalogue/serverAnswers/serverAnswer.ts';
import { buttonLinkClass } from '#screens/kit/basics/buttonClasses.ts';
import { cn } from '#screens/kit/basics/cn.ts';
import { ScreenNoticeLine } from '#screens/kit/notices/ScreenNoticeLine.tsx';
import { useFailedChange } from '#screens/kit/saving/useFailedChange.ts';
import {
  VARIATION_PHOTO_COUNT_CLASS,
  VARIATION_PHOTO_COVER_CLASS,
  VARIATION_PHOTO_PRODUCT_IMAGES_CLASS,
} from '#screens/kit/tradesAndListings/variationLineClasses.ts';
import { OperationWindow } from '#screens/kit/windows/OperationWindow.tsx';
import { WindowActionRow } from '#screens/kit/windows/WindowActionRow.tsx';
import {
  windowPrimaryButtonClass,
  windowSecondaryButtonClass,
} from '#screens/kit/windows/windowLooks.ts';
import { WindowClosingHold } from '#screens/kit/windows/windowSurroundings.tsx';
import { PHOTOS_LANE } from '#screens/productFields/productSavingPlaces.ts';
import type { VariationSection } from '#screens/productFields/useVariationSection.ts';
import { shownVariationNameOf } from '#screens/productFields/variationTextFields.ts';
import { ImageSelectionPicker } from '../fields/ImageSelectionPicker.tsx';
import {
  hasImageSelectionChanged,
  shownImageSelectionOf,
  toggleSelectedImage,
} from '../fields/imageSelection.ts';
import { ProductPicture } from '../fields/ProductPicture.tsx';
import { ProductPageImageNoticeList } from './PageUnitNoticeList.tsx';
import {
  productPageImageNoticesOf,
  variationImagePickerTextsOf,
  variationImageSummaryOf,
} from './variationPhotos.ts';

type ImageIds = readonly number[];

/** The photos that a variation has of its own, in two places of its line, and the window to choose them. */
export function VariationImageChoice({
  variation: { variationId, name, selectedProductImageIds = [] },
  section: { product, serverPort, readingNumber, account },
}: {
  readonly variation: Pick<ProductVariation, 'variationId' | 'name' | 'selectedProductImageIds'>;
  readonly section: Pick<
    VariationSection<'selectImagesForVariation'>,
    'product' | 'serverPort' | 'readingNumber' | 'account'
  >;
}) {
  const { images } = product;
  const productImageIds = images.map(({ productImageId }) => productImageId);
  /** Null while the window is closed. */
  const [chosenIds, setChosenIds] = useState<ImageIds | null>(null);
  const [sent, setSent] = useState<{ ids: ImageIds; firstReadingNumber: number } | null>(null);
  const [isSending, setIsSending] = useState(false);
  const [notice, setNotice] = useState<CustomerNotice | null>(null);
  const failedChange = useFailedChange({
    record: product,
    account,
    showNotice: setNotice,
    isListed: true,
  });

  const isSentReadLater = sent !== null && readingNumber < sent.firstReadingNumber;
  const savedIds = shownImageSelectionOf(
    isSentReadLater ? sent.ids : selectedProductImageIds,
    productImageIds,
  );
  const summary = variationImageSummaryOf(savedIds, productImageIds);
  const cover =
    images.find(({ productImageId }) => productImageId === summary.coverProductImageId) ??
    images[0];

  const open = () => {
    setNotice(null);
    setChosenIds(savedIds);
  };
  const save = async (ids: ImageIds) => {
    if (isSending) return;
    if (!hasImageSelectionChanged(ids, savedIds)) {
      setChosenIds(null);
      return;
    }
    setIsSending(true);
    failedChange.clear();
    const answer = await account.enqueue(PHOTOS_LANE, () =>
      serverPort.selectImagesForVariation(variationId, ids),
    );
    setIsSending(false);
    if (answer.kind === ServerAnswerKind.DONE) {
      setSent({ ids, firstReadingNumber: nextReadingNumber() });
      setChosenIds(null);
      return;
    }
    const isDoneOn = ({ variations }: Pick<ProductDetail, 'variations'>) =>
      variations.some(
        (one) =>
          one.variationId === variationId &&
          !hasImageSelectionChanged(ids, one.selectedProductImageIds ?? []),
      );
    failedChange.tell({
      notice: failureNoticeOf(answer),
      isDoneOn: isEndOpen(answer) ? isDoneOn : undefined,
      // The seller may have chosen others since.
      onFoundDone: () => setChosenIds((latestIds) => (latestIds === ids ? null : latestIds)),
    });
  };

  const windowIds = chosenIds ?? [];
  const { title, guide } = variationImagePickerTextsOf(name, windowIds.length);
  return (
    <>
      {/* For the pointer only: the button beside it does the same. */}
      <button
        type="button"
        aria-hidden="true"
        tabIndex={-1}
        onClick={open}
        className={VARIATION_PHOTO_COVER_CLASS}
      >
        {cover && <ProductPicture image={cover} className="size-full object-cover" />}
        {summary.selectedImageCount > 0 ? (
          <span className={VARIATION_PHOTO_COUNT_CLASS}>{summary.selectedImageCount}</span>
        ) : (
          <span className={VARIATION_PHOTO_PRODUCT_IMAGES_CLASS}>商品の写真</span>
        )}
      </button>
      <button
        type="button"
        onClick={open}
        className={cn(
          buttonLinkClass,
          '-ml-2 justify-self-start text-left whitespace-normal [grid-area:link]',
        )}
      >
        <span>
          <span className="sr-only">{shownVariationNameOf(name)}の写真：</span>
          {summary.text}
        </span>
      </button>
      <OperationWindow
        isOpen={chosenIds !== null}
        onClose={() => setChosenIds(null)}
        title={title}
        description={guide}
      >
        <WindowClosingHold isSending={isSending} />
        <form
          className="flex flex-col gap-4"
          onSubmit={(event: FormEvent) => {
            event.preventDefault();
            void save(windowIds);
          }}
        >
          <ImageSelectionPicker
            images={images}
            selectedImageIds={windowIds}
            selectionLimit={null}
            onPressImage={(imageId) => setChosenIds(toggleSelectedImage(windowIds, imageId, null))}
          />
          <ProductPageImageNoticeList notices={productPageImageNoticesOf(product)} />
          {notice && <ScreenNoticeLine notice={notice} />}
          <WindowActionRow>
            <button
              type="button"
              disabled={isSending || savedIds.length + windowIds.length === 0}
              onClick={() => {
                const noIds: ImageIds = [];
                setChosenIds(noIds);
                void save(noIds);
              }}
              className={windowSecondaryButtonClass}
            >
              商品の写真に戻す
            </button>
            <button
              type="submit"
              disabled={isSending}
              aria-busy={isSending}
              className={windowPrimaryButtonClass}
            >
              完了
            </button>
          </WindowActionRow>
        </form>
      </OperationWindow>
    </>
  );
}
