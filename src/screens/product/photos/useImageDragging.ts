import { type DragEvent, type KeyboardEvent, useState } from 'react';
import { type ImageDropTarget, ImageDropTargetKind } from './productImages.ts';

const PRODUCT_IMAGE_ID_TYPE = 'application/x-selvio-product-image-id';

/** Where Alt and an arrow key bring an image. */
type TargetByKey = Readonly<Record<string, ImageDropTarget | null>>;

/** Images are dragged onto each other, and files onto them from outside the window. */
export function useImageDragging({
  isPossible,
  onFilesDropped,
  onImageDropped,
}: {
  readonly isPossible: boolean;
  readonly onFilesDropped: (files: readonly File[], target: ImageDropTarget) => void;
  readonly onImageDropped: (productImageId: number, target: ImageDropTarget) => void;
}) {
  const [target, setTarget] = useState<ImageDropTarget | null>(null);
  return {
    isTarget: (place: ImageDropTarget) => target !== null && isSameTarget(target, place),
    /** For what is dragged. */
    draggedAttributesOf: (productImageId: number, targetByKey: TargetByKey) => ({
      draggable: isPossible,
      'aria-keyshortcuts': 'Alt+ArrowLeft Alt+ArrowRight',
      onKeyDown: (event: KeyboardEvent) => {
        const keyTarget = event.altKey ? targetByKey[event.key] : null;
        if (!keyTarget || !isPossible) return;
        event.preventDefault();
        onImageDropped(productImageId, keyTarget);
      },
      onDragStart: ({ dataTransfer }: DragEvent) => {
        dataTransfer.setData(PRODUCT_IMAGE_ID_TYPE, String(productImageId));
        dataTransfer.effectAllowed = 'move';
      },
      onDragEnd: () => setTarget(null),
    }),
    /** For what takes a drop. */
    placeAttributesOf: (place: ImageDropTarget) => ({
      onDragOver: (event: DragEvent) => {
        const { types } = event.dataTransfer;
        if (!isPossible || !(types.includes('Files') || types.includes(PRODUCT_IMAGE_ID_TYPE))) {
          return;
        }
        event.preventDefault();
        if (!target || !isSameTarget(target, place)) setTarget(place);
      },
      onDrop: (event: DragEvent) => {
        event.preventDefault();
        setTarget(null);
        if (!isPossible) return;
        const files = [...event.dataTransfer.files];
        const productImageId = Number(event.dataTransfer.getData(PRODUCT_IMAGE_ID_TYPE));
        if (files.length > 0) onFilesDropped(files, place);
        else if (productImageId > 0) onImageDropped(productImageId, place);
      },
    }),
    /** For what holds all places. */
    surroundingAttributes: {
      onDragLeave: ({ currentTarget, relatedTarget }: DragEvent) => {
        const isInside = relatedTarget instanceof Node && currentTarget.contains(relatedTarget);
        if (!isInside) setTarget(null);
      },
    },
  };
}

function isSameTarget(one: ImageDropTarget, other: ImageDropTarget): boolean {
  return one.kind === ImageDropTargetKind.BEFORE_IMAGE &&
    other.kind === ImageDropTargetKind.BEFORE_IMAGE
    ? one.productImageId === other.productImageId
    : one.kind === other.kind;
}
