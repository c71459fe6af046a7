import * as z from 'zod/mini';
import {
  type BulkOperationItemSendingAnswer,
  BulkOperationItemSendingAnswerKind,
  type BulkOperationItemToSend,
} from '#executor/jobs/bulkOperationSending/bulkOperationSendingPolicy.ts';
import type { BulkOperationItemSendingServer } from '#executor/jobs/bulkOperationSending/bulkPriceChangeItemSending.ts';
import type { ProductPrices } from '#shared/priceChange/priceChangeDecisions.ts';
import { ServerAnswerKind } from '#shared/serverClient/serverAnswer.ts';
import { serverIdOf } from '#shared/serverClient/serverIds.ts';
import { fieldOf } from '#shared/serverClient/serverRecords.ts';
import { checkNotDelivered, ExecutorServerPort, readDoneBody } from '../executorServerPort.ts';

const OPERATION_ID = 'send_bulk_operation_item';

type AnswerKindWithoutError = Exclude<
  BulkOperationItemSendingAnswerKind,
  BulkOperationItemSendingAnswerKind.REFUSED
>;

/** Any other reason counts as `REFUSED`: the next sending would be refused for it, too. */
const ANSWER_KIND_BY_REFUSAL_REASON: ReadonlyMap<string, AnswerKindWithoutError> = new Map([
  ['BULK_OPERATION_FINISHED', BulkOperationItemSendingAnswerKind.BULK_OPERATION_ENDED],
  ['NOT_PLATFORM_OPERATING_DEVICE', BulkOperationItemSendingAnswerKind.NOT_OPERATING_DEVICE],
  ['HELD_FOR_RESUME_ANSWER', BulkOperationItemSendingAnswerKind.HELD_FOR_RESUME_ANSWER],
  ['PRICES_CHANGED_SINCE_READ', BulkOperationItemSendingAnswerKind.PRICES_CHANGED_SINCE_READ],
]);

export class SelvioBulkOperationItemSendingServer
  extends ExecutorServerPort
  implements BulkOperationItemSendingServer
{
  async sendBulkOperationItem({
    bulkOperationItemId,
    deviceId,
    priceChange,
  }: BulkOperationItemToSend): Promise<BulkOperationItemSendingAnswer> {
    const itemId = serverIdOf(OPERATION_ID, 'bulkOperationItemId', bulkOperationItemId);
    const answer = await this.post(`api/bulk-operations/items/${itemId}/send/`, {
      device_id: deviceId,
      ...(priceChange && {
        price_change: {
          read_prices: pricesBodyOf(priceChange.readPrices),
          new_prices: pricesBodyOf(priceChange.newPrices),
        },
      }),
    });
    switch (answer.kind) {
      case ServerAnswerKind.DONE:
        readDoneBody(OPERATION_ID, answer, fieldOf('answer', z.literal('DONE')));
        return { kind: BulkOperationItemSendingAnswerKind.SENT };
      case ServerAnswerKind.SKIPPED:
        return { kind: BulkOperationItemSendingAnswerKind.SKIPPED };
      case ServerAnswerKind.REFUSED: {
        const { errorNumber, refusalReason } = answer;
        const kind = ANSWER_KIND_BY_REFUSAL_REASON.get(refusalReason);
        return kind ? { kind } : { kind: BulkOperationItemSendingAnswerKind.REFUSED, errorNumber };
      }
      default:
        checkNotDelivered(OPERATION_ID, answer);
        return { kind: BulkOperationItemSendingAnswerKind.NOT_DELIVERED };
    }
  }
}

function pricesBodyOf({ basePrice, platformPrices, variationPrices }: ProductPrices): object {
  return {
    base_price: basePrice,
    variation_prices: Object.fromEntries(variationPrices),
    platform_prices: Object.fromEntries(platformPrices),
  };
}
