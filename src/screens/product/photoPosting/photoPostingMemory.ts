import * as z from 'zod/mini';
import { sellerStorage } from '#screens/session/selvioLogin/sellerStorage.ts';
import type { TextStorage } from '#shared/deviceStorage/localStorageDeviceStorage.ts';
import { parsedJsonOf } from '#shared/parsedJson.ts';
import { fits } from '#shared/relayedValues.ts';
import { listOf } from '#shared/serverClient/serverRecords.ts';
import { FORMER_STORAGE_NAMES, productsOfFormerLists } from './formerPostingLists.ts';
import type {
  PhotoPostingMemory,
  PostingMemoryFailureReporting,
} from './neverFailingPostingMemory.ts';

export const REMEMBERED_PRODUCTS_STORAGE_NAME = 'selvio.photoPosting.products.v1';

type FailureReportingPort = {
  readonly reportFailure: (report: {
    readonly operationName: string;
    readonly description: string;
    readonly details: Readonly<Record<string, string>>;
  }) => void;
};

/** Throws what the storage throws. What is stored in another shape is left out. */
export function createPhotoPostingMemory(storage: TextStorage = sellerStorage): PhotoPostingMemory {
  const { creations, postings } = FORMER_STORAGE_NAMES;
  const readList = (name: string) => listInText(storage.getItem(name));
  return {
    // Each write ends the former lists. One that is there again was written by an earlier version since.
    readProducts: () => [
      ...readList(REMEMBERED_PRODUCTS_STORAGE_NAME).filter((stored) =>
        fits(rememberedProduct, stored),
      ),
      ...productsOfFormerLists(readList(creations), readList(postings)),
    ],
    writeProducts: (products) => {
      storage.setItem(REMEMBERED_PRODUCTS_STORAGE_NAME, JSON.stringify(products));
      for (const formerName of [creations, postings]) storage.removeItem(formerName);
    },
  };
}

/** The seller is told nothing: the posting goes on. */
export function photoPostingMemoryFailureReportingTo(
  failureReportingPort?: FailureReportingPort | null,
): PostingMemoryFailureReporting {
  return (operationName, errorNumber, failure) => {
    const failureText = failure instanceof Error ? failure.message : String(failure);
    const description = `photoPostingMemory: ${operationName} が投げた（${failureText}）。覚えていないものとして投稿を続けた`;
    console.error(`[photoPostingMemory] ${errorNumber} ${description}`);
    failureReportingPort?.reportFailure({
      operationName: 'photo-posting-memory',
      description,
      details: { operationName, errorNumber },
    });
  };
}

function listInText(text: string | null): readonly unknown[] {
  const value = parsedJsonOf(text);
  return Array.isArray(value) ? value : [];
}

const rememberedProduct = z.object({
  creatingRequestId: z.string(),
  rememberedAtMilliseconds: z.number(),
  photoIdentities: listOf(z.string()),
  skuCode: z.nullable(z.string()),
  createdProductId: z.nullable(z.number()),
  posting: z.nullable(
    z.object({
      postingId: z.string(),
      contentTemplateId: z.nullable(z.number()),
      shouldGenerateWithAi: z.boolean(),
      areDestinationsChosen: z.boolean(),
      isAiGenerationRequested: z.boolean(),
      wasInterruptionTold: z.boolean(),
    }),
  ),
});
