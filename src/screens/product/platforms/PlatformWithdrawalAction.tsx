import { useState } from 'react';
import { withBidLoss } from '#screens/catalogue/confirmations/bidLoss.ts';
import { findListingSettingOf } from '#screens/catalogue/product/listingQueries.ts';
import { areBidsLostOn } from '#screens/catalogue/product/listingsLeftToBids.ts';
import type { CustomerNotice } from '#screens/catalogue/serverAnswers/failureNotice.ts';
import { buttonQuietDangerClass } from '#screens/kit/basics/buttonClasses.ts';
import { askConfirmation } from '#screens/kit/confirmDialog/confirmDialog.ts';
import { answerPress } from '#screens/kit/notices/answerPress.ts';
import { ScreenNoticeLine } from '#screens/kit/notices/ScreenNoticeLine.tsx';
import { sendWithRequestedCountConfirmation } from '#screens/server/product/requestedConfirmationSending.ts';
import { isWithdrawn } from '../facts/listingDestinationState.ts';
import {
  isPlatformWithdrawalOffered,
  PLATFORM_WITHDRAWAL_BUTTON_LABEL,
  platformWithdrawalConfirmationOf,
  productDeletingPageCountMarkerOf,
  productDeletingWithdrawalConfirmationOf,
  withdrawalExclusionNoticesOf,
  withdrawalOrderedOf,
} from '../facts/withdrawalConfirmations.ts';
import { useListingOperation } from '../fields/useListingOperation.ts';
import type { ProductSectionProps } from '../ports/productSectionProps.ts';

type Result = {
  readonly notices: readonly CustomerNotice[];
  readonly tone: 'warning' | 'danger';
};

const NO_RESULT: Result = { notices: [], tone: 'warning' };

type PlatformWithdrawalInputs = Pick<
  ProductSectionProps<'productDetailServerPort'>,
  'ports' | 'product' | 'readingNumber' | 'account'
> & {
  readonly platformCode: string;
  /** The marketplace's name. */
  readonly displayName: string;
};

/** Withdraws all variations from one marketplace at once. */
export function PlatformWithdrawalAction({
  ports: { productDetailServerPort: serverPort },
  product,
  platformCode,
  displayName,
  ...record
}: PlatformWithdrawalInputs) {
  const [{ notices, tone }, setResult] = useState(NO_RESULT);
  const { isBusy, runWithdrawal } = useListingOperation({
    ...record,
    product,
    setNotice: (notice) => setResult(notice ? { notices: [notice], tone: 'danger' } : NO_RESULT),
  });

  const withdraw = async () => {
    const knownPageCount = productDeletingPageCountMarkerOf(product, platformCode);
    const question = withBidLoss(
      platformWithdrawalConfirmationOf(displayName, knownPageCount ?? 0),
      areBidsLostOn([platformCode], product),
    );
    if (!serverPort || !(await askConfirmation(question))) return;
    const withdrawn = await runWithdrawal(
      () =>
        sendWithRequestedCountConfirmation(
          (confirmedCount) =>
            serverPort.withdrawProduct(
              product.productId,
              { platformCodes: [platformCode], listingSwitchIds: [] },
              confirmedCount ?? knownPageCount,
            ),
          (request) => productDeletingWithdrawalConfirmationOf(request, displayName),
          { platformName: displayName },
        ),
      {
        isDoneOn: ({ listingSettings }) => {
          const listingSetting = findListingSettingOf(listingSettings, platformCode);
          return !listingSetting || isWithdrawn(listingSetting);
        },
      },
    );
    if (!withdrawn) return;
    const exclusionNotices = withdrawalExclusionNoticesOf(withdrawn.doneBody);
    setResult({ notices: exclusionNotices, tone: 'warning' });
    if (exclusionNotices.length === 0) answerPress(withdrawalOrderedOf(displayName));
  };

  const isOffered = isPlatformWithdrawalOffered(product, platformCode, serverPort !== undefined);
  return (
    <>
      {isOffered && (
        <button
          type="button"
          disabled={isBusy}
          onClick={withdraw}
          className={buttonQuietDangerClass}
        >
          {isBusy ? '送信中…' : PLATFORM_WITHDRAWAL_BUTTON_LABEL}
        </button>
      )}
      {notices.map((notice) => (
        <ScreenNoticeLine key={notice.text} notice={notice} tone={tone} />
      ))}
    </>
  );
}
