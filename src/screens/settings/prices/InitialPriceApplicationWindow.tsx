import { useId, useMemo, useState } from 'react';
import { BulkOperationKind } from '#executor/jobs/bulkOperationSending/bulkOperationKind.ts';
import {
  BulkOperationStartingOutcomeKind,
  outcomeOfStartingAnswer,
} from '#screens/catalogue/bulkOperations/bulkStart.ts';
import type { BulkItemsPlan } from '#screens/catalogue/bulkOperations/itemsPlanConfirmation.ts';
import { ScreenOperation } from '#screens/catalogue/operations/screenOperation.ts';
import { RecordReading } from '#screens/catalogue/saving/recordReading.ts';
import type { CustomerNotice } from '#screens/catalogue/serverAnswers/failureNotice.ts';
import { ServerAnswerKind } from '#screens/catalogue/serverAnswers/serverAnswer.ts';
import { Checkbox } from '#screens/kit/basics/Checkbox.tsx';
import { wholeCounts } from '#screens/kit/basics/wholeCounts.tsx';
import { StatusBadge } from '#screens/kit/conditions/StatusBadge.tsx';
import { ScreenNoticeLine } from '#screens/kit/notices/ScreenNoticeLine.tsx';
import { useRecordReading } from '#screens/kit/saving/useRecordReading.ts';
import { OperationWindow } from '#screens/kit/windows/OperationWindow.tsx';
import { WindowActionRow } from '#screens/kit/windows/WindowActionRow.tsx';
import {
  windowPrimaryButtonClass,
  windowSecondaryButtonClass,
} from '#screens/kit/windows/windowLooks.ts';
import { useWindowClosingHold } from '#screens/kit/windows/windowSurroundings.tsx';
import { useFrameBandsReadingRequest } from '#screens/navigation/frameBandsHandedDown.tsx';
import { noticeOfSettingsAnswer } from '#screens/sellerSettings/settingsAnswerNotices.ts';
import { WindowOrders } from '#screens/server/bulkOperations/windowOrders.ts';
import type { SelvioProductListServer } from '#screens/server/productList/productListServer.ts';
import type { SelvioSettingsScreenServer } from '#screens/server/settings/settingsScreenServer.ts';
import {
  describeInitialPriceApplication,
  INITIAL_PRICE_APPLICATION_SKIP_LABEL,
  INITIAL_PRICE_APPLICATION_TITLE,
  type InitialPriceApplicationProductLine,
  type InitialPriceApplicationReading,
  initialChosenProductIdsOf,
  initialPriceApplicationRequestOf,
  type SavedInitialPriceAdjustment,
} from './initialPriceApplication.ts';
import { adjustmentTextOf } from './priceSection.ts';

/** Tells which products have prices that the changed adjustment would change. */
export type InitialPriceApplicationProductsPort = Pick<
  SelvioSettingsScreenServer,
  'readInitialPriceApplicationProducts'
>;

export type InitialPriceApplicationPort = Pick<
  SelvioProductListServer,
  'previewBulkOperation' | 'startBulkOperation'
>;

type InitialPriceApplicationInputs = {
  readonly serverPort: InitialPriceApplicationProductsPort;
  readonly applicationPort: InitialPriceApplicationPort;
  readonly saved: SavedInitialPriceAdjustment;
  readonly onClose: () => void;
};

/** Offers to apply a changed adjustment to the products that exist already. */
export function InitialPriceApplicationWindow(inputs: InitialPriceApplicationInputs) {
  const [countingNumber, setCountingNumber] = useState(0);
  return (
    <OperationWindow isOpen onClose={inputs.onClose} title={INITIAL_PRICE_APPLICATION_TITLE}>
      <Counting
        key={countingNumber}
        {...inputs}
        onCountAnew={() => setCountingNumber(countingNumber + 1)}
      />
    </OperationWindow>
  );
}

