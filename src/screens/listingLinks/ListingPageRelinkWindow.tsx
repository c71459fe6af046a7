import { type ReactNode, useId, useState } from 'react';
import { SelectField } from '#screens/kit/fields/SelectField.tsx';
import { ListingPhoto } from '#screens/kit/photos/ListingPhoto.tsx';
import { NoticeInView } from '#screens/kit/windows/NoticeInView.tsx';
import { OperationWindow, OperationWindowForm } from '#screens/kit/windows/OperationWindow.tsx';
import { ShownInView } from '#screens/kit/windows/ShownInView.tsx';
import type { LinkTargetProduct } from '#screens/server/imports/linkVariationPlan.ts';
import {
  EMPTY_RESTOCK_INPUT,
  type RestockInput,
} from '#screens/server/imports/zeroStockQuestions.ts';
import type { ListingPageRelinkingServerPort } from '#screens/server/listingPages/listingPageRelinkingServer.ts';
import { LinkTargetSearch } from './LinkTargetSearch.tsx';
import { RELINK_TEXTS, SPLIT_CONFIRMATION_TEXTS } from './linkedListingTexts.ts';
import {
  initialRelinkChoicesOf,
  isSourceListingQuestionAsked,
  listedVariationLabelOf,
  type RelinkChoices,
  type RelinkEnd,
  type RelinkedListing,
  RelinkingAnswerOutcomeKind,
  relinkChoiceNoticeOf,
  relinkDescriptionOf,
  relinkingAnswerOutcomeOf,
  relinkTargetsOf,
  SOURCE_LISTING_CHOICE_LABELS,
  SourceListingChoice,
  sourceListingQuestionTextOf,
  sourceStockOf,
  zeroStockChoicesOf,
} from './listingPageRelinking.ts';
import { ChoiceRadio, RestockQuestion } from './RestockQuestion.tsx';
import { useListingMoveSending } from './useListingMoveSending.ts';

type RelinkWindowInputs = {
  readonly port: ListingPageRelinkingServerPort;
  readonly deviceId: string | null;
  readonly relinkedListing: RelinkedListing;
  readonly title: string;
  /** Null when the seller looks for it in the window. */
  readonly fixedTargetProduct: LinkTargetProduct | null;
  readonly onClose: () => void;
  readonly onEnded: (relinkEnd: RelinkEnd) => void;
};

/** Links a listing, as it stands on its marketplace, to another product. Open while it is drawn. */
export function ListingPageRelinkWindow({
  port,
  deviceId,
  relinkedListing,
  title,
  fixedTargetProduct,
  onClose,
  onEnded,
}: RelinkWindowInputs) {
  const { listingPageId, platformName, linkedProductId, linkedProductName, listedVariations } =
    relinkedListing;
  const [targetProduct, setTargetProduct] = useState(fixedTargetProduct);
  const [choices, setChoices] = useState<RelinkChoices>(() =>
    initialRelinkChoicesOf(listedVariations, fixedTargetProduct?.variations ?? []),
  );
  const [sourceListingChoice, setSourceListingChoice] = useState(SourceListingChoice.NOT_LIST);
  const [zeroStockVariationIds, setZeroStockVariationIds] = useState<readonly number[]>([]);
  const [restockInputs, setRestockInputs] = useState<ReadonlyMap<number, RestockInput>>(new Map());
  const { isSending, notice, setNotice, sendMove } = useListingMoveSending();

  const isSourceListingAsked = isSourceListingQuestionAsked(listedVariations);

  const chooseTarget = (product: LinkTargetProduct | null) => {
    setTargetProduct(product);
    setChoices(initialRelinkChoicesOf(listedVariations, product?.variations ?? []));
    setZeroStockVariationIds([]);
    setNotice(null);
  };

  const relink = async () => {
    if (!targetProduct) return;
    const zeroStock = zeroStockChoicesOf(zeroStockVariationIds, restockInputs);
    const choiceNotice = relinkChoiceNoticeOf(listedVariations, choices);
    if (choiceNotice || !zeroStock.isSettled) {
      setNotice(choiceNotice ?? (zeroStock.isSettled ? null : zeroStock.notice));
      return;
    }
    const linkTargets = relinkTargetsOf(listedVariations, choices);
    const isListedAnew =
      isSourceListingAsked && sourceListingChoice === SourceListingChoice.LIST_ANEW;
    const answer = await sendMove({
      movedListingPageId: listingPageId,
      relistedProductId: isListedAnew ? linkedProductId : null,
      send: (isPageEndingConfirmed) =>
        port.relinkListingPage(listingPageId, {
          linkTargetProductId: targetProduct.productId,
          linkTargets,
          zeroStockChoices: zeroStock.zeroStockChoices,
          isPageEndingConfirmed,
          shouldTurnOffSourceListingSwitches: isSourceListingAsked && !isListedAnew,
          shouldTrashEmptiedSourceProduct: true,
          deviceId,
        }),
    });
    if (!answer) return;
    const outcome = relinkingAnswerOutcomeOf(answer, linkTargets);
    switch (outcome.kind) {
      case RelinkingAnswerOutcomeKind.DONE:
        onEnded({
          isRelinked: true,
          isSourceProductTrashed: outcome.isSourceProductTrashed,
          linkTargetProduct: targetProduct,
        });
        return;
      case RelinkingAnswerOutcomeKind.LINK_TARGETS_CHANGED:
        onEnded({ isRelinked: false, notice: outcome.notice });
        return;
      case RelinkingAnswerOutcomeKind.ZERO_STOCK_CHOICES_NEEDED:
        setZeroStockVariationIds(outcome.zeroStockVariationIds);
        return;
      case RelinkingAnswerOutcomeKind.FAILED:
        setNotice(outcome.notice);
    }
  };

  return (
    <OperationWindow
      isOpen
      onClose={onClose}
      title={title}
      {...(targetProduct && {
        description: relinkDescriptionOf(platformName, linkedProductName, targetProduct.name),
      })}
    >
      <OperationWindowForm
        onConfirm={relink}
        confirmLabel={isSending ? '送信中…' : RELINK_TEXTS.confirmLabel}
        isConfirmable={targetProduct !== null}
        isSending={isSending}
        onCancel={onClose}
      >
        <fieldset disabled={isSending} className="flex min-w-0 flex-col gap-5">
          <p className="text-sm leading-6 text-ink-soft">
            {RELINK_TEXTS.emptiedSourceTrashedOf(linkedProductName)}
          </p>
          {!fixedTargetProduct && (
            <LinkTargetSearch
              port={port}
              excludedProductId={linkedProductId}
              onChoose={chooseTarget}
            />
          )}
          {targetProduct && (
            <VariationTargets
              listedVariations={listedVariations}
              targetVariations={targetProduct.variations}
              choices={choices}
              onChange={(changed) => {
                setChoices(changed);
                setZeroStockVariationIds([]);
              }}
            />
          )}
          {isSourceListingAsked && (
            <SourceListingQuestion
              relinkedListing={relinkedListing}
              choice={sourceListingChoice}
              onChoose={setSourceListingChoice}
            />
          )}
          {targetProduct && zeroStockVariationIds.length > 0 && (
            <ShownInView>
              <div className="flex flex-col gap-3">
                <p className="text-sm leading-6">{RELINK_TEXTS.zeroStockQuestion}</p>
                {zeroStockVariationIds.map((variationId) => (
                  <RestockQuestion
                    key={variationId}
                    questionText={`「${variationNameOf(targetProduct, variationId)}」`}
                    input={restockInputs.get(variationId) ?? EMPTY_RESTOCK_INPUT}
                    onChange={(input) =>
                      setRestockInputs((inputs) => new Map(inputs).set(variationId, input))
                    }
                  />
                ))}
              </div>
            </ShownInView>
          )}
          <NoticeInView notice={notice} />
        </fieldset>
      </OperationWindowForm>
    </OperationWindow>
  );
}

