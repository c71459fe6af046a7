import { useRef, useState } from 'react';
import type {
  SaleIntakeAwaitingAnswer,
  SaleIntakeStateAfterTreatingAsSold,
} from '#screens/catalogue/sales/saleRecords.ts';
import { LostAnswers, SettledBy } from '#screens/catalogue/serverAnswers/lostAnswers.ts';
import {
  type FailedServerAnswer,
  type ServerAnswer,
  ServerAnswerKind,
} from '#screens/catalogue/serverAnswers/serverAnswer.ts';
import {
  type ConfirmedSaleIntakeChoice,
  IGNORING_BY_CHOICE,
  SaleIntakeChoice,
  VARIATION_CHOICE_MISSING_REASON,
} from '../saleIntakeAnswers.ts';
import { EARLIER_ANSWER_TEXTS, noticeOfSaleAnswer, type SaleNotice } from '../saleNotices.ts';
import type { SalesReading } from '../salesReading.ts';
import type { SalesServerPort } from '../salesScreenPorts.ts';

export type SaleIntakesReading = SalesReading<readonly SaleIntakeAwaitingAnswer[]>;

export type SaleIntakeAnswering = ReturnType<typeof useSaleIntakeAnswering>;

/** Sends the seller's answer about one sale. Only one is on its way at a time. */
export function useSaleIntakeAnswering({
  serverPort,
  saleIntake: { saleIntakeId, state, product },
  intakesReading,
  onSettled,
}: {
  readonly serverPort: SalesServerPort;
  readonly saleIntake: SaleIntakeAwaitingAnswer;
  readonly intakesReading: SaleIntakesReading;
  readonly onSettled: () => void;
}) {
  const [isSending, setIsSending] = useState(false);
  const [notice, setNotice] = useState<SaleNotice | null>(null);
  const [isVariationAsked, setIsVariationAsked] = useState(false);
  const [stateAfterSale, setStateAfterSale] = useState<SaleIntakeStateAfterTreatingAsSold | null>(
    null,
  );
  const isUnderWay = useRef(false);
  const [lostAnswers] = useState(() => new LostAnswers());

  /** `request` tells one answer of the seller from another one: the sale takes only the first. */
  const send = async <DoneBody>(
    request: string,
    call: () => Promise<ServerAnswer<DoneBody>>,
    onDone: (doneBody: DoneBody) => void,
    linkedProductId?: number,
  ): Promise<void> => {
    if (isUnderWay.current) return;
    isUnderWay.current = true;
    setIsSending(true);
    setNotice(null);
    const answer = await call();
    const settledBy =
      answer.kind === ServerAnswerKind.DONE
        ? SettledBy.THIS_ANSWER
        : await lostAnswers.rereadAfter(
            request,
            answer,
            intakesReading,
            ({ content }) =>
              !content.some((one) => one.saleIntakeId === saleIntakeId && one.state === state),
          );
    isUnderWay.current = false;
    setIsSending(false);
    if (answer.kind === ServerAnswerKind.DONE) onDone(answer.doneBody);
    else if (settledBy === SettledBy.THIS_ANSWER) onSettled();
    else if (settledBy === SettledBy.EARLIER_ANSWER) {
      setNotice({ ...noticeOfSaleAnswer(answer), text: EARLIER_ANSWER_TEXTS[state] });
    } else if (product && !isVariationAsked && isVariationMissing(answer)) {
      setIsVariationAsked(true);
    } else setNotice(noticeOfSaleAnswer(answer, linkedProductId));
  };

  const treatAsSold = (variationId: number | null) =>
    send(
      `sold:${variationId}`,
      () => serverPort.treatSaleIntakeAsSold(saleIntakeId, variationId),
      ({ saleIntakeState }) => setStateAfterSale(saleIntakeState),
    );

  return {
    isSending,
    notice,
    clearNotice: () => setNotice(null),
    /** The server can't tell which variation was sold. */
    isVariationAsked,
    /** Null until the sale was treated as sold. */
    stateAfterSale,
    treatAsSold,
    confirmChoice: (choice: ConfirmedSaleIntakeChoice) => {
      if (choice === SaleIntakeChoice.TREAT_AS_SOLD) return treatAsSold(null);
      const { ignoreCause, screenOperation } = IGNORING_BY_CHOICE[choice];
      return send(
        choice,
        () => serverPort.ignoreSaleIntake(saleIntakeId, ignoreCause, screenOperation),
        onSettled,
      );
    },
    linkToProduct: (target: Parameters<SalesServerPort['linkSaleIntakeToProduct']>[1]) =>
      send(
        `product:${target.variationId}`,
        () => serverPort.linkSaleIntakeToProduct(saleIntakeId, target),
        onSettled,
        target.productId,
      ),
    linkAsBundle: (bundle: Parameters<SalesServerPort['linkSaleIntakeAsBundle']>[1]) =>
      send(
        `bundle:${bundle.componentVariationIds.toSorted().join()}`,
        () => serverPort.linkSaleIntakeAsBundle(saleIntakeId, bundle),
        onSettled,
      ),
  };
}

function isVariationMissing(answer: FailedServerAnswer): boolean {
  return (
    answer.kind === ServerAnswerKind.REFUSED &&
    answer.refusalReason === VARIATION_CHOICE_MISSING_REASON
  );
}
