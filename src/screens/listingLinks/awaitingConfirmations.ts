import { ImportScreenErrorNumber } from '#screens/catalogue/errors/importScreenErrorNumber.ts';
import { ScreenOperation } from '#screens/catalogue/operations/screenOperation.ts';
import { platformNameOf } from '#screens/catalogue/platforms/platformNames.ts';
import type { CustomerNotice } from '#screens/catalogue/serverAnswers/failureNotice.ts';
import {
  AwaitingConfirmationKind,
  type AwaitingImportConfirmation,
  type ImportConfirmationAnswer,
  LinkQuantityAnswer,
} from '#screens/server/imports/importRecords.ts';
import type { ImportScreenSetup } from '#screens/server/imports/listingSnapshots.ts';
import { type RestockInput, readRestockInput } from '#screens/server/imports/zeroStockQuestions.ts';
import { noticeOfError } from '#screens/session/executorRequests/executorRequestResult.ts';

export type ConfirmationInput = {
  readonly linkQuantityAnswer: LinkQuantityAnswer | null;
  /** By the marketplace's variation. */
  readonly restockInputs: ReadonlyMap<string, RestockInput>;
};

export const EMPTY_CONFIRMATION_INPUT: ConfirmationInput = {
  linkQuantityAnswer: null,
  restockInputs: new Map(),
};

export type AwaitingConfirmationView = {
  readonly title: string;
  readonly text: string;
  readonly linkQuantityChoices: readonly {
    readonly linkQuantityAnswer: LinkQuantityAnswer;
    readonly label: string;
  }[];
  readonly zeroQuantityQuestions: readonly {
    readonly externalVariationId: string;
    readonly label: string;
  }[];
};

export type LinkedVariations = readonly { readonly variationId: number }[];

export function confirmationsOfLinksTo(
  variations: LinkedVariations,
  confirmations: readonly AwaitingImportConfirmation[],
): readonly AwaitingImportConfirmation[] {
  const variationIds = new Set(variations.map(({ variationId }) => variationId));
  return confirmations.filter(
    (one) =>
      one.confirmationKind === AwaitingConfirmationKind.LINK_QUANTITY_MISMATCH &&
      one.linkQuantityMismatches.some(({ variationId }) => variationIds.has(variationId)),
  );
}

export function describeAwaitingConfirmation(
  confirmation: AwaitingImportConfirmation,
  platforms: ImportScreenSetup['platforms'],
): AwaitingConfirmationView {
  const platformName = platformNameOf(confirmation.platformCode, platforms);
  if (confirmation.confirmationKind === AwaitingConfirmationKind.ZERO_QUANTITY_VARIATIONS) {
    return {
      title: '数量 0 の種類があります',
      text: `「${confirmation.targetName}」の${platformName}の出品に、数量 0 の種類があります。種類ごとに選んでください。`,
      linkQuantityChoices: [],
      zeroQuantityQuestions: confirmation.zeroQuantityVariations.map(
        ({ externalVariationId, variationName }) => ({
          externalVariationId,
          label: variationName ?? NAMELESS_VARIATION,
        }),
      ),
    };
  }
  return {
    title: '在庫と数量が違います',
    text: quantityMismatchTextOf(confirmation, platformName),
    linkQuantityChoices: [
      {
        linkQuantityAnswer: LinkQuantityAnswer.KEEP_SELVIO_STOCK,
        label: 'Selvio の在庫に合わせる',
      },
      {
        linkQuantityAnswer: LinkQuantityAnswer.COPY_PLATFORM_QUANTITY,
        label: `${platformName}の数量を写す`,
      },
    ],
    zeroQuantityQuestions: [],
  };
}

export function settleConfirmationAnswer(
  confirmation: AwaitingImportConfirmation,
  { linkQuantityAnswer, restockInputs }: ConfirmationInput,
):
  | { readonly isSettled: true; readonly answer: ImportConfirmationAnswer }
  | { readonly isSettled: false; readonly notice: CustomerNotice } {
  if (confirmation.confirmationKind === AwaitingConfirmationKind.LINK_QUANTITY_MISMATCH) {
    return linkQuantityAnswer
      ? { isSettled: true, answer: { linkQuantityAnswer, zeroQuantityAnswers: [] } }
      : {
          isSettled: false,
          notice: noticeOfError(ImportScreenErrorNumber.CONFIRMATION_NOT_ANSWERED),
        };
  }
  const zeroQuantityAnswers: { externalVariationId: string; restockQuantity: number }[] = [];
  for (const { externalVariationId } of confirmation.zeroQuantityVariations) {
    const reading = readRestockInput(restockInputs.get(externalVariationId));
    if (!reading.isRead) return { isSettled: false, notice: reading.notice };
    zeroQuantityAnswers.push({
      externalVariationId,
      restockQuantity: reading.restockQuantity ?? 0,
    });
  }
  return { isSettled: true, answer: { linkQuantityAnswer: null, zeroQuantityAnswers } };
}

export function importConfirmationScreenOperationOf({
  linkQuantityAnswer,
  zeroQuantityAnswers,
}: ImportConfirmationAnswer): ScreenOperation {
  switch (linkQuantityAnswer) {
    case LinkQuantityAnswer.KEEP_SELVIO_STOCK:
      return ScreenOperation.IMPORT_WITH_SELVIO_STOCK;
    case LinkQuantityAnswer.COPY_PLATFORM_QUANTITY:
      return ScreenOperation.IMPORT_WITH_PLATFORM_QUANTITY;
    case null:
      return zeroQuantityAnswers.some(({ restockQuantity }) => restockQuantity > 0)
        ? ScreenOperation.IMPORT_WITH_ENTERED_STOCK
        : ScreenOperation.IMPORT_WITH_ZERO_STOCK;
  }
}

export const awaitingConfirmationsNotice = (count: number): string | null =>
  count === 0
    ? null
    : `確認を待っている取り込みが ${count} 件あります。答えるまで取り込みは待ったままです。`;

const NAMELESS_VARIATION = '名前の無い種類';

function quantityMismatchTextOf(
  {
    linkQuantityMismatches: mismatches,
    targetName,
  }: Extract<
    AwaitingImportConfirmation,
    { confirmationKind: AwaitingConfirmationKind.LINK_QUANTITY_MISMATCH }
  >,
  platformName: string,
): string {
  const lead = `「${targetName}」を紐付ける商品の在庫`;
  const [first, ...others] = mismatches;
  if (!first) return `${lead}と${platformName}の数量が違います。どちらにしますか。`;
  if (others.length === 0 && first.variationName === null) {
    return `${lead}は ${first.selvioStock}、${platformName}の数量は ${first.platformQuantity} です。どちらにしますか。`;
  }
  const texts = mismatches.map(
    ({ platformQuantity, selvioStock, variationName }) =>
      `種類「${variationName ?? NAMELESS_VARIATION}」: 在庫 ${selvioStock}・数量 ${platformQuantity}`,
  );
  return `${lead}と${platformName}の数量が違います（${texts.join(' ／ ')}）。どちらにしますか。`;
}
