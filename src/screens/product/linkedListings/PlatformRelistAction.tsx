import { useState } from 'react';
import { BulkOperationKind } from '#executor/jobs/bulkOperationSending/bulkOperationKind.ts';
import {
  findListingSettingOf,
  findListingTaskOf,
} from '#screens/catalogue/product/listingQueries.ts';
import type { ListingSetting, ProductDetail } from '#screens/catalogue/product/productDetail.ts';
import { SaveEnd } from '#screens/catalogue/saving/savedField.ts';
import type { CustomerNotice } from '#screens/catalogue/serverAnswers/failureNotice.ts';
import { ServerAnswerKind } from '#screens/catalogue/serverAnswers/serverAnswer.ts';
import { buttonSecondaryClass, buttonSizeClass } from '#screens/kit/basics/buttonClasses.ts';
import { cn } from '#screens/kit/basics/cn.ts';
import { askConfirmation } from '#screens/kit/confirmDialog/confirmDialog.ts';
import { ScreenNoticeLine } from '#screens/kit/notices/ScreenNoticeLine.tsx';
import { useFrameBandsReadingRequest } from '#screens/navigation/frameBandsHandedDown.tsx';
import { WindowOrders } from '#screens/server/bulkOperations/windowOrders.ts';
import { outcomeOfAnswer } from '#screens/server/product/requestedConfirmationSending.ts';
import { itemNamesNotReflectedOf } from '../facts/itemsNotReflected.ts';
import { type ExpectedResult, useListingOperation } from '../fields/useListingOperation.ts';
import type { ProductSectionProps } from '../ports/productSectionProps.ts';
import {
  noticeOfFailedRelisting,
  relistButtonLabelOf,
  relistConfirmationOf,
  relistingOrderedTextOf,
  relistOfferOf,
  relistUnavailableNoticeOf,
} from './relisting.ts';

type PlatformRelistInputs = Pick<
  ProductSectionProps<'productDetailServerPort'>,
  'ports' | 'product' | 'readingNumber' | 'account'
> & {
  readonly platformCode: string;
  /** The marketplace's name. */
  readonly displayName: string;
  readonly listingSetting: Pick<
    ListingSetting,
    'listingPages' | 'listingSwitches' | 'platformCode'
  >;
};

/** Ends a listing and lists the product again as a new one. */
export function PlatformRelistAction({
  ports: { productDetailServerPort: serverPort },
  product,
  platformCode,
  displayName,
  listingSetting,
  ...record
}: PlatformRelistInputs) {
  const [{ markStarted, orderOnce }] = useState(() => new WindowOrders());
  /** Right after a start, it is no news that the listing can't be relisted. */
  const [isStarted, setIsStarted] = useState(false);
  const [failureNotice, setFailureNotice] = useState<CustomerNotice | null>(null);
  const readFrameBands = useFrameBandsReadingRequest();
  const { productId, relistOffers } = product;
  const { isBusy, runListing } = useListingOperation({
    ...record,
    product,
    setNotice: setFailureNotice,
  });
  const offer = relistOfferOf(relistOffers, platformCode);
  if (!offer || !serverPort) return null;

  const relist = async () => {
    const question = relistConfirmationOf(displayName, listingSetting, product);
    if (!(await askConfirmation(question))) return;
    const order = { orderText: `relisting of product ${productId} on ${platformCode}` };
    await runListing(
      async () => {
        const { answer } = await orderOnce(order, (creatingRequestId) =>
          serverPort.startProductRelisting(productId, {
            platformCode,
            creatingRequestId,
            isDrawbackConfirmed: true,
          }),
        );
        setIsStarted(answer.kind === ServerAnswerKind.DONE);
        if (answer.kind === ServerAnswerKind.DONE) {
          readFrameBands({
            bulkOperationId: String(answer.doneBody.bulkOperationId),
            operationKind: BulkOperationKind.RELIST,
            itemCount: 1,
          });
        }
        const outcome = outcomeOfAnswer(answer);
        return outcome.end === SaveEnd.SAVED || answer.kind === ServerAnswerKind.DONE
          ? outcome
          : { ...outcome, notice: noticeOfFailedRelisting(answer, displayName) };
      },
      {
        ...relistingOf(product, platformCode),
        onFoundDone: () => markStarted(order),
        pressAnswer: { orderedText: relistingOrderedTextOf(product, platformCode) },
      },
    );
  };

  const unavailableNotice = relistUnavailableNoticeOf(offer);
  return (
    <div className="flex flex-col items-start gap-1">
      <button
        type="button"
        disabled={isBusy || !offer.isRelistable}
        onClick={() => void relist()}
        className={cn(buttonSecondaryClass, buttonSizeClass.medium)}
      >
        {isBusy
          ? '送信中…'
          : relistButtonLabelOf(itemNamesNotReflectedOf(listingSetting).length > 0)}
      </button>
      {unavailableNotice && !isStarted && (
        <ScreenNoticeLine notice={unavailableNotice} tone="warning" />
      )}
      {failureNotice && <ScreenNoticeLine notice={failureNotice} />}
    </div>
  );
}

/** A new listing is planned, or stands there already. */
function relistingOf({ listingSettings }: ProductDetail, platformCode: string): ExpectedResult {
  const pageIdsOf = (settings: ProductDetail['listingSettings']) =>
    findListingSettingOf(settings, platformCode)?.listingPages.map((one) => one.listingPageId) ??
    [];
  const knownPageIds = pageIdsOf(listingSettings);
  return {
    isDoneOn: (latest) => {
      const listingSetting = findListingSettingOf(latest.listingSettings, platformCode);
      const isPlanned = listingSetting !== null && findListingTaskOf(listingSetting) !== null;
      return (
        isPlanned || pageIdsOf(latest.listingSettings).some((id) => !knownPageIds.includes(id))
      );
    },
  };
}
