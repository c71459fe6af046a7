import { useId } from 'react';
import type { BulkItemsPlan } from '#screens/catalogue/bulkOperations/itemsPlanConfirmation.ts';
import { Checkbox } from '#screens/kit/basics/Checkbox.tsx';
import { cn } from '#screens/kit/basics/cn.ts';
import { surfaceClass } from '#screens/kit/basics/controlClasses.ts';
import { type AdoptForm, adoptedCategoryTextsOf } from '../bulkSinglePlatformFormPolicy.ts';
import type { BulkFieldsInputs } from './bulkFields.tsx';

/** Which category each product would get. The seller can leave products out. */
export function AdoptionChoiceList({
  form,
  isDisabled,
  onChange,
  plan,
}: Pick<BulkFieldsInputs<AdoptForm>, 'form' | 'isDisabled' | 'onChange'> & {
  readonly plan: BulkItemsPlan;
}) {
  const headingId = useId();
  const items = plan.items.filter(({ declinedReason }) => declinedReason === null);
  const uncheckedIds = new Set(form.uncheckedProductIds);
  if (items.length === 0) return null;
  return (
    <fieldset aria-labelledby={headingId} className="flex min-w-0 flex-col gap-2">
      <span id={headingId} className="text-sm font-semibold">
        入るカテゴリ（{items.length} 件）
      </span>
      <p className="text-xs text-ink-faint">入れない商品は、チェックを外してください。</p>
      <ul className={cn(surfaceClass, 'max-h-64 divide-y divide-line overflow-y-auto')}>
        {items.map(({ adoptedCategory, productId, targetName }) => {
          const { fullPathText, label } = adoptedCategoryTextsOf(adoptedCategory);
          return (
            <li
              key={productId}
              className="[contain-intrinsic-height:auto_2.75rem] [content-visibility:auto]"
            >
              {/* biome-ignore lint/a11y/noLabelWithoutControl: the check box in it is a control */}
              <label className="flex items-start gap-2 px-3 py-2 text-sm">
                <Checkbox
                  checked={!uncheckedIds.has(productId)}
                  disabled={isDisabled}
                  onCheckedChange={(isChecked) =>
                    onChange({
                      ...form,
                      uncheckedProductIds: isChecked
                        ? form.uncheckedProductIds.filter((one) => one !== productId)
                        : [...form.uncheckedProductIds, productId],
                    })
                  }
                  className="mt-0.5"
                />
                <span className="min-w-0 wrap-anywhere">
                  {targetName}{' '}
                  <small title={fullPathText ?? undefined} className="text-xs text-ink-faint">
                    {label}
                  </small>
                </span>
              </label>
            </li>
          );
        })}
      </ul>
    </fieldset>
  );
}
