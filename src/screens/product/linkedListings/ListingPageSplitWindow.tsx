import { useId, useState } from 'react';
import { newCreatingRequestId } from '#screens/catalogue/product/creatingRequestId.ts';
import type { ProductDetail } from '#screens/catalogue/product/productDetail.ts';
import { newServerReading } from '#screens/catalogue/saving/recordReading.ts';
import type { CustomerNotice } from '#screens/catalogue/serverAnswers/failureNotice.ts';
import { Input } from '#screens/kit/basics/Input.tsx';
import { keepEnterInsideField } from '#screens/kit/basics/pressRules.ts';
import { InfoHint } from '#screens/kit/overlays/InfoHint.tsx';
import type { PicturedPlatform } from '#screens/kit/platforms/PlatformPicture.tsx';
import { SnapshotListingLine } from '#screens/kit/tradesAndListings/SnapshotListingLine.tsx';
import { NoticeInView } from '#screens/kit/windows/NoticeInView.tsx';
import { OperationWindow, OperationWindowForm } from '#screens/kit/windows/OperationWindow.tsx';
import { WindowInitialFocus } from '#screens/kit/windows/windowLooks.ts';
import { SPLIT_CONFIRMATION_TEXTS } from '#screens/listingLinks/linkedListingTexts.ts';
import { useListingMoveSending } from '#screens/listingLinks/useListingMoveSending.ts';
import { readProductNow } from '#screens/productFields/productReading.ts';
import type { ListingPageSplittingServerPort } from '#screens/server/listingPages/listingPageSplittingServer.ts';
import type { ListingScreenServerPort } from '#screens/server/product/listingScreenServer.ts';
import {
  initialStockTextsOf,
  isPrefilledStockHintShown,
  type SplitConfirmationFacts,
  type SplitEnd,
  SplittingOutcomeKind,
  type StockTextField,
  type StockTexts,
  shouldReuseSplittingRequestId,
  shownLinesOf,
  splitConfirmationOf,
  splitStocksOf,
  splittingOutcomeOf,
} from './listingPageSplitting.ts';

/** The listing that becomes a product of its own. */
export type SplitListing = {
  readonly listingPageId: number;
  /** The product that has it, as the screen read it. */
  readonly seenProductId: number;
  readonly title: string;
  readonly imageUrl: string | null;
  readonly priceText: string;
  readonly platform: PicturedPlatform;
  readonly externalItemId: string;
};

type SplitWindowInputs = {
  readonly port: ListingPageSplittingServerPort;
  readonly productReadingPort: Pick<ListingScreenServerPort, 'readProduct'>;
  readonly splitListing: SplitListing;
  readonly confirmationFacts: SplitConfirmationFacts;
  readonly onClose: () => void;
  readonly onEnded: (splitEnd: SplitEnd) => void;
};

type OpenSplittingRequest = { readonly stocksText: string; readonly creatingRequestId: string };

