import {
  type ImportItem,
  linkImportItemOf,
  singleImportItemOf,
} from '#screens/server/imports/importItems.ts';
import type {
  ListingSnapshot,
  SimilarExistingProduct,
} from '#screens/server/imports/listingSnapshots.ts';
import { type ReadyLinks, readyLinkOf } from './linkReadiness.ts';
import {
  answerStateOf,
  isListingPending,
  type ReviewAnswer,
  type SameItemAnswerState,
  type SameItemGroup,
  sameItemGroupsOf,
} from './sameItemAnswers.ts';
import {
  allCounterpartsOf,
  CounterpartKind,
  type CounterpartListing,
  inSourceOrder,
  listingIdentityTextOf,
  type SameItemReviewPlan,
} from './sameItemReviewPlan.ts';

export type SameItemSettlement = {
  readonly importItems: readonly ImportItem[];
  readonly counts: {
    readonly bundledGroupCount: number;
    readonly bundledListingCount: number;
    readonly linkedListingCount: number;
    readonly newProductListingCount: number;
    /** Deferred listings stay in the list for a later review. */
    readonly deferredListingCount: number;
    readonly createdProductCount: number;
    readonly sentListingCount: number;
    readonly priceDifferingGroupCount: number;
  };
  readonly deferredListingIdentityTexts: readonly string[];
  /** By item, the product for which the seller has to choose between prices after the import. */
  readonly priceDifferingNames: ReadonlyMap<ImportItem, string>;
};

/** What the import would send for these answers. */
export function settleSameItemReview({
  answers,
  linkReadinessByListing,
  reviewPlan,
}: {
  readonly reviewPlan: SameItemReviewPlan;
  readonly answers: readonly ReviewAnswer[];
  readonly linkReadinessByListing: ReadyLinks;
}): SameItemSettlement {
  const state = answerStateOf(reviewPlan, answers);
  const undecidedTexts = undecidedListingTextsOf(state);
  const products = similarProductsOf(reviewPlan);
  const groups = sameItemGroupsOf(state).map((group) =>
    group.listingIdentityTexts.some((text) => undecidedTexts.has(text))
      ? { ...DEFERRED, group }
      : { ...settledGroupOf(reviewPlan, group, linkReadinessByListing, products), group },
  );
  const targetTexts = new Set(reviewPlan.facts.targets.map(listingIdentityTextOf));
  const deferredListingIdentityTexts = groups
    .filter(({ end }) => end === GroupEnd.DEFERRED)
    .flatMap(({ group }) => group.listingIdentityTexts)
    .filter((text) => targetTexts.has(text));
  const groupCountOf = (wantedEnd: GroupEnd) =>
    groups.filter(({ end }) => end === wantedEnd).length;
  const listingCountOf = (wantedEnd: GroupEnd) =>
    groups.filter(({ end }) => end === wantedEnd).flatMap(({ group }) => group.listings).length;
  const bundledGroupCount = groupCountOf(GroupEnd.BUNDLE);
  const bundledListingCount = listingCountOf(GroupEnd.BUNDLE);
  const linkedListingCount = listingCountOf(GroupEnd.LINK);
  const newProductListingCount = listingCountOf(GroupEnd.NEW_PRODUCT);
  return {
    importItems: groups.flatMap(({ importItems }) => importItems),
    counts: {
      bundledGroupCount,
      bundledListingCount,
      linkedListingCount,
      newProductListingCount,
      deferredListingCount: deferredListingIdentityTexts.length,
      createdProductCount: bundledGroupCount + newProductListingCount,
      sentListingCount: bundledListingCount + linkedListingCount + newProductListingCount,
      priceDifferingGroupCount: groups.filter(({ isPriceDiffering }) => isPriceDiffering).length,
    },
    deferredListingIdentityTexts,
    priceDifferingNames: new Map(
      groups
        .filter(({ isPriceDiffering }) => isPriceDiffering)
        .flatMap(({ group: { listings, productId }, importItems }) => {
          const product = productId === null ? undefined : products.get(productId);
          const [source] = inSourceOrder(listings, reviewPlan.facts.platforms);
          const name = product?.name ?? source?.title ?? '';
          return importItems.map((item) => [item, name] as const);
        }),
    ),
  };
}

