import { ExecutorRequestKind } from '#executor/requests/executorRequestPolicy.ts';
import {
  type PlatformBrandListReading,
  platformBrandListReadingOf,
} from '#screens/catalogue/listingFieldChoices/platformBrandList.ts';
import {
  type ExecutorRequestSending,
  sendExecutorRequestAndReadResult,
} from './sendExecutorRequest.ts';

export class ExecutorPlatformBrandListPort {
  readonly #requestSending: ExecutorRequestSending;

  constructor({ requestSending }: { readonly requestSending: ExecutorRequestSending }) {
    this.#requestSending = requestSending;
  }

  readonly readPlatformBrands = async (
    platformCode: string,
    platformName: string,
  ): Promise<PlatformBrandListReading> =>
    platformBrandListReadingOf(
      await sendExecutorRequestAndReadResult(this.#requestSending, {
        requestKind: ExecutorRequestKind.READ_PLATFORM_BRANDS,
        platformCode,
      }),
      platformName,
    );
}
