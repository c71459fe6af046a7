import { ExecutorRequestKind } from '#executor/requests/executorRequestPolicy.ts';
import { type BundleListingReading, bundleListingReadingOf } from './bundleListingReading.ts';
import {
  type ExecutorRequestSending,
  sendExecutorRequestAndReadResult,
} from './sendExecutorRequest.ts';

/** Without the private fields of the class, so that a plain record of functions fits too. */
export type BundleListingReadingPort = Pick<ExecutorBundleListingReadingPort, 'readBundleListing'>;

export class ExecutorBundleListingReadingPort {
  readonly #requestSending: ExecutorRequestSending;

  constructor({ requestSending }: { readonly requestSending: ExecutorRequestSending }) {
    this.#requestSending = requestSending;
  }

  readonly readBundleListing = async (
    platformAccountId: number,
    externalItemId: string,
  ): Promise<BundleListingReading> =>
    bundleListingReadingOf(
      await sendExecutorRequestAndReadResult(this.#requestSending, {
        requestKind: ExecutorRequestKind.READ_BUNDLE_LISTING_DETAILS,
        platformAccountId,
        externalItemId,
      }),
    );
}
