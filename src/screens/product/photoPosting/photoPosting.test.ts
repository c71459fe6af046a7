import { expect, test, vi } from 'vitest';
import { ProductCondition } from '#screens/catalogue/product/listingStateEnums.ts';
import { ServerAnswerKind } from '#screens/catalogue/serverAnswers/serverAnswer.ts';
import {
  heldPhotoPostingMemory,
  type PhotoPostingMemory,
  photoPostingMemoryNeverFailing,
} from './neverFailingPostingMemory.ts';
import {
  createPhotoPostingMemory,
  STARTED_PHOTO_POSTINGS_STORAGE_NAME,
  UNANSWERED_CREATIONS_STORAGE_NAME,
} from './photoPostingMemory.ts';
import { PhotoPostingSession } from './photoPostingSession.ts';
import { photoPostingSessionOf } from './photoPostingSessions.ts';
import {
  CREATION_REMEMBERING_MILLISECONDS,
  chooseBatchCreatingRequestId,
  creationsAfterAnswer,
  creationsBeforeSending,
  creationsWithinRememberingPeriod,
  MAX_REMEMBERED_CREATION_COUNT,
  previouslyCreatedProductIdOf,
  type RememberedCreation,
} from './rememberedCreations.ts';
import { startedPhotoPostingOf } from './startedPhotoPostings.ts';
import { StartedPhotoPostingRecording } from './startedPostingRecording.ts';

const productToCreate = {
  name: '',
  description: '',
  basePrice: 0,
  condition: ProductCondition.UNSET,
  skuCode: null,
};

function creationOf(creatingRequestId: string, ...photoIdentities: string[]): RememberedCreation {
  return {
    creatingRequestId,
    rememberedAtMilliseconds: 0,
    createdProductId: null,
    photoIdentities,
    productToCreate,
  };
}

test('the same photos posted again never make a second product', () => {
  const sent = creationsBeforeSending([], creationOf('first', 'a', 'b'));
  const idFor = (skuCode: string | null, ...photoIdentities: string[]) =>
    chooseBatchCreatingRequestId(sent, {
      productToCreate: { ...productToCreate, skuCode },
      photoIdentities,
      freshRequestId: 'fresh',
    });
  expect(idFor(null, 'a', 'b')).toBe('first');
  expect(idFor('S1', 'a', 'b')).toBe('fresh');
  expect(idFor(null, 'b', 'a')).toBe('fresh');

  const lost = creationsAfterAnswer(sent, 'first', ServerAnswerKind.NOT_REACHED, null);
  expect(previouslyCreatedProductIdOf(lost, 'first')).toBeNull();
  const done = creationsAfterAnswer(lost, 'first', ServerAnswerKind.DONE, 7);
  expect(previouslyCreatedProductIdOf(done, 'first')).toBe(7);
});

test('creations are remembered for a week, and the last 400 of them', () => {
  const atEnd = CREATION_REMEMBERING_MILLISECONDS;
  expect(creationsWithinRememberingPeriod([creationOf('1', 'a')], atEnd)).toHaveLength(1);
  expect(creationsWithinRememberingPeriod([creationOf('1', 'a')], atEnd + 1)).toHaveLength(0);
  const full = Array.from({ length: MAX_REMEMBERED_CREATION_COUNT }, (_, index) =>
    creationOf(`${index}`, `${index}`),
  );
  expect(creationsBeforeSending(full, creationOf('new', 'new'))).toEqual([
    ...full.slice(1),
    creationOf('new', 'new'),
  ]);
});

