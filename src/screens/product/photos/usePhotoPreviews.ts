import { useEffect, useRef, useState } from 'react';
import { jpegOfHeicPhoto } from './heicConversion.ts';
import { isHeicPhoto } from './photoIdentity.ts';

export enum PhotoPreviewState {
  PREPARING = 'PREPARING',
  READY = 'READY',
  FAILED = 'FAILED',
}

export type PhotoPreview =
  | { readonly previewState: PhotoPreviewState.READY; readonly previewUrl: string }
  | {
      readonly previewState: PhotoPreviewState.PREPARING | PhotoPreviewState.FAILED;
      readonly previewUrl: null;
    };

type PreviewByIdentity = ReadonlyMap<string, PhotoPreview>;

/** A picture of every photo, as long as it is among the given ones. */
export function usePhotoPreviews(photoByIdentity: ReadonlyMap<string, File>): PreviewByIdentity {
  const [previews, setPreviews] = useState<PreviewByIdentity>(new Map());
  /** Null while the address is being made, and when it can't be made. */
  const addresses = useRef(new Map<string, string | null>());

  useEffect(() => {
    const tracked = addresses.current;
    const show = (photoIdentity: string, preview: PhotoPreview) =>
      setPreviews((shown) => new Map(shown).set(photoIdentity, preview));
    const prepare = async (photoIdentity: string, photo: File) => {
      try {
        const previewUrl = await shownAddressOf(
          isHeicPhoto(photo) ? await jpegOfHeicPhoto(photo) : photo,
        );
        if (tracked.get(photoIdentity) !== null) return URL.revokeObjectURL(previewUrl);
        tracked.set(photoIdentity, previewUrl);
        show(photoIdentity, { previewState: PhotoPreviewState.READY, previewUrl });
      } catch (failure) {
        if (!tracked.has(photoIdentity)) return;
        console.error('[photoUploadScreen] 写真の見本の絵を作れなかった', photoIdentity, failure);
        show(photoIdentity, { previewState: PhotoPreviewState.FAILED, previewUrl: null });
      }
    };

    for (const [photoIdentity, previewUrl] of tracked) {
      if (photoByIdentity.has(photoIdentity)) continue;
      if (previewUrl) URL.revokeObjectURL(previewUrl);
      tracked.delete(photoIdentity);
      setPreviews(
        (shown) => new Map([...shown].filter(([identity]) => identity !== photoIdentity)),
      );
    }
    for (const [photoIdentity, photo] of photoByIdentity) {
      if (tracked.has(photoIdentity)) continue;
      tracked.set(photoIdentity, null);
      show(photoIdentity, { previewState: PhotoPreviewState.PREPARING, previewUrl: null });
      void prepare(photoIdentity, photo);
    }
  }, [photoByIdentity]);

  useEffect(() => {
    const tracked = addresses.current;
    return () => {
      for (const previewUrl of tracked.values()) if (previewUrl) URL.revokeObjectURL(previewUrl);
      tracked.clear();
    };
  }, []);
  return previews;
}

/** Rejects when the browser can't show the picture. */
async function shownAddressOf(picture: Blob): Promise<string> {
  const address = URL.createObjectURL(picture);
  const { promise, resolve, reject } = Promise.withResolvers<string>();
  const image = new Image();
  image.onload = () => resolve(address);
  image.onerror = () => {
    URL.revokeObjectURL(address);
    reject(new Error('It is no picture that can be shown.'));
  };
  image.src = address;
  return promise;
}
