import { Fragment, type ReactNode } from 'react';
import { cn } from '#screens/kit/basics/cn.ts';
import { fieldLabelClass } from '#screens/kit/basics/controlClasses.ts';
import { InfoHint } from '#screens/kit/overlays/InfoHint.tsx';
import {
  SHOWN_IN_VARIATION_CARDS_CLASS,
  SHOWN_IN_VARIATION_TABLE_CLASS,
} from '#screens/kit/tradesAndListings/variationLineClasses.ts';
import { ProductContentField } from '#screens/productFields/productContentCheck.ts';
import type { ProductContentEditing } from './ProductContentEditingScope.tsx';
import { VariationTextInput } from './VariationTextInput.tsx';

export type VariationTextFields = {
  readonly nameField: ReactNode;
  readonly skuField: ReactNode;
  readonly janField: ReactNode;
};

export type VariationFieldsInputs = {
  /** The table of variations around it has names and SKUs in its lines. */
  readonly areNameAndSkuInLines?: boolean;
  /** The caller's fields, where the variations are also edited elsewhere; null for a variation without any. */
  readonly textFieldsOf?: (variationId: number) => VariationTextFields | null;
  readonly belowVariationFields?: ReactNode;
};

export function VariationFields({
  editing,
  areNameAndSkuInLines = false,
  textFieldsOf,
  belowVariationFields,
}: VariationFieldsInputs & { readonly editing: ProductContentEditing }) {
  const { variations } = editing.content.savedContent;
  const ownFieldsOf = (variationId: number): VariationTextFields => {
    const inputOf = (field: VariationInputField) => (
      <VariationTextInput editing={editing} variationId={variationId} field={field} />
    );
    return {
      nameField: inputOf(ProductContentField.VARIATION_NAME),
      skuField: inputOf(ProductContentField.SKU_CODE),
      janField: inputOf(ProductContentField.JAN_CODE),
    };
  };
  return (
    <div className="flex flex-col gap-3">
      <div className="flex items-center gap-1">
        <span className={fieldLabelClass}>種類</span>
        <InfoHint label="SKU・JAN">
          SKU・JAN を空にして保存すると、出品中のフリマの値も消えます。保存の前に確認します。
        </InfoHint>
      </div>
      {variations.map(({ variationId, name }) => {
        const fields = (textFieldsOf ?? ownFieldsOf)(variationId);
        const inLineClass = areNameAndSkuInLines && SHOWN_IN_VARIATION_CARDS_CLASS;
        return (
          <Fragment key={variationId}>
            {areNameAndSkuInLines && (
              <span
                className={cn('text-sm font-medium wrap-anywhere', SHOWN_IN_VARIATION_TABLE_CLASS)}
              >
                {name?.trim() || '（種類名なし）'}
              </span>
            )}
            <div className="grid grid-cols-[repeat(auto-fit,minmax(8.5rem,1fr))] items-start gap-2">
              <Cell label="種類名" className={inLineClass}>
                {fields?.nameField}
              </Cell>
              <Cell label="SKU" className={inLineClass}>
                {fields?.skuField}
              </Cell>
              <Cell label="JAN">{fields?.janField}</Cell>
            </div>
          </Fragment>
        );
      })}
      {belowVariationFields}
    </div>
  );
}

type VariationInputField = Parameters<typeof VariationTextInput>[0]['field'];

function Cell({
  label,
  className,
  children,
}: {
  readonly label: string;
  readonly className?: string | false;
  readonly children: ReactNode;
}) {
  return (
    <div className={cn('min-w-0', className)}>
      <span aria-hidden="true" className={cn(fieldLabelClass, 'mb-1 block')}>
        {label}
      </span>
      {children}
    </div>
  );
}
