import type { PlatformChoice } from '#screens/catalogue/platforms/platformChoicePolicy.ts';
import { type NamedPlatform, platformNameOf } from '#screens/catalogue/platforms/platformNames.ts';
import { platformCodesSellingNewStockOf } from '#screens/catalogue/product/detailSectionValues.ts';
import type { ProductDetail } from '#screens/catalogue/product/productDetail.ts';
import {
  type CancellationQuestion,
  CancellationQuestionKind,
  isDeletedVariationQuestion,
  isRelistQuestion,
  questionedVariationLabelOf,
  StockReturnChoice,
} from '#screens/catalogue/product/stockReturnQuestion.ts';
import type { StockReturnAnswer } from '#screens/server/attentions/attentionAnswerServer.ts';

/** The answer while the seller makes it. */
export type StockReturnInput = StockReturnAnswer;

export type StockReturnListingOffer = {
  readonly listingSwitchId: number;
  readonly label: string;
};

export type StockReturnListingStage = {
  readonly isWaitingForStockReturn: boolean;
  readonly noteText: string;
};

type PlatformName = Pick<NamedPlatform, 'platformCode' | 'platformName'>;

export const EMPTY_STOCK_RETURN_INPUT: StockReturnInput = {
  stockReturnChoice: null,
  returnDestinationVariationId: null,
  componentReturnDestinations: [],
  listingSwitchIdsToList: [],
};

/** Where the product can be listed again after this answer. */
export function stockReturnListingOffersOf(
  question: CancellationQuestion,
  input: StockReturnInput,
  declaredPlatforms: readonly PlatformName[],
): readonly StockReturnListingOffer[] {
  return listableSwitchesOf(question, input).map(({ listingSwitchId, platformCode, variation }) => {
    const variationText = question.isBundleVariation
      ? questionedVariationLabelOf(variation)
      : variation.variationName;
    const platformName = platformNameOf(platformCode, declaredPlatforms);
    return {
      listingSwitchId,
      label: variationText ? `${platformName}（${variationText}）` : platformName,
    };
  });
}

export function isListingChoiceOpen(
  question: CancellationQuestion,
  input: StockReturnInput,
): boolean {
  return listableSwitchesOf(question, input).length > 0;
}

export function isStockReturnInputSendable(
  question: CancellationQuestion,
  input: StockReturnInput,
): boolean {
  if (isRelistQuestion(question)) return true;
  if (input.stockReturnChoice !== StockReturnChoice.RETURN_STOCK) {
    return input.stockReturnChoice !== null;
  }
  if (isDeletedVariationQuestion(question)) return input.returnDestinationVariationId !== null;
  return question.componentReturnQuestions.every(
    ({ componentVariation, returnDestinations }) =>
      returnDestinations.length === 0 ||
      componentDestinationOf(input, componentVariation.variationId) !== undefined,
  );
}

/** What the input no longer offers is left out. */
export function stockReturnAnswerOf(
  question: CancellationQuestion,
  input: StockReturnInput,
): StockReturnAnswer {
  const isReturned = input.stockReturnChoice === StockReturnChoice.RETURN_STOCK;
  const listableIds = listableSwitchesOf(question, input).map((one) => one.listingSwitchId);
  return {
    stockReturnChoice: isRelistQuestion(question) ? null : input.stockReturnChoice,
    returnDestinationVariationId:
      isReturned && isDeletedVariationQuestion(question)
        ? input.returnDestinationVariationId
        : null,
    componentReturnDestinations: isReturned ? componentDestinationsOf(question, input) : [],
    listingSwitchIdsToList: input.listingSwitchIdsToList.filter((id) => listableIds.includes(id)),
  };
}

/** Whether the answer meets what the seller saw. What happens to other variations doesn't matter to it. */
export function isAnswerableAsSeen(
  seen: CancellationQuestion,
  latest: CancellationQuestion,
  input: StockReturnInput,
): boolean {
  const [answered, asked] = [seen, latest].map((question) =>
    JSON.stringify({
      ...question,
      returnDestinations: variationsGettingStockOf(question, input),
      listingSwitchChoices: listableSwitchesOf(question, input),
    }),
  );
  return answered === asked;
}

