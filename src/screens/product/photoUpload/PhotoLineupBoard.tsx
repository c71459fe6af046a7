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
import { buttonQuietClass } from '#screens/kit/basics/buttonClasses.ts';
import { cn } from '#screens/kit/basics/cn.ts';
import {
  controlClass,
  controlSizeClass,
  focusRingClass,
  linedSurfaceClass,
  surfaceClass,
} from '#screens/kit/basics/controlClasses.ts';
import { ScreenNoticeLine } from '#screens/kit/notices/ScreenNoticeLine.tsx';
import { photoNameOf } from '../photos/photoIdentity.ts';
import { PhotoPreviewState } from '../photos/usePhotoPreviews.ts';
import { PhotoTile } from './PhotoTile.tsx';
import { noticeOfPhotoBatchProblem, PHOTO_PREVIEW_FAILED_NOTICE } from './photoBatch.ts';
import type { PhotoUploadActions, PhotoUploadFacts } from './photoUploadFacts.ts';
import { isOverProductPhotoLimit, productPhotoCountTextOf } from './photoUploadScene.ts';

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

/** The lined-up photos in one grid: where it is cut, another product begins, and no photo moves. */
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
    <div className="grid grid-cols-[minmax(0,1fr)] gap-4 @min-[62.5rem]/screen:grid-cols-[minmax(0,1fr)_21rem]">
      <DndContext
        sensors={sensors}
        collisionDetection={closestCenter}
        onDragEnd={move}
        accessibility={DRAGGING_TEXTS}
      >
        <SortableContext items={products.flat()} strategy={rectSortingStrategy}>
          <div
            className={cn(
              'grid self-start',
              isTouchScreen
                ? 'grid-cols-4 gap-2'
                : [
                    surfaceClass,
                    'grid-cols-[repeat(auto-fill,minmax(6.75rem,1fr))] gap-y-2 py-4 pr-1 pl-4',
                  ],
              isPosting && 'opacity-50',
            )}
          >
            {products.flatMap((photos, index) =>
              photos.map((photo) => (
                <PlacedPhoto
                  key={photo}
                  {...inputs}
                  photo={photo}
                  photos={photos}
                  productPosition={index + 1}
                />
              )),
            )}
          </div>
        </SortableContext>
      </DndContext>
      <ul
        aria-label="商品"
        className={cn(
          linedSurfaceClass,
          'self-start @min-[62.5rem]/screen:sticky @min-[62.5rem]/screen:top-4 @min-[62.5rem]/screen:max-h-[calc(100dvh-12rem)] @min-[62.5rem]/screen:overflow-y-auto',
        )}
      >
        {products.map((photos, index) => (
          <ProductLine
            key={photos[0]}
            {...inputs}
            photos={photos}
            productPosition={index + 1}
            lastPhotoBefore={products[index - 1]?.at(-1)}
          />
        ))}
      </ul>
    </div>
  );
}

type ProductInputs = PhotoLineupBoardInputs & {
  readonly photos: readonly string[];
  readonly productPosition: number;
};

/** A photo, and the place after it where the lineup can be cut. */
function PlacedPhoto({
  facts: { isPosting, previewByIdentity, products },
  actions,
  isTouchScreen,
  pressedPhotoIdentity,
  onPressPhoto,
  photo,
  photos,
  productPosition,
}: ProductInputs & { readonly photo: string }) {
  const isFirst = photo === photos[0];
  const isLast = photo === photos.at(-1);
  return (
    <div className="relative flex">
      {isTouchScreen && isFirst && productPosition > 1 && (
        <span className="absolute -inset-y-1 -left-1.25 w-0.5 rounded-full bg-ink" />
      )}
      <PhotoTile
        photoIdentity={photo}
        photoPosition={photos.indexOf(photo) + 1}
        productPosition={products.length > 1 ? productPosition : null}
        preview={previewByIdentity.get(photo)}
        isLocked={isPosting}
        pressing={
          isTouchScreen
            ? { isPressed: photo === pressedPhotoIdentity, onPress: () => onPressPhoto(photo) }
            : null
        }
        onRemove={() => actions.removePhoto(photo)}
      />
      {!isTouchScreen && (
        <PlaceToCut
          isCut={isLast}
          isOffered={!(isLast && productPosition === products.length)}
          isDisabled={isPosting}
          onPress={() => actions.toggleProductDivider(photo)}
        />
      )}
    </div>
  );
}

