import { useId, useState } from 'react';
import { ImportStartForm, type ImportStarting } from '#screens/listingLinks/ImportStartForm.tsx';
import { ChoiceRadio } from '#screens/listingLinks/RestockQuestion.tsx';
import { singleImportItemOf } from '#screens/server/imports/importItems.ts';
import { previouslyLinkedQuestionOf } from '#screens/server/imports/zeroStockQuestions.ts';
import { similarCandidatesQuestionOf } from '../similarCandidates/similarCandidatesQuestion.ts';
import { type ImportStartOrder, ImportStartOrderKind } from '../starting/importStartOrder.ts';

type ImportOrder = Extract<ImportStartOrder, { kind: ImportStartOrderKind.IMPORT }>;

type Choice = {
  readonly choiceId: string;
  readonly label: string;
  readonly order: ImportStartOrder;
};

/** Makes a new product of a listing, unless the seller knows it as something that Selvio has. */
export function ImportOrderBody({
  order: { listing, shownSnapshots },
  starting,
  onOrderChange,
}: {
  readonly order: ImportOrder;
  readonly starting: ImportStarting;
  readonly onOrderChange: (order: ImportStartOrder) => void;
}) {
  const groupName = useId();
  const [isNewProductChosen, setIsNewProductChosen] = useState(false);
  const question = questionOf(listing, shownSnapshots);
  const item =
    question && !isNewProductChosen ? null : singleImportItemOf(listing, isNewProductChosen);
  return (
    <ImportStartForm starting={starting} result={{ item, notice: null }} confirmLabel="取り込む">
      {question ? (
        <fieldset className="flex min-w-0 flex-col gap-1 wrap-anywhere">
          <legend className="mb-3 text-sm leading-6">{question.text}</legend>
          {question.otherChoices.map(({ choiceId, label, order }) => (
            <ChoiceRadio
              key={choiceId}
              // A choice leads on at once: in one group, arrow keys would choose it in passing.
              groupName={`${groupName} ${choiceId}`}
              label={label}
              isChecked={false}
              onChoose={() => onOrderChange(order)}
            />
          ))}
          <ChoiceRadio
            groupName={groupName}
            label={question.newProductChoiceLabel}
            isChecked={isNewProductChosen}
            onChoose={() => setIsNewProductChosen(true)}
          />
        </fieldset>
      ) : (
        <p className="text-sm leading-6 wrap-anywhere">
          「{listing.title}」から新しい商品を作ります。
        </p>
      )}
    </ImportStartForm>
  );
}

/** Null when nothing speaks against a new product. */
function questionOf(
  listing: ImportOrder['listing'],
  shownSnapshots: ImportOrder['shownSnapshots'],
): {
  readonly text: string;
  readonly otherChoices: readonly Choice[];
  readonly newProductChoiceLabel: string;
} | null {
  const linkTo = (label: string, productId: number): Choice => ({
    choiceId: `product ${productId}`,
    label,
    order: { kind: ImportStartOrderKind.LINK, listing, productId },
  });
  const previous = previouslyLinkedQuestionOf(listing);
  if (previous) {
    const { linkChoiceLabel, productId } = previous;
    return { ...previous, otherChoices: [linkTo(linkChoiceLabel, productId)] };
  }
  const similar = similarCandidatesQuestionOf(listing, shownSnapshots);
  if (!similar) return null;
  const { bundleChoiceLabel, bundlePartners, linkChoiceLabel, similarProducts } = similar;
  const links = similarProducts.map(({ differenceText, name, productId }) => {
    const difference = differenceText === null ? '' : `（${differenceText}）`;
    return linkTo(`${linkChoiceLabel}: ${name}${difference}`, productId);
  });
  const listings = [listing, ...bundlePartners];
  const bundle = {
    choiceId: 'bundle',
    label: bundleChoiceLabel,
    order: { kind: ImportStartOrderKind.BUNDLE, listings } as const,
  };
  return { ...similar, otherChoices: bundlePartners.length > 0 ? [...links, bundle] : links };
}
