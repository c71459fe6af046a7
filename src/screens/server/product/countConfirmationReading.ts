import * as z from 'zod/mini';
import {
  CountConfirmationStage,
  type RequestedCountConfirmation,
} from '#screens/catalogue/confirmations/requestedConfirmation.ts';
import type { BodyReader } from '../screenServerPort.ts';

/**
 * A change that deletes pages, or cancels what waits to be sent, is refused until the seller has
 * confirmed how many. The refusal counts them.
 */
export function countConfirmationReaderOf(countName: string): BodyReader<{
  readonly requestedCountConfirmation: RequestedCountConfirmation | null;
}> {
  return (refusal, reading) => {
    const stage = STAGE_BY_REFUSAL_REASON.get(String(refusal.refusal_reason));
    return {
      requestedCountConfirmation: stage
        ? { stage, count: reading.read(z.int(), refusal[countName], countName) }
        : null,
    };
  };
}

const STAGE_BY_REFUSAL_REASON: ReadonlyMap<string, CountConfirmationStage> = new Map([
  ['PRODUCT_DELETION_NOT_CONFIRMED', CountConfirmationStage.NOT_CONFIRMED],
  ['DELETION_NOT_CONFIRMED', CountConfirmationStage.NOT_CONFIRMED],
  ['PRODUCT_DELETING_PAGE_COUNT_CHANGED', CountConfirmationStage.COUNT_CHANGED],
  ['WAITING_COMMENT_TASK_COUNT_CHANGED', CountConfirmationStage.COUNT_CHANGED],
]);