/** Stands at the same place whether it cuts or joins, so that a second press takes the first one back. */
function PlaceToCut({
  isCut,
  isOffered,
  isDisabled,
  onPress,
}: {
  readonly isCut: boolean;
  readonly isOffered: boolean;
  readonly isDisabled: boolean;
  readonly onPress: () => void;
}) {
  const label = isCut ? JOINING_LABEL : 'ここで分ける';
  const Icon = isCut ? LinkIcon : ScissorsIcon;
  return (
    <button
      type="button"
      aria-label={label}
      title={label}
      disabled={isDisabled}
      onClick={onPress}
      className={cn(
        'group relative flex w-7 shrink-0 items-center justify-center rounded-lg text-ink-faint hover:bg-fill hover:text-ink disabled:pointer-events-none',
        focusRingClass,
        !isOffered && 'invisible',
      )}
    >
      <span
        className={cn(
          'absolute left-1/2 -translate-x-1/2',
          isCut
            ? '-inset-y-1 w-0.5 rounded-full bg-ink'
            : 'inset-y-1 border-l border-dashed border-mark',
        )}
      />
      <Icon
        aria-hidden="true"
        className={cn(
          'relative size-5 rounded-full bg-white p-0.5 group-hover:bg-fill',
          isCut && 'opacity-0 group-hover:opacity-100 group-focus-visible:opacity-100',
        )}
      />
    </button>
  );
}

/** What belongs to a product as a whole, and why it can't be posted. */
function ProductLine(inputs: ProductInputs & { readonly lastPhotoBefore: string | undefined }) {
  const { facts, actions, isTouchScreen, photos, productPosition, lastPhotoBefore } = inputs;
  const [firstPhoto = ''] = photos;
  const label = `商品 ${productPosition}`;
  const failureNotice = facts.failureNoticeByFirstPhoto[firstPhoto];
  const hasFailedPreview = photos.some(
    (photo) => facts.previewByIdentity.get(photo)?.previewState === PhotoPreviewState.FAILED,
  );
  const notices = [
    ...(failureNotice ? [failureNotice] : []),
    ...facts.problems
      .filter(({ messageValues }) => messageValues.productPosition === productPosition)
      .map(noticeOfPhotoBatchProblem),
    ...(hasFailedPreview ? [PHOTO_PREVIEW_FAILED_NOTICE] : []),
  ];
  return (
    <li aria-label={label} className="flex flex-col gap-2 px-4 py-3">
      <div className="flex min-h-8 flex-wrap items-center gap-x-3 gap-y-2">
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
        <span className="ml-auto empty:hidden">
          {facts.productCardTrailingOf?.(firstPhoto, productPosition)}
        </span>
      </div>
      <div className="flex flex-wrap items-center gap-2">
        <input
          aria-label={`${label} の SKU`}
          placeholder="SKU（任意）"
          value={facts.skuTextByFirstPhoto[firstPhoto] ?? ''}
          disabled={facts.isPosting}
          onChange={(event) => actions.changeSkuText(firstPhoto, event.target.value)}
          className={cn(
            controlClass,
            controlSizeClass.small,
            'min-w-40 flex-1 disabled:opacity-50',
          )}
        />
        {isTouchScreen && lastPhotoBefore !== undefined && (
          <button
            type="button"
            disabled={facts.isPosting}
            onClick={() => actions.toggleProductDivider(lastPhotoBefore)}
            className={cn(buttonQuietClass, 'text-xs')}
          >
            <LinkIcon aria-hidden="true" />
            {JOINING_LABEL}
          </button>
        )}
      </div>
      {notices.map((notice) => (
        <ScreenNoticeLine key={notice.errorNumber} notice={notice} />
      ))}
    </li>
  );
}

const JOINING_LABEL = '前の商品とつなげる';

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