function Counting({
  onCountAnew,
  ...inputs
}: InitialPriceApplicationInputs & { readonly onCountAnew: () => void }) {
  const { applicationPort, onClose, saved, serverPort } = inputs;
  const counting = useMemo(
    () => new RecordReading(() => countProducts(serverPort, applicationPort, saved)),
    [serverPort, applicationPort, saved],
  );
  const { record, notice } = useRecordReading(counting);
  if (record) return <Application {...inputs} counting={counting} reading={record} />;
  return (
    <>
      {notice ? (
        <ScreenNoticeLine notice={notice} textSize="reading" />
      ) : (
        <p role="status" className="text-sm leading-6">
          今ある商品を数えています…
        </p>
      )}
      <WindowActionRow>
        <button type="button" onClick={onClose} className={windowSecondaryButtonClass}>
          {INITIAL_PRICE_APPLICATION_SKIP_LABEL}
        </button>
        {notice && (
          <button type="button" onClick={onCountAnew} className={windowPrimaryButtonClass}>
            もう一度数える
          </button>
        )}
      </WindowActionRow>
    </>
  );
}

function Application({
  applicationPort,
  saved,
  onClose,
  counting,
  reading,
}: InitialPriceApplicationInputs & {
  readonly counting: RecordReading<InitialPriceApplicationReading>;
  readonly reading: InitialPriceApplicationReading;
}) {
  const [chosenProductIds, setChosenProductIds] = useState<ReadonlySet<number>>(
    () => new Set(initialChosenProductIdsOf(reading.itemsPlan, reading.applicationProducts)),
  );
  const [{ orderOnce }] = useState(() => new WindowOrders());
  const [isStarting, setIsStarting] = useState(false);
  const [startNotice, setStartNotice] = useState<CustomerNotice | null>(null);
  useWindowClosingHold(isStarting);
  const readFrameBands = useFrameBandsReadingRequest();
  const viewOf = (read: InitialPriceApplicationReading) =>
    describeInitialPriceApplication({
      ...read,
      platformName: saved.line.platformName,
      adjustmentText: adjustmentTextOf(saved.adjustment),
      chosenProductIds,
    });
  const view = viewOf(reading);

  const choose = (productId: number, isChosen: boolean) =>
    setChosenProductIds((chosenIds) => {
      const changedIds = new Set(chosenIds);
      if (isChosen) changedIds.add(productId);
      else changedIds.delete(productId);
      return changedIds;
    });
  const apply = async () => {
    setIsStarting(true);
    const chosenLines = view.productLines.filter((line) => line.isChosen);
    const productIds = chosenLines.map((line) => line.productId);
    const changeNotice = await counting.noticeBeforeSending((latest) => {
      const { productLines } = viewOf(latest);
      const isAsShown = ({ mark, productId }: InitialPriceApplicationProductLine) =>
        productLines.some((one) => one.productId === productId && (mark || !one.mark));
      return chosenLines.every(isAsShown) ? null : PRODUCTS_CHANGED_NOTICE;
    });
    if (changeNotice) {
      setStartNotice(changeNotice);
      setIsStarting(false);
      return;
    }
    const request = initialPriceApplicationRequestOf(saved, productIds);
    const order = () =>
      orderOnce(request, (creatingRequestId) =>
        applicationPort.startBulkOperation(
          request,
          creatingRequestId,
          ScreenOperation.START_BULK_SET_PRICE,
        ),
      );
    let ordered = await order();
    // An earlier window had started this order, and prices may have changed since. Ordered once more it does no
    // harm: made from the base price, they come to the same each time.
    if (ordered.isFromEarlierWindow) ordered = await order();
    setIsStarting(false);
    if (ordered.answer.kind === ServerAnswerKind.DONE) {
      readFrameBands({
        bulkOperationId: String(ordered.answer.doneBody.bulkOperationId),
        operationKind: BulkOperationKind.SET_PRICE,
        itemCount: productIds.length,
      });
    }
    const outcome = outcomeOfStartingAnswer(ordered.answer);
    if (outcome.kind === BulkOperationStartingOutcomeKind.STARTED) onClose();
    else setStartNotice(outcome.notice);
  };

  return (
    <>
      <div className="flex flex-col gap-3 text-sm leading-6">
        <p>{view.description}</p>
        <p>{wholeCounts(view.countText)}</p>
        {view.listedPageText && <p>{view.listedPageText}</p>}
        {view.productLines.length > 0 && (
          <ul className="max-h-72 divide-y divide-line overflow-y-auto rounded-lg border border-line">
            {view.productLines.map((line) => (
              <ProductLine key={line.productId} line={line} onChoose={choose} />
            ))}
          </ul>
        )}
        <LeftOutProducts {...view} />
        {startNotice && <ScreenNoticeLine notice={startNotice} />}
      </div>
      <WindowActionRow>
        <button
          type="button"
          disabled={isStarting}
          onClick={onClose}
          className={windowSecondaryButtonClass}
        >
          {view.skipLabel}
        </button>
        <button
          type="button"
          disabled={view.isApplyDisabled || isStarting}
          aria-busy={isStarting}
          onClick={apply}
          className={windowPrimaryButtonClass}
        >
          {view.applyLabel}
        </button>
      </WindowActionRow>
    </>
  );
}

