import { type ListingProduct, listingProduct } from '#screens/catalogue/trades/listingAnswers.ts';
import type { SelvioServerClient } from '#shared/serverClient/selvioServerClient.ts';
import { readServerAnswer, ServerAnswerKind } from '#shared/serverClient/serverAnswer.ts';
import { ServerBodyReading } from '#shared/serverClient/serverBodyReading.ts';
import { listOf, record } from '#shared/serverClient/serverRecords.ts';

const ANSWER = record({ listingProducts: listOf(listingProduct) });

type RequestedListing = Pick<ListingProduct, 'platformAccountId' | 'listingNumber'>;

type ListingProductsReading =
  | { readonly isRead: true; readonly listingProducts: readonly ListingProduct[] }
  | { readonly isRead: false };

/** Tells which products the listings of messages belong to, and whether they were sold. */
export class SelvioListingPageProductsServer {
  readonly #serverClient: Pick<SelvioServerClient, 'send'>;

  constructor(serverClient: Pick<SelvioServerClient, 'send'>) {
    this.#serverClient = serverClient;
  }

  /** Rejects for an answer that is not as agreed. */
  readonly readProductsOfListingPages = async (
    listings: readonly RequestedListing[],
  ): Promise<ListingProductsReading> => {
    const answer = readServerAnswer(
      await this.#serverClient.send('POST', 'api/listing-pages/products/', {
        listings: listings.map(({ listingNumber, platformAccountId }) => ({
          platform_account_id: platformAccountId,
          listing_number: listingNumber,
        })),
      }),
    );
    if (answer.kind !== ServerAnswerKind.DONE) return { isRead: false };
    const reading = new ServerBodyReading('read_products_of_listing_pages', answer.httpStatus);
    const { listingProducts } = reading.read(ANSWER, answer.answerBody);
    return { isRead: true, listingProducts };
  };
}