function VariationTargets({
  listedVariations,
  targetVariations,
  choices,
  onChange,
}: {
  readonly listedVariations: RelinkedListing['listedVariations'];
  readonly targetVariations: LinkTargetProduct['variations'];
  readonly choices: RelinkChoices;
  readonly onChange: (choices: RelinkChoices) => void;
}) {
  // A product without variations has one that nobody has named, and it is chosen already.
  const [onlyTarget, ...others] = targetVariations;
  if (listedVariations.length === 1 && others.length === 0 && onlyTarget?.name === null) {
    return null;
  }
  const options = targetVariations.map(({ variationId, name }) => ({
    value: String(variationId),
    label: name ?? SPLIT_CONFIRMATION_TEXTS.unnamedVariation,
  }));
  return (
    <QuestionGroup legend={RELINK_TEXTS.variationTargetLegend}>
      {listedVariations.map((row) => {
        const label = listedVariationLabelOf(row);
        return (
          <SelectField
            key={row.listedVariationId}
            label={label}
            accessibleName={RELINK_TEXTS.variationTargetOf(label)}
            placeholder="選んでください"
            options={options}
            value={String(choices.get(row.listedVariationId) ?? '')}
            onChange={(value) =>
              onChange(new Map(choices).set(row.listedVariationId, value ? Number(value) : null))
            }
          />
        );
      })}
    </QuestionGroup>
  );
}

/** After a split both products have the same name: photo and stock tell which one is meant. */
function SourceListingQuestion({
  relinkedListing: {
    platformName,
    linkedProductName,
    linkedProductImageUrl: imageUrl,
    listedVariations,
  },
  choice: chosen,
  onChoose,
}: {
  readonly relinkedListing: RelinkedListing;
  readonly choice: SourceListingChoice;
  readonly onChoose: (choice: SourceListingChoice) => void;
}) {
  const groupName = useId();
  return (
    <QuestionGroup legend={sourceListingQuestionTextOf(linkedProductName, platformName)}>
      <p className="flex items-center gap-2 text-xs text-ink-soft">
        {imageUrl && <ListingPhoto imageUrl={imageUrl} sizeClass="size-10" />}
        元の商品・在庫 {sourceStockOf(listedVariations)}
      </p>
      {Object.values(SourceListingChoice).map((choice) => (
        <ChoiceRadio
          key={choice}
          groupName={groupName}
          label={SOURCE_LISTING_CHOICE_LABELS[choice]}
          isChecked={choice === chosen}
          onChoose={() => onChoose(choice)}
        />
      ))}
    </QuestionGroup>
  );
}

function QuestionGroup({
  legend,
  children,
}: {
  readonly legend: string;
  readonly children: ReactNode;
}) {
  return (
    <fieldset className="flex min-w-0 flex-col gap-2">
      <legend className="mb-2 text-sm font-medium">{legend}</legend>
      {children}
    </fieldset>
  );
}

function variationNameOf({ variations }: LinkTargetProduct, variationId: number): string {
  return (
    variations.find((variation) => variation.variationId === variationId)?.name ??
    SPLIT_CONFIRMATION_TEXTS.unnamedVariation
  );
}
