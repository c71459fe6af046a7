import { DownloadIcon, Trash2Icon } from 'lucide-react';
import { buttonQuietClass, buttonQuietDangerClass } from '#screens/kit/basics/buttonClasses.ts';
import { cn } from '#screens/kit/basics/cn.ts';
import { useIsTouchScreen } from '#screens/kit/conditions/widthConditions.tsx';
import { OperationButton } from '#screens/kit/operations/OperationButton.tsx';

export type ImageActionsInputs = {
  /** Missing where the image can't be saved. The button is held until the promise ends. */
  readonly onSave: (() => Promise<void>) | undefined;
  /** Missing while the image can't be deleted. */
  readonly onDelete: (() => void) | undefined;
  readonly className?: string;
};

export function ImageActions({ onSave, onDelete, className }: ImageActionsInputs) {
  const isTouchScreen = useIsTouchScreen();
  if (!onSave && !onDelete) return null;
  return (
    <div className={cn('flex flex-wrap justify-center', className)}>
      {onSave && (
        <OperationButton onPress={onSave} className={cn(buttonQuietClass, 'text-xs')}>
          <DownloadIcon aria-hidden="true" />
          {isTouchScreen ? '保存' : 'PC に保存'}
        </OperationButton>
      )}
      {onDelete && (
        <button type="button" onClick={onDelete} className={cn(buttonQuietDangerClass, 'text-xs')}>
          <Trash2Icon aria-hidden="true" />
          削除
        </button>
      )}
    </div>
  );
}