/** Makes a listing, as it stands on its marketplace, a product of its own. Open while it is drawn. */
export function ListingPageSplitWindow({
  port,
  productReadingPort,
  splitListing,
  confirmationFacts,
  onClose,
  onEnded,
}: SplitWindowInputs) {
  const { listingPageId, platform, externalItemId, seenProductId } = splitListing;
  const [confirmation, setConfirmation] = useState(() => splitConfirmationOf(confirmationFacts));
  const { newProductStockFields, sourceProductStockFields } = confirmation;
  const [newProductStockTexts, setNewProductStockTexts] = useState(() =>
    initialStockTextsOf(newProductStockFields),
  );
  const [sourceProductStockTexts, setSourceProductStockTexts] = useState(() =>
    initialStockTextsOf(sourceProductStockFields),
  );
  const [reading] = useState(() =>
    newServerReading(() => readProductNow(productReadingPort, seenProductId)),
  );
  const { isSending, notice, setNotice, sendMove } = useListingMoveSending();
  /**
   * The request whose answer may be lost. Its id serves only for the same stocks: whatever else is sent under
   * it, the server answers with what it made then.
   */
  const [openRequest, setOpenRequest] = useState<OpenSplittingRequest | null>(null);

  /** The stocks that are sent are totals: a piece that was sold since would be on sale once more. */
  const noticeOfChange = ({ listingSettings }: ProductDetail): CustomerNotice | null => {
    const pageNow = listingSettings
      .flatMap(({ listingPages }) => listingPages)
      .find((one) => one.listingPageId === listingPageId);
    // The listing has moved already, perhaps by a request whose answer was lost: the server tells.
    if (!pageNow) return null;
    const { listedVariations = [] } = pageNow;
    const confirmationNow = splitConfirmationOf({ ...confirmationFacts, listedVariations });
    if (JSON.stringify(confirmationNow) === JSON.stringify(confirmation)) return null;
    setConfirmation(confirmationNow);
    setNewProductStockTexts(initialStockTextsOf(confirmationNow.newProductStockFields));
    setSourceProductStockTexts(initialStockTextsOf(confirmationNow.sourceProductStockFields));
    return { text: SPLIT_CONFIRMATION_TEXTS.stocksChanged, errorNumber: '' };
  };

  const split = async () => {
    const stocks = splitStocksOf(confirmation, { newProductStockTexts, sourceProductStockTexts });
    if (!stocks.isSettled) {
      setNotice(stocks.notice);
      return;
    }
    const { newProductStocks, sourceProductStocks } = stocks;
    const stocksText = JSON.stringify({ newProductStocks, sourceProductStocks });
    const request =
      openRequest?.stocksText === stocksText
        ? openRequest
        : { stocksText, creatingRequestId: newCreatingRequestId() };
    const answer = await sendMove({
      relistedProductId: confirmation.crossListingLine === null ? null : seenProductId,
      noticeBeforeSending: () => reading.noticeBeforeSending(noticeOfChange),
      send: (isSourceStockPageEndingConfirmed) =>
        port.splitListingPage(listingPageId, {
          seenProductId,
          creatingRequestId: request.creatingRequestId,
          newProductStocks,
          sourceProductStocks,
          isSourceStockPageEndingConfirmed,
        }),
    });
    if (!answer) return;
    setOpenRequest(shouldReuseSplittingRequestId(answer) ? request : null);
    const outcome = splittingOutcomeOf(answer);
    if (outcome.kind === SplittingOutcomeKind.FAILED) setNotice(outcome.notice);
    else onEnded(outcome);
  };

  return (
    <OperationWindow
      isOpen
      onClose={onClose}
      title={confirmation.title}
      // The first control is a hint, which would open over the lines to be read.
      initialFocus={WindowInitialFocus.TITLE}
    >
      <OperationWindowForm
        onConfirm={split}
        confirmLabel={
          isSending ? SPLIT_CONFIRMATION_TEXTS.sendingLabel : SPLIT_CONFIRMATION_TEXTS.confirmLabel
        }
        isConfirmable
        isSending={isSending}
        onCancel={onClose}
      >
        <fieldset disabled={isSending} className="flex min-w-0 flex-col gap-5">
          <ul className="flex list-disc flex-col gap-1.5 pl-5 text-sm leading-6 marker:text-mark">
            {shownLinesOf(confirmation, newProductStockTexts).map(({ text, hint }) => (
              <li key={text}>
                {text}
                {hint !== null && <InfoHint label={text}>{hint}</InfoHint>}
              </li>
            ))}
          </ul>
          <ul className="rounded-xl border border-line">
            <SnapshotListingLine
              title={splitListing.title}
              imageUrl={splitListing.imageUrl}
              priceElement={splitListing.priceText}
              platform={platform}
              caption={`${platform.platformName}の出品・${externalItemId}`}
              remarkTexts={[]}
            />
          </ul>
          <StockGroup
            legend={SPLIT_CONFIRMATION_TEXTS.newProductStockLegend}
            hint={SPLIT_CONFIRMATION_TEXTS.newProductStockHintOf(platform.platformName)}
            fields={newProductStockFields}
            texts={newProductStockTexts}
            onChange={setNewProductStockTexts}
          />
          <StockGroup
            legend={SPLIT_CONFIRMATION_TEXTS.sourceProductStockLegend}
            hint={SPLIT_CONFIRMATION_TEXTS.sourceProductStockHint}
            fields={sourceProductStockFields}
            texts={sourceProductStockTexts}
            onChange={setSourceProductStockTexts}
          />
          <NoticeInView notice={notice} />
        </fieldset>
      </OperationWindowForm>
    </OperationWindow>
  );
}

function StockGroup({
  legend,
  hint,
  fields,
  texts,
  onChange,
}: {
  readonly legend: string;
  readonly hint: string;
  readonly fields: readonly StockTextField[];
  readonly texts: StockTexts;
  readonly onChange: (texts: StockTexts) => void;
}) {
  const hintId = useId();
  if (fields.length === 0) return null;
  const isHintShown = isPrefilledStockHintShown(fields, texts);
  return (
    <fieldset
      aria-describedby={isHintShown ? hintId : undefined}
      className="flex min-w-0 flex-col gap-2"
    >
      <legend className="mb-2 text-sm font-medium">{legend}</legend>
      {fields.map(({ fieldId, variationLabel }) => (
        <div key={fieldId} className="flex items-center gap-3 text-sm">
          <Input
            inputMode="numeric"
            aria-label={fields.length > 1 ? `${legend}（${variationLabel}）` : legend}
            value={texts.get(fieldId) ?? ''}
            onChange={({ target }) => onChange(new Map(texts).set(fieldId, target.value))}
            onKeyDown={(event) => keepEnterInsideField(event)}
            className="w-24 shrink-0 text-right tabular-nums"
          />
          {fields.length > 1 && <span className="min-w-0 wrap-anywhere">{variationLabel}</span>}
        </div>
      ))}
      {isHintShown && (
        <p id={hintId} className="text-xs text-ink-faint">
          {hint}
        </p>
      )}
    </fieldset>
  );
}
