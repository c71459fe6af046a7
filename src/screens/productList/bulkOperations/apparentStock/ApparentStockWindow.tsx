import { useCallback, useEffect, useState, useSyncExternalStore } from 'react';
import { questionCardPositionOf } from '#screens/catalogue/confirmations/answerSheetPolicy.ts';
import { ScreenOperation } from '#screens/catalogue/operations/screenOperation.ts';
import {
  type StockPriceSectionValues,
  stockPriceSectionValuesOf,
} from '#screens/catalogue/product/detailSectionValues.ts';
import type { ProductDetail } from '#screens/catalogue/product/productDetail.ts';
import { RecordReading } from '#screens/catalogue/saving/recordReading.ts';
import { noticeOfFailedAnswer } from '#screens/catalogue/serverAnswers/failureNotice.ts';
import { ServerAnswerKind } from '#screens/catalogue/serverAnswers/serverAnswer.ts';
import { QuestionCard } from '#screens/kit/answers/QuestionCard.tsx';
import { buttonSecondaryClass, buttonSizeClass } from '#screens/kit/basics/buttonClasses.ts';
import { cn } from '#screens/kit/basics/cn.ts';
import { SegmentedChoice } from '#screens/kit/choiceFields/SegmentedChoice.tsx';
import { useLatestValue } from '#screens/kit/conditions/useLatestValue.ts';
import { ScreenNoticeLine } from '#screens/kit/notices/ScreenNoticeLine.tsx';
import { useRecordReading } from '#screens/kit/saving/useRecordReading.ts';
import {
  OperationWindow,
  OperationWindowCloseActions,
} from '#screens/kit/windows/OperationWindow.tsx';
import { usePlatformsForNaming } from '#screens/navigation/declaredPlatformNames.tsx';
import { UnsavedWorkKind } from '#screens/navigation/leaving/leavingConfirmation.ts';
import { useReportUnsavedWork } from '#screens/navigation/leaving/unsavedWork.tsx';
import {
  type ProductRecord,
  useProductRecords,
} from '#screens/productFields/ProductContentSaveQueuesProvider.tsx';
import { StockAnswerLines } from '#screens/productFields/StockAnswerLines.tsx';
import { useStockAnswerHolder } from '#screens/productFields/useStockAnswerHolder.ts';
import { ApparentStockLine } from '#screens/productFields/VariationApparentStockList.tsx';
import type { ApparentStockPorts } from '#screens/productList/reading/bulkOperationPorts.ts';
import { BulkSelectionScope } from '#screens/productList/state/bulkSelection.ts';
import { APPARENT_STOCK_LABEL, NAMELESS_PRODUCT_TEXT } from '../texts/bulkOperationTexts.ts';
import type { BulkWindowInputs } from '../window/BulkOperationWindow.tsx';
import { readWithConcurrencyLimit } from './readWithConcurrencyLimit.ts';

enum Layout {
  LINES = 'LINES',
  CARDS = 'CARDS',
}

type ApparentStockInputs = Omit<BulkWindowInputs, 'onStarted' | 'onUncertain'>;

/** How many pieces of each variation the marketplaces see, for several products in one place. */
export function ApparentStockWindow(inputs: ApparentStockInputs) {
  const { record: productIds, notice } = useProductIds(inputs);
  return (
    <OperationWindow isOpen onClose={inputs.onClose} title={APPARENT_STOCK_LABEL}>
      {productIds ? (
        <ProductStocks
          productIds={productIds}
          ports={inputs.ports.apparentStockPorts}
          onSaved={inputs.context.reloadProductList}
        />
      ) : notice ? (
        <ScreenNoticeLine notice={notice} />
      ) : (
        <ReadingNote />
      )}
      <OperationWindowCloseActions onClose={inputs.onClose} />
    </OperationWindow>
  );
}

/** Only the server knows all products that match the list's conditions. */
function useProductIds({
  context: { productListQuery },
  ports: { serverPort },
  selection,
}: ApparentStockInputs) {
  const [reading] = useState(
    () =>
      new RecordReading<readonly number[]>(async () => {
        if (selection.scope === BulkSelectionScope.CHECKED_PRODUCTS) {
          return { isRead: true, record: selection.checkedProductIds };
        }
        const answer = await serverPort.readMatchingProductIds(productListQuery);
        return answer.kind === ServerAnswerKind.DONE
          ? { isRead: true, record: answer.doneBody }
          : { isRead: false, notice: noticeOfFailedAnswer(answer) };
      }),
  );
  return useRecordReading(reading);
}

function ProductStocks({
  productIds,
  ports,
  onSaved,
}: {
  readonly productIds: readonly number[];
  readonly ports: ApparentStockPorts;
  readonly onSaved: () => void;
}) {
  const [layout, setLayout] = useState(Layout.LINES);
  const records = useProductRecords(productIds, {
    readProduct: (productId) =>
      ports.productPort.readProduct(productId, ScreenOperation.OPEN_APPARENT_STOCK_WINDOW),
  });
  const areAllRead = useReadRecords(records, onSaved);
  useReportUnsavedWork(UnsavedWorkKind.PRODUCT_INPUT, useHasTextAwaitingButton(records));
  return (
    <div className="flex flex-col gap-4">
      <SegmentedChoice
        label="見せ方"
        options={[
          { value: Layout.LINES, label: '一覧で入れる' },
          { value: Layout.CARDS, label: '1 つずつ聞く' },
        ]}
        chosenValue={layout}
        onChoose={setLayout}
      />
      {records.map((record) => (
        <ReadingFailure key={record.productId} record={record} />
      ))}
      {!areAllRead && <ReadingNote />}
      {areAllRead && layout === Layout.LINES && (
        <div className="flex flex-col gap-4">
          {records.map((record) => (
            <ProductSection key={record.productId} record={record} ports={ports} />
          ))}
        </div>
      )}
      {areAllRead && layout === Layout.CARDS && <VariationCards records={records} ports={ports} />}
    </div>
  );
}

