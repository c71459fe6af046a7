import { VariationOverrideItem } from '#screens/productFields/productContentForm.ts';
import { productSavingPlacesOf } from '#screens/productFields/productSavingPlaces.ts';
import { OverrideFieldList } from '../fields/OverrideFieldList.tsx';
import { AiTitleShorteningAction } from './AiTitleShorteningAction.tsx';
import type { ProductContentEditing } from './ProductContentEditingScope.tsx';
import { variationOverrideTargetsOf } from './variationOverrideTargets.ts';

/** What a variation has in place of the product's title and description. */
export function VariationOverrideFields({ editing }: { readonly editing: ProductContentEditing }) {
  const { ports, account, content, isEditable, variationTitleLengths } = editing;
  const shorteningPort = ports.aiTitleShorteningServerPort;
  if (!isEditable) return null;
  return (
    <OverrideFieldList
      heading="種類ごとのタイトル・説明"
      overrideTargets={variationOverrideTargetsOf(content, editing)}
      onSave={editing.saveVariationOverride}
      renderBelowField={({ variationId, item }, shownTitle, field) =>
        item === VariationOverrideItem.TITLE &&
        shorteningPort && (
          <AiTitleShorteningAction
            shownTitle={shownTitle}
            maxTitleLengths={variationTitleLengths}
            field={field}
            shorten={(...titles) =>
              account.enqueue(productSavingPlacesOf(account).variationTitle(variationId).lane, () =>
                shorteningPort.shortenVariationTitleWithAi(variationId, ...titles),
              )
            }
          />
        )
      }
    />
  );
}