export function stockReturnListingChoicesOf(
  question: CancellationQuestion,
  input: StockReturnInput,
  declaredPlatforms: readonly PlatformName[],
): readonly { readonly listingSwitchId: number; readonly platformChoice: PlatformChoice }[] {
  return stockReturnListingOffersOf(question, input, declaredPlatforms).map(
    ({ listingSwitchId, label }) => {
      const listingSwitch = question.listingSwitchChoices.find(
        (one) => one.listingSwitchId === listingSwitchId,
      );
      return {
        listingSwitchId,
        platformChoice: {
          platform: { platformCode: listingSwitch?.platformCode ?? '', platformName: label },
          isChosen: input.listingSwitchIdsToList.includes(listingSwitchId),
        },
      };
    },
  );
}

export function stockReturnInputAfterStockChoice(
  input: StockReturnInput,
  stockReturnChoice: StockReturnChoice,
): StockReturnInput {
  return { ...input, stockReturnChoice, listingSwitchIdsToList: [] };
}

export function stockReturnInputAfterComponentChoice(
  input: StockReturnInput,
  destination: StockReturnInput['componentReturnDestinations'][number],
): StockReturnInput {
  const others = input.componentReturnDestinations.filter(
    (one) => one.componentVariationId !== destination.componentVariationId,
  );
  return { ...input, componentReturnDestinations: [...others, destination] };
}

export function stockReturnInputAfterListingChoice(
  input: StockReturnInput,
  listingSwitchId: number,
  isChosen: boolean,
): StockReturnInput {
  const others = input.listingSwitchIdsToList.filter((id) => id !== listingSwitchId);
  return { ...input, listingSwitchIdsToList: isChosen ? [...others, listingSwitchId] : others };
}

/** Null when the answer can be sent. */
export function stockReturnUnsendableReasonOf(
  question: CancellationQuestion,
  input: StockReturnInput,
): string | null {
  if (isStockReturnInputSendable(question, input)) return null;
  return input.stockReturnChoice === null
    ? '在庫を戻すかを選んでください。'
    : '在庫を戻す先を選んでください。';
}

export function listingPlatformsSentenceOf(platformNames: readonly string[]): string | null {
  return platformNames.length === 0 ? null : `${platformNames.join('・')} に出品します。`;
}

/** Takes the marketplaces where the listing of a sold-out variation is still there. */
export function sellingAgainNoteOf(platformNames: readonly string[]): string | null {
  return platformNames.length === 0
    ? null
    : `${platformNames.join('・')}: 出品が残っているため、在庫を戻すと販売を再開します。売らないときは、先に取り下げてください。`;
}

/** Null when the answer puts nothing on sale that the seller hasn't chosen. */
export function stockReturnSellingNoteOf(
  question: CancellationQuestion,
  input: StockReturnInput,
  /** The sold product, and what it is made of. */
  products: readonly Pick<ProductDetail, 'listingSettings'>[],
  declaredPlatforms: readonly PlatformName[],
): string | null {
  if (input.stockReturnChoice !== StockReturnChoice.RETURN_STOCK) return null;
  const placeNames = variationsGettingStockOf(question, input)
    // A variation that has stock is on sale already.
    .filter(({ stock }) => stock === 0)
    .flatMap((variation) =>
      products.flatMap((product) =>
        platformCodesSellingNewStockOf(product, variation.variationId).map((platformCode) => {
          const platformName = platformNameOf(platformCode, declaredPlatforms);
          return question.isBundleVariation
            ? `${platformName}（${questionedVariationLabelOf(variation)}）`
            : platformName;
        }),
      ),
    );
  return sellingAgainNoteOf(placeNames);
}

