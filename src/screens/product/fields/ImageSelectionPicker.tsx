import type { ProductImage } from '#screens/catalogue/product/productDetail.ts';
import { cn } from '#screens/kit/basics/cn.ts';
import { focusRingClass, photoEdgeClass } from '#screens/kit/basics/controlClasses.ts';
import { canSelectMoreImages } from './imageSelection.ts';
import { ProductPicture } from './ProductPicture.tsx';

type ImageSelectionPickerInputs = {
  readonly images: readonly ProductImage[];
  /** In the order in which they are sent. */
  readonly selectedImageIds: readonly number[];
  readonly selectionLimit: number | null;
  readonly onPressImage: (productImageId: number) => void;
};

export function ImageSelectionPicker({
  images,
  selectedImageIds,
  selectionLimit,
  onPressImage,
}: ImageSelectionPickerInputs) {
  const canSelectMore = canSelectMoreImages(selectedImageIds, selectionLimit);
  return (
    <div className="grid grid-cols-[repeat(auto-fill,minmax(--spacing(18),1fr))] gap-2">
      {images.map((image) => {
        const { productImageId } = image;
        const position = selectedImageIds.indexOf(productImageId) + 1;
        const isSelected = position > 0;
        return (
          <button
            key={productImageId}
            type="button"
            aria-pressed={isSelected}
            aria-label={isSelected ? `写真（${position} 番目に送る）` : '写真（選んでいない）'}
            disabled={!isSelected && !canSelectMore}
            onClick={() => onPressImage(productImageId)}
            className={cn(
              'relative aspect-square overflow-clip rounded-lg bg-fill disabled:opacity-40',
              photoEdgeClass,
              focusRingClass,
            )}
          >
            <ProductPicture image={image} className="size-full object-cover" />
            {isSelected && (
              <span className="absolute top-1 left-1 flex size-6 items-center justify-center rounded-full bg-accent text-xs font-semibold text-white tabular-nums">
                {position}
              </span>
            )}
          </button>
        );
      })}
    </div>
  );
}
