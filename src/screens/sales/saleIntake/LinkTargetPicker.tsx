import { SelectField } from '#screens/kit/fields/SelectField.tsx';
import { ScreenNoticeLine } from '#screens/kit/notices/ScreenNoticeLine.tsx';
import { LinkTargetSearch } from '#screens/listingLinks/LinkTargetSearch.tsx';
import type { LinkVariationChoice } from '../linkVariationChoice.ts';
import type { SalesServerPort } from '../salesScreenPorts.ts';
import type { LinkTarget } from './useLinkTarget.ts';

export function LinkTargetPicker({
  serverPort,
  target: { variationChoice, chooseProduct, chooseVariation },
}: {
  readonly serverPort: SalesServerPort;
  readonly target: LinkTarget;
}) {
  return (
    <>
      <LinkTargetSearch port={serverPort} label="商品名で探す" onChoose={chooseProduct} />
      {variationChoice && (
        <VariationField label="紐付ける種類" choice={variationChoice} onChoose={chooseVariation} />
      )}
    </>
  );
}

/** Nothing where there is nothing to choose. */
export function VariationField({
  label,
  choice: { notice, options, variationId: chosenVariationId },
  onChoose,
}: {
  readonly label: string;
  readonly choice: LinkVariationChoice;
  readonly onChoose: (variationId: number | null) => void;
}) {
  if (notice) return <ScreenNoticeLine notice={notice} />;
  if (options.length === 0) return null;
  return (
    <SelectField
      label={label}
      placeholder="選んでください"
      value={String(chosenVariationId ?? '')}
      options={options.map(({ variationId, label: optionLabel }) => ({
        value: String(variationId),
        label: optionLabel,
      }))}
      onChange={(value) => onChoose(value === '' ? null : Number(value))}
    />
  );
}
