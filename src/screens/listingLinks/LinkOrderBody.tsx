import { useCallback, useState } from 'react';
import { type NamedPlatform, platformNameOf } from '#screens/catalogue/platforms/platformNames.ts';
import { SelectField } from '#screens/kit/fields/SelectField.tsx';
import { ScreenNoticeLine } from '#screens/kit/notices/ScreenNoticeLine.tsx';
import type { PlatformTraits } from '#screens/server/imports/linkVariationPlan.ts';
import { EMPTY_RESTOCK_INPUT } from '#screens/server/imports/zeroStockQuestions.ts';
import { ImportStartForm, type ImportStarting } from './ImportStartForm.tsx';
import { noticesBeforeLinking } from './importNotices.ts';
import {
  type LinkAnswers,
  type LinkOrder,
  type LinkOrderQuestions,
  linkOrderQuestionsOf,
} from './linkOrder.ts';
import { NoticeTexts } from './NoticeTexts.tsx';
import { RestockQuestion } from './RestockQuestion.tsx';
import { useListingVariationsReading } from './useListingVariationsReading.ts';
import { useScreenReading } from './useScreenReading.ts';

export type LinkOrderInputs = {
  readonly order: LinkOrder;
  readonly starting: ImportStarting;
  readonly platforms: readonly Pick<NamedPlatform, 'platformCode' | 'platformName'>[];
  readonly traits: readonly PlatformTraits[];
};

const NO_ANSWERS: LinkAnswers = { chosenVariationIds: new Map(), restockInputs: new Map() };

/** Asks what a listing's variations stand for in the product, and links it. */
export function LinkOrderBody({ order, starting, platforms, traits }: LinkOrderInputs) {
  const { listing } = order;
  const { platformCode } = listing;
  const platformTraits = traits.find((one) => one.platformCode === platformCode);
  const hasVariants = platformTraits?.hasVariants ?? false;
  const [answers, setAnswers] = useState(NO_ANSWERS);
  const { record: targetProduct, notice: productNotice } = useTargetProductReading(
    order.productId,
    starting,
  );
  const listingVariations = useListingVariationsReading(
    starting.ports.listingVariationsPort,
    hasVariants ? listing : null,
  );
  const questions =
    targetProduct && listingVariations !== undefined
      ? linkOrderQuestionsOf(order, { hasVariants, targetProduct, listingVariations }, answers)
      : null;
  return (
    <ImportStartForm
      starting={starting}
      result={questions?.result ?? { item: null, notice: null }}
      confirmLabel="紐付ける"
    >
      {productNotice ? (
        <ScreenNoticeLine notice={productNotice} />
      ) : (
        <>
          <NoticeTexts
            notices={noticesBeforeLinking({
              platformName: platformNameOf(platformCode, platforms),
              hasQuantity: platformTraits?.hasQuantity ?? false,
              isContentReplaced: hasVariants && (targetProduct?.variations.length ?? 0) >= 2,
            })}
          />
          {targetProduct && questions ? (
            <>
              <p className="text-sm wrap-anywhere">
                「{listing.title}」を「{targetProduct.name}」に紐付けます。
              </p>
              <Questions questions={questions} answers={answers} onAnswersChange={setAnswers} />
            </>
          ) : (
            <p role="status" className="text-sm text-ink-faint">
              紐付ける商品を読み込み中…
            </p>
          )}
        </>
      )}
    </ImportStartForm>
  );
}

function useTargetProductReading(
  productId: number,
  { ports: { serverPort }, screenOperation }: ImportStarting,
) {
  const read = useCallback(
    () => serverPort.readLinkTargetProduct(productId, screenOperation),
    [serverPort, productId, screenOperation],
  );
  return useScreenReading(read);
}

function Questions({
  questions: { variationQuestions, hint, chosenVariationIds, zeroStockQuestions },
  answers,
  onAnswersChange,
}: {
  readonly questions: LinkOrderQuestions;
  readonly answers: LinkAnswers;
  readonly onAnswersChange: (answers: LinkAnswers) => void;
}) {
  return (
    <>
      {hint !== null && <p className="text-xs text-ink-soft">{hint}</p>}
      {variationQuestions.map(({ externalVariantId, platformVariationName, options }) => (
        <SelectField
          key={externalVariantId}
          label={
            platformVariationName === null
              ? '紐付ける種類'
              : `「${platformVariationName}」に紐付ける種類`
          }
          placeholder="選んでください"
          value={String(chosenVariationIds.get(externalVariantId) ?? '')}
          options={options.map(({ variationId, label }) => ({
            value: String(variationId),
            label,
          }))}
          onChange={(value) =>
            onAnswersChange({
              ...answers,
              chosenVariationIds: new Map(answers.chosenVariationIds).set(
                externalVariantId,
                value === '' ? null : Number(value),
              ),
            })
          }
        />
      ))}
      {zeroStockQuestions.map(({ variationId, text }) => (
        <RestockQuestion
          key={variationId}
          questionText={text}
          input={answers.restockInputs.get(variationId) ?? EMPTY_RESTOCK_INPUT}
          onChange={(input) =>
            onAnswersChange({
              ...answers,
              restockInputs: new Map(answers.restockInputs).set(variationId, input),
            })
          }
        />
      ))}
    </>
  );
}
