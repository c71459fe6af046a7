import { useState } from 'react';
import { ChoiceLineForm, type ChoiceOffer } from '#screens/catalogue/choices/choiceLinePolicy.ts';
import type { ProductDetail } from '#screens/catalogue/product/productDetail.ts';
import {
  type CancellationQuestion,
  componentReturnQuestionTextOf,
  isDeletedVariationQuestion,
  returnDestinationChoiceNameOf,
  returnDestinationChoiceOffersOf,
  returnDestinationVariationIdOf,
  STOCK_RETURN_CHOICE_GROUP_LABEL,
  STOCK_RETURN_LISTING_GROUP_LABEL,
  STOCK_RETURN_SEND_LABEL,
  STOCK_RETURN_SENDING_LABEL,
  StockReturnChoice,
  stockReturnChoiceLineOffersOf,
} from '#screens/catalogue/product/stockReturnQuestion.ts';
import type { CustomerNotice } from '#screens/catalogue/serverAnswers/failureNotice.ts';
import { ServerAnswerKind } from '#screens/catalogue/serverAnswers/serverAnswer.ts';
import {
  ANSWER_SHEET_LEAD_CLASS,
  ANSWER_SHEET_SMALL_LEAD_CLASS,
  AnswerSheetCallout,
  AnswerSheetPlatformTile,
  AnswerSheetSection,
} from '#screens/kit/answers/AnswerSheet.tsx';
import { AnswerSheetActions } from '#screens/kit/answers/AnswerSheetActions.tsx';
import { cn } from '#screens/kit/basics/cn.ts';
import { ChoiceLineList } from '#screens/kit/choiceLists/ChoiceLineList.tsx';
import { ReadingFailure } from '#screens/kit/notices/ReadingFailure.tsx';
import {
  PlatformChoiceLine,
  PlatformChoiceLineList,
} from '#screens/kit/platforms/PlatformChoiceLine.tsx';
import { useScreenDeclaredPlatforms } from '#screens/navigation/declaredPlatformNames.tsx';
import { useProductListing } from '#screens/productFields/savingBeforeListing.ts';
import type { AttentionAnswerServerPort } from '#screens/server/attentions/attentionAnswerServer.ts';
import { answerOutcomeOf, stockReturnResultTextsOf } from './attentionAnswers.ts';
import type { AttentionQuestion } from './attentionQuestions.ts';
import {
  componentDestinationOf,
  EMPTY_STOCK_RETURN_INPUT,
  isAnswerableAsSeen,
  isListingChoiceOpen,
  type StockReturnInput,
  stockReturnAnswerOf,
  stockReturnInputAfterComponentChoice,
  stockReturnInputAfterListingChoice,
  stockReturnInputAfterStockChoice,
  stockReturnListingChoicesOf,
  stockReturnListingOffersOf,
  stockReturnListingStageOf,
  stockReturnSellingNoteOf,
  stockReturnUnsendableReasonOf,
} from './stockReturnAnswer.ts';
import { useBundledProducts } from './useBundledProducts.ts';
import type { ProductReadingPort } from './useProductReading.ts';
import type { TriedAnswer } from './useQuestionsInTurn.ts';

/** Reads the asking product again, and gives why nothing must be sent. */
export type ProductNoticeBeforeSending = (
  noticeOfChange: (product: Pick<ProductDetail, 'attentions'>) => CustomerNotice | null,
) => Promise<CustomerNotice | null>;

type AnsweringInputs = {
  readonly cancellationQuestion: CancellationQuestion;
  readonly input: StockReturnInput;
  readonly onInputChange: (input: StockReturnInput) => void;
};

