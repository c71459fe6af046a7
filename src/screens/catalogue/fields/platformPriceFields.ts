import { type NamedPlatform, platformNameOf } from '#screens/catalogue/platforms/platformNames.ts';
import type { ErrorNumberEntry } from '#shared/errors/numberedError.ts';
import type { PriceEdit } from './committedPrice.ts';
import {
  decidePriceCommit,
  type PriceCommitDecision,
  PriceCommitKind,
} from './priceFieldPolicy.ts';
import { sortInSellerOrder } from './sellerOrder.ts';

export enum ClearedPriceCommitKind {
  /** The price of its own is removed; the origin price applies again. */
  CLEAR = 'CLEAR',
}

type ClearablePriceCommitDecision =
  PriceCommitDecision | { readonly kind: ClearedPriceCommitKind.CLEAR };

type EnteredPlatformPrices = NonNullable<PriceEdit['platformPrices']>;

type PlatformPriceListingSwitch = {
  readonly listingSwitchId: number;
  readonly variationName: string | null;
  readonly platformCode: string;
  readonly platformPrice: number | null;
  readonly isPlatformAccountReleased: boolean;
};

export function decideClearablePriceCommit({
  readPrice,
  enteredText,
  isLeavingWindow,
}: {
  readonly readPrice: number | null;
  readonly enteredText: string;
  readonly isLeavingWindow: boolean;
}): ClearablePriceCommitDecision {
  if (!isLeavingWindow && enteredText.trim() === '') {
    return {
      kind: readPrice === null ? PriceCommitKind.UNCHANGED : ClearedPriceCommitKind.CLEAR,
    };
  }
  // Without a price of its own, any readable number is a change.
  const readValue = readPrice ?? -1;
  return decidePriceCommit({
    priceField: { readValue, enteredText, isEditing: true },
    isLeavingWindow,
  });
}

/** Decides fields that are saved together: one refused field keeps all of them from being sent. */
export function decidePlatformPriceFields(
  fields: readonly {
    readonly listingSwitchId: number;
    readonly readPrice: number | null;
    readonly enteredText: string;
  }[],
):
  | {
      readonly kind: PriceCommitKind.REFUSED_INPUT;
      readonly refusedFields: readonly {
        readonly listingSwitchId: number;
        readonly errorDescription: ErrorNumberEntry;
      }[];
    }
  | {
      readonly kind: PriceCommitKind.COMMIT;
      readonly enteredPlatformPrices: EnteredPlatformPrices;
    } {
  const decisions = fields.map(({ listingSwitchId, readPrice, enteredText }) => ({
    listingSwitchId,
    decision: decideClearablePriceCommit({ readPrice, enteredText, isLeavingWindow: false }),
  }));
  const refusedFields = decisions.flatMap(({ listingSwitchId, decision }) =>
    decision.kind === PriceCommitKind.REFUSED_INPUT
      ? [{ listingSwitchId, errorDescription: decision.errorDescription }]
      : [],
  );
  if (refusedFields.length > 0) return { kind: PriceCommitKind.REFUSED_INPUT, refusedFields };
  return {
    kind: PriceCommitKind.COMMIT,
    enteredPlatformPrices: decisions.flatMap(({ listingSwitchId, decision }) => {
      const price = changedPriceOf(decision);
      return price === undefined ? [] : [{ listingSwitchId, price }];
    }),
  };
}

export function priceEditOfEnteredPlatformPrices(platformPrices: EnteredPlatformPrices): PriceEdit {
  return { platformPrices };
}

/** The price fields that the seller has beside the base price, in the seller's order. */
export function platformPriceFieldsOf({
  isPlatformPriceEnabled,
  listingSwitches,
  selectedPlatforms,
}: {
  readonly isPlatformPriceEnabled: boolean;
  readonly listingSwitches: readonly PlatformPriceListingSwitch[];
  readonly selectedPlatforms: readonly NamedPlatform[];
}): readonly (Omit<PlatformPriceListingSwitch, 'isPlatformAccountReleased'> & {
  readonly platformName: string;
})[] {
  if (!isPlatformPriceEnabled) return [];
  const selectedCodes = new Set(selectedPlatforms.map((platform) => platform.platformCode));
  const shownSwitches = listingSwitches.filter(
    ({ platformCode, isPlatformAccountReleased }) =>
      selectedCodes.has(platformCode) && !isPlatformAccountReleased,
  );
  return sortInSellerOrder(shownSwitches, selectedPlatforms).map(
    ({ listingSwitchId, variationName, platformCode, platformPrice }) => ({
      listingSwitchId,
      variationName,
      platformCode,
      platformName: platformNameOf(platformCode, selectedPlatforms),
      platformPrice,
    }),
  );
}

/** Tells which prices of marketplaces that are no longer selected the server removed. */
export function removedPlatformPriceNoticesOf(
  removedPlatformPrices: readonly {
    readonly listingSwitchId: number;
    readonly platformCode: string;
    readonly differenceFromOriginPriceYen: number;
  }[],
  platforms: readonly Pick<NamedPlatform, 'platformCode' | 'platformName'>[],
): readonly string[] {
  return removedPlatformPrices.map(({ platformCode, differenceFromOriginPriceYen }) => {
    const platformName = platformNameOf(platformCode, platforms);
    const difference = Math.abs(differenceFromOriginPriceYen).toLocaleString('ja-JP');
    const direction = differenceFromOriginPriceYen < 0 ? '安い' : '高い';
    return `選択を外した${platformName}のフリマ別価格（基準より ${difference} 円${direction}）は、0 円以下になるため消しました`;
  });
}

/** Null for a removed price, and nothing for one that stays as it is. */
function changedPriceOf(decision: ClearablePriceCommitDecision): number | null | undefined {
  if (decision.kind === ClearedPriceCommitKind.CLEAR) return null;
  return decision.kind === PriceCommitKind.COMMIT ? decision.price : undefined;
}
