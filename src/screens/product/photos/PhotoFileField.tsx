import type { RefObject } from 'react';
import { PHOTO_FILE_ACCEPT } from './photoFiles.ts';

/** Out of sight: a button opens it. */
export function PhotoFileField({
  field,
  label,
  isCamera = false,
  onSelect,
}: {
  readonly field: RefObject<HTMLInputElement | null>;
  readonly label: string;
  /** Takes one picture with the rear camera. */
  readonly isCamera?: boolean;
  readonly onSelect: (files: readonly File[]) => void;
}) {
  return (
    <input
      ref={field}
      type="file"
      aria-label={label}
      accept={isCamera ? 'image/*' : PHOTO_FILE_ACCEPT}
      multiple={!isCamera}
      capture={isCamera ? 'environment' : undefined}
      hidden
      onChange={({ currentTarget }) => {
        const files = [...(currentTarget.files ?? [])];
        // Else the same files can't be chosen again.
        currentTarget.value = '';
        if (files.length > 0) onSelect(files);
      }}
    />
  );
}
