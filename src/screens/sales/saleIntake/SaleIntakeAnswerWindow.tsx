import { useState } from 'react';
import type { SaleIntakeAwaitingAnswer } from '#screens/catalogue/sales/saleRecords.ts';
import { AnswerSheet, AnswerSheetDoneTexts } from '#screens/kit/answers/AnswerSheet.tsx';
import { AnswerSheetCloseActions } from '#screens/kit/answers/AnswerSheetActions.tsx';
import { OUTCOME_TEXTS_OF_TREATING_AS_SOLD, SaleIntakeChoice } from '../saleIntakeAnswers.ts';
import { describeSaleIntake } from '../saleIntakeDescription.ts';
import type { SalesScreenPorts } from '../salesScreenPorts.ts';
import { LinkAsBundleWindow } from './LinkAsBundleWindow.tsx';
import { LinkToProductWindow } from './LinkToProductWindow.tsx';
import { SaleIntakeAnswerSheet } from './SaleIntakeAnswerSheet.tsx';
import { SoldVariationWindow } from './SoldVariationWindow.tsx';
import { type SaleIntakesReading, useSaleIntakeAnswering } from './useSaleIntakeAnswering.ts';
import { useSoldListingReading } from './useSoldListingReading.ts';

/** Where the seller settles one sale that Selvio could not. Open while it is drawn. */
export function SaleIntakeAnswerWindow({
  ports: { serverPort, bundleListingReadingPort },
  saleIntake,
  intakesReading,
  now,
  onClose,
}: {
  readonly ports: Pick<SalesScreenPorts, 'serverPort' | 'bundleListingReadingPort'>;
  readonly saleIntake: SaleIntakeAwaitingAnswer;
  readonly intakesReading: SaleIntakesReading;
  readonly now: Date;
  /** Also once the sale is settled. */
  readonly onClose: () => void;
}) {
  const answering = useSaleIntakeAnswering({
    serverPort,
    saleIntake,
    intakesReading,
    onSettled: onClose,
  });
  const [linking, setLinking] = useState<SaleIntakeChoice | null>(null);
  const listingReading = useSoldListingReading(bundleListingReadingPort, saleIntake);
  const description = describeSaleIntake(saleIntake, now, listingReading?.record?.title);
  const { headline } = description;
  const linkingInputs = { answering, headline, onClose };

  if (answering.stateAfterSale) {
    return (
      <AnswerSheet isOpen onClose={onClose} title="「売れた」の結果" subject={{ name: headline }}>
        <AnswerSheetDoneTexts texts={OUTCOME_TEXTS_OF_TREATING_AS_SOLD[answering.stateAfterSale]} />
        <AnswerSheetCloseActions onClose={onClose} />
      </AnswerSheet>
    );
  }
  if (answering.isVariationAsked && saleIntake.product) {
    return (
      <SoldVariationWindow
        {...linkingInputs}
        serverPort={serverPort}
        soldProduct={saleIntake.product}
      />
    );
  }
  if (linking === SaleIntakeChoice.LINK_TO_PRODUCT) {
    return <LinkToProductWindow {...linkingInputs} serverPort={serverPort} />;
  }
  if (linking === SaleIntakeChoice.LINK_AS_BUNDLE && listingReading) {
    return (
      <LinkAsBundleWindow
        {...linkingInputs}
        serverPort={serverPort}
        listingReading={listingReading}
        saleIntake={saleIntake}
      />
    );
  }
  return (
    <SaleIntakeAnswerSheet
      saleIntake={saleIntake}
      description={description}
      listingReading={listingReading}
      answering={answering}
      onLink={setLinking}
      onClose={onClose}
    />
  );
}
