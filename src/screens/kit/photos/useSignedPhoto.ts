import { useState } from 'react';

export type SignedPhoto = { readonly path: string; readonly signedUrl: string };

/** By path, for as long as the window is open. */
export type ShownAddresses = Map<string, string>;

/**
 * Every reading signs the address of the same photo anew. A photo keeps the address with which it was first
 * shown: with another one it would blink, and be loaded again on each return to the screen. One that can't be
 * loaded is tried again after the next reading.
 */
export function useSignedPhoto(
  photo: SignedPhoto,
  shownAddresses: ShownAddresses,
): {
  /** Null when the photo can't be loaded. */
  readonly address: string | null;
  readonly tellUnreadable: () => void;
} {
  const { path, signedUrl } = photo;
  const [failure, setFailure] = useState<{ photo: SignedPhoto; address: string } | null>(null);
  if (failure?.photo === photo && failure.address === signedUrl) {
    return { address: null, tellUnreadable: () => {} };
  }
  const address = shownAddresses.get(path) ?? signedUrl;
  shownAddresses.set(path, address);
  return {
    address,
    tellUnreadable: () => {
      // The address may have expired. The latest one is tried next.
      if (shownAddresses.get(path) === address) shownAddresses.delete(path);
      setFailure({ photo, address });
    },
  };
}
