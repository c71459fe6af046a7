import type { BulkItemsPlanItem } from '#screens/catalogue/bulkOperations/itemsPlanConfirmation.ts';
import { Checkbox } from '#screens/kit/basics/Checkbox.tsx';

/** Products that the seller has easily selected along with the others. She can leave them out. */
export function DoubtfulProducts({
  choiceText,
  isDisabled,
  items,
  lineOf = ({ targetName }) => targetName,
  uncheckedProductIds,
  warningText,
  onChoose,
}: {
  readonly choiceText: string;
  readonly isDisabled: boolean;
  readonly items: readonly BulkItemsPlanItem[];
  readonly lineOf?: (item: BulkItemsPlanItem) => string;
  readonly uncheckedProductIds: readonly number[];
  readonly warningText: string;
  readonly onChoose: (uncheckedProductIds: readonly number[]) => void;
}) {
  if (items.length === 0) return null;
  const productIds = items.map(({ productId }) => productId);
  const others = uncheckedProductIds.filter((one) => !productIds.includes(one));
  // One that has come into question since then is still to be changed.
  const isIncluded = productIds.some((one) => !uncheckedProductIds.includes(one));
  return (
    <div className="flex flex-col gap-1">
      {/* biome-ignore lint/a11y/noLabelWithoutControl: the check box in it is a control */}
      <label className="flex items-start gap-2 text-sm">
        <Checkbox
          checked={isIncluded}
          disabled={isDisabled}
          onCheckedChange={(isChecked) => onChoose(isChecked ? others : [...others, ...productIds])}
          className="mt-0.5"
        />
        {choiceText}
      </label>
      {isIncluded && (
        <div className="pl-6">
          <WarningOfProducts text={warningText} productLines={items.map(lineOf)} />
        </div>
      )}
    </div>
  );
}

/** There may be hundreds. */
export function WarningOfProducts({
  productLines,
  text,
}: {
  readonly productLines: readonly string[];
  readonly text: string;
}) {
  return (
    <div className="flex flex-col gap-1">
      <p className="text-sm text-warning">{text}</p>
      <p className="max-h-24 overflow-y-auto text-xs whitespace-pre-line wrap-anywhere text-ink-soft">
        {productLines.join('\n')}
      </p>
    </div>
  );
}
