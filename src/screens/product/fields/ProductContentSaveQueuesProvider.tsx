import { createContext, type ReactNode, useContext, useEffect, useState } from 'react';
import { toast } from 'sonner';
import { ScreenOperation } from '#screens/catalogue/operations/screenOperation.ts';
import { RecordReading } from '#screens/catalogue/saving/recordReading.ts';
import type { SavingAccount } from '#screens/catalogue/saving/savingAccount.ts';
import { useLatestValue } from '#screens/kit/conditions/useLatestValue.ts';
import { useSavingAccounts } from '#screens/kit/saving/useSavingAccounts.ts';
import { useConfirmedLeaving } from '#screens/navigation/leaving/confirmedLeaving.ts';
import { useProductScreenOpening } from '#screens/navigation/useProductScreenOpening.tsx';
import { callServer } from '../ports/callServer.ts';
import type { ListingScreenServerPort } from '../ports/productServerPorts.ts';
import {
  type SavingFailureAfterLeavingNotice,
  savingFailureAfterLeavingNoticeOf,
} from './productInputSaving.ts';
import { productReadingAnswerOf, type ReadProduct } from './productReading.ts';

type ShowSavingFailure = (notice: SavingFailureAfterLeavingNotice) => void;

type OpenProduct = (productId: number) => void;

const HandedDownShowing = createContext<ShowSavingFailure>((notice) => showSavingFailure(notice));
const HandedDownOpening = createContext<OpenProduct | null>(null);

/**
 * Stands around all framed screens: what was typed into a product is still saved when the seller has gone
 * on, and a failure then leads back to the product.
 */
export function ProductContentSaveQueuesProvider({ children }: { readonly children: ReactNode }) {
  const leave = useConfirmedLeaving();
  const openProductScreen = useProductScreenOpening();
  // The notice stays until it is closed; by then the seller may stand on another screen.
  const latestOpening = useLatestValue((productId: number) =>
    leave(() => openProductScreen(productId)),
  );
  const [openProduct] = useState<OpenProduct>(
    () => (productId: number) => latestOpening.current(productId),
  );
  const [show] = useState<ShowSavingFailure>(
    () => (notice: SavingFailureAfterLeavingNotice) =>
      showSavingFailure(notice, () => openProduct(notice.productId)),
  );
  return (
    <HandedDownOpening value={openProduct}>
      <HandedDownShowing value={show}>{children}</HandedDownShowing>
    </HandedDownOpening>
  );
}

/**
 * Opens a product once the seller has agreed to leave unsaved work, also from a notice that outlives its
 * screen. Null outside the framed screens.
 */
export function useLastingProductOpening(): OpenProduct | null {
  return useContext(HandedDownOpening);
}

/** The reading of a product, and the account of what is typed into it. Its page has the product id as key. */
export function useProductRecord(
  productId: number,
  serverPort: Pick<ListingScreenServerPort, 'readProduct'>,
): { readonly reading: RecordReading<ReadProduct>; readonly account: SavingAccount } {
  const accounts = useSavingAccounts();
  const show = useContext(HandedDownShowing);
  const recordId = `product:${productId}`;
  const [record] = useState(() =>
    accounts.recordOf(recordId, () => {
      const reading = productRecordReadingOf(productId, serverPort);
      return {
        kept: reading,
        tellUnsaved: (_fieldId, failureNotice) => {
          const productName = reading.latest().record?.product?.name ?? '';
          show(savingFailureAfterLeavingNoticeOf({ productId, productName, failureNotice }));
        },
      };
    }),
  );
  useEffect(() => accounts.open(recordId, record), [accounts, recordId, record]);
  return { reading: record.kept, account: record.account };
}

function productRecordReadingOf(
  productId: number,
  serverPort: Pick<ListingScreenServerPort, 'readProduct'>,
): RecordReading<ReadProduct> {
  const reading: RecordReading<ReadProduct> = new RecordReading(async () => {
    const screenOperation =
      reading.latest().record === null
        ? ScreenOperation.OPEN_PRODUCT_SCREEN
        : ScreenOperation.RELOAD_PRODUCT_SCREEN;
    return productReadingAnswerOf(
      await callServer('readProduct', () => serverPort.readProduct(productId, screenOperation)),
    );
  });
  return reading;
}

function showSavingFailure(
  { productId, title, description, openingLabel }: SavingFailureAfterLeavingNotice,
  openProduct?: () => void,
): void {
  toast.error(title, {
    // Fields that were sent together fail together, and are told once.
    id: `${productId} ${description}`,
    description,
    duration: Number.POSITIVE_INFINITY,
    ...(openProduct && { action: { label: openingLabel, onClick: openProduct } }),
  });
}
