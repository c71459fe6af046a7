import {
  type OverrideSaveDecision,
  OverrideSaveKind,
} from '#screens/catalogue/fields/overrideFieldPolicy.ts';
import type { ProductContentEdit } from '#screens/catalogue/product/productEdits.ts';

/** What a variation may have in place of the product's own text. */
export enum VariationOverrideItem {
  TITLE = 'TITLE',
  DESCRIPTION = 'DESCRIPTION',
}

/** A name is one line, also one that was pasted. */
export function nameWithoutLineBreaks(text: string): string {
  return text.replace(/[\r\n]+/g, ' ');
}

/** Null clears the name, SKU or JAN of a variation. */
export function variationTextToSend(text: string): string | null {
  return text.trim() || null;
}

export function variationOverrideEditOf(
  variationId: number,
  item: VariationOverrideItem,
  decision: OverrideSaveDecision,
): ProductContentEdit {
  const overrideText =
    decision.kind === OverrideSaveKind.SET_OVERRIDE ? decision.overrideText : null;
  const override =
    item === VariationOverrideItem.TITLE
      ? { titleOverride: overrideText }
      : { descriptionOverride: overrideText };
  return { variations: [{ variationId, ...override }] };
}
