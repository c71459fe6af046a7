import { sendablePhotoOf } from './sendablePhoto.ts';

export const PHOTO_READ_TIME_LIMIT_MILLISECONDS = 30_000;

export type PhotoReading = {
  /** A copy to send, which stays readable when the chosen file is moved or its card is taken out. Null when it can't be read. */
  readonly photoInMemory: Promise<File | null>;
  readonly stop: () => void;
};

export type PhotoToRead = { readonly photoIdentity: string; readonly photo: File };

export type PhotoReadingListener = {
  readonly whenRead: (photoIdentity: string, photoInMemory: File) => void;
  readonly whenUnreadable: (photoIdentity: string, photoName: string) => void;
};

export function startReadingPhoto(photo: File): PhotoReading {
  const { promise, resolve } = Promise.withResolvers<File | null>();
  const reader = new FileReader();
  const timeLimit = setTimeout(() => reader.abort(), PHOTO_READ_TIME_LIMIT_MILLISECONDS);
  let isStopped = false;
  const settle = () => {
    clearTimeout(timeLimit);
    const photoInMemory = copyOf(photo, reader.result);
    if (!photoInMemory && !isStopped) {
      console.error('[photoMemoryReading] 写真を読めなかった', photo.name, reader.error);
    }
    resolve(photoInMemory && sendablePhotoOf(photoInMemory).catch(() => null));
  };
  reader.addEventListener('loadend', settle);
  reader.readAsArrayBuffer(photo);
  return {
    photoInMemory: promise,
    stop: () => {
      isStopped = true;
      reader.abort();
    },
  };
}

/** One after the other, so that a batch from a slow card doesn't fill the memory at once. */
export async function readPhotosIntoMemory(photos: readonly File[]): Promise<{
  readonly photosInMemory: readonly File[];
  readonly unreadablePhotoNames: readonly string[];
}> {
  const photosInMemory: File[] = [];
  const unreadablePhotoNames: string[] = [];
  for (const photo of photos) {
    const photoInMemory = await startReadingPhoto(photo).photoInMemory;
    if (photoInMemory) photosInMemory.push(photoInMemory);
    else unreadablePhotoNames.push(photo.name);
  }
  return { photosInMemory, unreadablePhotoNames };
}

/** Reads lined-up photos one after the other, and forgets those that the seller takes out meanwhile. */
export class PhotoMemoryReader {
  readonly #listener: PhotoReadingListener;
  #waiting: readonly PhotoToRead[] = [];
  #current: { readonly photoIdentity: string; readonly stop: () => void } | null = null;

  constructor(listener: PhotoReadingListener) {
    this.#listener = listener;
  }

  readOneByOne(photos: readonly PhotoToRead[]): void {
    this.#waiting = [...this.#waiting, ...photos];
    this.#readNext();
  }

  keepOnly(photoIdentities: ReadonlySet<string>): void {
    this.#waiting = this.#waiting.filter((one) => photoIdentities.has(one.photoIdentity));
    const dropped = this.#current;
    if (!dropped || photoIdentities.has(dropped.photoIdentity)) return;
    this.#current = null;
    dropped.stop();
    this.#readNext();
  }

  #readNext(): void {
    const [next, ...others] = this.#waiting;
    if (this.#current || !next) return;
    this.#waiting = others;
    void this.#read(next);
  }

  async #read({ photoIdentity, photo }: PhotoToRead): Promise<void> {
    const { photoInMemory, stop } = startReadingPhoto(photo);
    const reading = { photoIdentity, stop };
    this.#current = reading;
    const photoRead = await photoInMemory;
    if (this.#current !== reading) return;
    this.#current = null;
    if (photoRead) this.#listener.whenRead(photoIdentity, photoRead);
    else this.#listener.whenUnreadable(photoIdentity, photo.name);
    this.#readNext();
  }
}

function copyOf(photo: File, bytes: FileReader['result']): File | null {
  if (!(bytes instanceof ArrayBuffer) || bytes.byteLength === 0) return null;
  return new File([bytes], photo.name, { type: photo.type, lastModified: photo.lastModified });
}
