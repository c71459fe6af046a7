import { ImagePlusIcon } from 'lucide-react';
import { type RefObject, useRef } from 'react';
import { buttonSecondaryClass, buttonSizeClass } from '#screens/kit/basics/buttonClasses.ts';
import { cn } from '#screens/kit/basics/cn.ts';
import { PhotoFileField } from '../photos/PhotoFileField.tsx';

type SelectPhotos = (files: readonly File[]) => void;

export function PhotoPicker({
  isDisabled,
  onSelect,
  fileFieldLabel = '写真',
  buttonLookClass = cn(buttonSecondaryClass, buttonSizeClass.medium),
}: {
  readonly isDisabled: boolean;
  readonly onSelect: SelectPhotos;
  readonly fileFieldLabel?: string;
  readonly buttonLookClass?: string;
}) {
  const field = useRef<HTMLInputElement>(null);
  return (
    <>
      <button
        type="button"
        disabled={isDisabled}
        onClick={() => field.current?.click()}
        className={buttonLookClass}
      >
        <ImagePlusIcon aria-hidden="true" />
        写真を選ぶ
      </button>
      <PhotoFileField field={field} label={fileFieldLabel} onSelect={onSelect} />
    </>
  );
}

export type PhotoFileFieldRefs = Readonly<
  Record<'library' | 'camera', RefObject<HTMLInputElement | null>>
>;

/** For buttons that stand elsewhere. */
export function PhotoFileFields({
  fields,
  onSelect,
  fileFieldLabel = '写真',
}: {
  readonly fields: PhotoFileFieldRefs;
  readonly onSelect: SelectPhotos;
  readonly fileFieldLabel?: string;
}) {
  return (
    <>
      <PhotoFileField field={fields.library} label={fileFieldLabel} onSelect={onSelect} />
      <PhotoFileField
        field={fields.camera}
        label={`${fileFieldLabel}を撮る`}
        isCamera
        onSelect={onSelect}
      />
    </>
  );
}