/** After a cancelled sale: whether its stock comes back, where to, and what is listed again. */
export function StockReturnAnswerQuestion({
  question: { subjectId: saleCancellationId },
  cancellationQuestion,
  product,
  ports: { attentionAnswerServerPort: serverPort, productReadingPort },
  noticeBeforeSending,
  onSending,
  onSent,
}: {
  readonly question: Pick<AttentionQuestion, 'subjectId'>;
  readonly cancellationQuestion: CancellationQuestion;
  readonly product: Pick<
    ProductDetail,
    'basePrice' | 'bundlePage' | 'listingSettings' | 'productId' | 'variations'
  >;
  readonly ports: {
    readonly attentionAnswerServerPort: Pick<AttentionAnswerServerPort, 'answerStockReturn'>;
    readonly productReadingPort?: ProductReadingPort;
  };
  readonly noticeBeforeSending: ProductNoticeBeforeSending;
  readonly onSending?: () => void;
  readonly onSent: (answer: TriedAnswer) => void;
}) {
  const declaredPlatforms = useScreenDeclaredPlatforms();
  const listProduct = useProductListing();
  const [input, setInput] = useState(EMPTY_STOCK_RETURN_INPUT);
  const [isSending, setIsSending] = useState(false);
  const stockOffers = stockReturnChoiceLineOffersOf(cancellationQuestion);
  const answering = { cancellationQuestion, input, onInputChange: setInput };
  const { bundledProducts, readingNotice, reread } = useBundledProducts(
    product,
    productReadingPort,
  );
  const sellingNote = stockReturnSellingNoteOf(
    cancellationQuestion,
    input,
    [product, ...(bundledProducts ?? [])],
    declaredPlatforms,
  );

  const send = async () => {
    setIsSending(true);
    onSending?.();
    const sentAnswer = stockReturnAnswerOf(cancellationQuestion, input);
    const isListing = sentAnswer.listingSwitchIdsToList.length > 0;
    const end = await listProduct(isListing ? product.productId : null, async () => {
      // A piece that was put back by hand since would count twice.
      const notice = await noticeBeforeSending(({ attentions = [] }) => {
        const asked = attentions.find(
          (one) => one.cancellationQuestion && one.subjectId === saleCancellationId,
        );
        // When the question has gone, the server tells why.
        return !asked?.cancellationQuestion ||
          isAnswerableAsSeen(cancellationQuestion, asked.cancellationQuestion, input)
          ? null
          : { text: '在庫か出品先が変わりました。もう一度ご確認ください。', errorNumber: '' };
      });
      if (notice) {
        void reread();
        return notSentAnswerOf(notice);
      }
      const answer = await serverPort.answerStockReturn(saleCancellationId, sentAnswer);
      return {
        sentAnswer: JSON.stringify(sentAnswer),
        outcome: answerOutcomeOf(answer),
        resultTexts:
          answer.kind === ServerAnswerKind.DONE
            ? stockReturnResultTextsOf(
                sentAnswer,
                answer.doneBody,
                stockReturnListingOffersOf(cancellationQuestion, input, declaredPlatforms),
                product,
              )
            : [],
      };
    });
    setIsSending(false);
    onSent(end.isSent ? end.answer : notSentAnswerOf(end.notice));
  };

  return (
    <>
      {stockOffers.length > 0 && (
        <ChosenList
          groupLabel={STOCK_RETURN_CHOICE_GROUP_LABEL}
          offers={stockOffers}
          chosenChoiceName={input.stockReturnChoice}
          onChoose={(choiceName) =>
            setInput(
              stockReturnInputAfterStockChoice(input, choiceName as StockReturnChoice), // the offers are named so
            )
          }
        />
      )}
      {input.stockReturnChoice === StockReturnChoice.RETURN_STOCK && (
        <ReturnDestinations {...answering} />
      )}
      {sellingNote && <AnswerSheetCallout text={sellingNote} />}
      {!bundledProducts && readingNotice && (
        <ReadingFailure notice={readingNotice} onReread={reread} />
      )}
      <ListingPlatforms {...answering} />
      <AnswerSheetActions
        decidingOperation={{
          label: isSending ? STOCK_RETURN_SENDING_LABEL : STOCK_RETURN_SEND_LABEL,
          onPress: () => void send(),
          isSending,
          unavailableReason:
            stockReturnUnsendableReasonOf(cancellationQuestion, input) ??
            // Until the bundled products are read, nobody knows what the stock would put on sale.
            (bundledProducts ? '' : 'まとめ商品の中身を読んでいます…'),
        }}
      />
    </>
  );
}

function notSentAnswerOf(notice: CustomerNotice): TriedAnswer {
  const outcome = { isAnswered: false, shouldReread: false, notice };
  return { sentAnswer: '', outcome, resultTexts: [] };
}

