import { useMemo, useState } from 'react';
import type { SaleIntakeAwaitingAnswer } from '#screens/catalogue/sales/saleRecords.ts';
import { ReadingFailure } from '#screens/kit/notices/ReadingFailure.tsx';
import { useRecordReading } from '#screens/kit/saving/useRecordReading.ts';
import { linkVariationChoiceOf } from '../linkVariationChoice.ts';
import { newSalesReading } from '../salesReading.ts';
import type { SalesServerPort } from '../salesScreenPorts.ts';
import { LinkingForm, type LinkingInputs } from './LinkingForm.tsx';
import { VariationField } from './LinkTargetPicker.tsx';

/** For a listing with several variations whose marketplace doesn't tell which one was sold. */
export function SoldVariationWindow({
  headline,
  serverPort,
  soldProduct: { productId, listedVariationIds },
  ...linking
}: LinkingInputs & {
  readonly serverPort: SalesServerPort;
  readonly soldProduct: NonNullable<SaleIntakeAwaitingAnswer['product']>;
}) {
  const [chosenVariationId, setChosenVariationId] = useState<number | null>(null);
  const reading = useMemo(
    () => newSalesReading(() => serverPort.readLinkTargetProduct(productId)),
    [serverPort, productId],
  );
  const { record, notice } = useRecordReading(reading);
  const product = record?.content;
  const choice =
    product &&
    linkVariationChoiceOf(
      {
        ...product,
        variations: product.variations.filter(({ variationId }) =>
          listedVariationIds.includes(variationId),
        ),
      },
      chosenVariationId,
    );
  const variationId = choice?.variationId;
  return (
    <LinkingForm
      {...linking}
      title="売れた種類を選ぶ"
      description={`「${headline}」の出品から、どの種類が売れたかを読み取れませんでした。売れた種類を選んでください。選んだ種類の在庫を減らします。`}
      confirmLabel="売れたとして記録する"
      onConfirm={variationId ? () => linking.answering.treatAsSold(variationId) : null}
    >
      {notice && <ReadingFailure notice={notice} onReread={reading.reread} />}
      {choice && (
        <VariationField label="売れた種類" choice={choice} onChoose={setChosenVariationId} />
      )}
    </LinkingForm>
  );
}