test('a posting that was cut off stays on record until the next one starts', () => {
  const memory = heldPhotoPostingMemory();
  const session = new PhotoPostingSession();
  const start = (postingId: string, ...photos: string[]) =>
    StartedPhotoPostingRecording.start(
      memory,
      session,
      startedPhotoPostingOf(
        postingId,
        { contentTemplateId: null, shouldGenerateWithAi: true },
        photos.map((photo) => ({ photoIdentities: [photo], firstPhotoName: photo, skuCode: null })),
      ),
    );
  const storedIds = () => memory.readStartedPhotoPostings().map(({ postingId }) => postingId);

  const cutOff = start('cut off', 'a', 'b');
  cutOff.writeProductCreated(['a'], 7);
  cutOff.writeDestinationsChosen();
  cutOff.writeAiGenerationRequested(7);
  expect(memory.readStartedPhotoPostings()[0]?.products).toMatchObject([
    { createdProductId: 7, areDestinationsChosen: true, isAiGenerationRequested: true },
    { createdProductId: null, areDestinationsChosen: false, isAiGenerationRequested: false },
  ]);
  const running = start('running', 'c');
  cutOff.finish(false);
  expect(storedIds()).toEqual(['cut off', 'running']);
  const complete = start('complete', 'd');
  expect(storedIds()).toEqual(['running', 'complete']);
  complete.writeProductCreated(['d'], 8);
  complete.finish(false);
  running.finish(true);
  expect(storedIds()).toEqual([]);
  expect(session.readRunningPostingIds()).toEqual([]);
});

test('a full storage stops no posting: what was written last is read, until a write succeeds', () => {
  const failures: string[] = [];
  let isFull = true;
  const stored = heldPhotoPostingMemory();
  const memory: PhotoPostingMemory = {
    ...stored,
    writeUnansweredCreations: (creations) => {
      if (isFull) throw new Error('full');
      stored.writeUnansweredCreations(creations);
    },
  };
  const neverFailing = photoPostingMemoryNeverFailing(
    memory,
    (operationName, errorNumber) => failures.push(`${operationName} ${errorNumber}`),
    heldPhotoPostingMemory(),
  );
  neverFailing.writeUnansweredCreations([creationOf('1', 'a')]);
  expect(neverFailing.readUnansweredCreations()).toEqual([creationOf('1', 'a')]);
  isFull = false;
  neverFailing.writeUnansweredCreations([creationOf('2', 'b')]);
  stored.writeUnansweredCreations([]);
  expect(neverFailing.readUnansweredCreations()).toEqual([]);
  expect(failures).toEqual(['writeUnansweredCreations E-SCREEN-611']);
});

test('stored entries of another shape are left out, and further fields stay', () => {
  const texts = new Map<string, string>();
  const memory = createPhotoPostingMemory({
    getItem: (name) => texts.get(name) ?? null,
    setItem: (name, text) => texts.set(name, text),
  });
  expect(memory.readUnansweredCreations()).toEqual([]);
  const written = { ...creationOf('1', 'a'), productPosition: 1 };
  texts.set(
    UNANSWERED_CREATIONS_STORAGE_NAME,
    JSON.stringify([written, { ...written, photoIdentities: 'a' }, null]),
  );
  expect(memory.readUnansweredCreations()).toEqual([written]);
  for (const broken of ['{}', '[', 'null']) {
    texts.set(STARTED_PHOTO_POSTINGS_STORAGE_NAME, broken);
    expect(memory.readStartedPhotoPostings()).toEqual([]);
  }
});

test('the host process hears when photos are being posted, and again when it missed it', () => {
  vi.spyOn(console, 'error').mockImplementation(() => {});
  const heard: boolean[] = [];
  let isDeaf = true;
  const host = {
    photoPostingProgressSending: {
      sendPhotoPostingProgress: (isInProgress: boolean) => {
        if (isDeaf) throw new Error('deaf');
        heard.push(isInProgress);
      },
    },
  };
  const session = photoPostingSessionOf(host);
  expect(photoPostingSessionOf(host)).toBe(session);
  session.startPosting('1');
  isDeaf = false;
  session.startPosting('2');
  session.finishPosting('1');
  session.finishPosting('2');
  expect(heard).toEqual([true, false]);
});
