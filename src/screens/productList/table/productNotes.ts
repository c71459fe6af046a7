import { japanTimeWithWeekdayTextOf } from '#screens/catalogue/fields/japanTimePolicy.ts';
import { StatusColor } from '#screens/catalogue/lists/statusColor.ts';
import { type NamedPlatform, platformNameOf } from '#screens/catalogue/platforms/platformNames.ts';
import {
  type AccountPlatform,
  attentionLinesOf,
} from '#screens/catalogue/product/attentionLines.ts';
import { AiGenerationState, ListingState } from '#screens/catalogue/product/listingStateEnums.ts';
import type {
  PlatformStateInRow,
  ProductRow,
} from '#screens/catalogue/productList/productListPage.ts';
import {
  type UnselectedPlatformListing,
  unselectedPlatformListingsLineOf,
} from '../state/productListTexts.ts';
import { PRODUCT_MARK_BADGES } from '../state/productListWords.ts';
import { ProductMark, productMarkColorOf } from '../state/productMarks.ts';

/** What the seller should act on, the most urgent first. */
export enum ProductNoteKind {
  ATTENTION = 'ATTENTION',
  SALE_AFTER_WITHDRAWAL = 'SALE_AFTER_WITHDRAWAL',
  UNSELECTED_PLATFORM_LISTINGS = 'UNSELECTED_PLATFORM_LISTINGS',
  AI_GENERATION_RUNNING = 'AI_GENERATION_RUNNING',
  AI_GENERATION_FAILED = 'AI_GENERATION_FAILED',
}

export const MAX_PRODUCT_NOTE_LINES = 2;

type NotedProduct = Pick<ProductRow, 'attentions' | 'platformListingStates' | 'aiGenerationState'>;

export function productNoteKindsOf(product: NotedProduct): {
  readonly kinds: readonly ProductNoteKind[];
  readonly hiddenCount: number;
} {
  const kinds = Object.values(ProductNoteKind).filter((kind) => hasNote(product, kind));
  const shownKinds = kinds.slice(0, MAX_PRODUCT_NOTE_LINES);
  return { kinds: shownKinds, hiddenCount: kinds.length - shownKinds.length };
}

export function productNoteTextOf(
  kind: ProductNoteKind,
  { attentions, platformListingStates }: NotedProduct,
  {
    accountPlatforms,
    platformsForNaming,
  }: {
    readonly accountPlatforms: readonly AccountPlatform[];
    readonly platformsForNaming: readonly NamedPlatform[];
  },
): string {
  switch (kind) {
    case ProductNoteKind.ATTENTION: {
      const [firstLine, ...otherLines] = attentionLinesOf(attentions, accountPlatforms);
      return withOtherNotes(firstLine?.text ?? '', otherLines.length);
    }
    case ProductNoteKind.SALE_AFTER_WITHDRAWAL: {
      const names = platformListingStates
        .filter((one) => one.hasSaleAfterWithdrawal)
        .map((one) => platformNameOf(one.platformCode, platformsForNaming));
      return `${names.join('・')}: 取り下げ後に売れた`;
    }
    case ProductNoteKind.UNSELECTED_PLATFORM_LISTINGS:
      return unselectedPlatformListingsLineOf(
        unselectedPlatformListingsOf(platformListingStates),
        platformsForNaming,
      );
    case ProductNoteKind.AI_GENERATION_RUNNING:
      return PRODUCT_MARK_BADGES[ProductMark.AI_GENERATION_RUNNING].label;
    case ProductNoteKind.AI_GENERATION_FAILED:
      return PRODUCT_MARK_BADGES[ProductMark.AI_GENERATION_FAILED].label;
  }
}

export function productNoteColorOf(kind: ProductNoteKind): StatusColor {
  switch (kind) {
    case ProductNoteKind.ATTENTION:
      return StatusColor.RED;
    case ProductNoteKind.SALE_AFTER_WITHDRAWAL:
    case ProductNoteKind.UNSELECTED_PLATFORM_LISTINGS:
      return StatusColor.AMBER;
    case ProductNoteKind.AI_GENERATION_RUNNING:
      return productMarkColorOf(ProductMark.AI_GENERATION_RUNNING);
    case ProductNoteKind.AI_GENERATION_FAILED:
      return productMarkColorOf(ProductMark.AI_GENERATION_FAILED);
  }
}

export function withOtherNotes(text: string, otherCount: number): string {
  return otherCount > 0 ? `${text} ほか ${otherCount} 件` : text;
}

/** Items that still sell on marketplaces that the seller has left: Selvio doesn't count their sales. */
export function unselectedPlatformListingsOf(
  platformStates: readonly PlatformStateInRow[],
): readonly UnselectedPlatformListing[] {
  return platformStates.flatMap(({ isPlatformSelected, listingState, platformCode }) =>
    isPlatformSelected === false &&
    (listingState === ListingState.ON_SALE || listingState === ListingState.PAUSED)
      ? [{ platformCode, listingState }]
      : [],
  );
}

/** The next scheduled listings, and all of them. Null when none is scheduled. */
export function reservationLineOf(
  platformStates: readonly PlatformStateInRow[],
  platforms: readonly NamedPlatform[],
  now: Date,
): { readonly shownText: string; readonly fullText: string } | null {
  const scheduled = platformStates
    .flatMap(({ platformCode, reservationScheduledAt: scheduledAt }) =>
      scheduledAt ? [{ platformCode, scheduledAt }] : [],
    )
    .sort((one, other) => one.scheduledAt.getTime() - other.scheduledAt.getTime());
  if (scheduled.length === 0) return null;
  const groups = Map.groupBy(scheduled, (one) => japanTimeWithWeekdayTextOf(one.scheduledAt, now));
  const texts = [...groups].map(([timeText, group]) => {
    const codes = new Set(group.map((one) => one.platformCode));
    const names = platformStates
      .filter((one) => codes.has(one.platformCode))
      .map((one) => platformNameOf(one.platformCode, platforms));
    return `${timeText} ${names.join('・')}`;
  });
  return {
    shownText: withOtherNotes(`予約 ${texts[0]}`, texts.length - 1),
    fullText: `予約 ${texts.join('／')}`,
  };
}

function hasNote(
  { aiGenerationState, attentions, platformListingStates }: NotedProduct,
  kind: ProductNoteKind,
): boolean {
  switch (kind) {
    case ProductNoteKind.ATTENTION:
      return Boolean(attentions?.length);
    case ProductNoteKind.SALE_AFTER_WITHDRAWAL:
      return platformListingStates.some((one) => one.hasSaleAfterWithdrawal);
    case ProductNoteKind.UNSELECTED_PLATFORM_LISTINGS:
      return unselectedPlatformListingsOf(platformListingStates).length > 0;
    case ProductNoteKind.AI_GENERATION_RUNNING:
      return aiGenerationState === AiGenerationState.RUNNING;
    case ProductNoteKind.AI_GENERATION_FAILED:
      return aiGenerationState === AiGenerationState.FAILED;
  }
}
