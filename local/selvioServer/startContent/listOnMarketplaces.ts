import {
  type ListingOnMarketplace,
  ListingState,
  type TradeOnMarketplace,
  TradeProgress,
} from '#local/marketplaces/marketplaceRecords.ts';
import type { MarketplaceState } from '#local/marketplaces/marketplaceState.ts';
import {
  type ListingPage,
  type ListingSetting,
  type PlatformCode,
  platformCode,
} from '../listings/listing.ts';
import { pageContentOf } from '../listings/pageContent.ts';
import { PLATFORMS } from '../masters/platforms.ts';
import type { PhotoFiles } from '../photoFiles.ts';
import type { Product } from '../products/product.ts';
import { saleIntakesOf } from '../sales/saleIntakes.ts';
import { platformAccountOf } from '../seller/platformAccounts.ts';
import { sellerSettingsOf } from '../seller/sellerSettings.ts';
import { type SellerState, type ServerState, sellerOf } from '../sellerState.ts';
import { quantityOnPageOf } from '../stock/quantityOnPage.ts';
import { contentOnMarketplace, photoIdsOn } from './contentOnMarketplace.ts';
import { digitsOf } from './idsOnMarketplace.ts';

type PagePlace = {
  readonly product: Product;
  readonly setting: ListingSetting;
  readonly page: ListingPage;
};

/** Has the marketplaces hold what the server's start content says of them, and nothing else. */
export function listOnMarketplaces(
  marketplaces: MarketplaceState,
  server: ServerState,
  photoFiles: PhotoFiles,
): void {
  for (const code of platformCode.options) {
    marketplaces.accountOf(code).records = { listings: [], trades: [], settlements: [] };
  }
  listMoreOnMarketplaces(marketplaces, server, photoFiles);
}

/** Puts it beside what stands there. */
export function listMoreOnMarketplaces(
  marketplaces: MarketplaceState,
  server: ServerState,
  photoFiles: PhotoFiles,
): void {
  const seller = sellerOf(server);
  const places = seller.products.flatMap((product) =>
    product.listingSettings.flatMap((setting) =>
      setting.pages.map((page) => ({ product, setting, page })),
    ),
  );
  const { yahooAuction, yahooFurimaWeb } = marketplaces.origins;
  for (const code of platformCode.options) {
    const here = places.filter(({ setting }) => setting.platformCode === code);
    const webOrigin = code === 'YAHOO_AUCTION' ? yahooAuction : yahooFurimaWeb;
    const unlinked = unlinkedSalesOn(seller, code, webOrigin);
    const account = marketplaces.accountOf(code);
    const { listings, settlements, trades } = account.records;
    account.records = {
      listings: [
        ...listings,
        ...here.map((place) => listingOf(seller, place, webOrigin)),
        ...unlinked.map(({ listing }) => listing),
      ].sort((one, other) => other.listedAt.getTime() - one.listedAt.getTime()),
      trades: [
        ...trades,
        ...here.flatMap((place) => tradesOf(place)),
        ...unlinked.map(({ trade }) => trade),
      ].sort((one, other) => other.orderedAt.getTime() - one.orderedAt.getTime()),
      settlements,
    };
    for (const { photos } of here.map(({ product }) => product)) {
      photoIdsOn(code, photos).forEach((id, index) => {
        const bytes = photoFiles.read(photos[index]?.path ?? '');
        if (!bytes) return;
        const photo = new File([new Uint8Array(bytes)], 'photo.jpg', { type: 'image/jpeg' });
        marketplaces.photos.set(id, photo);
      });
    }
  }
}

