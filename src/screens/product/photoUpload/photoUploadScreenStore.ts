import type { CustomerNotice } from '#screens/catalogue/serverAnswers/failureNotice.ts';
import { ChangeListeners } from '#shared/changeListeners.ts';
import type { Removal } from '#shared/windowBridge/bridgeRecords.ts';
import type { PhotoPostingSession } from '../photoPosting/photoPostingSession.ts';
import type { PostingProgress } from './photoBatch.ts';
import type { PhotoLineup } from './photoLineup.ts';

export type PhotoUploadScreenState = {
  readonly photoLineup: PhotoLineup;
  /** Copies in memory; a photo that is still being read has none. */
  readonly photoFileByIdentity: ReadonlyMap<string, File>;
  /** As typed. A product is known by its first photo until it is created. */
  readonly skuTextByFirstPhoto: Readonly<Record<string, string>>;
  readonly lineupNotices: readonly CustomerNotice[];
  readonly unreadablePhotoNames: readonly string[];
  /** Of the last posting. */
  readonly failureNoticeByFirstPhoto: Readonly<Record<string, CustomerNotice>>;
  /** Null unless products are being created. */
  readonly postingProgress: PostingProgress | null;
  readonly createdProductIds: readonly number[];
  readonly createdPhotoCountByProductId: ReadonlyMap<number, number>;
  readonly aiAwaitedProductIds: ReadonlySet<number>;
  /** An earlier posting of the same photos had made them. */
  readonly previouslyCreatedProductIds: ReadonlySet<number>;
  readonly firstPhotosOfProductsCreatedWhilePosting: ReadonlySet<string>;
  readonly productIdsWithoutDestinations: ReadonlySet<number>;
  readonly interruptionNotices: readonly CustomerNotice[];
  readonly aiGenerationProgress: {
    readonly generatedCount: number;
    readonly productCount: number;
  } | null;
  readonly aiGenerationNotices: readonly CustomerNotice[];
};

type Setter<Value> = (change: Value | ((value: Value) => Value)) => void;

const INITIAL_STATE: PhotoUploadScreenState = {
  photoLineup: [],
  photoFileByIdentity: new Map(),
  skuTextByFirstPhoto: {},
  lineupNotices: [],
  unreadablePhotoNames: [],
  failureNoticeByFirstPhoto: {},
  postingProgress: null,
  createdProductIds: [],
  createdPhotoCountByProductId: new Map(),
  aiAwaitedProductIds: new Set(),
  previouslyCreatedProductIds: new Set(),
  firstPhotosOfProductsCreatedWhilePosting: new Set(),
  productIdsWithoutDestinations: new Set(),
  interruptionNotices: [],
  aiGenerationProgress: null,
  aiGenerationNotices: [],
};

/** What the photo upload screen shows. A posting writes into it, also while the screen is left. */
export class PhotoUploadScreenStore {
  readonly #listeners = new ChangeListeners('[photoUploadScreenStore] 購読者の失敗');
  readonly #setters = new Map<keyof PhotoUploadScreenState, unknown>();
  #state = INITIAL_STATE;

  readonly subscribe = (listener: () => void): Removal => this.#listeners.add(listener);

  readonly readState = (): PhotoUploadScreenState => this.#state;

  /** Gives the same setter every time. */
  setterOf<Field extends keyof PhotoUploadScreenState>(
    field: Field,
  ): Setter<PhotoUploadScreenState[Field]> {
    const known = this.#setters.get(field);
    if (known) return known as Setter<PhotoUploadScreenState[Field]>; // kept under its own field
    const setter: Setter<PhotoUploadScreenState[Field]> = (change) => {
      const value = typeof change === 'function' ? change(this.#state[field]) : change;
      this.#state = { ...this.#state, [field]: value };
      this.#listeners.tellAll();
    };
    this.#setters.set(field, setter);
    return setter;
  }

  reset(): void {
    this.#state = INITIAL_STATE;
    this.#listeners.tellAll();
  }
}

const storeBySession = new WeakMap<PhotoPostingSession, PhotoUploadScreenStore>();

/** It lives as long as the session, so the seller finds everything again when the screen reopens. */
export function photoUploadScreenStoreOf(session: PhotoPostingSession): PhotoUploadScreenStore {
  const known = storeBySession.get(session);
  if (known) return known;
  const store = new PhotoUploadScreenStore();
  storeBySession.set(session, store);
  return store;
}
