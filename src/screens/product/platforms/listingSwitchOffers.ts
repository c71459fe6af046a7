import { canTurnOnListing } from '#screens/catalogue/product/listingQueries.ts';
import type {
  ListingSetting,
  ListingSwitch,
  ProductVariation,
} from '#screens/catalogue/product/productDetail.ts';
import { hasListingSwitchOn, isLivePage } from '../facts/listingDestinationState.ts';

/** What turning a listing switch off means to the seller. */
export enum ListingSwitchTurnOffWording {
  WITHDRAW = 'WITHDRAW',
  /** The variation isn't on the marketplace yet. */
  NOT_LIST_VARIATION = 'NOT_LIST_VARIATION',
}

/** What the line of one variation on one marketplace offers. */
export type ListingSwitchOffer = {
  readonly listingSwitchId: number;
  readonly variationName: string | null;
  readonly canTurnOn: boolean;
  readonly canTurnOff: boolean;
};

export type StoppedVariation = {
  readonly variationName: string;
  readonly isOtherVariationListed: boolean;
};

type NamedVariation = Pick<ProductVariation, 'variationId' | 'name'>;
type SwitchedListing = Pick<ListingSetting, 'listingSwitches' | 'listingPages'>;

/** In graphemes. */
export const SHOWN_VARIATION_NAME_LENGTH_LIMIT = 10;

export function listingSwitchOffersOf(
  listingSetting: SwitchedListing,
  {
    variations,
    canWithdraw,
  }: { readonly variations: readonly NamedVariation[]; readonly canWithdraw: boolean },
): readonly ListingSwitchOffer[] {
  const offeredSwitches = listingSetting.listingSwitches.flatMap((listingSwitch) => {
    const variation = variations.find((one) => one.variationId === listingSwitch.variationId);
    return variation ? [{ listingSwitch, variationName: variation.name }] : [];
  });
  const isOfferedOneByOne =
    variations.length > 1 &&
    hasListingSwitchOn({ listingSwitches: offeredSwitches.map((one) => one.listingSwitch) });
  return offeredSwitches.map(({ listingSwitch, variationName }) => ({
    listingSwitchId: listingSwitch.listingSwitchId,
    variationName,
    canTurnOn: isOfferedOneByOne && canTurnOnListing(listingSetting, listingSwitch),
    canTurnOff: listingSwitch.isOn && canWithdraw,
  }));
}

export function shownVariationNameOf(variationName: string): string {
  const graphemes = Array.from(GRAPHEMES.segment(variationName), ({ segment }) => segment);
  return graphemes.length > SHOWN_VARIATION_NAME_LENGTH_LIMIT
    ? `${graphemes.slice(0, SHOWN_VARIATION_NAME_LENGTH_LIMIT - 1).join('')}…`
    : variationName;
}

export function listingSwitchTurnOffLabelOf(
  wording: ListingSwitchTurnOffWording,
  variationName: string | null,
): { readonly shownText: string; readonly fullText: string } {
  const name = variationName?.trim();
  switch (wording) {
    case ListingSwitchTurnOffWording.WITHDRAW:
      return sameLabelOf('取り下げる');
    case ListingSwitchTurnOffWording.NOT_LIST_VARIATION:
      return name
        ? {
            shownText: `${shownVariationNameOf(name)}は出品しない`,
            fullText: `${name}は出品しない`,
          }
        : sameLabelOf('この種類は出品しない');
  }
}

export function listingSwitchTurnOffWordingOf(
  listingSetting: Pick<ListingSetting, 'listingPages'>,
  { variationId, isOn }: Pick<ListingSwitch, 'variationId' | 'isOn'>,
  variations: readonly NamedVariation[],
): ListingSwitchTurnOffWording {
  const listedIds = listedVariationIdsOf(listingSetting);
  return variations.length < 2 || !isOn || listedIds === null || listedIds.has(variationId)
    ? ListingSwitchTurnOffWording.WITHDRAW
    : ListingSwitchTurnOffWording.NOT_LIST_VARIATION;
}

/** Null where the question need not name the variation. */
export function stoppedVariationOf(
  listingSetting: Pick<ListingSetting, 'listingPages'>,
  { variationId }: Pick<ListingSwitch, 'variationId'>,
  variations: readonly NamedVariation[],
): StoppedVariation | null {
  const name = variations.find((one) => one.variationId === variationId)?.name?.trim();
  if (variations.length < 2 || !name) return null;
  const listedIds = listedVariationIdsOf(listingSetting) ?? [];
  return {
    variationName: name,
    isOtherVariationListed: [...listedIds].some((id) => id !== variationId),
  };
}

const GRAPHEMES = new Intl.Segmenter('ja', { granularity: 'grapheme' });

function sameLabelOf(text: string) {
  return { shownText: text, fullText: text };
}

/** Null when a page doesn't tell what it lists. */
function listedVariationIdsOf({
  listingPages,
}: Pick<ListingSetting, 'listingPages'>): ReadonlySet<number> | null {
  const ids = new Set<number>();
  for (const { listedVariations } of listingPages.filter(isLivePage)) {
    if (!listedVariations) return null;
    for (const { variationId, isRemoved } of listedVariations) if (!isRemoved) ids.add(variationId);
  }
  return ids;
}