/** Listings that still wait for an answer, with all that belong to them. */
export function undecidedListingTextsOf(state: SameItemAnswerState): ReadonlySet<string> {
  const pendingTexts = new Set(
    state.reviewPlan.facts.targets
      .filter((target) => isListingPending(state, target))
      .map(listingIdentityTextOf),
  );
  return new Set(
    sameItemGroupsOf(state)
      .map(({ listingIdentityTexts }) => listingIdentityTexts)
      .filter((texts) => texts.some((text) => pendingTexts.has(text)))
      .flat(),
  );
}

enum GroupEnd {
  BUNDLE = 'BUNDLE',
  LINK = 'LINK',
  NEW_PRODUCT = 'NEW_PRODUCT',
  DEFERRED = 'DEFERRED',
}

type SettledGroup = {
  readonly end: GroupEnd;
  readonly importItems: readonly ImportItem[];
  readonly isPriceDiffering: boolean;
};

const DEFERRED: SettledGroup = {
  end: GroupEnd.DEFERRED,
  importItems: [],
  isPriceDiffering: false,
};

function settledGroupOf(
  plan: SameItemReviewPlan,
  { listings, productId }: SameItemGroup,
  readyLinks: ReadyLinks,
  products: ReturnType<typeof similarProductsOf>,
): SettledGroup {
  if (productId !== null) {
    return settledLinkOf(listings, productId, readyLinks, products.get(productId)?.price);
  }
  const [source, ...others] = inSourceOrder(listings, plan.facts.platforms);
  if (!source) return DEFERRED;
  if (others.length === 0) {
    return {
      end: GroupEnd.NEW_PRODUCT,
      importItems: [newProductItemOf(plan, source)],
      isPriceDiffering: false,
    };
  }
  const { externalItemId, platformAccountId } = source;
  return {
    end: GroupEnd.BUNDLE,
    importItems: [
      {
        ...singleImportItemOf(source, true),
        importRequests: listings.flatMap((one) => singleImportItemOf(one, true).importRequests),
        sourceListing: { platformAccountId, externalItemId },
      },
    ],
    isPriceDiffering: others.some(({ price }) => price !== source.price),
  };
}

function settledLinkOf(
  listings: readonly CounterpartListing[],
  productId: number,
  readyLinks: ReadyLinks,
  productPrice: number | undefined,
): SettledGroup {
  const importItems = listings.flatMap((listing) => {
    const readyLink = readyLinkOf(readyLinks, listing, productId);
    if (!readyLink) return [];
    const { linkVariations, zeroStockAnswers } = readyLink;
    return [linkImportItemOf(listing, productId, linkVariations, zeroStockAnswers)];
  });
  if (importItems.length < listings.length) return DEFERRED;
  return {
    end: GroupEnd.LINK,
    importItems,
    isPriceDiffering:
      productPrice !== undefined && listings.some(({ price }) => price !== productPrice),
  };
}

/** Each product with the facts that the first target resembling it has. */
export const similarProductsOf = ({
  facts,
}: SameItemReviewPlan): ReadonlyMap<number, SimilarExistingProduct> =>
  new Map(
    facts.targets
      .flatMap(({ similarExistingProducts }) => similarExistingProducts)
      .reverse()
      .map((product) => [product.productId, product]),
  );

/** Tells the server which warnings the seller has already answered. */
function newProductItemOf(
  plan: SameItemReviewPlan,
  listing: Pick<ListingSnapshot, 'platformAccountId' | 'externalItemId'>,
): ImportItem {
  const counterparts = allCounterpartsOf(plan, listing);
  const wasLinkedBefore = counterparts.some(
    (counterpart) =>
      counterpart.kind === CounterpartKind.PRODUCT && counterpart.product.isPreviouslyLinkedProduct,
  );
  return {
    ...singleImportItemOf(listing, counterparts.length > 0),
    ...(wasLinkedBefore && { isPreviouslyLinkedListingConfirmed: true }),
  };
}
