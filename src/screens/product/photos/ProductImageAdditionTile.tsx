import { type HTMLAttributes, type RefObject, useRef, useState } from 'react';
import { cn } from '#screens/kit/basics/cn.ts';
import { accentSelectedClass, focusRingInsideClass } from '#screens/kit/basics/controlClasses.ts';
import { useIsTouchScreen } from '#screens/kit/conditions/widthConditions.tsx';
import { Popover, PopoverContent, PopoverTrigger } from '#screens/kit/overlays/Popover.tsx';
import {
  PHOTO_ADDITION_TILE_CLASS,
  PhotoAdditionFace,
} from '#screens/kit/photos/PhotoStripParts.tsx';
import { PhotoFileField } from './PhotoFileField.tsx';

type ProductImageAdditionTileInputs = {
  readonly isBusy: boolean;
  readonly isDropTarget: boolean;
  readonly dropAttributes: HTMLAttributes<HTMLElement>;
  readonly onSelect: (files: readonly File[]) => void;
  readonly className?: string;
};

export function ProductImageAdditionTile({
  isBusy,
  isDropTarget,
  dropAttributes,
  onSelect,
  className,
}: ProductImageAdditionTileInputs) {
  const isTouchScreen = useIsTouchScreen();
  const library = useRef<HTMLInputElement>(null);
  const camera = useRef<HTMLInputElement>(null);
  const tileClass = cn(PHOTO_ADDITION_TILE_CLASS, 'w-full', isDropTarget && accentSelectedClass);
  const face = <PhotoAdditionFace label={isBusy ? '送信中…' : '追加'} />;
  return (
    <li {...dropAttributes} className={className}>
      {isTouchScreen ? (
        <SourceMenu fields={{ 撮る: camera, 選ぶ: library }}>
          <PopoverTrigger type="button" disabled={isBusy} className={tileClass}>
            {face}
          </PopoverTrigger>
        </SourceMenu>
      ) : (
        <button
          type="button"
          disabled={isBusy}
          onClick={() => library.current?.click()}
          className={tileClass}
        >
          {face}
        </button>
      )}
      <PhotoFileField field={library} label="画像を追加" onSelect={onSelect} />
      <PhotoFileField field={camera} label="画像を撮って追加" isCamera onSelect={onSelect} />
    </li>
  );
}

function SourceMenu({
  fields,
  children,
}: {
  readonly fields: Readonly<Record<string, RefObject<HTMLInputElement | null>>>;
  readonly children: React.ReactNode;
}) {
  const [isOpen, setIsOpen] = useState(false);
  return (
    <Popover open={isOpen} onOpenChange={setIsOpen}>
      {children}
      <PopoverContent aria-label="写真を追加" className="flex w-auto gap-1 p-1">
        {Object.entries(fields).map(([label, field]) => (
          <button
            key={label}
            type="button"
            onClick={() => {
              setIsOpen(false);
              field.current?.click();
            }}
            className={cn(
              'min-h-11 min-w-16 rounded-lg px-3 text-sm hover:bg-fill active:bg-pressed',
              focusRingInsideClass,
            )}
          >
            {label}
          </button>
        ))}
      </PopoverContent>
    </Popover>
  );
}
