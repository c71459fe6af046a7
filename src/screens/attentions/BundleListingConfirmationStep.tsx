import { useId, useState } from 'react';
import type { BundleRequestQuestion } from '#screens/catalogue/attentions/bundleRequestQuestion.ts';
import { ChoiceLineForm } from '#screens/catalogue/choices/choiceLinePolicy.ts';
import { formatNumberJa } from '#screens/catalogue/fields/japaneseNumberTexts.ts';
import {
  ANSWER_SHEET_SMALL_LEAD_CLASS,
  AnswerSheetSection,
} from '#screens/kit/answers/AnswerSheet.tsx';
import { Checkbox } from '#screens/kit/basics/Checkbox.tsx';
import { ChoiceLineList } from '#screens/kit/choiceLists/ChoiceLineList.tsx';
import { ScreenNoticeLine } from '#screens/kit/notices/ScreenNoticeLine.tsx';
import type { BundleListingConfirmation } from '#screens/server/attentions/bundleRequestAnswerServer.ts';
import {
  BUNDLE_LISTING_READING_ABSENT,
  type BundleListingReading,
  bundleListingSummaryOf,
} from '#screens/session/executorRequests/bundleListingReading.ts';
import type { BundleListingReadingPort } from '#screens/session/executorRequests/executorBundleListingReadingPort.ts';
import { BundleStepActions } from './BundleStepActions.tsx';
import {
  type BundleComponentOffer,
  bundleComponentOffersOf,
  bundleListingConfirmationOf,
  isConfirmationSendable,
} from './bundleRequestQuestions.ts';

type ReadingPort = BundleListingReadingPort | undefined;

type ConfirmationStepInputs = {
  readonly question: BundleRequestQuestion;
  readonly readingPort: ReadingPort;
  readonly isSending: boolean;
  readonly onConfirm: (confirmation: BundleListingConfirmation) => void;
  readonly onBack: () => void;
};

/** Which listing a bundle is sold as, and what is in it. */
export function BundleListingConfirmationStep({
  question,
  readingPort,
  isSending,
  onConfirm,
  onBack,
}: ConfirmationStepInputs) {
  const componentOffers = bundleComponentOffersOf(question);
  const [chosenVariationIds, setChosenVariationIds] = useState<ReadonlySet<number>>(
    new Set(componentOffers.map(({ variationId }) => variationId)),
  );
  const { chosenItemId, chosenReading, chooseItem } = useCandidateReading(
    question.platformAccountId,
    readingPort,
  );
  const selection =
    chosenItemId !== null && chosenReading?.isRead
      ? { externalItemId: chosenItemId, bundleListing: chosenReading.bundleListing }
      : null;
  return (
    <>
      <AnswerSheetSection heading="まとめ商品の出品">
        <ChoiceLineList
          groupLabel="まとめ商品の出品"
          offers={question.candidateListings.map(({ externalItemId, price }) => ({
            choiceName: externalItemId,
            label: `${externalItemId}（${formatNumberJa(price)} 円）`,
          }))}
          choosing={{
            form: ChoiceLineForm.CHOSEN_BEFORE_DECIDING,
            chosenChoiceName: chosenItemId,
            onChosenChange: (externalItemId) => void chooseItem(externalItemId),
          }}
        />
        {chosenItemId !== null && <ReadingLine reading={chosenReading} />}
      </AnswerSheetSection>
      <AnswerSheetSection heading="まとめの中身の商品">
        {componentOffers.map((offer) => (
          <ComponentLine
            key={offer.variationId}
            offer={offer}
            isChosen={chosenVariationIds.has(offer.variationId)}
            onChosenChange={(isChosen) => {
              const others = [...chosenVariationIds].filter((id) => id !== offer.variationId);
              setChosenVariationIds(new Set(isChosen ? [...others, offer.variationId] : others));
            }}
          />
        ))}
      </AnswerSheetSection>
      <BundleStepActions
        confirmLabel="このまとめ商品で確定する"
        canConfirm={isConfirmationSendable(selection, chosenVariationIds)}
        isSending={isSending}
        onConfirm={() => {
          if (!selection) return;
          const { externalItemId, bundleListing } = selection;
          onConfirm(
            bundleListingConfirmationOf(
              externalItemId,
              bundleListing,
              componentOffers,
              chosenVariationIds,
            ),
          );
        }}
        onBack={onBack}
      />
    </>
  );
}

/** Reads each listing as the seller chooses it; several may be on their way. */
function useCandidateReading(platformAccountId: number, readingPort: ReadingPort) {
  const [chosenItemId, setChosenItemId] = useState<string | null>(null);
  const [readingByItemId, setReadingByItemId] = useState<
    ReadonlyMap<string, BundleListingReading | null>
  >(new Map());
  const keepReading = (externalItemId: string, reading: BundleListingReading | null) =>
    setReadingByItemId((others) => new Map(others).set(externalItemId, reading));

  const chooseItem = async (externalItemId: string) => {
    setChosenItemId(externalItemId);
    if (readingByItemId.get(externalItemId)?.isRead) return;
    keepReading(externalItemId, null);
    const reading = await (
      readingPort?.readBundleListing(platformAccountId, externalItemId) ?? Promise.reject()
    ).catch(() => BUNDLE_LISTING_READING_ABSENT);
    keepReading(externalItemId, reading);
  };

  const chosenReading = chosenItemId === null ? null : (readingByItemId.get(chosenItemId) ?? null);
  return { chosenItemId, chosenReading, chooseItem };
}

function ReadingLine({ reading }: { readonly reading: BundleListingReading | null }) {
  if (reading && !reading.isRead) return <ScreenNoticeLine notice={reading.failureNotice} />;
  return (
    <p role="status" className={ANSWER_SHEET_SMALL_LEAD_CLASS}>
      {reading ? bundleListingSummaryOf(reading.bundleListing) : '出品を読んでいます…'}
    </p>
  );
}

function ComponentLine({
  offer,
  isChosen,
  onChosenChange,
}: {
  readonly offer: BundleComponentOffer;
  readonly isChosen: boolean;
  readonly onChosenChange: (isChosen: boolean) => void;
}) {
  const id = useId();
  return (
    <label htmlFor={id} className="flex min-h-8 items-center gap-3 text-sm pointer-coarse:min-h-11">
      <Checkbox
        id={id}
        checked={isChosen}
        onCheckedChange={(isChecked) => onChosenChange(isChecked === true)}
      />
      <span className="min-w-0 wrap-anywhere">{offer.label}</span>
    </label>
  );
}
