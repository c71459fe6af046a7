import { BulkPriceChangeNotSettledError } from '#executor/jobs/errors/jobErrors.ts';
import type { JobPorts } from '#executor/jobs/ports/jobPorts.ts';
import type { BulkPriceChange } from '#shared/priceChange/bulkPriceChangeParameters.ts';
import { decidePriceChangeToSend } from '#shared/priceChange/priceChangeDecisions.ts';
import { BulkOperationJobErrorNumber } from './bulkOperationJobErrorNumber.ts';
import {
  type BulkOperationItemSendingAnswer,
  BulkOperationItemSendingAnswerKind,
  type BulkOperationItemToSend,
  isPriceChangeNotSettled,
  type PendingBulkOperationItem,
  type ProductPriceReading,
  ProductPriceReadingKind,
  shouldReadProductAndSendAgain,
} from './bulkOperationSendingPolicy.ts';

export type BulkOperationItemSendingServer = {
  readonly sendBulkOperationItem: (
    item: BulkOperationItemToSend,
  ) => Promise<BulkOperationItemSendingAnswer>;
};

export type ProductPriceReadingServer = {
  readonly readProductPrices: (productId: string) => Promise<ProductPriceReading>;
};

export type BulkPriceChangeItemSendingPorts = Pick<JobPorts, 'jobFailures'> & {
  readonly bulkOperationItemSendingServer: BulkOperationItemSendingServer;
  readonly productPriceReading: ProductPriceReadingServer;
};

export type BulkOperationItemOfDevice = {
  readonly bulkOperationId: string;
  readonly deviceId: string;
  readonly pendingItem: PendingBulkOperationItem;
};

/** Works the new prices out from what the product costs now, and again when that has changed. */
export class BulkPriceChangeItemSending {
  readonly #ports: BulkPriceChangeItemSendingPorts;

  constructor(ports: BulkPriceChangeItemSendingPorts) {
    this.#ports = ports;
  }

  async sendItem(
    item: BulkOperationItemOfDevice,
    bulkPriceChange: BulkPriceChange,
  ): Promise<BulkOperationItemSendingAnswer> {
    for (let attempt = 1; ; attempt += 1) {
      const answer = await this.#readAndSend(item, bulkPriceChange);
      if (shouldReadProductAndSendAgain(answer, attempt)) continue;
      if (!isPriceChangeNotSettled(answer, attempt)) return answer;
      this.#ports.jobFailures.reportUnexpectedJobFailure(
        new BulkPriceChangeNotSettledError(
          BulkOperationJobErrorNumber.BULK_PRICE_CHANGE_NOT_SETTLED,
          {
            bulkOperationId: item.bulkOperationId,
            bulkOperationItemId: item.pendingItem.bulkOperationItemId,
            attemptCount: attempt,
          },
        ),
      );
      // The item is still pending on the server, so the next round tries it again.
      return { kind: BulkOperationItemSendingAnswerKind.SKIPPED };
    }
  }

  async #readAndSend(
    { deviceId, pendingItem }: BulkOperationItemOfDevice,
    bulkPriceChange: BulkPriceChange,
  ): Promise<BulkOperationItemSendingAnswer> {
    const { bulkOperationItemSendingServer, productPriceReading } = this.#ports;
    const { bulkOperationItemId, productId } = pendingItem;
    const reading =
      productId === null
        ? ({ kind: ProductPriceReadingKind.ABSENT } as const)
        : await productPriceReading.readProductPrices(productId);
    switch (reading.kind) {
      case ProductPriceReadingKind.NOT_READ:
        return { kind: BulkOperationItemSendingAnswerKind.NOT_DELIVERED };
      case ProductPriceReadingKind.ABSENT:
        // The server skips the item of a product that is gone.
        return bulkOperationItemSendingServer.sendBulkOperationItem({
          bulkOperationItemId,
          deviceId,
        });
      case ProductPriceReadingKind.READ:
        return bulkOperationItemSendingServer.sendBulkOperationItem({
          bulkOperationItemId,
          deviceId,
          priceChange: decidePriceChangeToSend(reading.productPriceFacts, bulkPriceChange),
        });
    }
  }
}
