import { ScreenOperation } from '#screens/catalogue/operations/screenOperation.ts';
import type {
  AiGenerationServerPort,
  ListingScreenServerPort,
} from '#screens/server/product/productServerPorts.ts';
import type { AiGenerationAnswer } from '../content/aiGeneration.ts';
import type { PhotoPostingMemory } from '../photoPosting/neverFailingPostingMemory.ts';
import type { PhotoPostingSession } from '../photoPosting/photoPostingSession.ts';
import {
  postingsAfterAiGenerationRequested,
  postingsAfterDestinationsChosen,
} from '../photoPosting/startedPhotoPostings.ts';
import {
  chooseDestinationsOfCreatedProducts,
  type DestinationChoosingPort,
} from './creationDestinations.ts';
import {
  AiGenerationResumption,
  aiGenerationResumptionOf,
  aiGenerationsToResumeOf,
  interruptedPhotoPostingsOf,
  type PostingResumption,
  productIdsAwaitingDestinationsOf,
} from './interruptedPostings.ts';

export type PostingResumptionPorts = {
  readonly serverPort: DestinationChoosingPort & Pick<ListingScreenServerPort, 'readProduct'>;
  readonly aiGenerationServerPort?: AiGenerationServerPort | undefined;
  /** Never throws. */
  readonly photoPostingMemory: PhotoPostingMemory;
  readonly photoPostingSession: PhotoPostingSession;
};

/**
 * Finishes for created products what an interrupted posting left undone. Null while the same is under way
 * already.
 */
export async function resumeInterruptedPhotoPostings(
  ports: PostingResumptionPorts,
): Promise<PostingResumption | null> {
  const { photoPostingMemory: memory, photoPostingSession: session } = ports;
  if (!session.tryStartResuming()) return null;
  const readInterruptedPostings = () =>
    interruptedPhotoPostingsOf(memory.readStartedPhotoPostings(), session.readRunningPostingIds());
  try {
    for (const posting of readInterruptedPostings()) {
      const productIds = productIdsAwaitingDestinationsOf(posting);
      if (productIds.length === 0) continue;
      const unchosenCount = await chooseDestinationsOfCreatedProducts(ports.serverPort, productIds);
      if (unchosenCount > 0) continue;
      memory.writeStartedPhotoPostings(
        postingsAfterDestinationsChosen(memory.readStartedPhotoPostings(), posting.postingId),
      );
    }
    const aiGenerationAnswers = await resumeAiGenerations(ports, readInterruptedPostings());
    return { interruptedPostings: readInterruptedPostings(), aiGenerationAnswers };
  } finally {
    session.finishResuming();
  }
}

async function resumeAiGenerations(
  { serverPort, aiGenerationServerPort, photoPostingMemory: memory }: PostingResumptionPorts,
  interruptedPostings: PostingResumption['interruptedPostings'],
): Promise<readonly AiGenerationAnswer[]> {
  if (!aiGenerationServerPort) return [];
  const answers: AiGenerationAnswer[] = [];
  for (const one of aiGenerationsToResumeOf(interruptedPostings)) {
    const { postingId, productId, contentTemplateId } = one;
    const resumption = aiGenerationResumptionOf(
      await serverPort.readProduct(productId, ScreenOperation.OPEN_PHOTO_UPLOAD_SCREEN),
    );
    if (resumption === AiGenerationResumption.READ_AGAIN_LATER) continue;
    // Before the request, so that it is never made twice.
    memory.writeStartedPhotoPostings(
      postingsAfterAiGenerationRequested(memory.readStartedPhotoPostings(), postingId, productId),
    );
    if (resumption === AiGenerationResumption.LEAVE) continue;
    answers.push(
      await aiGenerationServerPort.generateProductContent(
        productId,
        { contentTemplateId, instruction: '' },
        ScreenOperation.GENERATE_CONTENT_FOR_PHOTO_PRODUCT,
      ),
    );
  }
  return answers;
}
