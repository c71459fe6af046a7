import { ListingScreenErrorNumber } from '#screens/catalogue/errors/productScreenErrorNumbers.ts';
import type { RememberedCreation } from './rememberedCreations.ts';
import type { StartedPhotoPosting } from './startedPhotoPostings.ts';

/** What this PC remembers of posted photos. A write replaces the whole list. */
export type PhotoPostingMemory = {
  readonly readUnansweredCreations: () => readonly RememberedCreation[];
  readonly writeUnansweredCreations: (creations: readonly RememberedCreation[]) => void;
  readonly readStartedPhotoPostings: () => readonly StartedPhotoPosting[];
  readonly writeStartedPhotoPostings: (postings: readonly StartedPhotoPosting[]) => void;
};

export type PostingMemoryFailureReporting = (
  operationName: keyof PhotoPostingMemory,
  errorNumber: string,
  failure: unknown,
) => void;

/** Forgets at once. */
export const NO_PHOTO_POSTING_MEMORY: PhotoPostingMemory = {
  readUnansweredCreations: () => [],
  writeUnansweredCreations: () => {},
  readStartedPhotoPostings: () => [],
  writeStartedPhotoPostings: () => {},
};

/** Remembers as long as the window lives. */
export function heldPhotoPostingMemory(): PhotoPostingMemory {
  let creations: readonly RememberedCreation[] = [];
  let postings: readonly StartedPhotoPosting[] = [];
  return {
    readUnansweredCreations: () => creations,
    writeUnansweredCreations: (written) => {
      creations = [...written];
    },
    readStartedPhotoPostings: () => postings,
    writeStartedPhotoPostings: (written) => {
      postings = [...written];
    },
  };
}

/** Posting goes on when the window's storage is full or closed: the held copy remembers instead. */
export function photoPostingMemoryNeverFailing(
  memory: PhotoPostingMemory,
  reportFailure: PostingMemoryFailureReporting,
  heldCopy: PhotoPostingMemory = NO_PHOTO_POSTING_MEMORY,
): PhotoPostingMemory {
  const creations = neverFailingList(
    'UnansweredCreations',
    { read: memory.readUnansweredCreations, write: memory.writeUnansweredCreations },
    { read: heldCopy.readUnansweredCreations, write: heldCopy.writeUnansweredCreations },
    reportFailure,
  );
  const postings = neverFailingList(
    'StartedPhotoPostings',
    { read: memory.readStartedPhotoPostings, write: memory.writeStartedPhotoPostings },
    { read: heldCopy.readStartedPhotoPostings, write: heldCopy.writeStartedPhotoPostings },
    reportFailure,
  );
  return {
    readUnansweredCreations: creations.read,
    writeUnansweredCreations: creations.write,
    readStartedPhotoPostings: postings.read,
    writeStartedPhotoPostings: postings.write,
  };
}

const memoryByKey = new WeakMap<object, PhotoPostingMemory>();

/** The same one as long as the key lives, so that all showings of a screen share the held copy. */
export function photoPostingMemoryNeverFailingOf(
  key: object,
  memory: PhotoPostingMemory,
  reportFailure: PostingMemoryFailureReporting,
): PhotoPostingMemory {
  const known = memoryByKey.get(key);
  if (known) return known;
  const made = photoPostingMemoryNeverFailing(memory, reportFailure, heldPhotoPostingMemory());
  memoryByKey.set(key, made);
  return made;
}

type StoredList<Entry> = {
  readonly read: () => readonly Entry[];
  readonly write: (entries: readonly Entry[]) => void;
};

function neverFailingList<Entry>(
  listName: 'UnansweredCreations' | 'StartedPhotoPostings',
  list: StoredList<Entry>,
  heldList: StoredList<Entry>,
  reportFailure: PostingMemoryFailureReporting,
): StoredList<Entry> {
  const { number } = ListingScreenErrorNumber.PHOTO_POSTING_MEMORY_FAILED;
  let hasLastWriteFailed = false;
  return {
    read: () => {
      if (hasLastWriteFailed) return heldList.read();
      try {
        return list.read();
      } catch (failure) {
        reportFailure(`read${listName}`, number, failure);
        return heldList.read();
      }
    },
    write: (entries) => {
      heldList.write(entries);
      try {
        list.write(entries);
        hasLastWriteFailed = false;
      } catch (failure) {
        hasLastWriteFailed = true;
        reportFailure(`write${listName}`, number, failure);
      }
    },
  };
}
