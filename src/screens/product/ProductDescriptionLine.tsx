import { useState } from 'react';
import {
  SummaryListFrame,
  SummaryOpeningKind,
  SummaryPlacement,
} from '#screens/catalogue/lists/summaryLinePolicy.ts';
import { cn } from '#screens/kit/basics/cn.ts';
import {
  edgeToEdgeSectionClass,
  edgeToEdgeSectionHeadingClass,
} from '#screens/kit/basics/edgeToEdgeClasses.ts';
import { SHOWN_WHILE_OVERVIEW_IS_NARROW_CLASS } from '#screens/kit/photos/overviewClasses.ts';
import { SummaryLine } from '#screens/kit/summaryLines/SummaryLine.tsx';
import { SummaryLineList } from '#screens/kit/summaryLines/SummaryLineList.tsx';
import { useProductContentEditing } from './content/ProductContentEditingScope.tsx';
import { ProductDescriptionField } from './content/SharedContentFields.tsx';
import { productDescriptionSummaryOf } from './facts/detailSummaries.ts';
import type { ProductSectionProps } from './ports/productSectionProps.ts';

const SECTION_NAME = '商品の内容';
const LABEL = '商品説明';

/** Where the overview has no room for the description. */
export function ProductDescriptionLine({ product }: Pick<ProductSectionProps, 'product'>) {
  const [isOpen, setIsOpen] = useState(false);
  const editing = useProductContentEditing();
  if (!editing) return null;
  const { aiGenerationState } = product;
  const summary = productDescriptionSummaryOf({
    aiGenerationState,
    // What was typed stays when the sheet closes.
    description: editing.description.text,
  });
  return (
    <section
      aria-label={SECTION_NAME}
      className={cn(edgeToEdgeSectionClass, SHOWN_WHILE_OVERVIEW_IS_NARROW_CLASS)}
    >
      <h2 className={edgeToEdgeSectionHeadingClass}>{SECTION_NAME}</h2>
      <SummaryLineList listLabel={SECTION_NAME} frame={SummaryListFrame.FLUSH}>
        <SummaryLine
          label={LABEL}
          summary={summary.text}
          summaryTone={summary.tone}
          summaryPlacement={SummaryPlacement.BELOW_LABEL_TWO_LINES}
          opening={{
            kind: SummaryOpeningKind.IN_PLACE,
            isOpen,
            onOpenChange: setIsOpen,
            sheetTitle: LABEL,
          }}
        >
          <ProductDescriptionField />
        </SummaryLine>
      </SummaryLineList>
    </section>
  );
}
