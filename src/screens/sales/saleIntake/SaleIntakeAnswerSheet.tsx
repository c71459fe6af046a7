import { useState } from 'react';
import { ChoiceLineForm } from '#screens/catalogue/choices/choiceLinePolicy.ts';
import { AnswerSheetOperationTone } from '#screens/catalogue/confirmations/answerSheetPolicy.ts';
import type { SaleIntakeAwaitingAnswer } from '#screens/catalogue/sales/saleRecords.ts';
import {
  ANSWER_SHEET_LEAD_CLASS,
  AnswerSheet,
  AnswerSheetCallout,
} from '#screens/kit/answers/AnswerSheet.tsx';
import { AnswerSheetActions } from '#screens/kit/answers/AnswerSheetActions.tsx';
import { ChoiceLineList } from '#screens/kit/choiceLists/ChoiceLineList.tsx';
import { ScreenNoticeLine } from '#screens/kit/notices/ScreenNoticeLine.tsx';
import {
  CONFIRMATION_BY_CHOICE,
  type ConfirmedSaleIntakeChoice,
  SaleIntakeChoice,
  saleIntakeChoiceOffersOf,
} from '../saleIntakeAnswers.ts';
import type { SaleIntakeDescription } from '../saleIntakeDescription.ts';
import { SoldListing, type SoldListingReading } from './SoldListing.tsx';
import type { SaleIntakeAnswering } from './useSaleIntakeAnswering.ts';

/** What the seller can say about the sale; what can't be taken back is asked twice. */
export function SaleIntakeAnswerSheet({
  saleIntake,
  description: { headline, stateLabel, factTexts, elapsedText, stockNotice },
  listingReading,
  answering,
  onLink,
  onClose,
}: {
  readonly saleIntake: SaleIntakeAwaitingAnswer;
  readonly description: SaleIntakeDescription;
  /** Null where the screen can't ask the executor. */
  readonly listingReading: SoldListingReading | null;
  readonly answering: SaleIntakeAnswering;
  readonly onLink: (choice: SaleIntakeChoice) => void;
  readonly onClose: () => void;
}) {
  const [choiceToConfirm, setChoiceToConfirm] = useState<ConfirmedSaleIntakeChoice | null>(null);
  const offers = saleIntakeChoiceOffersOf(saleIntake, listingReading !== null);
  const decide = (choiceName: string) => {
    const choice = offers.find((offer) => offer.choiceName === choiceName)?.choiceName;
    switch (choice) {
      case SaleIntakeChoice.LINK_TO_PRODUCT:
      case SaleIntakeChoice.LINK_AS_BUNDLE:
        onLink(choice);
        return;
      default:
        setChoiceToConfirm(choice ?? null);
    }
  };
  return (
    <AnswerSheet
      isOpen
      onClose={onClose}
      title={stateLabel}
      subject={{
        name: headline,
        detail: [...factTexts, `${elapsedText}に見つけました`].join('・'),
      }}
      subjectPlatform={saleIntake}
    >
      {choiceToConfirm ? (
        <Confirmation
          choice={choiceToConfirm}
          answering={answering}
          onBack={() => {
            answering.clearNotice();
            setChoiceToConfirm(null);
          }}
        />
      ) : (
        <>
          {listingReading && <SoldListing saleIntake={saleIntake} reading={listingReading} />}
          {stockNotice && <AnswerSheetCallout text={stockNotice} />}
          <ChoiceLineList
            groupLabel={stateLabel}
            offers={offers}
            choosing={{ form: ChoiceLineForm.DECIDES_ON_PRESS, onDecide: decide }}
          />
        </>
      )}
    </AnswerSheet>
  );
}

function Confirmation({
  choice,
  answering: { confirmChoice, isSending, notice },
  onBack,
}: {
  readonly choice: ConfirmedSaleIntakeChoice;
  readonly answering: SaleIntakeAnswering;
  readonly onBack: () => void;
}) {
  const { title, description, confirmLabel } = CONFIRMATION_BY_CHOICE[choice];
  return (
    <>
      <h3 className="text-sm font-semibold">{title}</h3>
      <p className={ANSWER_SHEET_LEAD_CLASS}>{description}</p>
      {notice && <ScreenNoticeLine notice={notice} />}
      <AnswerSheetActions
        decidingOperation={{
          label: isSending ? '送っています…' : confirmLabel,
          onPress: () => void confirmChoice(choice),
          tone: AnswerSheetOperationTone.DANGER,
          isSending,
        }}
        onDismiss={onBack}
        dismissLabel="戻る"
      />
    </>
  );
}
