import {
  type Announcements,
  closestCenter,
  DndContext,
  type DragEndEvent,
  KeyboardSensor,
  MouseSensor,
  TouchSensor,
  type UniqueIdentifier,
  useSensor,
  useSensors,
} from '@dnd-kit/core';
import {
  rectSortingStrategy,
  SortableContext,
  sortableKeyboardCoordinates,
} from '@dnd-kit/sortable';
import { CheckIcon, LinkIcon, ScissorsIcon } from 'lucide-react';
import { Fragment } from 'react';
import { buttonQuietClass } from '#screens/kit/basics/buttonClasses.ts';
import { cn } from '#screens/kit/basics/cn.ts';
import {
  controlClass,
  controlSizeClass,
  focusRingClass,
  surfaceClass,
} from '#screens/kit/basics/controlClasses.ts';
import { ScreenNoticeLine } from '#screens/kit/notices/ScreenNoticeLine.tsx';
import { photoNameOf } from '../photos/photoIdentity.ts';
import { PhotoPreviewState } from '../photos/usePhotoPreviews.ts';
import { PhotoTile } from './PhotoTile.tsx';
import { noticeOfPhotoBatchProblem, PHOTO_PREVIEW_FAILED_NOTICE } from './photoBatch.ts';
import type { PhotoUploadActions, PhotoUploadFacts } from './photoUploadFacts.ts';
import {
  isOverProductPhotoLimit,
  isProductPhotoLimitProblem,
  productPhotoCountTextOf,
} from './photoUploadScene.ts';

export type PhotoLineupBoardInputs = {
  readonly facts: PhotoUploadFacts;
  readonly actions: Pick<
    PhotoUploadActions,
    'toggleProductDivider' | 'removePhoto' | 'movePhoto' | 'changeSkuText'
  >;
  readonly isTouchScreen: boolean;
  readonly pressedPhotoIdentity: string | null;
  readonly onPressPhoto: (photoIdentity: string) => void;
};

/** The lined-up photos, a card for each product. Photos move within a product and between them. */
export function PhotoLineupBoard(inputs: PhotoLineupBoardInputs) {
  const { facts, actions, isTouchScreen } = inputs;
  const { products, isPosting } = facts;
  const mouse = useSensor(MouseSensor, { activationConstraint: { distance: 6 } });
  const touch = useSensor(TouchSensor, { activationConstraint: { delay: 150, tolerance: 5 } });
  const keyboard = useSensor(KeyboardSensor, { coordinateGetter: sortableKeyboardCoordinates });
  const sensors = useSensors(mouse, touch, keyboard);
  const move = ({ active, over }: DragEndEvent) => {
    if (over && over.id !== active.id) actions.movePhoto(String(active.id), String(over.id));
  };
  return (
    <DndContext
      sensors={sensors}
      collisionDetection={closestCenter}
      onDragEnd={move}
      accessibility={DRAGGING_TEXTS}
    >
      <SortableContext items={products.flat()} strategy={rectSortingStrategy}>
        <div className="flex flex-col">
          {products.map((photos, index) => {
            const lastPhotoBefore = products[index - 1]?.at(-1);
            return (
              <Fragment key={photos[0]}>
                {lastPhotoBefore !== undefined && (
                  <ProductBoundary
                    isTouchScreen={isTouchScreen}
                    isDisabled={isPosting}
                    onJoin={() => actions.toggleProductDivider(lastPhotoBefore)}
                  />
                )}
                <ProductCard {...inputs} photos={photos} productPosition={index + 1} />
              </Fragment>
            );
          })}
        </div>
      </SortableContext>
    </DndContext>
  );
}

function ProductBoundary({
  isTouchScreen,
  isDisabled,
  onJoin,
}: {
  readonly isTouchScreen: boolean;
  readonly isDisabled: boolean;
  readonly onJoin: () => void;
}) {
  return (
    <div
      className={cn(
        'flex justify-center py-1',
        isTouchScreen && '-mx-4 border-t border-line-strong',
      )}
    >
      <button
        type="button"
        disabled={isDisabled}
        onClick={onJoin}
        className={cn(buttonQuietClass, 'text-xs')}
      >
        <LinkIcon aria-hidden="true" />
        前の商品とつなげる
      </button>
    </div>
  );
}

type ProductCardInputs = PhotoLineupBoardInputs & {
  readonly photos: readonly string[];
  readonly productPosition: number;
};

