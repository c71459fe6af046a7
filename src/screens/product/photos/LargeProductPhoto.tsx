import { ChevronLeftIcon, ChevronRightIcon } from 'lucide-react';
import type { ProductImage } from '#screens/catalogue/product/productDetail.ts';
import { cn } from '#screens/kit/basics/cn.ts';
import { focusRingInsideClass, photoEdgeClass } from '#screens/kit/basics/controlClasses.ts';
import { WideOrOpenedArea } from '#screens/kit/photos/PhotoStripParts.tsx';
import { ProductPicture } from '../fields/ProductPicture.tsx';
import { ImageActions, type ImageActionsInputs } from './ImageActions.tsx';
import { LargePhotoStep, type LargePhotoView } from './largePhotoView.ts';

export type LargeProductPhotoInputs = {
  /** Null without images. */
  readonly shown: { readonly view: LargePhotoView; readonly image: ProductImage } | null;
  readonly actions: Omit<ImageActionsInputs, 'className'>;
  readonly isOpen: boolean;
  readonly onStep: (step: LargePhotoStep) => void;
  readonly onClose: () => void;
};

export function LargeProductPhoto({
  shown,
  actions,
  isOpen,
  onStep,
  onClose,
}: LargeProductPhotoInputs) {
  return (
    <WideOrOpenedArea isOpen={isOpen} onClose={onClose} closeLabel="写真を閉じる">
      {shown ? (
        <>
          <div
            className={cn(
              'group relative aspect-square overflow-clip rounded-lg bg-fill',
              photoEdgeClass,
            )}
          >
            <ProductPicture
              image={shown.image}
              alt={`${shown.view.photoNumber} 枚目の画像`}
              className="size-full object-contain"
            />
            {shown.view.photoCount > 1 && (
              <>
                <StepButton step={LargePhotoStep.PREVIOUS} onStep={onStep} />
                <StepButton step={LargePhotoStep.NEXT} onStep={onStep} />
                <span className="pointer-events-none absolute right-2 bottom-2 rounded-full bg-ink/70 px-2 py-0.5 text-xs text-white tabular-nums">
                  {shown.view.photoNumber} / {shown.view.photoCount}
                </span>
              </>
            )}
          </div>
          <ImageActions {...actions} className="mt-1" />
        </>
      ) : (
        <p className="flex aspect-square items-center justify-center rounded-lg border-[1.5px] border-dashed border-mark text-sm text-ink-faint">
          画像がありません
        </p>
      )}
    </WideOrOpenedArea>
  );
}

function StepButton({
  step,
  onStep,
}: {
  readonly step: LargePhotoStep;
  readonly onStep: (step: LargePhotoStep) => void;
}) {
  const isNext = step === LargePhotoStep.NEXT;
  const Icon = isNext ? ChevronRightIcon : ChevronLeftIcon;
  return (
    <button
      type="button"
      aria-label={isNext ? '次の画像' : '前の画像'}
      onClick={() => onStep(step)}
      className={cn(
        'absolute top-1/2 flex size-9 -translate-y-1/2 items-center justify-center rounded-full bg-white/90 text-ink opacity-0 shadow-xs group-hover:opacity-100 hover:bg-white focus-visible:opacity-100 pointer-coarse:size-11 pointer-coarse:opacity-100',
        isNext ? 'right-2' : 'left-2',
        focusRingInsideClass,
      )}
    >
      <Icon aria-hidden="true" className="size-5" />
    </button>
  );
}
