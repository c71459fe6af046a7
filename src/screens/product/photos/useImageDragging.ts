import { type DragEvent, type KeyboardEvent, useState } from 'react';
import { IMAGE_DROP_AT_END, type ImageDropTarget, ImageDropTargetKind } from './productImages.ts';

const FILE_TYPE = 'Files';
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
  const placeAttributesOf = (
    place: ImageDropTarget,
    takenTypes: readonly string[] = [FILE_TYPE, PRODUCT_IMAGE_ID_TYPE],
  ) => ({
    onDragOver: (event: DragEvent) => {
      const { dataTransfer } = event;
      // A place within this one may have taken the drag.
      if (event.defaultPrevented) return;
      if (!takenTypes.some((type) => dataTransfer.types.includes(type))) return;
      // Else the browser would open the file in place of Selvio.
      event.preventDefault();
      if (!isPossible) dataTransfer.dropEffect = 'none';
      else if (!target || !isSameTarget(target, place)) setTarget(place);
    },
    onDrop: (event: DragEvent) => {
      if (event.defaultPrevented) return;
      event.preventDefault();
      setTarget(null);
      if (!isPossible) return;
      const files = [...event.dataTransfer.files];
      const productImageId = Number(event.dataTransfer.getData(PRODUCT_IMAGE_ID_TYPE));
      if (files.length > 0) onFilesDropped(files, place);
      else if (productImageId > 0) onImageDropped(productImageId, place);
    },
  });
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
    placeAttributesOf: (place: ImageDropTarget) => placeAttributesOf(place),
    /** For what holds all places. Between them, files are dropped at the end. */
    surroundingAttributes: {
      ...placeAttributesOf(IMAGE_DROP_AT_END, [FILE_TYPE]),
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
