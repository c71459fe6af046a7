import type { ReactNode } from 'react';
import type { SettingValueTextPart } from '#screens/catalogue/choices/settingValueText.ts';
import type { ListingSetting } from '#screens/catalogue/product/productDetail.ts';
import {
  type ServerAnswer,
  ServerAnswerKind,
} from '#screens/catalogue/serverAnswers/serverAnswer.ts';
import { TruncatingSettingValueText } from '#screens/kit/choiceFields/SettingValueText.tsx';
import { ExpandableLine } from '#screens/kit/layouts/ExpandableLineTable.tsx';
import { Skeleton } from '#screens/kit/layouts/Skeleton.tsx';
import {
  type ListingFieldOptionsPort,
  useListingFieldOptionsAnswer,
} from '#screens/kit/listingFieldOptions/useListingFieldOptionsAnswer.ts';
import type { PricedProduct } from '../prices/platformLinePrice.ts';
import { isColumnNameBeingRead, platformSettingsSummaryOf } from './platformSettingsSummary.ts';

type PlatformSettingsLineInputs = {
  /** Null where the product has none on the marketplace. */
  readonly listingSetting: ListingSetting | null;
  /** Null while it isn't read. */
  readonly product: PricedProduct | null;
  readonly optionsPort: ListingFieldOptionsPort | undefined;
  readonly anchorId: string;
  /** The marketplace's name. */
  readonly displayName: string;
  readonly platformMark: ReactNode;
  readonly lineNote: string | null;
  readonly isOpen: boolean;
  readonly onOpenChange: (isOpen: boolean) => void;
  readonly children: ReactNode;
};

/** One marketplace in the table: closed, it sums up how the product is offered there. */
export function PlatformSettingsLine({
  listingSetting,
  product,
  ...inputs
}: PlatformSettingsLineInputs) {
  return listingSetting && product ? (
    <LineWithSummary listingSetting={listingSetting} product={product} {...inputs} />
  ) : (
    <ExpandableLine {...lineInputsOf(inputs)} cells={[]} />
  );
}

function LineWithSummary({
  listingSetting,
  product,
  optionsPort,
  ...inputs
}: PlatformSettingsLineInputs & {
  readonly listingSetting: ListingSetting;
  readonly product: PricedProduct;
}) {
  const { platformCode } = listingSetting;
  const categoryAnswer = useListingFieldOptionsAnswer(
    platformCode,
    async (code) => optionsPort?.readCategoryOptions(code) ?? NOT_REACHED,
  );
  const shippingMethodAnswer = useListingFieldOptionsAnswer(
    platformCode,
    async (code) => optionsPort?.readShippingMethodOptions(code) ?? NOT_REACHED,
  );
  const summary = platformSettingsSummaryOf(listingSetting, product, {
    categories: optionsOf(categoryAnswer),
    shippingMethods: optionsOf(shippingMethodAnswer),
  });
  const { categoryText, shippingMethodText, shippingNote, priceText, priceNote } = summary;
  const price = priceNote === null ? priceText : `${priceText}（${priceNote}）`;
  return (
    <ExpandableLine
      {...lineInputsOf(inputs)}
      narrowSummary={[categoryText, shippingMethodText, price].join('・')}
      cells={[
        {
          cellId: 'category',
          columnName: 'カテゴリ',
          content: (
            <ValueText
              parts={summary.categoryParts}
              isBeingRead={isColumnNameBeingRead(
                optionsPort !== undefined && categoryAnswer === null,
                categoryText,
              )}
              // A path tells most at its end.
              keepsTextEnd
            />
          ),
        },
        {
          cellId: 'shipping-method',
          columnName: '配送方法',
          content: (
            <>
              <ValueText
                parts={summary.shippingMethodParts}
                isBeingRead={isColumnNameBeingRead(
                  optionsPort !== undefined && shippingMethodAnswer === null,
                  shippingMethodText,
                )}
              />
              {shippingNote !== null && <Note text={shippingNote} />}
            </>
          ),
        },
        {
          cellId: 'price',
          columnName: '価格',
          isAlignedEnd: true,
          content: (
            <>
              <span className="text-sm">{priceText}</span>
              {priceNote !== null && <Note text={priceNote} />}
            </>
          ),
        },
      ]}
    />
  );
}

const NOT_REACHED = { kind: ServerAnswerKind.NOT_REACHED } as const;

function lineInputsOf({
  anchorId,
  displayName,
  platformMark,
  lineNote,
  isOpen,
  onOpenChange,
  children,
}: Omit<PlatformSettingsLineInputs, 'listingSetting' | 'product' | 'optionsPort'>) {
  return {
    anchorId,
    title: displayName,
    leading: platformMark,
    note: lineNote,
    isOpen,
    onOpenChange,
    children,
  };
}

function optionsOf<Option>(
  answer: ServerAnswer<readonly Option[]> | null,
): readonly Option[] | null {
  return answer?.kind === ServerAnswerKind.DONE ? answer.doneBody : null;
}

function ValueText({
  parts,
  isBeingRead,
  keepsTextEnd = false,
}: {
  readonly parts: readonly SettingValueTextPart[];
  readonly isBeingRead: boolean;
  readonly keepsTextEnd?: boolean;
}) {
  return isBeingRead ? (
    <Skeleton role="img" aria-label="読み込み中" className="h-4 w-20" />
  ) : (
    <span className="text-sm">
      <TruncatingSettingValueText parts={parts} keepsTextEnd={keepsTextEnd} />
    </span>
  );
}

function Note({ text }: { readonly text: string }) {
  return <span className="block truncate text-xs text-ink-faint">{text}</span>;
}