function ProductCard(inputs: ProductCardInputs) {
  const { facts, isTouchScreen, photos, productPosition } = inputs;
  const [firstPhoto = ''] = photos;
  const problems = facts.problems.filter(
    ({ messageValues }) => messageValues.productPosition === productPosition,
  );
  const failureNotice = facts.failureNoticeByFirstPhoto[firstPhoto];
  const hasFailedPreview = photos.some(
    (photo) => facts.previewByIdentity.get(photo)?.previewState === PhotoPreviewState.FAILED,
  );
  const noticesBelow = [
    ...(failureNotice ? [failureNotice] : []),
    ...problems
      .filter((problem) => !isProductPhotoLimitProblem(problem))
      .map(noticeOfPhotoBatchProblem),
    ...(hasFailedPreview ? [PHOTO_PREVIEW_FAILED_NOTICE] : []),
  ];
  return (
    <section
      aria-label={`商品 ${productPosition}`}
      className={cn('flex flex-col gap-3', isTouchScreen ? 'py-2' : [surfaceClass, 'p-4'])}
    >
      <ProductCardHead {...inputs} firstPhoto={firstPhoto} />
      {problems.filter(isProductPhotoLimitProblem).map((problem) => (
        <ScreenNoticeLine
          key={problem.errorDescription.number}
          notice={noticeOfPhotoBatchProblem(problem)}
        />
      ))}
      <PhotosOfProduct {...inputs} />
      {noticesBelow.map((notice) => (
        <ScreenNoticeLine key={notice.errorNumber} notice={notice} />
      ))}
    </section>
  );
}

function ProductCardHead({
  facts,
  actions,
  photos,
  productPosition,
  firstPhoto,
}: ProductCardInputs & { readonly firstPhoto: string }) {
  const label = `商品 ${productPosition}`;
  return (
    <div className="flex flex-wrap items-center gap-x-3 gap-y-2">
      <h2 className="text-sm font-semibold">{label}</h2>
      <span
        className={cn(
          'text-xs text-ink-faint tabular-nums',
          isOverProductPhotoLimit(photos.length) && 'font-semibold text-danger',
        )}
      >
        {productPhotoCountTextOf(photos.length)}
      </span>
      {facts.firstPhotosOfProductsCreatedWhilePosting.has(firstPhoto) && (
        <span className="inline-flex items-center gap-1 text-xs font-medium text-success">
          <CheckIcon aria-hidden="true" className="size-4" />
          作りました
        </span>
      )}
      <div className="ml-auto flex min-w-0 flex-wrap items-center justify-end gap-2">
        <input
          aria-label={`${label} の SKU`}
          placeholder="SKU（任意）"
          value={facts.skuTextByFirstPhoto[firstPhoto] ?? ''}
          disabled={facts.isPosting}
          onChange={(event) => actions.changeSkuText(firstPhoto, event.target.value)}
          className={cn(controlClass, controlSizeClass.small, 'w-40 disabled:opacity-50')}
        />
        {facts.productCardTrailingOf?.(firstPhoto, productPosition)}
      </div>
    </div>
  );
}

function PhotosOfProduct({
  facts: { isPosting, previewByIdentity },
  actions,
  isTouchScreen,
  pressedPhotoIdentity,
  onPressPhoto,
  photos,
}: ProductCardInputs) {
  return (
    <div
      className={cn(
        isTouchScreen ? 'grid grid-cols-4 gap-2' : 'flex flex-wrap gap-y-2',
        isPosting && 'opacity-50',
      )}
    >
      {photos.map((photo, index) => (
        <Fragment key={photo}>
          <PhotoTile
            photoIdentity={photo}
            photoPosition={index + 1}
            preview={previewByIdentity.get(photo)}
            isLocked={isPosting}
            pressing={
              isTouchScreen
                ? { isPressed: photo === pressedPhotoIdentity, onPress: () => onPressPhoto(photo) }
                : null
            }
            onRemove={() => actions.removePhoto(photo)}
          />
          {!isTouchScreen && index < photos.length - 1 && (
            <button
              type="button"
              aria-label="ここで分ける"
              title="ここで分ける"
              disabled={isPosting}
              onClick={() => actions.toggleProductDivider(photo)}
              className={cn(
                'group relative flex w-7 shrink-0 items-center justify-center rounded-lg text-ink-faint hover:bg-fill hover:text-ink disabled:pointer-events-none',
                focusRingClass,
              )}
            >
              <span className="absolute inset-y-1 left-1/2 border-l border-dashed border-mark" />
              <ScissorsIcon
                aria-hidden="true"
                className="relative size-5 rounded-full bg-white p-0.5 group-hover:bg-fill"
              />
            </button>
          )}
        </Fragment>
      ))}
    </div>
  );
}

const nameOf = ({ id }: { readonly id: UniqueIdentifier }) => photoNameOf(String(id));

const ANNOUNCEMENTS: Announcements = {
  onDragStart: ({ active }) => `${nameOf(active)} を持ち上げました。`,
  onDragOver: ({ active, over }) =>
    over && over.id !== active.id
      ? `${nameOf(active)} は ${nameOf(over)} の所にあります。`
      : undefined,
  onDragEnd: ({ active }) => `${nameOf(active)} を置きました。`,
  onDragCancel: ({ active }) => `${nameOf(active)} を元の所に戻しました。`,
};

const DRAGGING_TEXTS = {
  announcements: ANNOUNCEMENTS,
  screenReaderInstructions: {
    draggable:
      'スペースキーで写真を持ち上げ、矢印キーで動かし、もう一度スペースキーを押すと置きます。Esc キーで元に戻します。',
  },
};
