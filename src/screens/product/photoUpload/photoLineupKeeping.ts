import { newCreatingRequestId } from '#screens/catalogue/product/creatingRequestId.ts';
import { SELLER_ID_STORAGE_NAME } from '#screens/session/selvioLogin/selvioLogin.ts';
import { keepPhotos, type PhotoLineup } from './photoLineup.ts';
import type { PhotoUploadScreenState, PhotoUploadScreenStore } from './photoUploadScreenStore.ts';

const DATABASE_NAME = 'selvio.photoLineups';
const LINEUPS = 'lineups';
const PHOTOS = 'photos';

/** Stored under the seller's id and its own, so that the next seller doesn't find it. */
type KeptLineup = {
  readonly lineupId: string;
  readonly photoLineup: PhotoLineup;
  readonly skuTextByFirstPhoto: PhotoUploadScreenState['skuTextByFirstPhoto'];
};

const keepingByStore = new WeakMap<PhotoUploadScreenStore, PhotoLineupKeeping>();

/** One for a page, also after its screen was left: a posting may go on. */
export function photoLineupKeepingOf(store: PhotoUploadScreenStore): PhotoLineupKeeping {
  const known = keepingByStore.get(store);
  if (known) return known;
  const keeping = new PhotoLineupKeeping(store);
  keepingByStore.set(store, keeping);
  return keeping;
}

/**
 * Writes lined-up photos down until they are products. A phone drops the page while its camera is open, and
 * whatever stands in the page's memory with it.
 */
export class PhotoLineupKeeping {
  readonly #store: PhotoUploadScreenStore;
  #lineupId: string | null = null;
  #keptPhotos: ReadonlySet<string> = new Set();
  #written: Pick<
    PhotoUploadScreenState,
    'photoLineup' | 'photoFileByIdentity' | 'skuTextByFirstPhoto'
  >;
  #lastStep: Promise<unknown> = Promise.resolve();

