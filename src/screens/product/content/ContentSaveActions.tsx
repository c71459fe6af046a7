import {
  buttonPrimaryClass,
  buttonQuietClass,
  buttonSecondaryClass,
  buttonSizeClass,
} from '#screens/kit/basics/buttonClasses.ts';
import { cn } from '#screens/kit/basics/cn.ts';
import { useConfirmedLeaving } from '#screens/navigation/leaving/confirmedLeaving.ts';
import { contentSaveActionsViewOf } from '../fields/contentSaveActionsView.ts';

export type ContentSaveDestinations = {
  readonly onList?: () => void;
  readonly onBackToList?: () => void;
};

export function ContentSaveActions({
  hasUnsavedChanges,
  isSaving,
  onSave,
  destinations: { onList, onBackToList } = {},
}: {
  readonly hasUnsavedChanges: boolean;
  readonly isSaving: boolean;
  readonly onSave: () => void;
  readonly destinations?: ContentSaveDestinations | undefined;
}) {
  const leave = useConfirmedLeaving();
  const { saveLabel, canSave, canList, listingBlockedText } = contentSaveActionsViewOf({
    hasUnsavedChanges,
    isSaving,
  });
  return (
    <div className="flex flex-wrap items-center gap-2">
      <button
        type="button"
        disabled={!canSave}
        onClick={onSave}
        className={cn(buttonPrimaryClass, buttonSizeClass.medium)}
      >
        {saveLabel}
      </button>
      {onList && (
        <>
          <button
            type="button"
            disabled={!canList}
            onClick={onList}
            className={cn(buttonSecondaryClass, buttonSizeClass.medium)}
          >
            出品する
          </button>
          {listingBlockedText && (
            <span className="text-xs text-ink-faint">{listingBlockedText}</span>
          )}
        </>
      )}
      {onBackToList && (
        <button type="button" onClick={() => leave(onBackToList)} className={buttonQuietClass}>
          一覧に戻る
        </button>
      )}
    </div>
  );
}
