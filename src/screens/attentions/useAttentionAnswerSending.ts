import { useState } from 'react';
import { attentionAnswerScreenOperationOf } from '#screens/catalogue/operations/productScreenOperations.ts';
import {
  AttentionQuestionKind,
  UncertainListingResolutionChoice,
  WarningAnswerChoice,
} from '#screens/catalogue/product/productAnswerEnums.ts';
import type { ProductDetail } from '#screens/catalogue/product/productDetail.ts';
import { useProductListing } from '#screens/productFields/savingBeforeListing.ts';
import type { AttentionAnswerServerPort } from '#screens/server/attentions/attentionAnswerServer.ts';
import type { LinkCandidatesServerPort } from '#screens/server/imports/importScreenServer.ts';
import type { ListingUrlIdReadingPort } from '#screens/session/executorRequests/executorListingUrlIdReadingPort.ts';
import { linkTargetUrlIdDecisionOf } from '#screens/session/executorRequests/linkTargetUrlId.ts';
import type { SnapshotRefreshPort } from '#screens/session/executorRequests/useSnapshotRefresh.ts';
import {
  type AnswerOutcome,
  answerOutcomeOf,
  type LinkTarget,
  listingTaskWarningAnswerOf,
  pageContentWarningAnswerOf,
  uncertainListingResolutionOf,
  uncertainListingSwitchIdOf,
} from './attentionAnswers.ts';
import type { AttentionQuestion } from './attentionQuestions.ts';
import type { ProductReadingPort } from './useProductReading.ts';
import type { TriedAnswer } from './useQuestionsInTurn.ts';

export type AttentionAnswerPorts = {
  readonly attentionAnswerServerPort: AttentionAnswerServerPort;
  readonly productReadingPort?: ProductReadingPort;
  readonly importScreenPorts?: {
    readonly serverPort: LinkCandidatesServerPort;
    /** Null where the screen can't ask the executor. */
    readonly snapshotRefreshPort: SnapshotRefreshPort | null;
  };
  /** Missing where the screen can't ask the executor. */
  readonly listingUrlIdReadingPort?: ListingUrlIdReadingPort;
};

export type AnsweredProduct = Pick<
  ProductDetail,
  'productId' | 'name' | 'basePrice' | 'images' | 'variations' | 'listingSettings' | 'bundlePage'
>;

export type AttentionAnswering = {
  readonly question: AttentionQuestion;
  readonly product: AnsweredProduct;
  readonly platformName: string;
  readonly ports: AttentionAnswerPorts;
  /** The seller's answer is on its way. */
  readonly onSending: () => void;
  readonly onTried: (answer: TriedAnswer) => void;
};

/** Sends the seller's choice about a warning or an uncertain listing. */
export function useAttentionAnswerSending(answering: AttentionAnswering) {
  const { question, product, platformName, ports, onSending, onTried } = answering;
  const { attentionAnswerServerPort: serverPort } = ports;
  const { questionKind, subjectId } = question;
  const listProduct = useProductListing();
  const [isSending, setIsSending] = useState(false);
  const [isReadingUrlId, setIsReadingUrlId] = useState(false);
  const [linkedItemId, setLinkedItemId] = useState<string | null>(null);

  const resolveUncertainListing = async (
    choice: UncertainListingResolutionChoice,
    isConfirmed: boolean,
  ): Promise<AnswerOutcome> => {
    let linkTarget: LinkTarget | null = null;
    const listingSwitchId = uncertainListingSwitchIdOf(product, subjectId);
    if (
      choice === UncertainListingResolutionChoice.LINK_LISTING &&
      linkedItemId !== null &&
      listingSwitchId !== null
    ) {
      setIsReadingUrlId(true);
      const reading = await urlIdReadingOf(answering, linkedItemId);
      setIsReadingUrlId(false);
      const decision = linkTargetUrlIdDecisionOf(reading, platformName);
      if (!decision.canSend) {
        return { isAnswered: false, shouldReread: false, notice: decision.notice };
      }
      linkTarget = { externalItemId: linkedItemId, urlId: decision.urlId, listingSwitchId };
    }
    return answerOutcomeOf(
      await serverPort.resolveUncertainListing(
        subjectId,
        uncertainListingResolutionOf(choice, linkTarget, isConfirmed),
        attentionAnswerScreenOperationOf(
          AttentionQuestionKind.UNCERTAIN_LISTING,
          choice,
          platformName,
        ),
      ),
    );
  };

  const answerWarning = async (choice: WarningAnswerChoice): Promise<AnswerOutcome> =>
    answerOutcomeOf(
      questionKind === AttentionQuestionKind.LISTING_TASK_WARNING
        ? await serverPort.answerListingTaskWarning(
            subjectId,
            listingTaskWarningAnswerOf(question, choice),
            attentionAnswerScreenOperationOf(questionKind, choice, platformName),
          )
        : await serverPort.answerPageContentWarning(
            subjectId,
            pageContentWarningAnswerOf(question, choice),
            attentionAnswerScreenOperationOf(
              AttentionQuestionKind.PAGE_CONTENT_WARNING,
              choice,
              platformName,
            ),
          ),
    );

  const sendAnswer = async (choiceName: string, isConfirmed: boolean): Promise<AnswerOutcome> => {
    const isListing = LISTING_CHOICE_BY_QUESTION[questionKind] === choiceName;
    const end = await listProduct(
      isListing ? product.productId : null,
      () =>
        questionKind === AttentionQuestionKind.UNCERTAIN_LISTING
          ? resolveUncertainListing(
              choiceName as UncertainListingResolutionChoice, // all that an uncertain listing offers
              isConfirmed,
            )
          : answerWarning(choiceName as WarningAnswerChoice), // all that a warning offers
    );
    return end.isSent ? end.answer : { isAnswered: false, shouldReread: false, notice: end.notice };
  };

  const sendChoice = async (choiceName: string, isConfirmed: boolean) => {
    setIsSending(true);
    onSending();
    const outcome = await sendAnswer(choiceName, isConfirmed);
    setIsSending(false);
    onTried({ sentAnswer: `${choiceName} ${linkedItemId}`, outcome, resultTexts: [] });
  };

  return {
    isSending,
    isReadingUrlId,
    linkedItemId,
    chooseLinkTarget: (externalItemId: string) => {
      if (!isSending) setLinkedItemId(externalItemId);
    },
    sendChoice,
  };
}

const LISTING_CHOICE_BY_QUESTION: Partial<Record<AttentionQuestionKind, string>> = {
  [AttentionQuestionKind.LISTING_TASK_WARNING]: WarningAnswerChoice.SEND_AS_IS,
  [AttentionQuestionKind.UNCERTAIN_LISTING]: UncertainListingResolutionChoice.RELIST,
};

/** Null where nothing can be read. */
async function urlIdReadingOf(
  { question, product, ports }: AttentionAnswering,
  externalItemId: string,
) {
  const { subjectId: listingTaskId, platformAccountId } = question;
  const listingSetting = product.listingSettings.find(
    (one) => one.platformAccountId === platformAccountId,
  );
  if (!ports.listingUrlIdReadingPort || platformAccountId === null || !listingSetting) return null;
  const { platformCode } = listingSetting;
  return await ports.listingUrlIdReadingPort.readListingUrlId({
    listingTaskId,
    platformAccountId,
    platformCode,
    externalItemId,
  });
}
