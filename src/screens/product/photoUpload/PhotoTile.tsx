import { useSortable } from '@dnd-kit/sortable';
import { CSS } from '@dnd-kit/utilities';
import { XIcon } from 'lucide-react';
import { cn } from '#screens/kit/basics/cn.ts';
import { focusRingClass, photoEdgeClass } from '#screens/kit/basics/controlClasses.ts';
import { PHOTO_POSITION_MARK_CLASS } from '#screens/kit/photos/PhotoStripParts.tsx';
import { photoNameOf } from '../photos/photoIdentity.ts';
import { type PhotoPreview, PhotoPreviewState } from '../photos/usePhotoPreviews.ts';

export type PhotoTileInputs = {
  readonly photoIdentity: string;
  /** Within the product, from 1. */
  readonly photoPosition: number;
  /** From 1. Null where there is one product. */
  readonly productPosition: number | null;
  readonly preview: PhotoPreview | undefined;
  readonly isLocked: boolean;
  /** On a touch screen a press chooses the photo; null with a mouse. */
  readonly pressing: { readonly isPressed: boolean; readonly onPress: () => void } | null;
  readonly onRemove: () => void;
};

/** Can be dragged to the place of any other photo. */
export function PhotoTile({
  photoIdentity,
  photoPosition,
  productPosition,
  preview,
  isLocked,
  pressing,
  onRemove,
}: PhotoTileInputs) {
  const { attributes, listeners, setNodeRef, transform, transition, isDragging } = useSortable({
    id: photoIdentity,
    disabled: isLocked,
    attributes: { roleDescription: '並び替えられる写真' },
  });
  const photoName = photoNameOf(photoIdentity);
  const productText = productPosition === null ? '' : `商品 ${productPosition}`;
  return (
    <div
      ref={setNodeRef}
      style={{ transform: CSS.Translate.toString(transform), transition }}
      data-photo-tile=""
      className={cn(
        'group relative aspect-square min-w-0 flex-1',
        isDragging && 'z-menu opacity-80 shadow-xl',
      )}
    >
      <button
        type="button"
        {...listeners}
        {...(pressing
          ? {
              // The keys press the photo instead of dragging it: the band then offers to make it the first.
              onKeyDown: undefined,
              'aria-pressed': pressing.isPressed,
              onClick: pressing.onPress,
              // A long press begins a drag.
              onContextMenu: (event) => event.preventDefault(),
            }
          : attributes)}
        aria-label={`${photoName}（${productText && `${productText} の `}${photoPosition} 枚目）`}
        className={cn(
          'relative block size-full touch-manipulation overflow-clip rounded-lg bg-fill select-none [-webkit-touch-callout:none]',
          photoEdgeClass,
          focusRingClass,
          !pressing && !isLocked && 'cursor-grab',
          pressing?.isPressed && 'ring-3 ring-accent',
        )}
      >
        <PhotoPreviewImage photoName={photoName} photoPreview={preview} />
        <span className={PHOTO_POSITION_MARK_CLASS}>{photoPosition}</span>
        {productText && photoPosition === 1 && (
          <span className="absolute inset-x-0 bottom-0 bg-ink/70 text-center text-2xs leading-5 font-medium text-white">
            {productText}
          </span>
        )}
      </button>
      {!pressing && (
        <button
          type="button"
          aria-label={`${photoName} を外す`}
          disabled={isLocked}
          onClick={onRemove}
          data-touch-hit-area=""
          className={cn(
            'absolute top-1 right-1 flex size-6 items-center justify-center rounded-full bg-ink/70 text-white opacity-0 group-focus-within:opacity-100 group-hover:opacity-100 hover:bg-ink disabled:hidden',
            focusRingClass,
          )}
        >
          <XIcon aria-hidden="true" className="size-3.5" />
        </button>
      )}
    </div>
  );
}

export function PhotoPreviewImage({
  photoName,
  photoPreview,
}: {
  readonly photoName: string;
  readonly photoPreview: PhotoPreview | undefined;
}) {
  if (photoPreview?.previewState === PhotoPreviewState.READY) {
    return (
      <img
        src={photoPreview.previewUrl}
        alt={photoName}
        draggable={false}
        className="size-full object-cover"
      />
    );
  }
  return (
    <span className="flex size-full items-center justify-center p-1 text-center text-2xs text-ink-faint">
      {photoPreview?.previewState === PhotoPreviewState.FAILED ? '表示できません' : '読み込み中…'}
    </span>
  );
}
