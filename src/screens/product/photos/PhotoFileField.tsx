import type { RefObject } from 'react';

/** Out of sight: a button opens it. */
export function PhotoFileField({
  field,
  label,
  accept,
  isCamera = false,
  onSelect,
}: {
  readonly field: RefObject<HTMLInputElement | null>;
  readonly label: string;
  readonly accept: string;
  /** Takes one picture with the rear camera. */
  readonly isCamera?: boolean;
  readonly onSelect: (files: readonly File[]) => void;
}) {
  return (
    <input
      ref={field}
      type="file"
      aria-label={label}
      accept={accept}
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