function ReturnDestinations({ cancellationQuestion, input, onInputChange }: AnsweringInputs) {
  const { isBundleVariation, componentReturnQuestions, returnDestinations } = cancellationQuestion;
  if (isBundleVariation) {
    return componentReturnQuestions.map((componentQuestion) => {
      const componentVariationId = componentQuestion.componentVariation.variationId;
      return (
        <div key={componentVariationId} className="flex flex-col gap-3">
          <p className={ANSWER_SHEET_LEAD_CLASS}>
            {componentReturnQuestionTextOf(componentQuestion)}
          </p>
          {componentQuestion.returnDestinations.length > 0 && (
            <AnswerSheetSection heading="戻す先">
              <ChosenList
                groupLabel={componentReturnQuestionTextOf(componentQuestion)}
                offers={returnDestinationChoiceOffersOf(componentQuestion.returnDestinations, true)}
                chosenChoiceName={returnDestinationChoiceNameOf(
                  componentDestinationOf(input, componentVariationId),
                )}
                onChoose={(choiceName) =>
                  onInputChange(
                    stockReturnInputAfterComponentChoice(input, {
                      componentVariationId,
                      returnDestinationVariationId: returnDestinationVariationIdOf(choiceName),
                    }),
                  )
                }
              />
            </AnswerSheetSection>
          )}
        </div>
      );
    });
  }
  if (!isDeletedVariationQuestion(cancellationQuestion)) return null;
  return (
    <AnswerSheetSection heading="在庫を戻す種類">
      <ChosenList
        groupLabel="在庫を戻す種類"
        offers={returnDestinationChoiceOffersOf(returnDestinations, false)}
        chosenChoiceName={returnDestinationChoiceNameOf(
          input.returnDestinationVariationId ?? undefined,
        )}
        onChoose={(choiceName) =>
          onInputChange({
            ...input,
            returnDestinationVariationId: returnDestinationVariationIdOf(choiceName),
          })
        }
      />
    </AnswerSheetSection>
  );
}

function ListingPlatforms({ cancellationQuestion, input, onInputChange }: AnsweringInputs) {
  const declaredPlatforms = useScreenDeclaredPlatforms();
  const isOpen = isListingChoiceOpen(cancellationQuestion, input);
  // Before the seller returns the stock, the choices show what that would open.
  const shownInput = isOpen
    ? input
    : stockReturnInputAfterStockChoice(input, StockReturnChoice.RETURN_STOCK);
  const choices = stockReturnListingChoicesOf(cancellationQuestion, shownInput, declaredPlatforms);
  if (choices.length === 0) return null;
  const { isWaitingForStockReturn, noteText } = stockReturnListingStageOf(
    isOpen,
    input.stockReturnChoice,
    choices
      .filter(({ platformChoice }) => platformChoice.isChosen)
      .map(({ platformChoice }) => platformChoice.platform.platformName),
  );
  return (
    <AnswerSheetSection heading={STOCK_RETURN_LISTING_GROUP_LABEL}>
      <div inert={isWaitingForStockReturn} className={cn(isWaitingForStockReturn && 'opacity-50')}>
        <PlatformChoiceLineList groupLabel={STOCK_RETURN_LISTING_GROUP_LABEL}>
          {choices.map(({ listingSwitchId, platformChoice }) => (
            <PlatformChoiceLine
              key={listingSwitchId}
              choice={platformChoice}
              platformMark={<AnswerSheetPlatformTile platform={platformChoice.platform} />}
              onChosenChange={(isChosen) =>
                onInputChange(stockReturnInputAfterListingChoice(input, listingSwitchId, isChosen))
              }
            />
          ))}
        </PlatformChoiceLineList>
      </div>
      <p className={ANSWER_SHEET_SMALL_LEAD_CLASS}>{noteText}</p>
    </AnswerSheetSection>
  );
}

function ChosenList({
  groupLabel,
  offers,
  chosenChoiceName,
  onChoose,
}: {
  readonly groupLabel: string;
  readonly offers: readonly ChoiceOffer[];
  readonly chosenChoiceName: string | null;
  readonly onChoose: (choiceName: string) => void;
}) {
  return (
    <ChoiceLineList
      groupLabel={groupLabel}
      offers={offers}
      choosing={{
        form: ChoiceLineForm.CHOSEN_BEFORE_DECIDING,
        chosenChoiceName,
        onChosenChange: onChoose,
      }}
    />
  );
}