export function stockReturnListingStageOf(
  isChoiceOpen: boolean,
  stockReturnChoice: StockReturnChoice | null,
  chosenNames: readonly string[],
): StockReturnListingStage {
  if (isChoiceOpen) {
    return {
      isWaitingForStockReturn: false,
      noteText: listingPlatformsSentenceOf(chosenNames) ?? '選択しない場合は出品されません。',
    };
  }
  return {
    isWaitingForStockReturn: true,
    noteText:
      stockReturnChoice === StockReturnChoice.KEEP_STOCK
        ? '在庫を戻さないので、出品しません。'
        : '在庫を戻すと選べます。選択しない場合は出品されません。',
  };
}

/** Undefined while nothing is chosen; null leaves the component's stock as it is. */
export function componentDestinationOf(
  { componentReturnDestinations }: StockReturnInput,
  componentVariationId: number,
): number | null | undefined {
  return componentReturnDestinations.find(
    (one) => one.componentVariationId === componentVariationId,
  )?.returnDestinationVariationId;
}

function variationsGettingStockOf(
  question: CancellationQuestion,
  input: StockReturnInput,
): CancellationQuestion['returnDestinations'] {
  const { componentReturnQuestions, isBundleVariation, returnDestinations, soldVariation } =
    question;
  if (isDeletedVariationQuestion(question)) {
    return returnDestinations.filter(
      ({ variationId }) => variationId === input.returnDestinationVariationId,
    );
  }
  if (!isBundleVariation) return [soldVariation];
  return [
    soldVariation,
    ...returnDestinations,
    ...componentReturnQuestions.flatMap((asked) =>
      asked.returnDestinations.filter(
        ({ variationId }) =>
          variationId === componentDestinationOf(input, asked.componentVariation.variationId),
      ),
    ),
  ];
}

function componentDestinationsOf(
  { isBundleVariation, componentReturnQuestions }: CancellationQuestion,
  input: StockReturnInput,
): StockReturnAnswer['componentReturnDestinations'] {
  if (!isBundleVariation) return [];
  return componentReturnQuestions.map(({ componentVariation: { variationId } }) => ({
    componentVariationId: variationId,
    returnDestinationVariationId: componentDestinationOf(input, variationId) ?? null,
  }));
}

function listableSwitchesOf(
  question: CancellationQuestion,
  input: StockReturnInput,
): CancellationQuestion['listingSwitchChoices'] {
  const listableIds = listableVariationIdsOf(question, input);
  return question.listingSwitchChoices.filter(({ variation }) =>
    listableIds.includes(variation.variationId),
  );
}

/** The variations that have stock after this answer. */
function listableVariationIdsOf(
  question: CancellationQuestion,
  input: StockReturnInput,
): readonly (number | null)[] {
  const { soldVariation, isSoldVariationDeleted, listingSwitchChoices } = question;
  const isReturned = input.stockReturnChoice === StockReturnChoice.RETURN_STOCK;
  if (isRelistQuestion(question)) return listingSwitchChoices.map(variationIdOf);
  if (input.stockReturnChoice === null) return [];
  if (question.isBundleVariation) {
    const isAskedWhere =
      question.questionKind === CancellationQuestionKind.ASK_WHERE_TO_RETURN_STOCK;
    const possibleDestinationIds = question.componentReturnQuestions.flatMap(
      ({ returnDestinations }) => returnDestinations.map(({ variationId }) => variationId),
    );
    return [
      ...(isReturned || isAskedWhere
        ? listingSwitchChoices
            .map(variationIdOf)
            .filter((variationId) => !possibleDestinationIds.includes(variationId))
        : []),
      ...(isReturned
        ? componentDestinationsOf(question, input).map((one) => one.returnDestinationVariationId)
        : []),
    ];
  }
  if (isReturned) {
    return [
      isDeletedVariationQuestion(question)
        ? input.returnDestinationVariationId
        : soldVariation.variationId,
    ];
  }
  return isSoldVariationDeleted || soldVariation.stock < 1 ? [] : [soldVariation.variationId];
}

function variationIdOf({
  variation,
}: CancellationQuestion['listingSwitchChoices'][number]): number {
  return variation.variationId;
}
