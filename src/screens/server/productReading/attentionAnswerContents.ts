import type { Attention } from '#screens/catalogue/product/productDetail.ts';
import {
  type CancellationQuestion,
  CancellationQuestionKind,
} from '#screens/catalogue/product/stockReturnQuestion.ts';
import {
  type BodyObject,
  type EveryFieldOf,
  objectsOf,
  type ServerBodyReading,
} from '#shared/serverClient/serverBodyReading.ts';
import type { BodyReader } from '../screenServerPort.ts';

type AnswerContents = Pick<
  Attention,
  'listingWarningContent' | 'contentIssueWarning' | 'cancellationQuestion'
>;

/** What the seller has to know to answer an attention. */
export const answerContentsOf: BodyReader<EveryFieldOf<AnswerContents>> = (attention, reading) => {
  const warning = reading.ifPresent(attention, 'listing_warning', reading.nullableObjectOf);
  const issue = reading.ifPresent(attention, 'content_issue_warning', reading.nullableObjectOf);
  const question = reading.ifPresent(attention, 'cancellation_question', reading.nullableObjectOf);
  return {
    listingWarningContent: warning && reading.objectOf(warning.content, 'content'),
    contentIssueWarning: issue && {
      errorNumber: reading.nullableTextOf(issue, 'error_number'),
      platformErrorCode: reading.nullableTextOf(issue, 'platform_error_code'),
      platformMessage: reading.nullableTextOf(issue, 'platform_message'),
    },
    cancellationQuestion: question && cancellationQuestionOf(question, reading),
  };
};

/** Null for a question that only the server knows yet, whatever else it holds. */
function cancellationQuestionOf(
  question: BodyObject,
  reading: ServerBodyReading,
): CancellationQuestion | null {
  const questionKind = reading.openChoiceOf(question, 'question', CancellationQuestionKind);
  if (questionKind === null) return null;
  const variationIn = (object: BodyObject, name: string) =>
    questionedVariationOf(reading.objectOf(object[name], name), reading);
  const variationsIn = (object: BodyObject, name: string) =>
    objectsOf(reading, object, name).map((one) => questionedVariationOf(one, reading));
  return {
    questionKind,
    cancelledQuantity: reading.integerOf(question, 'cancelled_quantity'),
    soldVariation: variationIn(question, 'sold_variation'),
    isSoldVariationDeleted: reading.booleanOf(question, 'is_sold_variation_deleted'),
    isBundleVariation: reading.booleanOf(question, 'is_bundle_variation'),
    returnDestinations: variationsIn(question, 'return_destinations'),
    componentReturnQuestions: objectsOf(reading, question, 'component_return_questions').map(
      (component) => ({
        componentVariation: variationIn(component, 'component_variation'),
        returnableQuantity: reading.integerOf(component, 'returnable_quantity'),
        returnDestinations: variationsIn(component, 'return_destinations'),
      }),
    ),
    listingSwitchChoices: objectsOf(reading, question, 'listing_switch_choices').map((choice) => ({
      listingSwitchId: reading.integerOf(choice, 'listing_switch_id'),
      variation: variationIn(choice, 'variation'),
      platformAccountId: reading.integerOf(choice, 'platform_account_id'),
      platformCode: reading.textOf(choice, 'platform_code'),
    })),
  };
}

const questionedVariationOf: BodyReader<CancellationQuestion['soldVariation']> = (
  variation,
  reading,
) => ({
  variationId: reading.integerOf(variation, 'variation_id'),
  productName: reading.textOf(variation, 'product_name'),
  variationName: reading.nullableTextOf(variation, 'variation_name'),
  stock: reading.integerOf(variation, 'stock'),
});