function listingOf(
  seller: SellerState,
  { page, product, setting }: PagePlace,
  webOrigin: string,
): ListingOnMarketplace {
  const { platformCode: code } = setting;
  const { externalItemId, listedVariations, urlId } = page;
  const ids = listedVariations.map(({ variationId }) => variationId);
  const shown = pageContentOf(product, setting, ids, sellerSettingsOf(seller));
  const variants = shown.variations.map(({ price, variation }) => {
    const { name, skuCode, variationId } = variation;
    const listed = listedVariations.find((one) => one.variationId === variationId);
    const { hasQuantity, hasVariants } = PLATFORMS[code];
    return {
      externalVariantId:
        listed?.externalVariantId ??
        (hasVariants && listed ? digitsOf(listed.listedVariationId, 12) : externalItemId),
      name: hasVariants ? name : null,
      price,
      skuCode,
      // A page for one piece offers it until somebody takes the page off.
      quantity: hasQuantity
        ? quantityOnPageOf(product, setting, variationId)
        : Number(page.state !== 'ENDED'),
    };
  });
  const listedAt = new Date(page.openedAt ?? product.createdAt);
  const endedAt = page.endedAt === null ? null : new Date(page.endedAt);
  const content = contentOnMarketplace(
    code,
    {
      ...shown,
      listedAt,
      price: variants[0]?.price ?? product.basePrice,
      variants: variants.map(({ externalVariantId: id, skuCode }) => ({ id, skuCode })),
    },
    webOrigin,
  );
  return {
    externalItemId,
    urlId,
    title: shown.title,
    variants: variants.map(({ skuCode: _, ...variant }) => variant),
    state: stateOf(page),
    listedAt,
    updatedAt: endedAt ?? listedAt,
    endedAt,
    comments: Array.from({ length: page.reactions?.commentCount ?? 0 }, (_, index) => ({
      externalCommentId: digitsOf(page.listingPageId * 10 + index, 9),
      body: '着丈と袖丈は何センチでしょうか？',
      isWrittenBySeller: false,
      writerName: 'たろう',
      postedAt: new Date(page.observedAt ?? listedAt),
    })),
    content,
    submissionToken: null,
  };
}

function stateOf({ state, stopCause }: ListingPage): ListingState {
  if (state === 'OPEN') return ListingState.OPEN;
  if (state === 'PAUSED') return ListingState.STOPPED;
  return stopCause === 'SOLD' ? ListingState.SOLD : ListingState.ENDED;
}

const PROGRESS_BY_TRADE_STATE = {
  IN_PROGRESS: TradeProgress.IN_PROGRESS,
  COMPLETED: TradeProgress.COMPLETED,
  CANCELLED: TradeProgress.CANCELLED,
  EXPIRED: TradeProgress.CANCELLED,
};

function tradesOf({ page, product }: PagePlace): readonly TradeOnMarketplace[] {
  return product.trades
    .filter(({ listingPageId }) => listingPageId === page.listingPageId)
    .map((trade) => ({
      // The server knows an order of a shop by a number that holds the marketplace's id.
      externalSaleId: trade.externalSaleId?.replace(/^order_/, '') ?? digitsOf(trade.saleId, 10),
      externalItemId: page.externalItemId,
      externalVariantId: trade.externalVariantId ?? page.externalItemId,
      quantity: trade.quantity,
      soldPrice: trade.soldPrice ?? product.basePrice,
      progress: PROGRESS_BY_TRADE_STATE[trade.tradeState],
      orderedAt: new Date(trade.soldAt),
      updatedAt: new Date(trade.soldAt),
      buyerName: 'はなこ',
      messages: [],
    }));
}

/** The seller has listed one more of the first product by hand, and Selvio knows only of its sale. */
function unlinkedSalesOn(
  seller: SellerState,
  code: PlatformCode,
  webOrigin: string,
): readonly { readonly listing: ListingOnMarketplace; readonly trade: TradeOnMarketplace }[] {
  const [likeIt] = seller.products;
  const setting = likeIt?.listingSettings.find(({ platformCode }) => platformCode === code);
  const page = setting?.pages[0];
  if (!likeIt || !setting || !page) return [];
  return saleIntakesOf(seller)
    .intakes.filter(
      ({ platformAccountId, state }) =>
        state === 'UNLINKED' && platformAccountOf(seller, platformAccountId).platformCode === code,
    )
    .map(({ externalItemId, firstSeenAt, saleIntakeId, soldPrice, urlId }) => {
      const product = { ...likeIt, name: `${likeIt.name} 2 着目` };
      const soldAt = firstSeenAt ?? likeIt.createdAt;
      const soldPage: ListingPage = {
        ...page,
        externalItemId,
        urlId,
        state: 'ENDED',
        stopCause: 'SOLD',
        endedAt: soldAt,
        reactions: null,
      };
      const sold = { externalItemId, externalVariantId: externalItemId, quantity: 1 };
      return {
        listing: listingOf(seller, { product, setting, page: soldPage }, webOrigin),
        trade: {
          ...sold,
          externalSaleId: digitsOf(saleIntakeId, 10),
          soldPrice: soldPrice ?? likeIt.basePrice,
          progress: TradeProgress.IN_PROGRESS,
          orderedAt: new Date(soldAt),
          updatedAt: new Date(soldAt),
          buyerName: 'さくら',
          messages: [],
        },
      };
    });
}
