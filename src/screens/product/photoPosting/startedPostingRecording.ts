import type { PhotoPostingMemory } from './neverFailingPostingMemory.ts';
import type { PhotoPostingSession } from './photoPostingSession.ts';
import {
  postingsAfterAiGenerationRequested,
  postingsAfterDestinationsChosen,
  postingsAfterPostingFinished,
  postingsAfterPostingStarted,
  postingsAfterProductCreated,
  type StartedPhotoPosting,
} from './startedPhotoPostings.ts';

type Postings = readonly StartedPhotoPosting[];

/** Writes down each step of one posting as it is done. */
export class StartedPhotoPostingRecording {
  readonly #memory: PhotoPostingMemory;
  readonly #session: PhotoPostingSession;
  readonly #postingId: string;

  private constructor(memory: PhotoPostingMemory, session: PhotoPostingSession, postingId: string) {
    this.#memory = memory;
    this.#session = session;
    this.#postingId = postingId;
  }

  static start(
    memory: PhotoPostingMemory,
    session: PhotoPostingSession,
    startedPosting: StartedPhotoPosting,
  ): StartedPhotoPostingRecording {
    const { postingId } = startedPosting;
    const recording = new StartedPhotoPostingRecording(memory, session, postingId);
    recording.#rewrite((postings) =>
      postingsAfterPostingStarted(postings, startedPosting, session.readRunningPostingIds()),
    );
    session.startPosting(postingId);
    return recording;
  }

  writeProductCreated(photoIdentities: readonly string[], productId: number): void {
    this.#rewrite((postings) =>
      postingsAfterProductCreated(postings, this.#postingId, photoIdentities, productId),
    );
  }

  writeDestinationsChosen(): void {
    this.#rewrite((postings) => postingsAfterDestinationsChosen(postings, this.#postingId));
  }

  writeAiGenerationRequested(productId: number): void {
    this.#rewrite((postings) =>
      postingsAfterAiGenerationRequested(postings, this.#postingId, productId),
    );
  }

  finish(shouldForget: boolean): void {
    this.#rewrite((postings) =>
      postingsAfterPostingFinished(postings, this.#postingId, shouldForget),
    );
    this.#session.finishPosting(this.#postingId);
  }

  /** Other postings write the same list; nothing may wait between reading and writing. */
  #rewrite(change: (postings: Postings) => Postings): void {
    this.#memory.writeStartedPhotoPostings(change(this.#memory.readStartedPhotoPostings()));
  }
}
