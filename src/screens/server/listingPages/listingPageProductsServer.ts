import type { ListingAnswer } from '#screens/catalogue/trades/listingAnswers.ts';
import { SoldSaleTradeState } from '#screens/catalogue/trades/soldSaleVocabulary.ts';
import type { SelvioServerClient } from '#shared/serverClient/selvioServerClient.ts';
import { readServerAnswer, ServerAnswerKind } from '#shared/serverClient/serverAnswer.ts';
import { objectsOf, ServerBodyReading } from '#shared/serverClient/serverBodyReading.ts';
import { terminalIdOf } from '#shared/serverClient/serverIds.ts';
import type { BodyReader } from '../screenServerPort.ts';

type RequestedListing = { readonly platformAccountId: number; readonly listingNumber: string };

type ListingProduct = RequestedListing & Omit<ListingAnswer, 'answerState'>;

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
    const body = reading.objectOf(answer.answerBody, '本文');
    return {
      isRead: true,
      listingProducts: objectsOf(reading, body, 'listing_products').map((listing) => ({
        platformAccountId: reading.integerOf(listing, 'platform_account_id'),
        listingNumber: reading.textOf(listing, 'listing_number'),
        product: productOf(listing, reading),
        soldTrade: soldTradeOf(listing, reading),
      })),
    };
  };
}

const productOf: BodyReader<ListingProduct['product']> = (listing, reading) => {
  const product = reading.nullableObjectOf(listing, 'product');
  return (
    product && {
      productId: terminalIdOf(reading.integerOf(product, 'product_id')),
      productName: reading.optionalTextOf(product, 'product_name') || null,
      coverImageUrl: reading.nullableTextOf(product, 'cover_image_url'),
    }
  );
};

const soldTradeOf: BodyReader<ListingProduct['soldTrade']> = (listing, reading) => {
  const trade = reading.ifPresent(listing, 'sold_trade', reading.nullableObjectOf);
  return trade
    ? {
        soldPrice: reading.nullableIntegerOf(trade, 'sold_price'),
        soldAt: reading.timeTextOf(trade, 'sold_at'),
        tradeState: reading.choiceOf(trade, 'trade_state', SoldSaleTradeState),
        saleId: reading.nullableIntegerOf(trade, 'sale_id'),
      }
    : null;
};
