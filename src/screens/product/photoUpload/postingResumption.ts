import { ScreenOperation } from '#screens/catalogue/operations/screenOperation.ts';
import { isEndOpen, ServerAnswerKind } from '#screens/catalogue/serverAnswers/serverAnswer.ts';
import type { AiGenerationServerPort } from '#screens/server/product/aiServers.ts';
import type { ListingScreenServerPort } from '#screens/server/product/listingScreenServer.ts';
import type { AiGenerationAnswer } from '../content/aiGeneration.ts';
import { isDraftProduct } from '../facts/draftProduct.ts';
import type { PhotoPostingMemory } from '../photoPosting/neverFailingPostingMemory.ts';
import type { PhotoPostingSession } from '../photoPosting/photoPostingSession.ts';
import {
  isAwaitingDestinations,
  isUnfinished,
  type PostingOfProduct,
  type UnfinishedProduct,
  withPostingChanged,
} from '../photoPosting/rememberedProducts.ts';
import {
  chooseDestinationsOfCreatedProducts,
  type DestinationChoosingPort,
} from './creationDestinations.ts';
import {
  AiGenerationResumption,
  aiGenerationResumptionOf,
  isAwaitingAiGeneration,
  type PostingResumption,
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
  try {
    await resumeDestinationChoosing(ports);
    const aiGenerationAnswers = await resumeAiGenerations(ports);
    return {
      interruptedProducts: await readInterruptedProducts(memory, session),
      aiGenerationAnswers,
    };
  } finally {
    session.finishResuming();
  }
}

/** Products whose posting was cut off when Selvio ended or its window was loaded anew. */
export async function readInterruptedProducts(
  memory: PhotoPostingMemory,
  session: PhotoPostingSession,
): Promise<readonly UnfinishedProduct[]> {
  const knownIds = memory.readProducts().map(({ posting }) => posting?.postingId);
  const runningIds = await session.readRunningPostingIdsOfAllTabs();
  // Read again, since a posting of another tab may have ended meanwhile.
  return memory
    .readProducts()
    .filter(isUnfinished)
    .filter(
      ({ posting: { postingId } }) =>
        knownIds.includes(postingId) && !runningIds.includes(postingId),
    );
}

export function writeInterruptionTold(
  memory: PhotoPostingMemory,
  products: readonly UnfinishedProduct[],
): void {
  rewritePostings(memory, products, { wasInterruptionTold: true });
}

/** The seller has seen what was not created. What can still be resumed stays. */
export function forgetShownInterruption(
  memory: PhotoPostingMemory,
  shownProducts: readonly UnfinishedProduct[],
): void {
  rewritePostings(
    memory,
    shownProducts,
    null,
    (product) => !isAwaitingDestinations(product) && !isAwaitingAiGeneration(product),
  );
}

function rewritePostings(
  memory: PhotoPostingMemory,
  products: readonly UnfinishedProduct[],
  change: Partial<PostingOfProduct> | null,
  isMeant: (product: UnfinishedProduct) => boolean = () => true,
): void {
  // A later posting may have taken a product over.
  const nameOf = ({ creatingRequestId, posting }: UnfinishedProduct) =>
    `${creatingRequestId} ${posting.postingId}`;
  const names = products.map(nameOf);
  memory.writeProducts(
    withPostingChanged(
      memory.readProducts(),
      (product) => names.includes(nameOf(product)) && isMeant(product),
      change,
    ),
  );
}

async function resumeDestinationChoosing({
  serverPort,
  photoPostingMemory: memory,
  photoPostingSession: session,
}: PostingResumptionPorts): Promise<void> {
  const products = (await readInterruptedProducts(memory, session)).filter(isAwaitingDestinations);
  for (const product of products) {
    const { createdProductId: productId } = product;
    if (productId === null) continue;
    const answer = await serverPort.readProduct(
      productId,
      ScreenOperation.OPEN_PHOTO_UPLOAD_SCREEN,
    );
    if (isEndOpen(answer)) continue;
    // A product that the seller has listed since stands where they want it.
    const isLeft = answer.kind === ServerAnswerKind.DONE && !isDraftProduct(answer.doneBody);
    const incompleteIds = isLeft
      ? []
      : await chooseDestinationsOfCreatedProducts(serverPort, [productId]);
    if (incompleteIds.length === 0) {
      rewritePostings(memory, [product], { areDestinationsChosen: true });
    }
  }
}

async function resumeAiGenerations({
  serverPort,
  aiGenerationServerPort,
  photoPostingMemory: memory,
  photoPostingSession: session,
}: PostingResumptionPorts): Promise<readonly AiGenerationAnswer[]> {
  if (!aiGenerationServerPort) return [];
  const answers: AiGenerationAnswer[] = [];
  for (const product of await readInterruptedProducts(memory, session)) {
    const { createdProductId: productId, posting } = product;
    if (productId === null || !isAwaitingAiGeneration(product)) continue;
    const resumption = aiGenerationResumptionOf(
      await serverPort.readProduct(productId, ScreenOperation.OPEN_PHOTO_UPLOAD_SCREEN),
    );
    if (resumption === AiGenerationResumption.READ_AGAIN_LATER) continue;
    // Before the request, so that it is never made twice.
    rewritePostings(memory, [product], { isAiGenerationRequested: true });
    if (resumption === AiGenerationResumption.LEAVE) continue;
    answers.push(
      await aiGenerationServerPort.generateProductContent(
        productId,
        { contentTemplateId: posting.contentTemplateId, instruction: '' },
        ScreenOperation.GENERATE_CONTENT_FOR_PHOTO_PRODUCT,
      ),
    );
  }
  return answers;
}