/** True once every product was read. After each save its product is read again. */
function useReadRecords(records: readonly ProductRecord[], onSaved: () => void): boolean {
  const [areAllRead, setAreAllRead] = useState(false);
  const latestOnSaved = useLatestValue(onSaved);
  useEffect(() => {
    let isShown = true;
    void readWithConcurrencyLimit(
      records,
      ({ reading }) => reading.reread(),
      () => isShown,
    ).then(() => {
      if (isShown) setAreAllRead(true);
    });
    const removals = records.map(({ account, reading }) =>
      account.listenForSaveEnd(() => {
        void reading.reread();
        latestOnSaved.current();
      }),
    );
    return () => {
      isShown = false;
      for (const remove of removals) remove();
    };
  }, [records, latestOnSaved]);
  return areAllRead;
}

/** The order of the marketplaces is saved by a button; all else is saved by leaving. */
function useHasTextAwaitingButton(records: readonly ProductRecord[]): boolean {
  const listenForChanges = useCallback(
    (listener: () => void) => {
      const removals = records.map(({ account }) => account.listenForChange(listener));
      return () => {
        for (const remove of removals) remove();
      };
    },
    [records],
  );
  return useSyncExternalStore(listenForChanges, () =>
    records.some(({ account }) => account.hasTextAwaitingButton()),
  );
}

function useReadProduct({ reading }: ProductRecord) {
  const { notice, readingNumber, record } = useSyncExternalStore(
    reading.listenForChange,
    reading.latest,
  );
  return {
    readingNumber,
    product: record?.product ?? null,
    notice: notice ?? record?.absenceNotice ?? null,
  };
}

function ReadingFailure({ record }: { readonly record: ProductRecord }) {
  const { notice } = useReadProduct(record);
  return notice && <ScreenNoticeLine notice={notice} />;
}

function ReadingNote() {
  return (
    <p role="status" className="text-sm text-ink-soft">
      選んだ商品を読んでいます…
    </p>
  );
}

/** All variations of the product, or the one that is asked about. */
function ProductSection({
  record,
  ports,
  variationId,
}: {
  readonly record: ProductRecord;
  readonly ports: ApparentStockPorts;
  readonly variationId?: number;
}) {
  const { product, readingNumber } = useReadProduct(record);
  const values = product && stockPriceSectionValuesOf(product);
  if (!values) return null;
  const lines = (
    <VariationLines
      record={record}
      product={product}
      ports={ports}
      readingNumber={readingNumber}
      values={values}
      variationId={variationId}
    />
  );
  return variationId === undefined ? (
    <section
      aria-label={product.name || NAMELESS_PRODUCT_TEXT}
      // Of thousands of cards only those in sight are laid out. Focus rings need room at the sides.
      className="-mx-1 px-1 [contain-intrinsic-height:auto_5.5rem] [content-visibility:auto]"
    >
      <h3 className="text-sm font-semibold wrap-anywhere">
        {product.name || NAMELESS_PRODUCT_TEXT}
      </h3>
      {lines}
    </section>
  ) : (
    lines
  );
}

function VariationLines({
  record: { account },
  product,
  ports,
  readingNumber,
  values,
  variationId,
}: {
  readonly record: ProductRecord;
  readonly product: ProductDetail;
  readonly ports: ApparentStockPorts;
  readonly readingNumber: number;
  readonly values: StockPriceSectionValues;
  readonly variationId: number | undefined;
}) {
  const answerHolder = useStockAnswerHolder({ product, account });
  const platforms = usePlatformsForNaming(values.selectedPlatforms, values.platformNames);
  const section = { ...platforms, account, readingNumber, serverPort: ports.productDetailPort };
  return (
    <>
      <ul className="divide-y divide-line">
        {values.variationStocks
          .filter((one) => variationId === undefined || one.variationId === variationId)
          .map((variation) => (
            <ApparentStockLine
              key={variation.variationId}
              variation={variation}
              section={section}
              answerHolder={answerHolder}
            />
          ))}
      </ul>
      <StockAnswerLines answers={answerHolder.answers} />
    </>
  );
}

/** One variation after the other. */
function VariationCards({
  records,
  ports,
}: {
  readonly records: readonly ProductRecord[];
  readonly ports: ApparentStockPorts;
}) {
  const [passedIds, setPassedIds] = useState<ReadonlySet<string>>(new Set());
  const questions = records.flatMap((record) => {
    const { product } = record.reading.latest().record ?? {};
    const values = product && stockPriceSectionValuesOf(product);
    return (values?.variationStocks ?? []).map(({ name, variationId }) => ({
      record,
      variationId,
      title: [product?.name || NAMELESS_PRODUCT_TEXT, ...(name ? [name] : [])].join(' / '),
    }));
  });
  const position = questionCardPositionOf({
    questionIds: questions.map(({ variationId }) => String(variationId)),
    answeredQuestionIds: passedIds,
  });
  const { currentQuestionId } = position;
  const question = questions.find(({ variationId }) => String(variationId) === currentQuestionId);
  if (!question) return <p className="text-sm">選んだ商品の種類を全部見ました。</p>;
  return (
    <QuestionCard position={position} title={question.title}>
      <ProductSection
        key={question.variationId}
        record={question.record}
        ports={ports}
        variationId={question.variationId}
      />
      <button
        type="button"
        onClick={() => setPassedIds(new Set([...passedIds, String(question.variationId)]))}
        className={cn(buttonSecondaryClass, buttonSizeClass.medium, 'self-end')}
      >
        次へ
      </button>
    </QuestionCard>
  );
}