  constructor(store: PhotoUploadScreenStore) {
    this.#store = store;
    this.#written = store.readState();
    store.subscribe(() => this.#inTurn(() => this.#write()));
  }

  /** Lines up again what a page that is gone has left, unless there are photos already. */
  restore(): Promise<void> {
    return this.#inTurn(async () => {
      if (this.#store.readState().photoLineup.length > 0) return;
      const sellerId = sellerIdOfPage();
      const database = await openDatabase();
      const reading = database.transaction([LINEUPS, PHOTOS]);
      const lineups: readonly KeptLineup[] = await answerOf(
        reading.objectStore(LINEUPS).getAll(rangeOf(sellerId)),
      );
      for (const lineup of lineups) {
        if (lineup.lineupId === this.#lineupId || !(await isLeftBehind(lineup.lineupId))) continue;
        await this.#showAgain(database, lineup);
        break;
      }
      database.close();
    });
  }

  async #showAgain(database: IDBDatabase, lineup: KeptLineup): Promise<void> {
    const { lineupId, skuTextByFirstPhoto } = lineup;
    const photos = database.transaction(PHOTOS).objectStore(PHOTOS);
    const range = rangeOf(sellerIdOfPage(), lineupId);
    const [keys, files]: readonly [IDBValidKey[], File[]] = await Promise.all([
      answerOf(photos.getAllKeys(range)),
      answerOf(photos.getAll(range)),
    ]);
    const identities = keys.map((key) => (Array.isArray(key) ? String(key[2]) : ''));
    const photoFileByIdentity = new Map(
      files.map((file, index) => [identities[index] ?? '', file]),
    );
    // The page may have gone before the last photos were written down.
    const photoLineup = keepPhotos(lineup.photoLineup, (photo) => photoFileByIdentity.has(photo));
    if (this.#store.readState().photoLineup.length > 0) return;
    this.#lineupId = lineupId;
    this.#keptPhotos = new Set(identities);
    this.#store.setterOf('photoFileByIdentity')(photoFileByIdentity);
    this.#store.setterOf('skuTextByFirstPhoto')(skuTextByFirstPhoto);
    this.#store.setterOf('photoLineup')(photoLineup);
  }

  async #write(): Promise<void> {
    const { photoLineup, photoFileByIdentity, skuTextByFirstPhoto } = this.#store.readState();
    const written = this.#written;
    const isWritten =
      photoLineup === written.photoLineup &&
      photoFileByIdentity === written.photoFileByIdentity &&
      skuTextByFirstPhoto === written.skuTextByFirstPhoto;
    if (isWritten || (photoLineup.length === 0 && this.#lineupId === null)) return;
    const lineupId = this.#lineupId ?? newCreatingRequestId();
    if (this.#lineupId === null) await isLeftBehind(lineupId);
    this.#lineupId = lineupId;

    const sellerId = sellerIdOfPage();
    const database = await openDatabase();
    const writing = database.transaction([LINEUPS, PHOTOS], 'readwrite');
    const lineups = writing.objectStore(LINEUPS);
    const photos = writing.objectStore(PHOTOS);
    if (photoLineup.length === 0) lineups.delete([sellerId, lineupId]);
    else {
      const lineup: KeptLineup = { lineupId, photoLineup, skuTextByFirstPhoto };
      lineups.put(lineup, [sellerId, lineupId]);
    }
    for (const [identity, file] of photoFileByIdentity) {
      if (!this.#keptPhotos.has(identity)) photos.put(file, [sellerId, lineupId, identity]);
    }
    for (const identity of this.#keptPhotos) {
      if (!photoFileByIdentity.has(identity)) photos.delete([sellerId, lineupId, identity]);
    }
    await endOf(writing);
    database.close();
    this.#keptPhotos = new Set(photoFileByIdentity.keys());
    this.#written = { photoLineup, photoFileByIdentity, skuTextByFirstPhoto };
  }

  /** One after the other. Without room on the phone the photos still stand on the screen. */
  #inTurn(step: () => Promise<void>): Promise<void> {
    const ended = this.#lastStep.then(step).catch((failure: unknown) => {
      console.error('[photoLineupKeeping] 並べた写真を端末に残せなかった', failure);
    });
    this.#lastStep = ended;
    return ended;
  }
}

/** At the logout: nobody else should find the seller's photos on the device. */
export async function forgetKeptPhotoLineups(): Promise<void> {
  const database = await openDatabase();
  const clearing = database.transaction([LINEUPS, PHOTOS], 'readwrite');
  for (const name of [LINEUPS, PHOTOS]) {
    clearing.objectStore(name).delete(rangeOf(sellerIdOfPage()));
  }
  await endOf(clearing);
  database.close();
}

function sellerIdOfPage(): string {
  return localStorage.getItem(SELLER_ID_STORAGE_NAME) ?? '';
}

/** All keys that begin so: the database sorts a list after every text. */
function rangeOf(...keyStart: readonly string[]): IDBKeyRange {
  return IDBKeyRange.bound(keyStart, [...keyStart, []]);
}

/** Takes the lineup's lock, which ends with its page, also when that crashes. */
async function isLeftBehind(lineupId: string): Promise<boolean> {
  // Pages without encryption have no locks.
  if (!navigator.locks) return true;
  const { promise, resolve } = Promise.withResolvers<boolean>();
  void navigator.locks.request(`selvio.photoLineup.${lineupId}`, { ifAvailable: true }, (lock) => {
    resolve(lock !== null);
    return lock && new Promise(() => {});
  });
  return promise;
}

function openDatabase(): Promise<IDBDatabase> {
  const opening = indexedDB.open(DATABASE_NAME, 1);
  opening.onupgradeneeded = () => {
    for (const name of [LINEUPS, PHOTOS]) opening.result.createObjectStore(name);
  };
  return answerOf(opening);
}

function answerOf<Answer>(request: IDBRequest<Answer>): Promise<Answer> {
  const { promise, resolve, reject } = Promise.withResolvers<Answer>();
  request.onsuccess = () => resolve(request.result);
  request.onerror = () => reject(request.error);
  return promise;
}

function endOf(transaction: IDBTransaction): Promise<void> {
  const { promise, resolve, reject } = Promise.withResolvers<void>();
  transaction.oncomplete = () => resolve();
  transaction.onabort = () => reject(transaction.error);
  return promise;
}