function ProductLine({
  line: { productId, productName, isChosen, mark },
  onChoose,
}: {
  readonly line: InitialPriceApplicationProductLine;
  readonly onChoose: (productId: number, isChosen: boolean) => void;
}) {
  const checkboxId = useId();
  return (
    <li className="flex gap-3 px-3 py-2 [contain-intrinsic-height:auto_2.5rem] [content-visibility:auto]">
      <Checkbox
        id={checkboxId}
        checked={isChosen}
        onCheckedChange={(isChecked) => onChoose(productId, isChecked === true)}
        className="mt-1"
      />
      <div className="flex min-w-0 flex-1 flex-col items-start gap-1">
        <label htmlFor={checkboxId} className="w-full wrap-anywhere">
          {productName}
        </label>
        {mark && (
          <>
            <StatusBadge label={mark.label} tone="warning" />
            <span className="text-xs text-ink-faint">{mark.explanation}</span>
          </>
        )}
      </div>
    </li>
  );
}

function LeftOutProducts({
  declinedLines,
  waitingProducts,
}: Pick<ReturnType<typeof describeInitialPriceApplication>, 'declinedLines' | 'waitingProducts'>) {
  if (declinedLines.length === 0 && !waitingProducts) return null;
  return (
    <div className="max-h-48 overflow-y-auto rounded-lg bg-canvas p-3 text-xs">
      {declinedLines.map((line, position) => (
        // biome-ignore lint/suspicious/noArrayIndexKey: two products may have the same name
        <p key={position}>{line}</p>
      ))}
      {waitingProducts && (
        <>
          <ScreenNoticeLine notice={waitingProducts.notice} tone="warning" />
          <p>{waitingProducts.productNames.join('、')}</p>
        </>
      )}
    </div>
  );
}

async function countProducts(
  serverPort: InitialPriceApplicationProductsPort,
  applicationPort: InitialPriceApplicationPort,
  saved: SavedInitialPriceAdjustment,
) {
  const [plan, products] = await Promise.all([
    applicationPort.previewBulkOperation(
      initialPriceApplicationRequestOf(saved),
      ScreenOperation.COUNT_INITIAL_PRICE_APPLICATION_PRODUCTS,
    ),
    serverPort.readInitialPriceApplicationProducts(
      saved.line.platformCode,
      saved.previousAdjustment,
    ),
  ]);
  if (plan.kind !== ServerAnswerKind.DONE) {
    return { isRead: false as const, notice: noticeOfSettingsAnswer(plan) };
  }
  if (products.kind !== ServerAnswerKind.DONE) {
    return { isRead: false as const, notice: noticeOfSettingsAnswer(products) };
  }
  return {
    isRead: true as const,
    record: {
      itemsPlan: plan.doneBody ?? EMPTY_PLAN,
      applicationProducts: products.doneBody,
    },
  };
}

const PRODUCTS_CHANGED_NOTICE = {
  text: '価格が変わる商品か、その印が変わりました。ご確認のうえ、再度お試しください。',
  errorNumber: '',
};

const EMPTY_PLAN: BulkItemsPlan = {
  items: [],
  productsWaitingInOtherBulkOperation: [],
  leftOutListingSwitches: [],
  applicableItemCount: 0,
};
